#include "ui/messages/UIPopupConfirm.h"

#include "core/TextId.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"

#include <utility>

namespace lantern {

LANTERN_SCREEN(UIPopupConfirm);

void UIPopupConfirm::OnCreate()
{
    Bind("OK/BtnOK", &UIPopupConfirm::OnClickConfirm);
    Bind("YesNo/BtnYes", &UIPopupConfirm::OnClickConfirm);
    Bind("YesNo/BtnNo", &UIPopupConfirm::OnClickEsc);
}

void UIPopupConfirm::Reset(ConfirmKind kind, const std::string& text, std::function<void()> callback)
{
    Reset(kind, text, std::move(callback), TextId::ButtonOk);
}

void UIPopupConfirm::Reset(ConfirmKind kind, const std::string& text, std::function<void()> callback, TextId button)
{
    m_eKind = kind;
    m_callback = std::move(callback);
    m_onNo = {};
    m_text = text;
    SetText("Message", text);
    SetText("OK/BtnOK/Image/Text", GetText(button));
    SetText("YesNo/BtnYes/Image/Text", GetText(TextId::ButtonOk));
    SetText("YesNo/BtnNo/Image/Text", GetText(TextId::ButtonCancel));
    SetShown("OK", kind != ConfirmKind::YESNO);
    SetShown("YesNo", kind == ConfirmKind::YESNO);
}

void UIPopupConfirm::Reset(const std::string& text, ConfirmButton yes, ConfirmButton no)
{
    Reset(ConfirmKind::YESNO, text, std::move(yes.callback));
    m_onNo = std::move(no.callback);
    SetText("YesNo/BtnYes/Image/Text", GetText(yes.label));
    SetText("YesNo/BtnNo/Image/Text", GetText(no.label));
}

void UIPopupConfirm::OnClickConfirm()
{
    const auto callback = m_callback; // it may open the box again
    if (m_eKind != ConfirmKind::VERSION_UPDATE)
        UIPopupBase::OnClickEsc();
    if (callback)
        callback();
}

void UIPopupConfirm::OnClickEsc()
{
    if (m_eKind == ConfirmKind::OK)
        return OnClickConfirm();
    if (m_eKind != ConfirmKind::YESNO)
        return;
    const auto onNo = m_onNo;
    UIPopupBase::OnClickEsc();
    if (onNo)
        onNo();
}

} // namespace lantern
