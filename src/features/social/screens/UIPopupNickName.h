// A new name for the player. The first one is free.
#pragma once

#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

#include <string>

namespace lantern {

class InputField;

class UIPopupNickName : public UIPopupBase
{
public:
    void Refresh() override;
    void OnCreate() override;

private:
    void OnClickInputOK();
    Task<> SaveAsync(std::string name, int mileage);

    InputField* m_input = nullptr;
};

} // namespace lantern
