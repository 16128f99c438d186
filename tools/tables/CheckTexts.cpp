// Checks texts in all languages: placeholders and number formats.
#include "Checker.h"
#include "core/GameNumber.h"
#include "core/GameOptions.h"

#include <algorithm>
#include <regex>

namespace lantern {

namespace {

// "{0} of {1}" has the placeholders 0 and 1.
std::set<char> FindPlaceholders(const std::string& text)
{
    std::set<char> placeholders;
    for (auto position = text.find('{'); position != text.npos; position = text.find('{', position + 1))
        if (position + 2 < text.size() && text[position + 2] == '}')
            placeholders.insert(text[position + 1]);
    return placeholders;
}

// Numbers with four digits or more, as written, including those with placeholders such as "{0}0,000".
std::vector<std::string> FindNumbers(const std::string& text)
{
    static const std::regex grouped("\\d+(?:(?:[.,' ]|\u00A0|\u202F)\\d{3})+(?!\\d)|\\d{4,}");
    const std::string filled = GameUtil::Format(text, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1);
    return {std::sregex_token_iterator(filled.begin(), filled.end(), grouped), {}};
}

// Levels and stages have no separators, amounts have those of the language. The English text decides which it is.
void CheckNumbers(Checker& checker, const std::string& location, const std::string& text, const std::string& english)
{
    std::set<std::string> known;
    for (const std::string& number : FindNumbers(english)) {
        std::string digits = number;
        std::erase(digits, ',');
        known.insert(digits == number ? digits : GameUtil::FormatThousands(std::int64_t(std::stoll(digits))));
    }
    for (const std::string& number : FindNumbers(text))
        if (!known.contains(number))
            checker.Fail(location, "the number {} isn't in the English text, or has wrong separators", number);
}

} // namespace

void CheckTexts(Checker& checker)
{
    const std::vector<TextList>& languages = checker.GetSources().GetTexts();
    const std::map<int, std::string>& english = languages.front().texts;
    for (const TextList& list : languages) {
        GameUtil::SetThousandsSeparator(GameOptions::GetThousandsSeparator(list.language));
        for (const auto& [id, text] : list.texts) {
            const std::string location = fmt::format("Text {}, {}", id, list.column);
            const auto original = english.find(id);
            if (original == english.end())
                checker.Fail(location, "the English text is missing");
            else if (FindPlaceholders(text) != FindPlaceholders(original->second))
                checker.Fail(location, "its placeholders differ from the English text");
            else
                CheckNumbers(checker, location, text, original->second);
            if (text.empty())
                checker.Fail(location, "it is empty");
        }
    }
}

} // namespace lantern
