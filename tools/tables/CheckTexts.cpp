// Every text in every language, with places for the same values, and numbers as the screens around it write them.
#include "Checker.h"
#include "core/GameNumber.h"
#include "core/GameOptions.h"

#include <algorithm>
#include <regex>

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

// Those of four digits and more, as they stand there. "{0}0,000" is one, too.
std::vector<std::string> FindNumbers(const std::string& text)
{
    static const std::regex grouped("\\d+(?:(?:[.,' ]|\u00A0|\u202F)\\d{3})+(?!\\d)|\\d{4,}");
    const std::string filled = GameUtil::Format(text, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1);
    return {std::sregex_token_iterator(filled.begin(), filled.end(), grouped), {}};
}

// A level or a stage is written without separators, an amount with those of the language: as the English text has it.
void CheckNumbers(Checker& checker, const std::string& place, const std::string& text, const std::string& english)
{
    std::set<std::string> known;
    for (const std::string& number : FindNumbers(english)) {
        std::string digits = number;
        std::erase(digits, ',');
        known.insert(digits == number ? digits : GameUtil::FormatThousands(std::int64_t(std::stoll(digits))));
    }
    for (const std::string& number : FindNumbers(text))
        if (!known.contains(number))
            checker.Fail(place, "the number {} is written otherwise elsewhere, or isn't in the English text", number);
}

} // namespace

void CheckTexts(Checker& checker)
{
    const std::vector<TextList>& languages = checker.GetSources().GetTexts();
    const std::map<int, std::string>& english = languages.front().texts;
    for (const TextList& list : languages) {
        GameUtil::SetThousandsSeparator(GameOptions::GetThousandsSeparator(list.language));
        for (const auto& [id, text] : list.texts) {
            const std::string place = fmt::format("Text {}, {}", id, list.column);
            const auto original = english.find(id);
            if (original == english.end())
                checker.Fail(place, "the English text is missing");
            else if (FindPlaces(text) != FindPlaces(original->second))
                checker.Fail(place, "its places for values are not those of the English text");
            else
                CheckNumbers(checker, place, text, original->second);
            if (text.empty())
                checker.Fail(place, "it is empty");
        }
        for (const auto& [id, text] : english)
            if (!list.texts.contains(id))
                checker.Fail(fmt::format("Text {}, {}", id, list.column), "missing");
    }
}

} // namespace lantern
