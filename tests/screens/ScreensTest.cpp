// Every screen at once: whether its class and its layout fit together, and its texts into their places, in every
// language.
#include "battle/BattleModeManager.h"
#include "core/constants/Events.h"
#include "core/GameOptions.h"
#include "engine/device/Log.h"
#include "engine/motion/Tween.h"
#include "engine/ui/ListLayout.h"
#include "EveryScreen.h"
#include "features/events/PostBox.h"
#include "features/social/ChatData.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"
#include "TextPlacement.h"
#include "ui/MainScreen.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenClasses.h"
#include "UntranslatedWords.h"

#include <algorithm>
#include <ctime>
#include <fmt/ranges.h>
#include <set>
#include <string>

namespace lantern {
namespace {

namespace fs = std::filesystem;

constexpr float MinFittedShare = 0.7f; // of the size that a text is meant to have
constexpr float MinFontSize = 22;      // eleven pixels in a window of 540 x 960

using ScreensTest = GameFixture;

TEST_F(ScreensTest, LayoutsHaveEveryChildThatCodeUses)
{
    std::string problems;
    SetLogSink([&](const std::string& problem) { problems += problem + "\n"; });
    for (const ScreenClass* screen : GetScreenClasses())
        for (const char* layoutFolder : {"Popup", "Common", "Battle"})
            if (fs::exists(Layouts::Get().GetFolder() / layoutFolder / fmt::format("{}.xml", screen->name))) {
                auto* component = ObjectManager::Instance().LoadUI(fmt::format("UI/{}", layoutFolder), screen->name);
                ObjectManager::Instance().UnLoadObject(&component->GetObject());
            }
    VisitEveryScreen([](const SceneObject&) {});
    SetLogSink(nullptr);
    EXPECT_EQ(problems, "");
}

// Reports the lists below the object whose rows overlap.
void CheckRows(const SceneObject& object, const std::string& where, std::set<std::string>& faults)
{
    const auto* list = object.GetComponent<ListLayout>();
    const ListLayout::Arrangement arrangement = list ? list->GetArrangement() : ListLayout::Arrangement();
    const bool isStrip = arrangement.kind == ListLayout::Kind::Horizontal;
    for (const auto& child : object.GetChildren()) {
        const Vec2 size = child->GetSize() * child->GetScale().x;
        const bool isWide = (isStrip || arrangement.columns > 1) && size.x > arrangement.pitch.x;
        if (arrangement.pitch != Vec2{} && (isWide || (!isStrip && size.y > arrangement.pitch.y)))
            faults.insert(fmt::format("{}: rows of {:.0f} x {:.0f} with a distance of {:.0f} x {:.0f}", where, size.x,
                                      size.y, arrangement.pitch.x, arrangement.pitch.y));
        CheckRows(*child, where + "/" + child->GetName(), faults);
    }
}

TEST_F(ScreensTest, ListRowsDontOverlap)
{
    std::set<std::string> faults;
    for (const auto& file : fs::recursive_directory_iterator(Layouts::Get().GetFolder()))
        if (const fs::path layout = fs::relative(file.path(), Layouts::Get().GetFolder()).replace_extension();
            file.path().extension() == ".xml" && layout != "Styles")
            CheckRows(Layouts::Get().Create(layout.string(), Scene::Get().GetRoot()), layout.string(), faults);
    EXPECT_EQ(fmt::format("{}", fmt::join(faults, "\n")), "");
}

// Texts can only be measured after the opening animation of their screen.
void FinishAnimations()
{
    for (int i = 0; i < 3; ++i) // some start others
        Tween::Update(1);
}

// Reports each misplaced text below the object once, also on hidden pages.
void CheckTexts(const SceneObject& object, const std::string& where, float scale, std::set<std::string>& faults)
{
    if (object.GetScale().x > 0) // else it hasn't popped in yet
        scale *= object.GetScale().x;
    if (const Text* text = object.GetComponent<Text>(); text && object.IsActiveSelf() && !text->GetText().empty()) {
        const Text::Look& look = text->GetLook();
        const Vec2 room = object.GetSize();
        const float share = text->GetFittedSize() / look.style.size;
        if (text->GetFittedSize() * scale < MinFontSize - 0.1f)
            faults.insert(
                fmt::format("{}: font size {:.1f}: {}", where, text->GetFittedSize() * scale, text->GetText()));
        else if (share < MinFittedShare)
            faults.insert(fmt::format("{}: {:.0f} % of its size: {}", where, share * 100, text->GetText()));
        else if (look.wrap && room.y > 0 && text->GetTextHeight() > room.y + look.style.size * 0.4f)
            faults.insert(fmt::format("{}: {:.0f} high in a box of {:.0f}: {}", where, text->GetTextHeight(), room.y,
                                      text->GetText()));
    }
    for (const auto& child : object.GetChildren())
        CheckTexts(*child, where + "/" + child->GetName(), scale, faults);
}

// Two chat messages of maximum length, with everything that can be beside the sender's name.
void ReceiveLongMessages()
{
    std::string line;
    while (line.size() < 90)
        line += "Moonlight ";
    const Document message{{"P", 40001}, {"L", 8888},           {"T", ToInt(ChatSystemType::TOUCH_DUNGEON)},
                           {"R", 1},     {"G", "Night Owlets"}, {"S", line}};
    Player().Chat().ApplyMessages(ChatChannelType::WORLD, {{"1:Wanderwillow", message}, {"2:Wanderwillow", message}});
}

class TextsTest : public ScreensTest, public testing::WithParamInterface<LanguageType>
{
protected:
    void SetUp() override
    {
        ScreensTest::SetUp();
        setenv("TZ", "IST-5:30", true); // an hour has its longest name there
        tzset();
        GameOptions::Instance().SetLanguage(GetParam());
        Tables().Load(GetParam());
        UIManager::Instance().Init();
    }
    void TearDown() override
    {
        unsetenv("TZ");
        tzset();
        ScreensTest::TearDown();
    }

    void CheckLayouts()
    {
        SceneObject& parent = Scene::Get().GetRoot().AddChild("Layouts");
        parent.SetSizeDelta({1080, 1920});
        for (const auto& file : fs::recursive_directory_iterator(Layouts::Get().GetFolder())) {
            const fs::path layout = fs::relative(file.path(), Layouts::Get().GetFolder()).replace_extension();
            if (file.path().extension() != ".xml" || layout == "Styles")
                continue;
            SceneObject& object = Layouts::Get().Create(layout.string(), parent);
            FinishAnimations();
            CheckTexts(object, layout.string(), 1, m_faults);
            if (layout.stem() != "WidgetTour") // for developers only
                m_faults.merge(m_foreign.FindIn(object));
        }
        parent.Destroy();
    }

    // Checks all pages of the screen.
    void CheckScreen(const SceneObject& screen)
    {
        std::set<const SceneObject*> tabs;
        do {
            Scene::Get().LateUpdate(); // lists put their rows in order
            FinishAnimations();
            CheckTexts(screen, screen.GetName(), 1, m_faults);
            m_faults.merge(FindMisplacedTexts(screen));
            m_faults.merge(m_foreign.FindIn(screen));
        } while (OpenNextTab(screen, tabs));
    }

    // Checks the tasks of the guide, the stories and the endless missions in the panel that shows one of them.
    void CheckMissions()
    {
        SceneObject& panel = UIManager::Instance().GetLobby()->Find("Guide");
        const auto check = [&](int mission) {
            FindWidget<Text>(panel, "Text").SetText(GetText(mission));
            CheckTexts(panel, "Guide", 1, m_faults);
        };
        for (int mission = GameConstants::FirstGuideId; mission < GameConstants::GuideEndId; ++mission)
            check(mission);
        for (const StoryRow& story : Tables().GetStoryRows())
            check(story.GetId());
        for (int mission = GameConstants::FirstGuideMissionId; Tables().GetMission(mission); ++mission)
            check(mission);
    }

    const UntranslatedWords m_foreign{GetParam()};
    std::set<std::string> m_faults;
};

TEST_P(TextsTest, TextsFitTheirBoxes)
{
    CheckLayouts();
    for (const char* player : {"starter", "late", "grown"}) {
        LoadPlayer(Player(), ReadPlayerFile(player)); // records know rows of the tables
        BattleModeManager::Get().Reset();             // and so do fighters
        Player().PostBox().Tick();
        ReceiveLongMessages();
        CheckScreen(UIManager::Instance().GetLobby()->GetObject());
        VisitEveryScreen([this](const SceneObject& screen) { CheckScreen(screen); });
        Scene::Get().EndFrame();
    }
    CheckMissions();
    EXPECT_EQ(fmt::format("{}", fmt::join(m_faults, "\n")), "");
}

INSTANTIATE_TEST_SUITE_P(EveryLanguage, TextsTest, testing::ValuesIn(EnumMembers<LanguageType>()),
                         [](const auto& info) { return std::string(EnumName(info.param)); });

} // namespace
} // namespace lantern
