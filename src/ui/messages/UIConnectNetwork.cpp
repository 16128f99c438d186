#include "ui/messages/UIConnectNetwork.h"

#include "core/TextId.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIConnectNetwork);

void UIConnectNetwork::Reset()
{
    SetText("Sign/Text", GetText(TextId::Connecting));
}

} // namespace lantern
