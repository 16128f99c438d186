#include "ui/shared/ResetPopup.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {
constexpr double MessageSeconds = 3;
} // namespace

void ResetPopup::OnCreate()
{
    Bind("BtnOk", &ResetPopup::OnClickOk);
}

void ResetPopup::Show(std::string returned, double price) const
{
    SetText("Stone/Text", GameUtil::Format(GetText(TextId::AmountReturned), std::move(returned)));
    SetText("BtnOk/Text", GameUtil::FormatThousands(price));
}

Task<> ResetPopup::OnClickOk()
{
    switch (DoReset()) {
    case UpgradeResult::Done:
        break;
    case UpgradeResult::NothingToDo:
        co_return UIManager::Instance().ShowPopupOK(GetText(TextId::NothingToReset));
    default:
        co_return UIManager::Instance().ShowPopupOK(GetText(TextId::NotEnoughCrystals));
    }
    co_await Player().Host().SaveAsync();
    ShowMessage(TextId::ResetDone, MessageSeconds);
    OnClickEsc();
}

} // namespace lantern
