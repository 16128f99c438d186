/*
 * Lists the blocked players and removes one when its button is tapped. Each row remembers only the
 * id of its player, looks it up in ChatData on a tap, saves, and has the whole screen filled
 * again.
 */
#include "features/social/screens/UIPopupChatBlockList.h"

#include "features/social/ChatData.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "ui/ScreenClasses.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UIPopupChatBlockList);

void UIPopupChatBlockList::OnCreate()
{
    m_rows.Create(*this, "Scroll View/Viewport/Content/Item", {.pitch = 130, .margin = 20});
}

void UIPopupChatBlockList::Refresh()
{
    const std::vector<ChatBlockEntry>& blocked = Player().Chat().GetBlockList();
    // Keeps the scroll position, so the list doesn't jump after a player is removed.
    m_rows.Fill(
        blocked, [](UIPopupChatBlockListItem& row, const ChatBlockEntry& entry) { row.Reset(entry); },
        ListScroll::Keep);
    SetShown("Empty", blocked.empty());
    SetShown("TextEmpty", blocked.empty());
}

void UIPopupChatBlockListItem::OnCreate()
{
    Bind("btnDelete", &UIPopupChatBlockListItem::OnClickDelete);
}

void UIPopupChatBlockListItem::Reset(const ChatBlockEntry& entry)
{
    m_userId = entry.userId;
    SetText("TextName", entry.nickName);
}

Task<> UIPopupChatBlockListItem::OnClickDelete()
{
    std::vector<ChatBlockEntry>& blocked = Player().Chat().GetBlockList();
    // The id may be gone already, for example after a second tap. Nothing is erased then, but the
    // save and the refresh still run.
    if (const auto entry = std::ranges::find(blocked, m_userId, &ChatBlockEntry::userId); entry != blocked.end())
        blocked.erase(entry);
    co_await Player().Host().SaveAsync();
    Player().Host().RefreshScreen(PopupId::UIPopupChatBlockList);
}

} // namespace lantern
