// Dialog about the author of a chat message: open the profile, block the player, or see where to report the player.
#pragma once

#include "engine/async/Task.h"
#include "features/social/ChatData.h"
#include "tables/GameText.h"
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
