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

// The current task for display.
struct GuideTask
{
    TextId header;
    std::string text;
    GoodsType goods;
    std::int64_t amount;
    std::int64_t progress;
    std::int64_t goal;
};

template <class Row>
GuideTask MakeGuideTask(TextId header, const Row& row, std::int64_t progress)
{
    const RewardEntry reward = row.GetRewards().empty() ? RewardEntry() : row.GetRewards().front();
    return {header, GetText(row.GetId()), reward.GetGoodsType(), reward.GetMaxCount(), progress, row.GetProgress()};
}

GuideTask MakeGuideTask()
{
    const PlayerData& player = Player();
    switch (player.Guide().GetState()) {
    case GuideState::GUIDE:
        return MakeGuideTask(TextId::GuideHeader, player.Guide().GetCurrent().GetRow(),
                             player.Guide().GetCurrent().GetCount());
    case GuideState::STORY:
        return MakeGuideTask(TextId::StoryHeader, player.Story().GetCurrent()->GetRow(),
                             player.Story().GetCurrent()->GetProgress());
    default:
        break;
    }
    const GuideMissionState& mission = player.GuideMission().GetCurrent();
    return {TextId::Missions,      mission.GetTitle(), GoodsType::CRYSTAL, GameConstants::GuideMissionCrystalReward,
            mission.GetProgress(), mission.GetGoal()};
}

// An object on the screen, scrolled into view; null when it isn't shown.
SceneObject* FindShownObject(const SceneObject& screen, std::string_view path)
{
    SceneObject* object = path.empty() ? nullptr : screen.Find(path);
    if (!object || !object->IsActive())
        return nullptr;
    if (auto* list = object->GetComponentInParent<ScrollView>())
        list->ScrollIntoView(*object);
    return object;
}

void Press(const SceneObject& screen, std::string_view path)
{
    if (SceneObject* object = FindShownObject(screen, path))
        if (auto* button = object->GetComponent<Button>())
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

    const GuideTask task = MakeGuideTask();
    const bool bComplete = task.progress >= task.goal;
    SetShown("Fresh", bComplete);
    SetShown("btnReceive", bComplete);
    SetShown("Bar", !bComplete);
    Find<Image>("Icon").SetSprite(GetSprite(GameUtil::GetGoodsIconName(task.goods)));
    SetText("TextReward", GameUtil::FormatThousands(task.amount));
    SetText("TextMission", GetText(task.header));
    SetText("Text", task.text);
    Find<Image>("Bar/ImgGauge")
        .SetFill(static_cast<float>(task.progress) / static_cast<float>(std::max<std::int64_t>(1, task.goal)));
    SetText("Bar/Text", fmt::format("{}/{}", task.progress, task.goal));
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
        OpenTask();
        co_return;
    }
    co_await player.Host().ApplyRewardsAsync(std::move(rewards), source);
    Refresh();
}

void UILobbyGuide::PointAtTask()
{
    const GuideTarget guideTarget = FindGuideTarget(Player());
    const GuideTask task = MakeGuideTask();
    const bool bInLobby =
        task.progress < task.goal && guideTarget.menu == LobbyMenuKind::NONE && guideTarget.screen == PopupId::None;
    SceneObject* button = bInLobby ? FindShownObject(*GetObject().GetParent(), guideTarget.finger) : nullptr;
    UIManager::Instance().ShowGuideFinger(button ? *button : GetObject());
}

void UILobbyGuide::OpenTask()
{
    const GuideTarget guideTarget = FindGuideTarget(Player());
    SceneObject* screen = GetObject().GetParent();
    const auto follow = [&](PopupId id) {
        UIPopupBase* opened = UIManager::Instance().GetOpenPopup(id);
        screen = opened ? &opened->GetObject() : nullptr;
    };
    if (guideTarget.menu != LobbyMenuKind::NONE) {
        UILobbyMenu::Open(guideTarget.menu);
        follow(UILobbyMenu::GetScreen(guideTarget.menu));
    }
    if (guideTarget.screen != PopupId::None) {
        UIManager::Instance().OpenScreen(guideTarget.screen);
        follow(guideTarget.screen);
    }
    if (!screen)
        return;
    Press(*screen, guideTarget.press);
    Press(*screen, guideTarget.pressNext);
    if (SceneObject* target = FindShownObject(*screen, guideTarget.finger))
        UIManager::Instance().ShowGuideFinger(*target);
}

} // namespace lantern
