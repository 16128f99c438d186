// Pages and addresses that this edition has, for the screens that lead there. A button that leads nowhere is hidden.
#pragma once

namespace lantern {

void OpenTerms(); // without a page, what matters of them in a few words
void OpenCommunity();
bool HasCommunity(); // in the player's language
void CopySupportMail();
bool HasSupportMail();

} // namespace lantern
