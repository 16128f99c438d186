// The message box: OK, yes and no, or a required update that can't be closed. There is only one: a new message replaces
// the last one.
#pragma once

#include "core/ScreenTypes.h"
#include "core/TextId.h"
#include "ui/UIPopupBase.h"

#include <functional>
#include <string>

namespace lantern {

// A button with a label of its own.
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
    void Close() { UIPopupBase::OnClickEsc(); } // without calling back
    bool ShowsText(const std::string& text) const { return m_text == text; }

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
