// The block list: players whose chat messages are hidden, with a button to unblock each.
#pragma once

#include "engine/async/Task.h"
#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

#include <string>

namespace lantern {

struct ChatBlockEntry;

class UIPopupChatBlockListItem : public View
{
public:
    void Reset(const ChatBlockEntry& entry);

    void OnCreate() override;

private:
    Task<> OnClickDelete();

    std::string m_userId;
};

class UIPopupChatBlockList : public UIPopupBase
{
public:
    void Refresh() override;

    void OnCreate() override;

private:
    RowList<UIPopupChatBlockListItem> m_rows;
};

} // namespace lantern
