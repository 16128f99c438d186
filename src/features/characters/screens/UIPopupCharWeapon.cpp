/*
 * Lets the player raise the stats of a hero's weapon one at a time. Reset picks the hero and the
 * first stat, and Select stores the stat and refreshes. The overrides give UpgradeScreen the
 * price, the upgrade and the display, and all of them work on m_hero and m_eCharWeaponType, so
 * Reset has to come first.
 */
#include "features/characters/screens/UIPopupCharWeapon.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/characters/OwnedCharacter.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ModelSlot.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCharWeapon);

namespace {

// Indexed by WeaponStatType, so the texts must stay in the order of its members.
constexpr EnumArray<WeaponStatType, TextId> Names{
    {TextId::DamageBonus, TextId::WeaponHp, TextId::StatAccuracy, TextId::StatEvasion}};

std::string GetItemPath(WeaponStatType type)
{
    // The objects are numbered from 1 and the enum from 0: the member with value 0 is "(1)".
    return fmt::format("Item/UIPopupCharWeaponItem ({})", ToInt(type) + 1);
}

} // namespace

UIPopupCharWeapon::UIPopupCharWeapon()
    : UpgradeScreen({.goods = GoodsType::TOWER_STONE,
                     .notEnough = TextId::NotEnoughWeaponStones,
                     .held = "WeaponStone/Text",
                     .button = "btnLevelUp",
                     .help = PopupId::UIPopupCharWeaponDesc})
{
}

void UIPopupCharWeapon::OnCreate()
{
    UpgradeScreen::OnCreate();
    for (const WeaponStatType type : EnumMembers<WeaponStatType>())
        Bind(GetItemPath(type), &UIPopupCharWeapon::Select, type);
}

void UIPopupCharWeapon::Reset()
{
    m_hero = &UIPopupCharView::FindHero();
    ShowModel(Find("Item/Char/Char"), m_hero->GetModelName());
    // Comes last, because its refresh already reads m_hero.
    Select(WeaponStatType::DAMAGE_UP);
}

void UIPopupCharWeapon::Select(WeaponStatType type)
{
    m_eCharWeaponType = type;
    Refresh();
}

std::optional<double> UIPopupCharWeapon::GetPrice() const
{
    // The hero's ascensions cap the level: with 3 ascensions a stat at level 3 has no price, and a
    // hero without ascensions can't raise any.
    const bool bHighest = m_hero->GetWeapon(m_eCharWeaponType).GetLevel() >= m_hero->GetTranscend();
    return bHighest ? std::nullopt : std::optional(m_hero->GetWeaponLevelUpCost(m_eCharWeaponType));
}

UpgradeResult UIPopupCharWeapon::LevelUp()
{
    return m_hero->LevelUpWeapon(m_eCharWeaponType);
}

void UIPopupCharWeapon::ShowLevels()
{
    for (const WeaponStatType type : EnumMembers<WeaponStatType>()) {
        SetShown(GetItemPath(type) + "/On", type == m_eCharWeaponType);
        SetText(GetItemPath(type) + "/TextLevel", fmt::format("Lv.{}", m_hero->GetWeapon(type).GetLevel()));
    }
    const int level = m_hero->GetWeapon(m_eCharWeaponType).GetLevel();
    SetText("Info/Have/TextTitle", fmt::format("Lv.{}/{}", level, m_hero->GetTranscend()));
    SetText("Info/Have/TextDesc", GetText(Names[m_eCharWeaponType]));
    // Formats the bonus at the current level plus extraLevels, so 0 is the present value and 1 the
    // next.
    const auto bonus = [this](int extraLevels) {
        return GameUtil::FormatDecimals(m_hero->GetWeaponStat(m_eCharWeaponType, extraLevels)) + "%";
    };
    // A missing price means the highest level, so a dash stands in for the next value.
    SetText("Info/Have/TextValue", fmt::format("{} <color=green>▶ {}</color>", bonus(0), GetPrice() ? bonus(1) : "-"));
}

} // namespace lantern
