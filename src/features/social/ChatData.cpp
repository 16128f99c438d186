#include "features/social/ChatData.h"

#include <ranges>

namespace lantern {

void ChatData::Init()
{
    m_channels.fill({});
    m_blocked.clear();
    m_chatBanDate = 0;
    m_bUpdated = false;
}

// Blocked players stand in the document as one text: "id:name,id:name".

std::string ChatData::WriteBlockList() const
{
    std::string text;
    for (const ChatBlockEntry& entry : m_blocked)
        text += (text.empty() ? "" : ",") + entry.userId + ":" + entry.nickName;
    return text;
}

void ChatData::ReadBlockList(std::string_view text)
{
    m_blocked.clear();
    for (const auto part : std::views::split(text, ',')) {
        const std::string_view entry(part.begin(), part.end());
        const std::size_t colon = entry.find(':');
        if (colon != std::string_view::npos && entry.find(':', colon + 1) == std::string_view::npos)
            m_blocked.push_back({std::string(entry.substr(0, colon)), std::string(entry.substr(colon + 1))});
    }
}

void ChatData::VisitFields(DocumentFields& document)
{
    document.Optional("ChatBlock1", WriteBlockList(), [this](const std::string& text) { ReadBlockList(text); });
    if (document.IsLoading()) // set by the operators alone
        document.Optional("ChatBlockTime", m_chatBanDate);
}

} // namespace lantern
