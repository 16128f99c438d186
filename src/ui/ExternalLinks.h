// Links to pages and addresses outside the game. An edition may lack some; screens then hide their buttons.
#pragma once

namespace lantern {

void OpenTerms(); // or a summary, if there is no page
void OpenCommunity();
bool HasCommunity(); // for the player's language
void CopySupportMail();
bool HasSupportMail();

} // namespace lantern
