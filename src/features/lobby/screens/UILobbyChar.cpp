#include "features/lobby/screens/UILobbyChar.h"

#include "battle/BattleModeManager.h"
#include "core/constants/Party.h"
#include "engine/motion/Tween.h"
#include "features/characters/CharacterCollection.h"
#include "player/PlayerData.h"
#include "ui/shared/RewardAnimations.h"
#include "ui/shared/StageUnlock.h"
#include "ui/SoundService.h"
#include "ui/SpriteAtlasCache.h"

#include <utility>

namespace lantern {

namespace {

constexpr double UnlockDelay = 1.8;

const BattleUnit& GetUnit(int index)
{
    return BattleModeManager::Get().GetTeam(TeamSide::PLAYER).GetUnit(index);
}

} // namespace

void UILobbyChar::OnCreate()
{
    m_gauge.Create(*this, "HPGauge");
    m_die = &Find("Die");
    m_coolTime = &Find<Image>("CoolTime");
    GetObject().GetOrAddComponent<Button>().SetOnClick([this] { OnClickSlot(); });
}

int UILobbyChar::GetUnlockStage() const
{
    constexpr int InitialSlots =
        GameConstants::TeamUnitCount - static_cast<int>(GameConstants::SlotUnlockStages.size());
    return m_nIndex < InitialSlots ? 0 : GameConstants::SlotUnlockStages.at(m_nIndex - InitialSlots);
}

void UILobbyChar::Reset(int index)
{
    m_nIndex = index;
    const int charId = GetUnit(index).GetCharId();
    const bool bEmpty = charId <= 0;
    const bool bLocked = !IsStageReached(GetUnlockStage());
    if (std::exchange(m_bLocked, bLocked) && !bLocked)
        ShowUnlockedAsync().Forget();
    SetShown("IconMask/Icon", !bEmpty);
    SetShown("IconMask/Frame", !bEmpty);
    SetShown("HPGauge", !bEmpty);
    SetShown("IconMask/Empty", bEmpty);
    SetShown("IconMask/Lock", bEmpty && bLocked);
    SetShown("IconMask/EmptyEffect", bEmpty && !bLocked);
    if (const OwnedCharacter* hero = bEmpty ? nullptr : Player().Characters().GetCharacter(charId)) {
        Find<Image>("IconMask/Icon").SetSprite(GetSprite(hero->GetIconName()));
        Find<Image>("IconMask/Frame").SetSprite(GetRarityFrame(hero->GetRarity()));
    }
    OnUpdate();
}

// After the animation of the stage that has unlocked it.
Task<> UILobbyChar::ShowUnlockedAsync()
{
    co_await Delay(UnlockDelay);
    ShowGain(GetObject());
    Tween::ShakeScale(GetObject(), 0.8f, 4, 20);
    SoundService::Instance().PlaySound(SoundId::UI_BOX_OPENED);
}

void UILobbyChar::OnUpdate()
{
    const BattleUnit& unit = GetUnit(m_nIndex);
    const bool bFilled = unit.GetCharId() > 0;
    m_die->SetActive(bFilled && unit.IsDead());
    m_coolTime->GetObject().SetActive(bFilled && unit.GetSkills().size() > 1);
    if (!bFilled)
        return;
    m_gauge.Show(unit);
    if (unit.GetSkills().size() <= 1)
        return;
    const UnitSkillSlot& skill = unit.GetSkills()[1];
    const float coolTime = skill.GetFirstRow().GetCoolTime();
    m_coolTime->SetFill(coolTime > 0 ? skill.GetTimer() / coolTime : 0);
}

void UILobbyChar::OnClickSlot()
{
    if (GetUnit(m_nIndex).GetCharId() <= 0)
        RequireStage(GetUnlockStage());
}

} // namespace lantern
