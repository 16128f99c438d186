// The mailbox: claims mails one by one or all at once.
#pragma once

#include "engine/async/Task.h"
#include "ui/shared/RowList.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class PostMailEntry;

class UIPopupPostItem : public View
{
public:
    void Reset(const PostMailEntry& mail) const;
};

class UIPopupPost : public UIPopupBase
{
public:
    void Reset() { Show(ListScroll::ToStart); }
    void Refresh() override { Show(ListScroll::Keep); }

    void OnCreate() override;

private:
    void Show(ListScroll scroll);
    Task<> ReceiveAsync(size_t index); // index among all mails
    Task<> OnClickReceiveAll();

    RowList<UIPopupPostItem> m_mails;
};

} // namespace lantern
