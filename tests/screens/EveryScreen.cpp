#include "EveryScreen.h"

#include "core/DungeonTable.h"
#include "features/arena/screens/UIPopupRankingRewardInfo.h"
#include "features/dungeons/AdventureProgress.h"
#include "features/dungeons/screens/LadderStageView.h"
#include "features/dungeons/screens/UIPopupBuyDungeon.h"
#include "features/dungeons/screens/UIPopupDungeonView.h"
#include "features/dungeons/TowerProgress.h"
#include "features/shop/screens/UIPopupBuyCount.h"
#include "features/social/screens/UIPopupUserInfo.h"
#include "features/summon/screens/UIPopupSummonCeiling.h"
#include "features/summon/screens/UIPopupSummonRateInfo.h"
#include "features/summon/screens/UIPopupSummonResult.h"
#include "features/summon/screens/UIPopupSummonRewardInfo.h"
#include "player/PlayerData.h"
#include "player/PlayerFile.h"
#include "tables/TableManager.h"
#include "ui/MainScreen.h"
#include "ui/messages/UIPopupBuyComplete.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ResultScreen.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <ranges>

namespace lantern {

namespace {

constexpr std::int64_t LargeCount = 88'888;

class ScreenVisitor
{
public:
    explicit ScreenVisitor(const std::function<void(const SceneObject&)>& visit) : m_visit(visit) {}

    template <class Screen, class... Arguments>
    void Show(const Arguments&... arguments) const
    {
        Open<Screen>(arguments...);
        VisitOpen();
    }
    void VisitOpen() const
    {
        for (const PopupId id : EnumMembers<PopupId>())
            if (const WeakRef<UIPopupBase> popup = UIManager::Instance().GetOpenPopup(id)) {
                m_visit(popup->GetObject());
                if (popup)
                    ObjectManager::Instance().UnLoadObject(&popup->GetObject());
            }
    }

private:
    const std::function<void(const SceneObject&)>& m_visit;
};

// Whether a cover says that the button can't be used now.
bool IsDimmed(const SceneObject& button)
{
    for (const SceneObject* object = &button; object; object = object->GetParent())
        if (const SceneObject* cover = object->Find("Dimmed"); cover && cover->IsActive())
            return true;
    return false;
}

void FindButtons(const SceneObject& object, const std::string& path,
                 std::vector<std::pair<std::string, WeakRef<Button>>>& buttons)
{
    if (auto* button = object.GetComponent<Button>())
        buttons.emplace_back(path, button);
    for (const auto& child : object.GetChildren())
        FindButtons(*child, path + "/" + child->GetName(), buttons);
}

} // namespace

void VisitEveryScreen(const std::function<void(const SceneObject&)>& visit)
{
    const ScreenVisitor visitor(visit);
    for (const ScreenClass* screen : GetScreenClasses())
        if (const auto id = ParseEnum<PopupId>(screen->name); id && screen->reset) {
            UIManager::Instance().OpenScreen(*id);
            visitor.VisitOpen();
        }

    const RewardList rewards{{GoodsType::COSTUME_PIECE, LargeCount}};
    for (const BattleType type : EnumMembers<BattleType>())
        for (const bool bWin : {true, false}) {
            ShowResult({.outcome = {.type = type, .bWin = bWin, .score = 8.88e16},
                        .index = 1,
                        .reward = LargeCount,
                        .ratingChange = 60,
                        .rewards = rewards},
                       true);
            visitor.VisitOpen();
        }
    visitor.Show<UIPopupBuyComplete>(rewards);
    visitor.Show<UIPopupBuyCount>(Tables().GetShopProducts(ShopType::MILEAGE).front(), GoodsType::CRYSTAL, LargeCount);
    for (const DungeonInfo& dungeon : GetDungeonInfos()) {
        visitor.Show<UIPopupDungeonView>(dungeon.type);
        visitor.Show<UIPopupBuyDungeon>(GetText(dungeon.name), dungeon.ticket, 88, [](int) {});
    }
    visitor.Show<UIPopupTowerView>(Player().Tower().GetIndex());
    visitor.Show<UIPopupTowerCharView>(Player().TowerChar().GetIndex());
    visitor.Show<UIPopupAdventureView>(Player().Adventure().GetIndex());
    for (const SummonType type : EnumMembers<SummonType>()) {
        visitor.Show<UIPopupSummonRewardInfo>(type);
        visitor.Show<UIPopupSummonCeiling>(*Tables().GetSummonPickUps(type).front());
        visitor.Show<UIPopupSummonResult>(SummonOutcome{.type = type, .count = 300});
    }
    visitor.Show<UIPopupSummonRateInfo>(10);
    visitor.Show<UIPopupUserInfo>(WritePlayer(Player()), ServerType::GLO2);
    for (const BattleType ranking :
         {BattleType::LOBBY_STAGE_BOSS, BattleType::WORLDBOSS, BattleType::ARENA, BattleType::ARENA_GLOBAL})
        visitor.Show<UIPopupRankingRewardInfo>(ranking);
}

bool OpenNextTab(const SceneObject& screen, std::set<const SceneObject*>& opened)
{
    if (!screen.IsActiveSelf())
        return false;
    const std::string& name = screen.GetName();
    auto* button = name.starts_with("Tab") && name != "Tab" ? screen.GetComponent<Button>() : nullptr;
    if (button && opened.insert(&screen).second) {
        button->OnClick();
        return true;
    }
    return std::ranges::any_of(screen.GetChildren() | std::views::reverse, // a page's own tabs before the next page
                               [&opened](const auto& child) { return OpenNextTab(*child, opened); });
}

void ButtonTapper::TapAll()
{
    size_t tapped = 0;
    do { // repeated, since some taps close the screen
        tapped = m_tapped.size();
        TapButtons(UIManager::Instance().GetLobby()->GetObject());
        VisitEveryScreen([this](const SceneObject& screen) { TapButtons(screen); });
    } while (m_tapped.size() > tapped);
}

void ButtonTapper::Press(const WeakRef<Button>& button)
{
    button->OnPress({});
    if (button)
        button->OnRelease({});
    if (button)
        button->OnClick();
}

// The last ones come first: those above them choose what they are for.
void ButtonTapper::TapButtons(const SceneObject& screen)
{
    const WeakRef<SceneObject> open(const_cast<SceneObject*>(&screen));
    std::set<const SceneObject*> tabs;
    do {
        std::vector<std::pair<std::string, WeakRef<Button>>> buttons;
        FindButtons(screen, screen.GetName(), buttons);
        for (const auto& [path, button] : buttons | std::views::reverse)
            if (button && button->IsActive() && !m_tapped.contains(path) && !IsDimmed(button->GetObject())) {
                if (m_tap(button, path))
                    m_tapped.insert(path);
                TapOpenedScreens(screen);
            }
    } while (open && open->IsActive() && OpenNextTab(screen, tabs));
}

void ButtonTapper::TapOpenedScreens(const SceneObject& opener)
{
    for (const PopupId id : EnumMembers<PopupId>()) {
        const WeakRef<UIPopupBase> popup = UIManager::Instance().GetOpenPopup(id);
        if (!popup || &popup->GetObject() == &opener || !m_openers.insert(id).second)
            continue;
        TapButtons(popup->GetObject());
        if (popup)
            ObjectManager::Instance().UnLoadObject(&popup->GetObject());
        m_openers.erase(id);
    }
}

} // namespace lantern
