// Asks whether to post a record in the world chat.
#pragma once

#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

#include <string>

namespace lantern {

class UIPopupBoast : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(std::string record); // text of the chat message

private:
    Task<> OnClickOk();

    std::string m_record;
};

} // namespace lantern
