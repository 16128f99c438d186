// Where a line of text may end, in the scripts of all languages that the game speaks.
#pragma once

#include <string_view>
#include <vector>

namespace lantern {

// For each letter, whether a new line may begin with it.
void FindLineBreaks(std::u32string_view text, std::vector<char>& breaks);

} // namespace lantern
