// A chat message with its author's picture. A tap opens the dialog to block or report the author.
#pragma once

#include "features/social/ChatData.h"
#include "ui/View.h"

namespace lantern {

class UIPopupProfileItem;

class UIPopupChatItem : public View
{
public:
    void Reset(const ChatEntry& entry);
    const ChatEntry& GetEntry() const { return m_entry; }

    void OnCreate() override;

private:
    void ShowText(const ChatEntry& entry);
    void OnClick() const;

    UIPopupProfileItem* m_profile = nullptr;
    ChatEntry m_entry;
};

} // namespace lantern
