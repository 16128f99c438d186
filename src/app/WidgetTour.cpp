#include "app/WidgetTour.h"

#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Joystick.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"

#include <fmt/format.h>

namespace lantern {

void WidgetTour::Open()
{
    SceneObject& screen = Layouts::Get().Create("Common/WidgetTour", Scene::Get().GetRoot());
    screen.AddComponent<WidgetTour>();
    screen.SetScale(0.8f);
    Tween::Scale(screen, 1, 0.15f, Ease::OutSine);
}

void WidgetTour::OnCreate()
{
    FindWidget<Button>(GetObject(), "Esc").SetOnClick([this] { GetObject().Destroy(); });
    for (int tab : {1, 2})
        FindWidget<Button>(GetObject(), fmt::format("Tab/Tab{}", tab)).SetOnClick([this, tab] { OpenTab(tab); });
    BindControls();
    BindLists();
    OpenTab(1);
}

void WidgetTour::OpenTab(int chosen)
{
    for (int tab : {1, 2}) {
        FindChild(GetObject(), fmt::format("Tab{}", tab)).SetActive(tab == chosen);
        const float light = tab == chosen ? 1 : 0.5f;
        FindWidget<Image>(GetObject(), fmt::format("Tab/Tab{}/Bg", tab)).SetColour({light, light, light, 1});
    }
}

void WidgetTour::BindControls()
{
    SceneObject& page = FindChild(GetObject(), "Tab1");
    m_countText = FindWidget<Text>(page, "Count");
    m_stick = FindWidget<Joystick>(page, "Field/Stick");
    m_lantern = FindChild(page, "Field/Window/Lantern");
    AddToCount(0);

    Slider& slider = FindWidget<Slider>(page, "Slider");
    slider.SetOnChange([&page](float value) {
        FindWidget<Image>(page, "Gauge/ImgGauge").SetFill(value);
        FindWidget<Text>(page, "Gauge/Text").SetText(fmt::format("{:.0f}%", value * 100));
        FindWidget<Image>(page, "Field/Window/Lantern").SetAlpha(0.3f + value * 0.7f);
    });
    slider.SetValue(0.7f);

    FindWidget<Button>(page, "btnTap").SetOnClick([this] { AddToCount(1); });
    Button& hold = FindWidget<Button>(page, "btnHold");
    hold.SetOnPress([this](int) { m_hold = 0.3f; });
    hold.SetOnRelease([this] { m_hold = -1; });
    hold.SetOnCancel([this] { m_hold = -1; });
    FindWidget<Button>(page, "btnSwitch").SetOnClick([&page] {
        const bool on = !FindChild(page, "btnSwitch/On").IsActiveSelf();
        FindChild(page, "btnSwitch/On").SetActive(on);
        FindChild(page, "btnSwitch/Off").SetActive(!on);
    });
    FindWidget<InputField>(page, "InputField").SetOnEndEdit([this](const std::string& name) {
        m_countText->SetText(fmt::format("Good evening, {}.", name));
    });
}

void WidgetTour::BindLists()
{
    SceneObject& page = FindChild(GetObject(), "Tab2");
    m_pageText = FindWidget<Text>(page, "Page");
    m_pages = FindWidget<ScrollView>(page, "Pages");
    m_pages->SetContentLength(5 * 980);
    m_pages->SetPageLength(980);
    auto& rows = FindWidget<RecyclingList>(page, "Rows");
    rows.SetOnUpdateItem([this](SceneObject& row, int index) {
        FindWidget<Text>(row, "Text").SetText(fmt::format("Row {} of 1000", index + 1));
        FindWidget<Button>(row, "btnClaim").SetOnClick([this, index] { AddToCount(index + 1); });
    });
    rows.SetItemCount(1000);
}

void WidgetTour::AddToCount(int amount)
{
    m_count += amount;
    m_countText->SetText(fmt::format("Counted to {}", m_count));
    Tween::Scale(m_countText->GetObject(), 1.2f, 0.05f).OnDone([this] {
        Tween::Scale(m_countText->GetObject(), 1, 0.1f);
    });
}

void WidgetTour::OnUpdate()
{
    const auto time = static_cast<float>(Clock::Get().GetDelta());
    if (m_hold >= 0 && (m_hold -= time) < 0) {
        AddToCount(1);
        m_hold = 0.05f;
    }
    const Vec2 step = m_stick->GetDirection() * (600 * time);
    m_lantern->SetPosition(m_lantern->GetPosition() + Vec3{step.x, step.y, 0});
    m_pageText->SetText(fmt::format("Page {} of 5", m_pages->GetPage() + 1));
}

} // namespace lantern
