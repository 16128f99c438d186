#include "features/growth/screens/GrowDicePage.h"

#include "core/constants/Assets.h"
#include "core/constants/Growth.h"
#include "core/GameNumber.h"
#include "core/GameOptions.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "player/PlayerData.h"
#include "ui/SoundService.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {

constexpr double RollInterval = 0.2;

BossRaidDiceRoll& Dice()
{
    return Player().BossRaidDice();
}

} // namespace

void GrowDicePage::OnCreate()
{
    m_button = &Find("LevelUp").AddComponent<RepeatButton>();
    m_button->SetAsyncStep(
        {.delay = 0.2, .interval = RollInterval}, [this] { return RollAsync(); },
        [this] {
            m_bAutoRolling = GameOptions::Instance().GetBossRaidPlayAll() && Dice().CanRoll();
            m_time = 0;
        });
    SetText("LevelUp/TextPrice", std::to_string(GameConstants::BossRaidRollCost));
    Bind("btnCheck", &GrowDicePage::TogglePlayAll);
    Find("BtnDesc").GetOrAddComponent<Button>().SetOnClick(
        [] { UIManager::Instance().OpenScreen(PopupId::UIPopupGrowBossRaidRateInfo); });
}

void GrowDicePage::Refresh(ListScroll)
{
    ShowDice(false);
}

void GrowDicePage::ShowDice(bool bFlash) const
{
    const BossRaidDiceRoll::Dice& dice = Dice().GetDice();
    const bool bRolled = dice.front() > 0;
    const double bonus = std::round(Dice().GetStat() * 100) / 100; // a sum of hundredths, which aren't exact
    SetText("BgSum/TextSum", GameUtil::Format(GetText(TextId::RaidStatBonus), bonus));
    SetShown("Result", bRolled);
    SetText("Result/TextResult", GetText(ToInt(TextId::DiceNoMatch) + ToInt(Dice().GetCombo())));
    SetShown("LevelUp/Noti", Dice().CanRoll());
    SetShown("LevelUp/Dimmed", !Dice().CanRoll());
    SetShown("btnCheck/Check", GameOptions::Instance().GetBossRaidPlayAll());
    for (int index = 0; index < GameConstants::BossRaidDiceCount; ++index) {
        const std::string card = fmt::format("Card/Item ({})", index + 1);
        SetShown(card + "/Icon", bRolled);
        SetShown(card + "/Effect", bRolled && std::ranges::count(Dice().GetMarkedDice(), index) > 0);
        if (!bRolled)
            continue;
        Find<Image>(card + "/Icon")
            .SetSprite(GetSprite(fmt::format("{}{}", GameConstants::IconBossRaidCard, dice.at(index))));
        if (!bFlash)
            continue;
        auto& fade = Find<Image>(card + "/Fade");
        fade.GetObject().SetActive(true);
        fade.SetAlpha(0.7f);
        Tween::Alpha(fade, 0, 0.1f, Ease::InSine);
    }
    if (bFlash)
        for (const char* path : {"BgSum/TextSum", "Result/TextResult"})
            Tween::ShakeScale(Find(path), 0.1f, 1.3f, 13);
}

Task<> GrowDicePage::RollAsync()
{
    if (co_await Dice().RollAsync()) {
        ShowDice(true);
        SoundService::Instance().PlaySound(SoundId::UI_BUTTON_OK);
        SoundService::Instance().PlaySound(SoundId::UI_LEVEL_UP);
        co_return;
    }
    m_bAutoRolling = false;
    if (!UIManager::Instance().GetMessageSystemActive())
        ShowMessage(TextId::NotEnoughRaidCoins);
}

void GrowDicePage::OnUpdate()
{
    if (!m_bAutoRolling || m_button->IsHeld())
        return;
    m_time += Clock::Get().GetDelta();
    if (m_time < RollInterval)
        return;
    m_time = 0;
    if (!m_button->TryStep())
        m_bAutoRolling = false;
}

void GrowDicePage::TogglePlayAll()
{
    m_bAutoRolling = false;
    GameOptions& options = GameOptions::Instance();
    options.SetBossRaidPlayAll(!options.GetBossRaidPlayAll());
    SetShown("btnCheck/Check", options.GetBossRaidPlayAll());
}

} // namespace lantern
