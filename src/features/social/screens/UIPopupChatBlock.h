// Somebody who has said something: who he is, and what to do when one would rather not hear him.
#pragma once

#include "engine/async/Task.h"
#include "features/social/ChatData.h"
#include "tables/TableManager.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupProfileItem;

class UIPopupChatBlock : public UIPopupBase
{
public:
    void Reset(const ChatEntry& entry);

    void OnCreate() override;

private:
    Task<> OnClickInfo();
    Task<> OnClickBlock();
    Task<> OnClickReport();
    void ShowMessageAbout(TextId text) const;

    UIPopupProfileItem* m_profile = nullptr;
    ChatEntry m_entry;
};

} // namespace lantern
