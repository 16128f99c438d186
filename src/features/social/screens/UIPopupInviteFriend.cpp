/*
 * Copies an invitation text on each tap and gives a one-time gift on the first. A flag of the
 * player records the gift, and Refresh uses it to dim the item and hide the button's mark.
 */
#include "features/social/screens/UIPopupInviteFriend.h"

#include "core/GoodsTypes.h"
#include "core/TextId.h"
#include "engine/device/Device.h"
#include "player/PlayerData.h"
#include "player/UserStateFlags.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ClaimFlow.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupInviteFriend);

namespace {
const RewardEntry Gift{GoodsType::CRYSTAL, 0, 30000, 30000};
}

void UIPopupInviteFriend::OnCreate()
{
    Find("Item").AddComponent<UIGoodsItem>().Reset(Gift);
    Bind("BtnOk", &UIPopupInviteFriend::OnClickOk);
}

void UIPopupInviteFriend::Refresh()
{
    const bool bReceived = Player().StateFlags().IsInviteFriendReceived();
    SetShown("Item/Dimmed", bReceived);
    SetShown("BtnOk/Noti", !bReceived);
}

// Copies the invitation to the clipboard, because a desktop has no share sheet.
Task<> UIPopupInviteFriend::OnClickOk()
{
    SetClipboard(GetText(TextId::InvitationText));
    ShowMessage(TextId::InvitationCopied);
    UserStateFlags& flags = Player().StateFlags();
    if (flags.IsInviteFriendReceived())
        co_return;
    // Set before the wait for the claim, so that a second tap meanwhile finds the flag and gets no
    // second gift.
    flags.SetInviteFriendReceived(true);
    co_await ClaimAsync({Gift}, RewardAddType::USER_ONCE);
    Refresh();
}

} // namespace lantern
