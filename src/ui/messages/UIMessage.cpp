#include "ui/messages/UIMessage.h"

#include "engine/motion/Tween.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenClasses.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIMessageSystem);
LANTERN_SCREEN(UIMessageGM);

void UIMessage::OnCreate()
{
    m_message = &Find("Message");
    m_scale = m_message->GetScale().x;
}

void UIMessage::ShowMessage(const std::string& text, double seconds)
{
    SoundService::Instance().PlaySound(SoundId::UI_POPUP_ENABLE);
    GetObject().SetActive(true);
    m_message->SetActive(true);
    SetText("Message/Text", text);
    Tween::Scale(*m_message, 1.2f * m_scale, 0.1f, Ease::OutSine).OnDone([this] {
        Tween::Scale(*m_message, m_scale, 0.05f);
    });
    m_hiding.Stop();
    m_hiding = StartRoutine(GetTaskScope(), [this, seconds]() -> Task<> {
        do
            co_await NextFrame();
        while (UIManager::Instance().IsFadingIn());
        co_await Delay(seconds);
        Tween::Scale(*m_message, 0.5f * m_scale, 0.1f);
        co_await Delay(0.1);
        ObjectManager::Instance().UnLoadObject(&GetObject());
    });
}

} // namespace lantern
