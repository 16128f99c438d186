/*
 * Acts on the author of one chat message. Reset copies the message and fills in the picture, level
 * and name; the buttons then work from that copy, whatever happens to the row that was tapped.
 * Blocking changes the list in ChatData directly and saves the player afterwards.
 */
#include "features/social/screens/UIPopupChatBlock.h"

#include "core/constants/Social.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/social/screens/UIPopupUserInfo.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/UIPopupProfileItem.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

LANTERN_SCREEN(UIPopupChatBlock);

void UIPopupChatBlock::OnCreate()
{
    m_profile = &Find("UIPopupProfileItem").AddComponent<UIPopupProfileItem>();
    Bind("btnInfo", &UIPopupChatBlock::OnClickInfo);
    Bind("btnBlock", &UIPopupChatBlock::OnClickBlock);
    Bind("btnReport", &UIPopupChatBlock::OnClickReport);
}

void UIPopupChatBlock::Reset(const ChatEntry& entry)
{
    m_entry = entry;
    m_profile->Reset(entry.profileId, entry.costumeId, entry.nickName);
    SetText("TextLevel", fmt::format("Lv. {}", entry.level));
    SetText("TextName", entry.nickName);
}

void UIPopupChatBlock::ShowMessageAbout(TextId text) const
{
    UIManager::Instance().ShowMessageSystem(GameUtil::Format(GetText(text), m_entry.nickName));
}

Task<> UIPopupChatBlock::OnClickInfo()
{
    return ShowPopupUserInfo(m_entry.userId, m_entry.server);
}

Task<> UIPopupChatBlock::OnClickBlock()
{
    std::vector<ChatBlockEntry>& blocked = Player().Chat().GetBlockList();
    // Tested before the search, so with a full list even a player who is already on it gets this
    // message.
    if (blocked.size() >= GameConstants::ChatBlockLimit) {
        ShowMessage(TextId::BlockListFull);
        co_return;
    }
    // Compared by id, because nicknames can change. The nickname is stored only to be shown.
    if (std::ranges::find(blocked, m_entry.userId, &ChatBlockEntry::userId) != blocked.end()) {
        ShowMessage(TextId::AlreadyBlocked);
        co_return;
    }
    blocked.push_back({m_entry.userId, m_entry.nickName});
    // The confirmation waits until the save has ended.
    co_await Player().Host().SaveAsync();
    ShowMessageAbout(TextId::PlayerBlocked);
}

// Sends nothing: the message says where to write to.
Task<> UIPopupChatBlock::OnClickReport()
{
    {
        // The braces end the wait display before the message appears.
        const NetworkWait wait(NetworkOpKind::NONE);
        co_await DelayReal(0.3);
    }
    ShowMessageAbout(TextId::ReportByMail);
}

} // namespace lantern
