// The conditions of the script commands `expect` and `await`:
//
//     text Claim all        a visible text contains these words; `no text ...` is the opposite
//     shown UIPopupPost     `hidden ...` is also true if the object doesn't exist
//     Gold >= 100           a value of the game, or the text of an object; also = != < > <=
#pragma once

#include <functional>
#include <string>

namespace lantern {

// Returns a check that returns the current error, or an empty text. Throws ScriptError for an invalid expectation.
std::function<std::string()> ParseExpectation(const std::string& expectation);

} // namespace lantern
