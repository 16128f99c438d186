#include "tables/TableText.h"

#include "core/LogUtil.h"
#include "tables/TableRow.h"

namespace lantern {

std::string_view GetTextColumn(LanguageType language)
{
    static constexpr EnumArray<LanguageType, std::string_view> Columns{
        {"english", "english", "korea", "japan", "china", "chinasim", "german", "french", "italian", "spanish",
         "portuguese", "russian", "indonesian", "vietnamese", "thai"}};
    return language > LanguageType::NONE && language < LanguageType::MAX ? Columns[language] : Columns.front();
}

void TableText::Load(const nlohmann::json& rows, LanguageType language)
{
    const std::string_view column = GetTextColumn(language);
    m_texts.clear();
    m_texts.reserve(rows.size());
    for (std::size_t number = 0; number < rows.size(); ++number) {
        const TableRow row("Text", number, rows[number]);
        int id = 0;
        row.Read("id", id);
        const auto text = rows[number].find(column);
        std::string& content = m_texts[id];
        if (text == rows[number].end())
            content = "NULL NULL NULL NULL NULL NULL";
        else
            content = text->is_string() ? text->get<std::string>() : std::string();
    }
}

const std::string& TableText::GetText(int id) const
{
    static const std::string missing = "NULL";
    const auto text = m_texts.find(id);
    if (text != m_texts.end())
        return text->second;
    LogUtil::Log("TableText Null Key: {}", id);
    return missing;
}

} // namespace lantern
