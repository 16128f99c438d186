#include "features/social/screens/UIPopupNickName.h"

#include "cloud/CloudStoreService.h"
#include "core/constants/Social.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/device/Device.h"
#include "engine/ui/InputField.h"
#include "features/events/GuideProgress.h"
#include "features/social/NameRules.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <optional>

namespace lantern {

LANTERN_SCREEN(UIPopupNickName);

namespace {

constexpr int PriceInMileage = 99;

bool IsFirstName()
{
    return Player().Profile().GetNickName() == GameConstants::DefaultNickName;
}

TextId GetErrorText(NameError error)
{
    switch (error) {
    case NameError::Space:
        return TextId::NicknameNoSpaces;
    case NameError::BlockedWord:
        return TextId::NameHasBlockedWord;
    default:
        return TextId::NicknameNotAccepted;
    }
}

} // namespace

std::optional<TextId> ValidateNickName(const std::string& name)
{
    if (const auto error = ValidateTypedName(name, GetSystemLanguage()))
        return GetErrorText(*error);
    if (name == Player().Profile().GetNickName())
        return TextId::NicknameNotAccepted;
    if (IsReservedNickName(name))
        return TextId::NicknameTaken;
    return std::nullopt;
}

void UIPopupNickName::OnCreate()
{
    m_input = &Find<InputField>("InputField");
    Bind("InputField/BtnOK", &UIPopupNickName::OnClickInputOK);
}

void UIPopupNickName::Reset()
{
    m_input->SetText("");
    Refresh();
}

void UIPopupNickName::Refresh()
{
    SetShown("InputField/BtnOK/Text", IsFirstName());
    SetShown("InputField/BtnOK/IconCrystal", !IsFirstName());
    SetText("InputField/BtnOK/IconCrystal/Text", std::to_string(PriceInMileage));
}

void UIPopupNickName::OnClickInputOK()
{
    UIManager& ui = UIManager::Instance();
    const int mileage = IsFirstName() ? 0 : PriceInMileage;
    if (Player().Profile().GetGoods(GoodsType::MILEAGE) < mileage)
        return ui.ShowPopupOK(GetText(TextId::NotEnough));
    const std::string name = m_input->GetText();
    if (const auto error = ValidateNickName(name))
        return ui.ShowPopupOK(GetText(*error));
    const TextId question = mileage > 0 ? TextId::AskChangeNickname : TextId::AskSetFirstNickname;
    ui.ShowPopupYesNo(GameUtil::Format(GetText(question), name), [this, name, mileage] { SaveAsync(name, mileage); });
}

Task<> UIPopupNickName::SaveAsync(std::string name, int mileage)
{
    if (!co_await Cloud().SetNickNameAsync(name, mileage))
        co_return;
    Player().Host().RefreshLobby(LobbyPart::NICKNAME);
    OnClickEsc();
    Player().Guide().AddProgress(GuideProgressType::NICKNAME, 1);
    ShowMessage(TextId::NicknameChanged, 1.5);
}

} // namespace lantern
