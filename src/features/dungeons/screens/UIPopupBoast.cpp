#include "features/dungeons/screens/UIPopupBoast.h"

#include "cloud/CloudStoreService.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/dungeons/screens/UIPopupDungeon.h"
#include "player/PlayerData.h"
#include "player/ServerConfig.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupBoast);

void UIPopupBoast::OnCreate()
{
    Bind("BtnOk", &UIPopupBoast::OnClickOk);
}

void UIPopupBoast::Reset(std::string record)
{
    SetText("Message", GameUtil::Format(GetText(TextId::AskPostRecord), record));
    m_record = std::move(record);
}

Task<> UIPopupBoast::OnClickOk()
{
    if (Player().ServerConfig().IsClosed(ServerConfigKind::Chat)) // chat is under maintenance
        co_return ShowMessage(TextId::FeatureMaintenance);
    std::string record = std::exchange(m_record, ""); // a second tap finds nothing to say
    if (record.empty())
        co_return;
    ChatChannels& chat = Cloud().Chat();
    if (!chat.IsSubscribed(ChatChannelType::WORLD))
        chat.Subscribe(ChatChannelType::WORLD);
    if (!co_await chat.SendAsync(ChatChannelType::WORLD, record, ChatSystemType::TOUCH_DUNGEON)) {
        m_record = std::move(record);
        co_return;
    }
    if (!IsOpen()) // closed while the message was being sent
        co_return;
    OnClickEsc();
    if (auto* dungeons = Opened<UIPopupDungeon>())
        dungeons->OnClickEsc();
    UIManager::Instance().OpenScreen(PopupId::UIPopupChat);
}

} // namespace lantern
