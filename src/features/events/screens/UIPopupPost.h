// The mailbox: claims mails one by one or all at once.
#pragma once

#include "engine/async/Task.h"
#include "ui/shared/ListScreen.h"
#include "ui/shared/UIGoodsItem.h"

namespace lantern {

class PostMailEntry;

class UIPopupPostItem : public View
{
public:
    void Reset(const PostMailEntry& mail) const;
};

class UIPopupPost : public ListScreen
{
public:
    void OnCreate() override;

private:
    void Show(ListScroll scroll) override;
    Task<> ReceiveAsync(size_t index); // index among all mails
    Task<> OnClickReceiveAll();

    RowList<UIPopupPostItem> m_mails;
};

} // namespace lantern
