// Every screen at once: whether its class and its layout fit together, and its texts into their places, in every
// language.
#include "battle/BattleModeManager.h"
#include "core/GameOptions.h"
#include "engine/device/Log.h"
#include "engine/motion/Tween.h"
#include "engine/ui/ListLayout.h"
#include "GameFixture.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenClasses.h"

#include <fmt/ranges.h>
#include <set>
#include <string>

namespace lantern {
namespace {

namespace fs = std::filesystem;

constexpr float SmallestShare = 0.7f; // of the size that a text is meant to have
constexpr float SmallestLetters = 22; // eleven pixels in a window of 540 x 960

class ScreensTest : public GameFixture
{
protected:
    // Opens every screen that needs nothing to be told, one after the other.
    template <class Function>
    void ForEachScreen(Function function)
    {
        for (const ScreenClass* screen : GetScreenClasses()) {
            const auto id = ParseEnum<PopupId>(screen->name);
            if (!id || !screen->reset)
                continue;
            UIManager::Instance().OpenScreen(*id);
            if (const Ref<UIPopupBase> popup = UIManager::Instance().GetOpenPopup(*id)) {
                function(popup->GetObject());
                if (popup)
                    ObjectManager::Instance().UnLoadObject(&popup->GetObject());
            }
        }
    }
};

TEST_F(ScreensTest, ClassesFindInTheirLayoutsWhatTheyLookFor)
{
    std::string problems;
    SetLogSink([&](const std::string& problem) { problems += problem + "\n"; });
    for (const ScreenClass* screen : GetScreenClasses())
        for (const char* place : {"Popup", "Common", "Battle"})
            if (fs::exists(Layouts::Get().GetFolder() / place / fmt::format("{}.xml", screen->name))) {
                auto* component = ObjectManager::Instance().LoadUI(fmt::format("UI/{}", place), screen->name);
                ObjectManager::Instance().UnLoadObject(&component->GetObject());
            }
    ForEachScreen([](SceneObject&) {});
    SetLogSink(nullptr);
    EXPECT_EQ(problems, "");
}

// Says of each list below the object whose rows lie upon each other.
void CheckRows(const SceneObject& object, const std::string& where, std::set<std::string>& faults)
{
    const auto* list = object.GetComponent<ListLayout>();
    const ListLayout::Order order = list ? list->GetOrder() : ListLayout::Order();
    const bool isStrip = order.kind == ListLayout::Kind::Strip;
    for (const auto& child : object.GetChildren()) {
        const Vec2 size = child->GetSize() * child->GetScale().x;
        const bool isWide = (isStrip || order.columns > 1) && size.x > order.pitch.x;
        if (order.pitch != Vec2{} && (isWide || (!isStrip && size.y > order.pitch.y)))
            faults.insert(fmt::format("{}: {:.0f} x {:.0f}, and {:.0f} x {:.0f} apart", where, size.x, size.y,
                                      order.pitch.x, order.pitch.y));
        CheckRows(*child, where + "/" + child->GetName(), faults);
    }
}

TEST_F(ScreensTest, RowsStandBesideEachOther)
{
    std::set<std::string> faults;
    for (const auto& file : fs::recursive_directory_iterator(Layouts::Get().GetFolder()))
        if (const fs::path layout = fs::relative(file.path(), Layouts::Get().GetFolder()).replace_extension();
            file.path().extension() == ".xml" && layout != "Styles")
            CheckRows(Layouts::Get().Create(layout.string(), Scene::Get().GetRoot()), layout.string(), faults);
    EXPECT_EQ(fmt::format("{}", fmt::join(faults, "\n")), "");
}

// Screens pop in; texts are measured once they are there.
void EndMotions()
{
    for (int i = 0; i < 3; ++i) // one may begin where another ends
        Tween::Update(1);
}

// Says of each text below the object what is wrong with its place, once. Pages that are hidden now count as well.
void CheckTexts(const SceneObject& object, const std::string& where, float scale, std::set<std::string>& faults)
{
    if (object.GetScale().x > 0) // else it is about to pop in
        scale *= object.GetScale().x;
    if (const Text* text = object.GetComponent<Text>(); text && object.IsActiveSelf() && !text->GetText().empty()) {
        const Text::Look& look = text->GetLook();
        const Vec2 room = object.GetSize();
        const float share = text->GetFittedSize() / look.style.size;
        if (text->GetFittedSize() * scale < SmallestLetters - 0.1f)
            faults.insert(
                fmt::format("{}: letters of {:.1f}: {}", where, text->GetFittedSize() * scale, text->GetText()));
        else if (share < SmallestShare)
            faults.insert(fmt::format("{}: {:.0f} % of its size: {}", where, share * 100, text->GetText()));
        else if (look.wrap && room.y > 0 && text->GetTextHeight() > room.y + look.style.size * 0.4f)
            faults.insert(fmt::format("{}: {:.0f} high, place for {:.0f}: {}", where, text->GetTextHeight(), room.y,
                                      text->GetText()));
    }
    for (const auto& child : object.GetChildren())
        CheckTexts(*child, where + "/" + child->GetName(), scale, faults);
}

TEST_F(ScreensTest, TextsFitIntoTheirPlacesInEveryLanguage)
{
    std::set<std::string> faults;
    for (const LanguageType language : EnumMembers<LanguageType>()) {
        GameOptions::Instance().SetLanguage(language);
        Tables().Load(language);
        LoadPlayer(Player(), late);       // records know rows of the tables
        BattleModeManager::Get().Reset(); // and so do fighters
        UIManager::Instance().Init();
        const std::string name(EnumName(language));
        SceneObject& place = Scene::Get().GetRoot().AddChild("Layouts");
        place.SetSizeDelta({1080, 1920});
        for (const auto& file : fs::recursive_directory_iterator(Layouts::Get().GetFolder())) {
            const fs::path layout = fs::relative(file.path(), Layouts::Get().GetFolder()).replace_extension();
            if (file.path().extension() != ".xml" || layout == "Styles")
                continue;
            SceneObject& object = Layouts::Get().Create(layout.string(), place);
            EndMotions();
            CheckTexts(object, name + " " + layout.string(), 1, faults);
        }
        place.Destroy();
        ForEachScreen([&](SceneObject& screen) {
            EndMotions();
            CheckTexts(screen, name + " " + screen.GetName(), 1, faults);
        });
        Scene::Get().EndFrame();
    }
    std::string all;
    for (const std::string& fault : faults)
        all += fault + "\n";
    EXPECT_EQ(all, "");
}

} // namespace
} // namespace lantern
