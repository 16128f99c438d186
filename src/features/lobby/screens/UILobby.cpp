#include "features/lobby/screens/UILobby.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "battle/SkillCast.h"
#include "core/constants/Party.h"
#include "core/constants/UnlockStages.h"
#include "core/GameNumber.h"
#include "core/GameOptions.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Joystick.h"
#include "engine/ui/PointerInput.h"
#include "engine/ui/ScrollView.h"
#include "features/arena/screens/UIPopupArenaReady.h"
#include "features/characters/CharacterCollection.h"
#include "features/events/HotTimeState.h"
#include "features/events/StoryProgress.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/screens/UIPopupGuild.h"
#include "features/lobby/screens/LobbyDots.h"
#include "features/lobby/screens/UILobbyBattle.h"
#include "features/lobby/screens/UILobbyChar.h"
#include "features/lobby/screens/UILobbyGuide.h"
#include "features/lobby/screens/UILobbyMenu.h"
#include "features/lobby/screens/UILobbyRewardText.h"
#include "features/lobby/screens/UIPopupDPS.h"
#include "features/shop/AdBuffState.h"
#include "features/shop/ShopPurchaseState.h"
#include "features/social/ChatData.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "player/ServerConfig.h"
#include "player/UserStateFlags.h"
#include "ui/battle/BattleCamera.h"
#include "ui/battle/BattleDisplay.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/LitButton.h"
#include "ui/shared/ResultScreen.h"
#include "ui/shared/RewardAnimations.h"
#include "ui/shared/StageUnlock.h"
#include "ui/shared/UIPopupProfileItem.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UILobby);

namespace {

constexpr float PartySlotPitch = 115;
constexpr float PartyMargin = 20; // on both sides together
constexpr int RewardLines = 6;
constexpr float RewardSeconds = 3;   // for which a line is shown
constexpr double RewardInterval = 1; // rewards of this time share a line
constexpr double DotInterval = 1;    // some dots depend on the time
constexpr double GoodsArriveSeconds = 0.8;
constexpr double LevelUpInterval = 30; // between two animations with the whole party
constexpr float BattleBarY = -170;     // y of the bottom bar while the menu is hidden
constexpr Colour LockedColour{0.5f, 0.5f, 0.5f, 1};

// Buttons that open a screen and do nothing else.
constexpr struct
{
    std::string_view path;
    PopupId screen;
} Openers[] = {
    {"TopInfo/Nickname", PopupId::UIPopupMyInfo},
    {"MiddleInfo/Common/Stage", PopupId::UIPopupStageDrop},
    {"MiddleInfo/Buff/Root/AdBuff", PopupId::UIPopupAdBuff},
    {"MiddleInfo/Buff/Root/StartBuff", PopupId::UIPopupStartBuff},
    {"MiddleInfo/Buff/Root/HotTime", PopupId::UIPopupHotTime},
    {"MiddleInfo/Right/Root/ShopSpecial", PopupId::UIPopupShopSpecial},
    {"Menu/Gift/Clover", PopupId::UIPopupClover},
    {"Menu/Gift/Event", PopupId::UIPopupEvent},
    {"Menu/Gift/SevenDay", PopupId::UIPopupSevenDay},
};

BattleModeManager& Battle()
{
    return BattleModeManager::Get();
}

void OpenScreen(PopupId screen)
{
    UIManager::Instance().OpenScreen(screen);
}

} // namespace

void UILobby::OnCreate()
{
    m_battle = &Find("MiddleInfo").AddComponent<UILobbyBattle>();
    m_guide = &Find("Guide").AddComponent<UILobbyGuide>();
    m_menu = &Find("Menu").AddComponent<UILobbyMenu>();
    m_joystick = &Find<Joystick>("Floating Joystick");
    Find("TopInfo/Nickname/UIPopupProfileItem").AddComponent<UIPopupProfileItem>();
    m_levelFontSize = Find<Text>("TopInfo/Nickname/TextLevel").GetLook().style.size;
    for (int i = 1; i <= GameConstants::TeamUnitCount; ++i)
        m_chars.push_back(&Find(fmt::format("BottomInfo/Root/Char/Scroll View/Viewport/Content/UILobbyChar ({})", i))
                               .AddComponent<UILobbyChar>());
    Find<ScrollView>("BottomInfo/Root/Char/Scroll View")
        .SetContentLength(PartySlotPitch * static_cast<float>(m_chars.size()) + PartyMargin);
    for (int i = 1; i <= RewardLines; ++i)
        m_rewardTexts.push_back(&Find(fmt::format("Reward/UILobbyRewardText{}", i)).AddComponent<UILobbyRewardText>());

    for (const auto& opener : Openers)
        Find(opener.path).GetOrAddComponent<Button>().SetOnClick([screen = opener.screen] { OpenScreen(screen); });
    Bind("BottomInfo/Root/Chat", &UILobby::OnClickChat);
    Bind("MiddleInfo/Right/Root/Guild", &UILobby::OnClickGuild);
    Bind("Menu/Deck/Slot", &UILobby::ShowDeckSelect);
    Bind("Menu/Deck/DeckOn/Bg", &UILobby::HideDeckSelect);
    for (int deck = 0; deck < GameConstants::CharDeckCount; ++deck)
        Bind(fmt::format("Menu/Deck/DeckOn/GridSlot/Slot ({})", deck + 1), &UILobby::SelectDeck, deck);
    BattleDisplay::Instance().SetNextObserver(this);
}

void UILobby::OnDestroy()
{
    if (BattleDisplay::HasInstance())
        BattleDisplay::Instance().SetNextObserver(nullptr);
}

void UILobby::Reset()
{
    m_shownLevel = Player().Profile().GetLevel();
    m_menu->Reset();
    for (const LobbyPart part : EnumMembers<LobbyPart>())
        Refresh(part);
    HideDeckSelect();
    SetText("BottomInfo/Root/Chat/Line/Name", "...");
    SetText("BottomInfo/Root/Chat/Line/Text", "");
    ShowChat();
    Find<ScrollView>("BottomInfo/Root/Char/Scroll View").SetScroll(0);
    RefreshDots();
}

void UILobby::PointAtTask()
{
    m_guide->PointAtTask();
}

void UILobby::ShowControls(bool bShown)
{
    for (const char* child : {"MiddleInfo", "BottomInfo", "Reward", "Guide", "Menu"})
        Find(child).SetOpacity(bShown ? 1 : 0); // OnBattleChanged decides which of them are active
}

SceneObject* UILobby::FindCounter(GoodsType goods)
{
    return goods == GoodsType::GOLD      ? &Find("TopInfo/Coin/Icon")
           : goods == GoodsType::CRYSTAL ? &Find("TopInfo/Crystal/Icon")
                                         : nullptr;
}

bool UILobby::CheckEscKey()
{
    const bool bChoosingDeck = Find("Menu/Deck/DeckOn").IsActive();
    HideDeckSelect();
    return !m_menu->HideSubMenu() && !bChoosingDeck;
}

// --- player data ---

void UILobby::Refresh(LobbyPart part)
{
    switch (part) {
    case LobbyPart::GOODS:
        return RefreshGold();
    case LobbyPart::EXP:
        return RefreshExp();
    case LobbyPart::NICKNAME:
        return RefreshNickName();
    case LobbyPart::PROFILE:
        return RefreshProfile();
    case LobbyPart::CHAR_SLOTS:
        return RefreshChar();
    case LobbyPart::GUIDE:
        return m_guide->Refresh();
    case LobbyPart::HOT_TIME:
        return RefreshHotTime();
    case LobbyPart::AUTO_BOSS:
        if (Player().StateFlags().IsAutoBoss())
            m_menu->HideAutoStoppedNote();
        return m_battle->RefreshAutoBoss();
    case LobbyPart::GUILD:
        return RefreshGuild();
    case LobbyPart::CHAT:
        return ShowChat();
    default:
        return;
    }
}

void UILobby::RefreshGold()
{
    const PlayerProfile& profile = Player().Profile();
    SetText("TopInfo/Coin/Text", GameUtil::FormatBigNumber(profile.GetGoods(GoodsType::GOLD)));
    SetText("TopInfo/Crystal/Text", GameUtil::FormatThousands(profile.GetGoods(GoodsType::CRYSTAL)));
}

void UILobby::RefreshExp()
{
    const PlayerProfile& profile = Player().Profile();
    const double share = std::min(1.0, profile.GetExp() / profile.GetRequiredExp()); // more after a very large gain
    SetText("TopInfo/EXP/Text", GameUtil::FormatDecimals(share * 100, 2) + "%");
    Find<Image>("TopInfo/EXP/Image").SetFill(static_cast<float>(share));
}

void UILobby::RefreshNickName()
{
    const std::int64_t level = Player().Profile().GetLevel();
    SetText("TopInfo/Nickname/TextLevel", fmt::format("Lv.{}", level));
    if (std::exchange(m_shownLevel, level) < level)
        ShowLevelUp();
    SetText("TopInfo/Nickname/TextName", Player().Profile().GetNickName());
}

void UILobby::ShowLevelUp()
{
    LightUpLevel();
    m_levelUp.Stop();
    m_levelUp = StartRoutine(GetObject().GetShownScope(), [this]() -> Task<> {
        co_await Delay(0.1); // until the screen with the reward that caused it opens
        if (UIManager::Instance().GetPopupCount() == 0)
            co_return;
        while (UIManager::Instance().GetPopupCount() > 0)
            co_await NextFrame();
        co_await Delay(GoodsArriveSeconds);
        LightUpLevel();
        LightUpParty();
    });
    const double now = Clock::Get().GetTime();
    if (now - m_levelUpTime < LevelUpInterval)
        return;
    m_levelUpTime = now;
    for (const char* text : {"TopInfo/Nickname/TextLevel", "TopInfo/Nickname/TextName"})
        Tween::ShakePosition(Find(text), 0.2f, 50, 60);
    LightUpParty();
    SoundService::Instance().PlaySound(SoundId::UI_GROW_LEVEL);
}

void UILobby::LightUpLevel()
{
    ShowGain(Find("TopInfo/Nickname/UIPopupProfileItem"));
    Text& level = Find<Text>("TopInfo/Nickname/TextLevel");
    Tween::Value(level.GetObject(), 1.8f, 1, 0.9f, Ease::InCirc,
                 [this, &level](float size) { level.SetSize(static_cast<int>(m_levelFontSize * size)); });
}

void UILobby::RefreshProfile()
{
    const PlayerProfile& profile = Player().Profile();
    Find("TopInfo/Nickname/UIPopupProfileItem")
        .GetComponent<UIPopupProfileItem>()
        ->Reset(profile.GetProfileId(), profile.GetCostumeId(), profile.GetNickName());
}

void UILobby::RefreshChar()
{
    for (size_t i = 0; i < m_chars.size(); ++i)
        m_chars[i]->Reset(static_cast<int>(i));
    ShowDeck();
}

void UILobby::RefreshHotTime()
{
    const HotTimeState& hotTime = Player().HotTime();
    const double share = hotTime.GetMonsterKill() / hotTime.GetBoostLimit();
    Find<Image>("MiddleInfo/Buff/Root/HotTime/Bar/ImgGauge").SetFill(static_cast<float>(1 - share));
    SetShown("MiddleInfo/Buff/Root/HotTime/Dimmed", share >= 1);
    SetShown("MiddleInfo/Buff/Root/HotTime/TextPack", hotTime.IsBoostOwned());
}

void UILobby::RefreshGuild()
{
    const bool bLocked = !IsStageReached(GameConstants::GuildUnlockStage);
    const Colour colour = bLocked ? LockedColour : Colour();
    Find<Text>("MiddleInfo/Right/Root/Guild/Text").SetColour(colour);
    Find<Image>("MiddleInfo/Right/Root/Guild/Image").SetColour(colour);
    SetShown("MiddleInfo/Right/Root/Guild/Lock", bLocked);
}

void UILobby::ShowChat()
{
    const ChatData& chat = Player().Chat();
    const ChatEntry& newest = chat.GetChannel(chat.GetShownChannel()).back();
    if (newest.text.empty())
        return;
    auto& name = Find<Text>("BottomInfo/Root/Chat/Line/Name");
    auto& text = Find<Text>("BottomInfo/Root/Chat/Line/Text");
    name.SetText(fmt::format("[Lv.{} {}]", newest.level, newest.nickName));
    text.SetText(newest.text);
    const float left = name.GetObject().GetPosition().x + name.GetTextSize().x + 12;
    text.GetObject().SetX(left);
    text.GetObject().SetSizeDelta(
        {Find("BottomInfo/Root/Chat/Line").GetSize().x / 2 - left, name.GetObject().GetSize().y});
}

void UILobby::RefreshDots()
{
    m_secondsToDots = 0;
}

// --- each frame ---

void UILobby::OnUpdate()
{
    HandleInput();
    ShowAdBuffs();
    ShowRewards();
    m_secondsToDots -= Clock::Get().GetDelta();
    if (m_secondsToDots > 0)
        return;
    m_secondsToDots = DotInterval;
    m_menu->Refresh();
    SetShown("MiddleInfo/Buff/Root/StartBuff", Player().AdBuffs().GetStartBonusPercent() > 0);
    SetShown("MiddleInfo/Right/Root/ShopSpecial", ShopPurchaseState::HasProductOnSale(ShopType::SPECIAL_SHOP));
    ShowLobbyDots(*this);
}

// The joystick moves the party. In TOUCH_DUNGEON, taps hit the monsters.
void UILobby::HandleInput()
{
    BattleContext& context = Battle().GetContext();
    const Vec2 direction = m_joystick->GetDirection();
    context.joystick = direction;
    const int side = direction.x <= 0 ? 0 : 1;
    for (int mark = 0; mark < 4; ++mark)
        SetShown(fmt::format("Floating Joystick/Background/{}", mark),
                 direction != Vec2{} && mark == side + (direction.y >= 0 ? 0 : 2));

    const auto touch = PointerInput::Get().GetTouch();
    if (Battle().GetBattleType() != BattleType::TOUCH_DUNGEON || !PointerInput::Get().WasPressed() || !touch)
        return;
    const CameraView& view = BattleDisplay::Instance().GetCamera().GetView();
    const CameraView::Ray ray = view.GetRay(*touch);
    context.touch = {ray.origin, ray.direction};
    BattleDisplay::Instance().OnAreaEffect({.position = view.FindGround(*touch).value_or(Vec3())}, "TouchDungeonSword");
}

void UILobby::ShowAdBuffs()
{
    for (const AdBuffType type : EnumMembers<AdBuffType>())
        SetShown(fmt::format("MiddleInfo/Buff/Root/AdBuff/Item ({})/Dimmed", ToInt(type) + 1),
                 !Player().AdBuffs().IsActive(type));
}

// The newest line stands on top and pushes the others down.
void UILobby::ShowRewards()
{
    m_secondsToReward -= Clock::Get().GetDelta();
    if (m_secondsToReward > 0)
        return;
    m_secondsToReward = RewardInterval;
    for (const GoodsType goods : EnumMembers<GoodsType>()) {
        const double amount = std::exchange(m_rewards[goods], 0);
        if (amount <= 0)
            continue;
        for (size_t i = m_rewardTexts.size() - 1; i > 0; --i)
            m_rewardTexts[i]->CopyItem(*m_rewardTexts[i - 1]);
        m_rewardTexts.front()->Reset(goods, amount, RewardSeconds);
    }
}

// --- the battle ---

void UILobby::OnBattleChanged(BattleType type)
{
    m_battle->ShowBattle(type);
    const bool bRoad = !Battle().IsInDungeon();
    for (const char* column : {"MiddleInfo/Buff", "MiddleInfo/Right", "Guide", "Menu"})
        SetShown(column, bRoad);
    Find("BottomInfo/Root").SetY(bRoad ? 0 : BattleBarY);
    SetShown("Floating Joystick", type != BattleType::TOUCH_DUNGEON);
    if (GetBattleTypeInfo(type).IsDuel())
        Open<UIPopupArenaReady>();
}

void UILobby::OnPartyChanged()
{
    RefreshChar();
    m_battle->SuppressAutoStoppedHint();
    if (auto* meter = Opened<UIPopupDPS>())
        meter->Reset(); // the party has no damage yet, so the time restarts, too
}

void UILobby::OnStageBossAppeared()
{
    m_menu->HideAutoStoppedNote(); // it would cover the state of the battle
    m_battle->ShowBoss();
}

void UILobby::OnStageBossEnded(bool bClear)
{
    m_battle->ShowBossEnd(bClear);
    if (!bClear && !Player().StateFlags().IsAutoBoss())
        m_menu->ShowUpgradeHint(m_battle->HasAutoStopped());
}

void UILobby::OnReward(GoodsType goods, double amount)
{
    if (!GameOptions::Instance().IsSleep())
        m_rewards[goods] += amount;
}

void UILobby::OnBattleEnded(const BattleResult& result)
{
    ShowResult(result);
}

// --- buttons ---

void UILobby::OnClickChat()
{
    if (Player().ServerConfig().IsClosed(ServerConfigKind::Chat))
        return UIManager::Instance().ShowPopupOK(GetText(TextId::FeatureMaintenance));
    OpenScreen(PopupId::UIPopupChat);
    m_menu->HideSubMenu();
}

Task<> UILobby::OnClickGuild()
{
    const PlayerData& player = Player();
    if (player.ServerConfig().IsClosed(ServerConfigKind::Guild)) {
        UIManager::Instance().ShowPopupOK(GetText(TextId::FeatureMaintenance));
        co_return;
    }
    if (!RequireStage(GameConstants::GuildUnlockStage))
        co_return;
    player.Story().AddProgress(StoryProgressType::GUILD, 1);
    co_await OpenGuildAsync();
}

void UILobby::ShowDeck()
{
    const int current = Player().Characters().GetCurrentDeckIndex();
    SetText("Menu/Deck/Slot/Text", std::to_string(current + 1));
    for (int deck = 0; deck < GameConstants::CharDeckCount; ++deck)
        SetLit(Find(fmt::format("Menu/Deck/DeckOn/GridSlot/Slot ({})", deck + 1)), deck == current);
}

void UILobby::ShowDeckSelect()
{
    if (!m_menu->HideSubMenu())
        SetShown("Menu/Deck/DeckOn", true);
}

void UILobby::HideDeckSelect()
{
    SetShown("Menu/Deck/DeckOn", false);
}

void UILobby::SelectDeck(int deck)
{
    HideDeckSelect();
    Player().Characters().SetCurrentDeckIndex(deck);
    Player().Characters().ApplyDeckChangeAsync().Forget();
}

} // namespace lantern
