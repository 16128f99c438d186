// Server selection, grouped by country.
#pragma once

#include "core/AppTypes.h"
#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class ServerRow;

class UIPopupServerTab : public View
{
public:
    void Reset(ServerCountry country, bool bSelected);
};

class UIPopupServerItem : public View
{
public:
    void Reset(const ServerRow& server);
};

class UIPopupServer : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(ServerType server); // opens at its country

private:
    void ShowCountry(ServerCountry country);
    void ChooseServer(ServerType server);

    RowList<UIPopupServerTab> m_tabs;
    RowList<UIPopupServerItem> m_servers;
};

} // namespace lantern
