/*
 * Holds the player's mails: free daily ones that are reused, and mails of monthly products that
 * are removed once received. Tick renews the free mails when the server's hour changes, and
 * ReceiveAll collects the rewards of the unreceived mails. The box is stored as a single text,
 * written by FormatMails and read by ParseMails, so both have to agree on the order of the seven
 * numbers.
 */
#include "features/events/PostBox.h"

#include "core/constants/Events.h"
#include "core/GameDate.h"
#include "core/GoodsInfo.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>
#include <optional>
#include <ranges>

namespace lantern {

namespace {

constexpr int FreeMailHours[] = {9, 18};
constexpr int FreeMailText = 478;
constexpr int FreeMailCrystal = 1000;
// Day value of a purchase mail, which isn't tied to a remaining number of days.
constexpr int NoDays = 9999;
constexpr int DaysToKeep = 100; // only shown: mails don't expire

struct MonthlyMails
{
    int productId;
    int purchaseText;
    RewardEntry purchase;
    int dailyText;
    RewardEntry daily;
};

const MonthlyMails& GetMonthlyMails(PostMailKind kind)
{
    static const MonthlyMails crystal = {
        GameConstants::ProductIdMonthCrystal, 786, {GoodsType::CRYSTAL, 10000}, 545, {GoodsType::CRYSTAL, 6000}};
    static const MonthlyMails dungeon = {
        GameConstants::ProductIdMonthDungeon, 787, {GoodsType::CRYSTAL, 20000}, 546, {GoodsType::GOLDEN_KEY, 10}};
    // Kinds other than MONTH_CRYSTAL get the dungeon product, so callers should pass only the two
    // monthly kinds.
    return kind == PostMailKind::MONTH_CRYSTAL ? crystal : dungeon;
}

bool IsKnown(PostMailKind kind, GoodsType goods)
{
    // Stored numbers are cast to enums unchecked, so a value without a name or a goods key marks a
    // mail that can't be used here.
    return !EnumName(kind).empty() && !GetGoodsInfo(goods).key.empty();
}

// The seven numbers of a stored mail; nothing unless there are exactly seven.
std::optional<std::array<std::int64_t, 7>> ParseNumbers(std::string_view text)
{
    std::array<std::int64_t, 7> numbers{};
    const char* position = text.data();
    const char* const end = position + text.size();
    for (std::int64_t& number : numbers) {
        // Each number but the first needs exactly one space before it. std::from_chars skips no
        // whitespace, so two spaces fail, as does a number too large for 64 bits. "1 2 3" fails at
        // the fourth number, where the text has ended.
        if (&number != numbers.data() && (position == end || *position++ != ' '))
            return std::nullopt;
        const auto [next, error] = std::from_chars(position, end, number);
        if (error != std::errc())
            return std::nullopt;
        position = next;
    }
    // Text left after the seventh number makes the mail invalid.
    return position == end ? std::optional(numbers) : std::nullopt;
}

} // namespace

// --- one mail ---

void PostMailEntry::Receive(RewardList& rewards)
{
    if (m_bReceived)
        return;
    // Marked first and kept in the box, so a second call pays nothing.
    m_bReceived = true;
    rewards.push_back(m_reward);
}

bool PostMailEntry::RefreshDayFree()
{
    if (m_eKind != PostMailKind::DAY_FREE)
        return false;
    const int now = GameUtil::GetServerDateHourNumber();
    // The next time this mail falls due. For a mail of hour 9 that is today at 9 when it is 8
    // o'clock, and tomorrow at 9 when it is 10. The last two digits of the key are the hour.
    const int next = GameUtil::GetDateKeyAfterDays(now % 100 >= m_dayValue ? 1 : 0) + m_dayValue;
    const bool bDue = now >= m_timeKey;
    if (bDue || m_timeKey > next) // a wrong clock may have set it too far ahead
        m_timeKey = next;
    // Falling due makes the mail receivable again; otherwise the flag stays. A mail left unclaimed
    // is simply renewed, so missed days don't pile up.
    m_bReceived &= !bDue;
    return bDue;
}

// --- the box ---

void PostBox::Clear()
{
    m_mails.clear();
    m_unknownMails.clear();
    for (const int hour : FreeMailHours)
        AddFreeMail(hour);
    // No real hour equals -1, so the next Tick checks the mails at once.
    m_lastHour = -1;
}

void PostBox::AddFreeMail(int hour)
{
    PostMailEntry& mail =
        m_mails.emplace_back(PostMailKind::DAY_FREE, FreeMailText, RewardEntry(GoodsType::CRYSTAL, FreeMailCrystal));
    mail.SetDayValue(hour);
}

void PostBox::Tick()
{
    const int hour = GameUtil::GetServerDateHourNumber() % 100;
    if (hour == m_lastHour)
        return;
    m_lastHour = hour;
    bool bNew = false;
    for (PostMailEntry& mail : m_mails)
        bNew |= mail.RefreshDayFree();
    if (bNew)
        Host().RefreshDots();
}

bool PostBox::HasReceivable() const
{
    // An empty box has nothing to receive, since all_of is true for an empty range.
    return !std::ranges::all_of(m_mails, &PostMailEntry::IsReceived);
}

void PostBox::AddMonthlyProductMails(PostMailKind kind, bool bPurchase)
{
    const MonthlyMails& mails = GetMonthlyMails(kind);
    // For a monthly product the purchase record's count holds the end date as a date key. A
    // purchase therefore has to be recorded before this is called.
    const int endDate = static_cast<int>(Player().ShopPurchases().GetBuyCount(mails.productId));
    const auto add = [&](int textId, const RewardEntry& reward, int dayValue) {
        PostMailEntry& mail = m_mails.emplace_back(kind, textId, reward);
        mail.SetTimeKey(GameUtil::GetDateKeyAfterDays(DaysToKeep));
        mail.SetDayValue(dayValue);
    };
    // A purchase sends its one-time mail, and the first daily mail with it if the product wasn't
    // running. The daily call sends only the daily mail.
    if (bPurchase)
        add(mails.purchaseText, mails.purchase, NoDays);
    // When a running product is renewed, today's mail has been sent already.
    if (!bPurchase || endDate == GameUtil::GetPostExpiryDate())
        add(mails.dailyText, mails.daily, GameUtil::GetDaysUntilDateKey(endDate));
    Host().RefreshDots();
}

void PostBox::RemoveReceivedMonthlyMails()
{
    std::erase_if(m_mails, [](const PostMailEntry& mail) {
        // Free mails stay even when received, because RefreshDayFree needs them for the next day.
        return mail.IsReceived() && mail.GetType() != PostMailKind::DAY_FREE;
    });
}

RewardList PostBox::ReceiveAll()
{
    RewardList rewards;
    for (PostMailEntry& mail : m_mails)
        mail.Receive(rewards);
    // Removal waits until the loop is done, as erasing would disturb the iteration.
    RemoveReceivedMonthlyMails();
    return rewards;
}

// --- stored as one text: mails separated by commas, each with seven numbers separated by spaces ---

std::string PostBox::FormatMails() const
{
    std::string text;
    for (const PostMailEntry& mail : m_mails)
        text += fmt::format("{}{} {} {} {} {} {} {}", text.empty() ? "" : ",", mail.IsReceived() ? 1 : 0,
                            ToInt(mail.GetType()), mail.GetTimeKey(), mail.GetDayValue(), mail.GetTextId(),
                            ToInt(mail.GetReward().GetGoodsType()), mail.GetReward().GetMaxCount());
    // Each unknown mail is kept with its own leading comma, so the text can be appended as it is.
    return text + m_unknownMails;
}

void PostBox::ParseMails(std::string_view text)
{
    m_mails.clear();
    m_unknownMails.clear();
    for (const auto part : std::views::split(text, ',')) {
        const auto numbers = ParseNumbers(std::string_view(part.begin(), part.end()));
        // A malformed part is dropped, and the rest of the text is still read.
        if (!numbers)
            continue;
        const auto [received, kind, timeKey, dayValue, textId, goods, count] = *numbers;
        if (!IsKnown(static_cast<PostMailKind>(kind), static_cast<GoodsType>(goods))) {
            // Kept word for word, so that saving doesn't lose a well-formed mail whose kind or
            // goods have no entry here.
            m_unknownMails += "," + std::string(part.begin(), part.end());
            continue;
        }
        PostMailEntry& mail = m_mails.emplace_back(static_cast<PostMailKind>(kind), static_cast<int>(textId),
                                                   RewardEntry(static_cast<GoodsType>(goods), count));
        mail.SetReceived(received == 1);
        mail.SetTimeKey(static_cast<int>(timeKey));
        mail.SetDayValue(static_cast<int>(dayValue));
    }
    // Restores a free mail that the text lacks. If only the one for 9 was stored, the one for 18
    // is added; an empty text gets both.
    for (const int hour : FreeMailHours)
        if (std::ranges::none_of(m_mails, [hour](const PostMailEntry& mail) {
                return mail.GetType() == PostMailKind::DAY_FREE && mail.GetDayValue() == hour;
            }))
            AddFreeMail(hour);
}

void PostBox::VisitFields(DocumentFields& document)
{
    document.Map("PostNew", [this](DocumentFields& fields) {
        fields.Required("Info", FormatMails(), [this](const std::string& text) { ParseMails(text); });
    });
}

} // namespace lantern
