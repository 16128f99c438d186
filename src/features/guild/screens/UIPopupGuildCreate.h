// Creates a guild: mark, name, description, and who can join.
#pragma once

#include "engine/async/Task.h"
#include "ui/shared/TabBar.h"
#include "ui/UIPopupBase.h"

#include <string>

namespace lantern {

class InputField;

class UIPopupGuildCreate : public UIPopupBase
{
public:
    void OnCreate() override;
    void Refresh() override;

private:
    void ShowLengths() const;
    void OnDescChanged(const std::string& desc);
    void OnClickMark();
    void OnClickCreate();
    Task<> CreateAsync();

    int m_markIndex = 0;
    InputField* m_name = nullptr;
    InputField* m_desc = nullptr;
    TabBar m_joinTypes;
};

} // namespace lantern
