#include "ui/ExternalLinks.h"

#include "core/Edition.h"
#include "core/GameOptions.h"
#include "core/TextId.h"
#include "engine/device/Device.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {

const std::string& GetCommunityUrl()
{
    const bool bKorean = GameOptions::Instance().GetLanguage() == LanguageType::KOR;
    return bKorean ? GameConstants::CommunityUrl : GameConstants::CommunityChatUrl;
}

} // namespace

void OpenTerms()
{
    if (!OpenLink(GameConstants::TermsUrl))
        UIManager::Instance().ShowPopupOK(GetText(TextId::TermsSummary));
}

void OpenCommunity()
{
    OpenLink(GetCommunityUrl());
}

bool HasCommunity()
{
    return !GetCommunityUrl().empty();
}

void CopySupportMail()
{
    SetClipboard(GameConstants::SupportMail);
    ShowMessage(TextId::SupportMailCopied, 0.6);
}

bool HasSupportMail()
{
    return !GameConstants::SupportMail.empty();
}

} // namespace lantern
