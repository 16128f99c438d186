// Changes the player's nickname. The first change is free.
#pragma once

#include "engine/async/Task.h"
#include "tables/GameText.h"
#include "ui/UIPopupBase.h"

#include <optional>
#include <string>

namespace lantern {

class InputField;

// What is wrong with a name; nothing when the player may take it.
std::optional<TextId> ValidateNickName(const std::string& name);

class UIPopupNickName : public UIPopupBase
{
public:
    void Reset();
    void Refresh() override;
    void OnCreate() override;

private:
    void OnClickInputOK();
    Task<> SaveAsync(std::string name, int mileage);

    InputField* m_input = nullptr;
};

} // namespace lantern
