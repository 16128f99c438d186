#include "features/events/screens/UIPopupRepeatEvent.h"

#include "core/GoodsTypes.h"
#include "core/TextId.h"
#include "ui/ScreenClasses.h"

#include <array>

namespace lantern {

LANTERN_SCREEN(UIPopupRepeatEvent);

namespace {

constexpr std::array Pages = {MissionsTab<QuestType::REPEAT_EVENT>, ShopTab<ShopType::REPEAT_EVENT>,
                              PassTab<GetPass<EventType::REPEAT_EVENT>, TextId::EventTokensSpent>};
constexpr std::array Goods = {EventScreen::GoodsLabel{"Goods/Goods/Text", GoodsType::REPEAT_EVENT}};

} // namespace

UIPopupRepeatEvent::UIPopupRepeatEvent() : EventScreen(Pages, Goods) {}

} // namespace lantern
