#include "ui/WorldErrors.h"

#include "cloud/CloudStoreService.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/documents/WorldBackups.h"
#include "tables/GameText.h"
#include "ui/GameManager.h"
#include "ui/messages/UIPopupConfirm.h"
#include "ui/UIManager.h"

namespace lantern {

namespace {

void RestoreBackup(const std::filesystem::path& backup)
{
    try {
        Cloud().RestoreWorld(backup);
        GameManager::Instance().ReStart();
    } catch (const std::exception& error) {
        LogProblem(error.what());
        if (!ShowWorldError(error, false))
            GameManager::Instance().RestartWithMessage(NetworkErrorKind::NONE);
    }
}

void OfferBackup()
{
    const auto backup = WorldBackups(GetWorldFile()).FindIntact();
    const std::string text = backup ? GameUtil::Format(GetText(TextId::AskRestoreWorldBackup), backup->day)
                                    : GetText(TextId::AskCreateNewWorld);
    const auto restore = [file = backup ? backup->file : std::filesystem::path()] { RestoreBackup(file); };
    GameManager::Instance().RestartWithChoice(text, {TextId::ButtonOk, restore});
}

} // namespace

bool ShowWorldError(const std::exception& error, bool bPlaying)
{
    std::string text;
    TextId button = TextId::ButtonTryAgain;
    if (dynamic_cast<const WorldRolledBack*>(&error))
        text = GetText(TextId::WorldRestoredFromBackup), button = TextId::ButtonOk;
    else if (dynamic_cast<const AccountLimitReached*>(&error))
        text = GetText(TextId::TooManyNewPlayers);
    else if (dynamic_cast<const DiskFull*>(&error))
        text = GetText(TextId::DiskFull);
    else if (dynamic_cast<const NoRightToWrite*>(&error))
        text = GetText(TextId::NoPermissionToSave) + "\n" + GetWorldFile().parent_path().string();
    else if (dynamic_cast<const OtherVersion*>(&error) && Paths::Get().worldAddress.empty()) // else the title says it
        text = GameUtil::Format(GetText(TextId::WorldVersionMismatch), GetText(TextId::OwnWorld));
    else if (!dynamic_cast<const WorldUnreadable*>(&error))
        return false;

    if (text.empty())
        OfferBackup();
    else if (bPlaying)
        UIManager::Instance().ShowPopupOK(text);
    else
        GameManager::Instance().RestartWithChoice(text, {button, [] { GameManager::Instance().ReStart(); }});
    return true;
}

} // namespace lantern
