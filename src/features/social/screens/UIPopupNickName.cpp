#include "features/social/screens/UIPopupNickName.h"

#include "cloud/CloudStoreService.h"
#include "core/GameConstants.h"
#include "engine/device/Device.h"
#include "engine/ui/InputField.h"
#include "features/events/GuideProgress.h"
#include "features/social/ChatData.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <optional>
#include <utf8proc.h>

namespace lantern {

LANTERN_SCREEN(UIPopupNickName);

namespace {

constexpr int PriceInMileage = 99;
constexpr size_t Shortest = 2; // in units of UTF-16, as in the documents
constexpr size_t Longest = 12;

bool IsFirstName()
{
    return Player().Profile().GetNickName() == GameConstants::DefaultNickName;
}

struct Letters
{
    size_t units = 0;
    bool bPlain = true; // letters and digits and nothing else
};

// Where the device speaks Korean, names are written in Hangul or Latin letters.
bool IsPlain(utf8proc_int32_t letter, bool bKorean)
{
    if (bKorean)
        return (letter < 128 && std::isalnum(letter)) || (letter >= 0xAC00 && letter <= 0xD7A3);
    const utf8proc_category_t category = utf8proc_category(letter);
    return (category >= UTF8PROC_CATEGORY_LU && category <= UTF8PROC_CATEGORY_LO) ||
           (category >= UTF8PROC_CATEGORY_ND && category <= UTF8PROC_CATEGORY_NO);
}

Letters ReadLetters(const std::string& name)
{
    const bool bKorean = GetSystemLanguage() == "ko";
    Letters letters;
    const auto* text = reinterpret_cast<const utf8proc_uint8_t*>(name.data());
    auto left = static_cast<utf8proc_ssize_t>(name.size());
    while (left > 0) {
        utf8proc_int32_t letter = 0;
        const utf8proc_ssize_t length = utf8proc_iterate(text, left, &letter);
        if (length < 1)
            return {.bPlain = false};
        letters.units += letter > 0xFFFF ? 2 : 1;
        letters.bPlain &= IsPlain(letter, bKorean);
        text += length;
        left -= length;
    }
    return letters;
}

} // namespace

std::optional<TextId> FindNickNameFault(const std::string& name)
{
    const Letters letters = ReadLetters(name);
    if (letters.units < Shortest || letters.units > Longest)
        return TextId::NicknameNotAccepted;
    if (name.find(' ') != std::string::npos)
        return TextId::NicknameNoSpaces;
    if (!letters.bPlain || name == Player().Profile().GetNickName())
        return TextId::NicknameNotAccepted;
    if (Player().Chat().HasForbiddenWord(name))
        return TextId::NameHasBlockedWord;
    const auto& reserved = Tables().GetNickNameList(); // of opponents that are made up
    if (std::ranges::find(reserved, name) != reserved.end())
        return TextId::NicknameTaken;
    return std::nullopt;
}

void UIPopupNickName::OnCreate()
{
    m_input = &Find<InputField>("InputField");
    Bind("InputField/BtnOK", &UIPopupNickName::OnClickInputOK);
}

void UIPopupNickName::Refresh()
{
    m_input->SetText("");
    SetShown("InputField/BtnOK/Text", IsFirstName());
    SetShown("InputField/BtnOK/IconCrystal", !IsFirstName());
}

void UIPopupNickName::OnClickInputOK()
{
    UIManager& ui = UIManager::Instance();
    const int mileage = IsFirstName() ? 0 : PriceInMileage;
    if (Player().Profile().GetGoods(GoodsType::MILEAGE) < mileage)
        return ui.ShowPopupOK(GetText(TextId::NotEnough));
    const std::string name = m_input->GetText();
    if (const auto fault = FindNickNameFault(name))
        return ui.ShowPopupOK(GetText(*fault));
    ui.ShowPopupYesNo(GetText(mileage > 0 ? TextId::AskChangeNickname : TextId::AskSetFirstNickname),
                      [this, name, mileage] { SaveAsync(name, mileage); });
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
