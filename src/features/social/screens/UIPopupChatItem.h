// A chat message with its author's picture. A tap tells more about the author.
#pragma once

#include "ui/View.h"

namespace lantern {

class UIPopupProfileItem;
struct ChatEntry;

class UIPopupChatItem : public View
{
public:
    void Reset(const ChatEntry& entry);

    void OnCreate() override;

private:
    void ShowText(const ChatEntry& entry);
    void OnClick() const;

    UIPopupProfileItem* m_profile = nullptr;
    const ChatEntry* m_entry = nullptr; // its place in the channel
};

} // namespace lantern
