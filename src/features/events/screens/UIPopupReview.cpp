#include "features/events/screens/UIPopupReview.h"

#include "core/Edition.h"
#include "core/GoodsTypes.h"
#include "engine/device/Device.h"
#include "player/PlayerData.h"
#include "player/UserStateFlags.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ClaimFlow.h"

namespace lantern {

LANTERN_SCREEN(UIPopupReview);

void UIPopupReview::OnCreate()
{
    Bind("BtnNo", &UIPopupReview::OnClickEsc);
    Bind("BtnOk", &UIPopupReview::OnClickOk);
}

Task<> UIPopupReview::OnClickOk()
{
    OpenLink(GameConstants::StorePageUrl);
    OnClickEsc();
    UserStateFlags& flags = Player().StateFlags();
    if (flags.IsReviewReceived())
        co_return;
    flags.SetReviewReceived(true);
    co_await ClaimAsync({{GoodsType::CHAR_MYTH, 1}}, RewardAddType::USER_ONCE);
}

} // namespace lantern
