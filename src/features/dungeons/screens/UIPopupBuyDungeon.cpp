#include "features/dungeons/screens/UIPopupBuyDungeon.h"

#include "core/GameNumber.h"
#include "core/GameOptions.h"
#include "core/GoodsInfo.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/RepeatButton.h"
#include "ui/SoundService.h"
#include "ui/SpriteAtlasCache.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UIPopupBuyDungeon);

namespace {

constexpr int MaxTickets = 50;

} // namespace

void UIPopupBuyDungeon::OnCreate()
{
    for (const char* path : {"Mid/BtnDown", "Mid/BtnUp"}) {
        const int step = Find<Button>(path).GetNumber();
        Find(path).AddComponent<RepeatButton>().SetStep({.delay = 0.2}, [this, step] {
            OnClickUpDown(step);
            SoundService::Instance().PlaySound(SoundId::UI_BUTTON_OK);
        });
    }
    Find<Button>("Mid/BtnMin").SetOnClick([this] { SetCount(1); });
    Find<Button>("Mid/BtnMax").SetOnClick([this] { SetCount(m_nCountMax); });
    Bind("btnCheck", &UIPopupBuyDungeon::ToggleStartAtMaximum);
    Bind("BtnOk", &UIPopupBuyDungeon::OnClickOk);
}

void UIPopupBuyDungeon::Reset(std::string title, GoodsType ticket, std::int64_t tickets, std::function<void(int)> sweep)
{
    m_sweep = std::move(sweep);
    m_nCountMax = static_cast<int>(std::min<std::int64_t>(tickets, MaxTickets));
    SetText("Background/TextTitle", std::move(title));
    Find<Image>("Mid/Item/Icon").SetSprite(GetSprite(GameUtil::GetGoodsIconName(ticket)));
    const bool bMaximum = GameOptions::Instance().GetBuyCountOption();
    SetShown("btnCheck/Check", bMaximum);
    SetCount(bMaximum ? m_nCountMax : 1);
}

void UIPopupBuyDungeon::SetCount(int count)
{
    m_nCount = std::clamp(count, 1, m_nCountMax);
    SetText("Mid/Item/Text", fmt::format("x{}", m_nCount));
    SetText("Mid/Text/Text", fmt::format("{}/{}", m_nCount, m_nCountMax));
}

void UIPopupBuyDungeon::ToggleStartAtMaximum()
{
    GameOptions& options = GameOptions::Instance();
    options.SetBuyCountOption(!options.GetBuyCountOption());
    SetShown("btnCheck/Check", options.GetBuyCountOption());
}

void UIPopupBuyDungeon::OnClickOk()
{
    OnClickEsc();
    m_sweep(m_nCount);
}

} // namespace lantern
