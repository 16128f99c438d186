// What a script expects of the game:
//
//     text Claim all        some text that is shown holds these words; `no text ...` is the opposite
//     shown UIPopupPost     `hidden ...` also holds when there is no such thing
//     Gold >= 100           a value of the game, or the text of a thing; also = != < > <=
#pragma once

#include <functional>
#include <string>

namespace lantern {

// Returns a check that tells what is wrong at the moment, or nothing. Throws ScriptError for an invalid expectation.
std::function<std::string()> ReadExpectation(const std::string& what);

} // namespace lantern
