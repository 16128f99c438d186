// Asks whether everybody in the world chat may hear of a record.
#pragma once

#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

#include <string>

namespace lantern {

class UIPopupBoast : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(std::string record); // as it will stand in the chat

private:
    Task<> OnClickOk();

    std::string m_record;
};

} // namespace lantern
