// The message box: one button, yes and no, or the call for an update that can't be put away. There is one; a new
// message takes the place of the old one.
#pragma once

#include "core/ScreenTypes.h"
#include "core/TextId.h"
#include "ui/UIPopupBase.h"

#include <functional>
#include <string>

namespace lantern {

// One of two ways to go on.
struct ConfirmButton
{
    TextId label;
    std::function<void()> callback;
};

class UIPopupConfirm : public UIPopupBase
{
public:
    void Reset(ConfirmKind kind, const std::string& text, std::function<void()> callback);
    void Reset(ConfirmKind kind, const std::string& text, std::function<void()> callback, TextId button);
    void Close() { UIPopupBase::OnClickEsc(); } // without an answer
    bool Says(const std::string& text) const { return m_eKind == ConfirmKind::OK && m_text == text; }

    void Reset(const std::string& text, ConfirmButton yes, ConfirmButton no);

    void OnCreate() override;
    void OnClickEsc() override; // "No", and the back key

private:
    void OnClickConfirm();

    ConfirmKind m_eKind = ConfirmKind::NONE;
    std::string m_text;
    std::function<void()> m_callback;
    std::function<void()> m_onNo;
};

} // namespace lantern
