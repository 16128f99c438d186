// World chat in a language that the player chooses, and guild chat. A third tab has the operators' messages, which also
// appear over all screens.
#pragma once

#include "core/FeatureTypes.h"
#include "engine/async/Task.h"
#include "features/social/screens/UIPopupChatItem.h"
#include "ui/shared/RowList.h"
#include "ui/shared/TabBar.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class InputField;

class UIPopupChat : public UIPopupBase
{
public:
    void Reset();
    void Refresh() override; // after a new message

    void OnCreate() override;

private:
    void ShowTab(ChatChannelType channel);
    Task<> EnterGuildAsync();
    void ShowMessages(ListScroll scroll);
    float GetLengthBefore(const ChatEntry& oldest) const;
    void ShowChatCountryMenu(bool bShown);
    void ChooseCountry(ChatCountry country);
    void OnClickBlockList();
    Task<> SendAsync();
    void ReturnUnsentText();

    TabBar m_tabs;
    RowList<UIPopupChatItem> m_messages; // the newest first, at the bottom
    InputField* m_input = nullptr;
    Routine m_connecting;
};

} // namespace lantern
