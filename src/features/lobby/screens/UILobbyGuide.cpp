#include "features/lobby/screens/UILobbyGuide.h"

#include "core/constants/Events.h"
#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "core/TextId.h"
#include "engine/motion/Tween.h"
#include "engine/ui/ScrollView.h"
#include "features/events/GuideMissionTracker.h"
#include "features/events/GuideProgress.h"
#include "features/events/StoryProgress.h"
#include "features/lobby/screens/GuideTargets.h"
#include "features/lobby/screens/UILobbyMenu.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "tables/QuestRows.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

namespace {

constexpr float ShownX = 350;
constexpr float HiddenX = 645;

// What the panel shows, whatever it comes from.
struct GuideNote
{
    TextId header;
    std::string words;
    GoodsType goods;
    std::int64_t amount;
    std::int64_t progress;
    std::int64_t goal;
};

template <class Row>
GuideNote MakeNote(TextId header, const Row& row, std::int64_t progress)
{
    const RewardEntry reward = row.GetRewards().empty() ? RewardEntry() : row.GetRewards().front();
    return {header, GetText(row.GetId()), reward.GetGoodsType(), reward.GetMaxCount(), progress, row.GetProgress()};
}

GuideNote MakeNote()
{
    const PlayerData& player = Player();
    switch (player.Guide().GetState()) {
    case GuideState::GUIDE:
        return MakeNote(TextId::GuideHeader, player.Guide().GetCurrent().GetRow(),
                        player.Guide().GetCurrent().GetCount());
    case GuideState::STORY:
        return MakeNote(TextId::StoryHeader, player.Story().GetCurrent()->GetRow(),
                        player.Story().GetCurrent()->GetProgress());
    default:
        break;
    }
    const GuideMissionState& mission = player.GuideMission().GetCurrent();
    return {TextId::Missions,      mission.GetTitle(), GoodsType::CRYSTAL, GameConstants::GuideMissionCrystalReward,
            mission.GetProgress(), mission.GetGoal()};
}

// A thing on a screen, brought into view when it stands in a list; none when it isn't shown.
SceneObject* FindPlace(const SceneObject& screen, std::string_view path)
{
    SceneObject* place = path.empty() ? nullptr : screen.Find(path);
    if (!place || !place->IsActive())
        return nullptr;
    if (auto* list = place->GetComponentInParent<ScrollView>())
        list->ScrollIntoView(*place);
    return place;
}

void Press(const SceneObject& screen, std::string_view path)
{
    if (SceneObject* place = FindPlace(screen, path))
        if (auto* button = place->GetComponent<Button>())
            button->OnClick();
}

} // namespace

void UILobbyGuide::OnCreate()
{
    GetObject().GetOrAddComponent<Button>().SetOnClick([this] { RunGuide(); });
    Bind("btnHide", &UILobbyGuide::ToggleGuideHide);
}

void UILobbyGuide::Refresh()
{
    const bool bHide = Player().Guide().GetHide();
    Tween::MoveX(GetObject(), bHide ? HiddenX : ShownX, 0.1f, Ease::OutSine);
    Find("btnHide/Icon").SetRotation({0, 0, bHide ? 180.0f : 0.0f});

    const GuideNote note = MakeNote();
    const bool bComplete = note.progress >= note.goal;
    SetShown("Fresh", bComplete);
    SetShown("btnReceive", bComplete);
    SetShown("Bar", !bComplete);
    Find<Image>("Icon").SetSprite(GetSprite(GameUtil::GetGoodsIconName(note.goods)));
    SetText("TextReward", GameUtil::FormatThousands(note.amount));
    SetText("TextMission", GetText(note.header));
    SetText("Text", note.words);
    Find<Image>("Bar/ImgGauge")
        .SetFill(static_cast<float>(note.progress) / static_cast<float>(std::max<std::int64_t>(1, note.goal)));
    SetText("Bar/Text", fmt::format("{}/{}", note.progress, note.goal));
}

void UILobbyGuide::ToggleGuideHide()
{
    Player().Guide().ToggleHideAsync();
    Refresh();
}

Task<> UILobbyGuide::RunGuide()
{
    const PlayerData& player = Player();
    RewardList rewards;
    RewardAddType source = RewardAddType::NONE;
    switch (player.Guide().GetState()) {
    case GuideState::GUIDE:
        player.Guide().Receive(rewards);
        source = RewardAddType::USER_GUIDE;
        break;
    case GuideState::STORY:
        player.Story().Receive(rewards);
        source = RewardAddType::USER_STORY;
        break;
    case GuideState::MISSION:
        player.GuideMission().Receive(rewards);
        source = RewardAddType::USER_MISSION;
        break;
    default:
        break;
    }
    if (rewards.empty()) {
        Lead();
        co_return;
    }
    co_await player.Host().ApplyRewardsAsync(std::move(rewards), source);
    Refresh();
}

void UILobbyGuide::PointAtTask()
{
    const GuideTarget guideTarget = FindGuideTarget(Player());
    const GuideNote note = MakeNote();
    const bool bHere =
        note.progress < note.goal && guideTarget.menu == LobbyMenuKind::NONE && guideTarget.screen == PopupId::None;
    SceneObject* place = bHere ? FindPlace(*GetObject().GetParent(), guideTarget.finger) : nullptr;
    UIManager::Instance().ShowGuideFinger(place ? *place : GetObject());
}

void UILobbyGuide::Lead()
{
    const GuideTarget guideTarget = FindGuideTarget(Player());
    SceneObject* place = GetObject().GetParent();
    const auto follow = [&](PopupId screen) {
        UIPopupBase* opened = UIManager::Instance().GetOpenPopup(screen);
        place = opened ? &opened->GetObject() : nullptr;
    };
    if (guideTarget.menu != LobbyMenuKind::NONE) {
        UILobbyMenu::Open(guideTarget.menu);
        follow(UILobbyMenu::GetScreen(guideTarget.menu));
    }
    if (guideTarget.screen != PopupId::None) {
        UIManager::Instance().OpenScreen(guideTarget.screen);
        follow(guideTarget.screen);
    }
    if (!place)
        return;
    Press(*place, guideTarget.press);
    Press(*place, guideTarget.pressNext);
    if (SceneObject* target = FindPlace(*place, guideTarget.finger))
        UIManager::Instance().ShowGuideFinger(*target);
}

} // namespace lantern
