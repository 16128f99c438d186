// Pages and addresses that this edition has, for the screens that lead there. Where one is missing the player is told
// something instead.
#pragma once

namespace lantern {

void OpenTerms(); // without a page, what matters of them in a few words
void OpenCommunity();
void CopySupportMail();

} // namespace lantern
