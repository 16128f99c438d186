// Every text in every language, with places for the same values.
#include "Checker.h"

#include <algorithm>

namespace lantern {

namespace {

// "{0} of {1}" has the places 0 and 1.
std::set<char> FindPlaces(const std::string& text)
{
    std::set<char> places;
    for (auto place = text.find('{'); place != text.npos; place = text.find('{', place + 1))
        if (place + 2 < text.size() && text[place + 2] == '}')
            places.insert(text[place + 1]);
    return places;
}

} // namespace

void CheckTexts(Checker& checker)
{
    const std::vector<TextList>& languages = checker.GetSources().GetTexts();
    const std::map<int, std::string>& english = languages.front().texts;
    for (const TextList& list : languages) {
        for (const auto& [id, text] : list.texts) {
            const std::string place = fmt::format("Text {}, {}", id, list.column);
            const auto original = english.find(id);
            if (original == english.end())
                checker.Fail(place, "there is no English text");
            else if (FindPlaces(text) != FindPlaces(original->second))
                checker.Fail(place, "its places for values are not those of the English text");
            if (text.empty())
                checker.Fail(place, "it is empty");
        }
        for (const auto& [id, text] : english)
            if (!list.texts.contains(id))
                checker.Fail(fmt::format("Text {}, {}", id, list.column), "it is missing");
    }
}

} // namespace lantern
