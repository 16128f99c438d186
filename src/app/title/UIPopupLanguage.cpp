#include "app/title/UIPopupLanguage.h"

#include "core/GameOptions.h"
#include "core/TextId.h"
#include "tables/GameText.h"
#include "ui/GameManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/LitButton.h"
#include "ui/UIManager.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupLanguage);

namespace {

std::string GetButton(LanguageType language)
{
    return fmt::format("Scroll View/Viewport/Content/Btn ({})", ToInt(language));
}

} // namespace

void UIPopupLanguage::OnCreate()
{
    for (const LanguageType language : EnumMembers<LanguageType>()) {
        SetText(GetButton(language) + "/Text", GameOptions::GetLanguageName(language));
        Bind(GetButton(language), &UIPopupLanguage::OnClickLanguage, language);
    }
}

void UIPopupLanguage::Reset()
{
    for (const LanguageType language : EnumMembers<LanguageType>())
        SetLit(Find(GetButton(language)), language == GameOptions::Instance().GetLanguage());
}

void UIPopupLanguage::OnClickLanguage(LanguageType language)
{
    UIManager::Instance().ShowPopupYesNo(GetText(TextId::AskChangeLanguage), [language] {
        GameManager::Instance().SaveAndReStart([language] { GameOptions::Instance().SetLanguage(language); }).Forget();
    });
}

} // namespace lantern
