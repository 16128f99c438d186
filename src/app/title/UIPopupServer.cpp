#include "app/title/UIPopupServer.h"

#include "app/title/UITitle.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/LitButton.h"
#include "ui/UIManager.h"

#include <array>

namespace lantern {

LANTERN_SCREEN(UIPopupServer);

namespace {

constexpr std::array Countries{ServerCountry::GLO, ServerCountry::JAP, ServerCountry::KOR, ServerCountry::TAI,
                               ServerCountry::USA, ServerCountry::ASI, ServerCountry::EUR};

const std::string& GetCountryName(ServerCountry country)
{
    return GetText(Tables().GetServers(country).front().GetCountryText());
}

} // namespace

void UIPopupServerTab::Reset(ServerCountry country, bool bSelected)
{
    SetText("Text", GetCountryName(country));
    SetLit(GetObject(), bSelected);
}

void UIPopupServerItem::Reset(const ServerRow& server)
{
    SetText("Text", GameUtil::GetServerName(server.GetServerType()));
    SetShown("New", server.IsNew());
}

void UIPopupServer::OnCreate()
{
    m_tabs.Create(*this, "Server/Content/Item", {});
    m_servers.Create(*this, "Scroll View/Viewport/Content/Item", {.pitch = 165, .margin = 10});
}

void UIPopupServer::Reset(ServerType server)
{
    const ServerRow* row = Tables().GetServer(server);
    ShowCountry(row ? row->GetCountry() : Countries.front());
}

void UIPopupServer::ShowCountry(ServerCountry country)
{
    SetText("Background/TextTitle", GetCountryName(country));
    m_tabs.Fill(Countries, [&](UIPopupServerTab& tab, ServerCountry other) {
        tab.Reset(other, other == country);
        tab.SetOnClick([this, other] { ShowCountry(other); });
    });
    m_servers.Fill(Tables().GetServers(country), [this](UIPopupServerItem& item, const ServerRow& server) {
        item.Reset(server);
        item.SetOnClick([this, type = server.GetServerType()] { ChooseServer(type); });
    });
}

void UIPopupServer::ChooseServer(ServerType server)
{
    if (auto* title = dynamic_cast<UITitle*>(UIManager::Instance().GetTitle()))
        title->SetServerSelect(server);
    OnClickEsc();
}

} // namespace lantern
