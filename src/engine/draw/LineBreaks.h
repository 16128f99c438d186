// Line breaking: finds where a line of text may end, for all languages of the game.
#pragma once

#include <string_view>
#include <vector>

namespace lantern {

// For each character, whether a new line may begin with it.
void FindLineBreaks(std::u32string_view text, std::vector<char>& breaks);

} // namespace lantern
