#include "ui/Pages.h"

#include "core/Edition.h"
#include "core/GameOptions.h"
#include "core/TextId.h"
#include "engine/device/Device.h"
#include "ui/UIManager.h"

namespace lantern {

void OpenTerms()
{
    if (!OpenLink(GameConstants::TermsUrl))
        UIManager::Instance().ShowPopupOK(GetText(TextId::TermsSummary));
}

void OpenCommunity()
{
    const bool bKorean = GameOptions::Instance().GetLanguage() == LanguageType::KOR;
    if (!OpenLink(bKorean ? GameConstants::CommunityUrl : GameConstants::CommunityChatUrl))
        ShowMessage(TextId::FeatureMaintenance);
}

void CopySupportMail()
{
    if (GameConstants::SupportMail.empty())
        return ShowMessage(TextId::FeatureMaintenance);
    SetClipboard(GameConstants::SupportMail);
    ShowMessage(TextId::SupportMailCopied, 0.6);
}

} // namespace lantern
