/*
 * Collects the details of a new guild, checks them and asks for confirmation before founding it.
 * Input callbacks keep the length counters current and mask blocked words in the description,
 * while the mark comes back from a separate picker through a callback. A click on the create
 * button runs local checks first, and the server is asked only after the player agrees. On success
 * this screen gives way to the guild's own.
 */
#include "features/guild/screens/UIPopupGuildCreate.h"

#include "cloud/CloudStoreService.h"
#include "core/constants/Social.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/ui/InputField.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/screens/GuildDisplay.h"
#include "features/guild/screens/GuildName.h"
#include "features/guild/screens/UIPopupGuild.h"
#include "features/guild/screens/UIPopupGuildCreateMark.h"
#include "features/social/ChatData.h"
#include "player/PlayerProfile.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGuildCreate);

namespace {
constexpr std::string_view GameTitle = "Lanternroad";
}

void UIPopupGuildCreate::OnCreate()
{
    m_name = &Find<InputField>("GuildName/InputField");
    m_name->SetLimit(GuildInfo::NameLimit);
    m_name->SetOnChange([this](const std::string&) { ShowLengths(); });
    m_desc = &Find<InputField>("GuildDesc/InputField");
    m_desc->SetLimit(GuildInfo::DescLimit);
    m_desc->SetOnChange([this](const std::string& desc) { OnDescChanged(desc); });
    // MAX serves as the number of join types. The empty page pattern and page list leave a plain
    // selector: the buttons switch no content, and CreateAsync reads the choice.
    m_joinTypes.Create(*this, ToInt(GuildJoinType::MAX), {.page = "", .button = "JoinType/Tab/Tab{}"}, {});
    m_joinTypes.Select(ToInt(GuildJoinType::FREE));
    SetText("BtnCreate/Goods/Text", GameUtil::FormatThousands(GameConstants::GuildCreateCost));
    Bind("GuildMark/BtnMarkSelect", &UIPopupGuildCreate::OnClickMark);
    Bind("BtnCreate", &UIPopupGuildCreate::OnClickCreate);
}

void UIPopupGuildCreate::Refresh()
{
    Find<Image>("GuildMark/IconMark").SetSprite(GetGuildMark(m_markIndex));
    ShowLengths();
}

void UIPopupGuildCreate::ShowLengths() const
{
    const auto show = [this](std::string_view path, const InputField& field, size_t limit) {
        // The count is in UTF-16 units, not bytes of the string, so a Korean syllable counts as 1
        // rather than 3.
        SetText(path, fmt::format("{}/{}", CountUtf16(field.GetText()), limit));
    };
    show("GuildName/TextLimit", *m_name, GuildInfo::NameLimit);
    show("GuildDesc/TextLimit", *m_desc, GuildInfo::DescLimit);
}

void UIPopupGuildCreate::OnDescChanged(const std::string& desc)
{
    // The field is rewritten only when masking changed something, so ordinary typing leaves it
    // alone.
    if (std::string masked = Player().Chat().MaskWords(desc); masked != desc)
        m_desc->SetText(std::move(masked));
    ShowLengths();
}

void UIPopupGuildCreate::OnClickMark()
{
    Open<UIPopupGuildCreateMark>(m_markIndex, [this](int markIndex) {
        m_markIndex = markIndex;
        Refresh();
    });
}

void UIPopupGuildCreate::OnClickCreate()
{
    const GuildMembership& membership = Player().Guild();
    UIManager& ui = UIManager::Instance();
    // The first check that fails ends the click with its own message, so the player sees one
    // reason at a time.
    if (membership.HasLeftToday())
        return ShowMessage(TextId::LeftGuildToday);
    if (Player().Profile().GetGoods(GoodsType::CRYSTAL) < GameConstants::GuildCreateCost)
        return ui.ShowPopupOK(GetText(TextId::NotEnoughCrystals));
    // A guild name can be set before the player is a member, while a request to join awaits an
    // answer.
    if (!membership.GetGuildName().empty())
        return ShowMessage(TextId::RequestPending);
    if (const auto error = ValidateGuildName(m_name->GetText()))
        return ui.ShowPopupOK(GetText(*error));
    if (m_name->GetText() == GameTitle) // would look official
        return ui.ShowPopupOK(GetText(TextId::NameHasBlockedWord));
    // The callback carries no copy of the input. CreateAsync reads the mark, name, description and
    // join type from the screen once the player says yes.
    ui.ShowPopupYesNo(GameUtil::Format(GetText(TextId::AskCreateGuild), m_name->GetText()),
                      [this] { CreateAsync().Forget(); });
}

Task<> UIPopupGuildCreate::CreateAsync()
{
    const auto joinType = static_cast<GuildJoinType>(m_joinTypes.GetSelected());
    const bool bFounded =
        co_await Cloud().Guild().CreateAsync(m_markIndex, m_name->GetText(), m_desc->GetText(), joinType);
    if (!bFounded)
        co_return; // a box has said why
    // Closes this form first, so that the guild screen isn't opened on top of it.
    OnClickEsc();
    OpenGuild(true);
}

} // namespace lantern
