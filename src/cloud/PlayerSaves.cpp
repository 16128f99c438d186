#include "cloud/PlayerSaves.h"

#include "cloud/CloudStoreService.h"
#include "engine/device/Clock.h"
#include "engine/device/Device.h"
#include "engine/device/Log.h"
#include "player/PlayerFields.h"
#include "player/PlayerProfile.h"
#include "player/shared/DocumentFields.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <utility>

namespace lantern {

namespace {

constexpr double RetrySeconds = 5;
constexpr double StallSeconds = 3;

enum class Outcome
{
    Written,
    Refused,
    Replaced // another client plays for the account
};

} // namespace

void PlayerSaves::Reset()
{
    m_pending.Reset();
    m_receipts.clear();
    m_onSaved.clear();
    m_save = {};
    m_nextSave = 0;
    m_reversibleWrite = 0;
    m_unansweredSince.reset();
    m_savedAt = Clock::Get().GetRealTime();
}

void PlayerSaves::Tick()
{
    if (!m_pending.Tick(Clock::Get().GetDelta()))
        return;
    if (m_save.IsDone() && Clock::Get().GetRealTime() >= m_nextSave)
        m_save = m_cloud.WriteUserAsync({}, false);
    else
        m_pending.Add();
}

Document PlayerSaves::BuildFields() const
{
    Document document;
    DocumentFields fields = DocumentFields::Writer(document);
    m_cloud.Player().VisitFields(fields);
    if (!m_cloud.Player().Profile().IsDeviceInfoSent()) // once after each sign-in
        document.Map(PlayerField::Profile)
            .Set("zzDevice", GetDeviceModel())
            .Set("zzLoginType", EnumName(m_cloud.Player().GetLoginType()));
    return document;
}

Document PlayerSaves::BuildReceipts(const std::vector<PurchaseReceipt>& receipts) const
{
    if (receipts.empty())
        return {};
    const PlayerProfile& profile = m_cloud.Player().Profile();
    Document fields{{PlayerField::UserId, profile.GetUserId()}, {"AANickName", profile.GetNickName()}};
    for (const PurchaseReceipt& receipt : receipts)
        fields.Set(receipt.GetKey(),
                   Document{{"Date", receipt.date}, {"ProductID", receipt.productId}, {"Platform", receipt.platform}});
    return fields;
}

Task<> PlayerSaves::AwaitReversibleWriteAsync()
{
    while (m_reversibleWrite != 0)
        co_await NextFrame();
}

Task<bool> PlayerSaves::WriteAsync(UserWrite write)
{
    if (!write.bLast)
        co_await AwaitReversibleWriteAsync();
    m_pending.Reset();
    m_receipts.insert(m_receipts.end(), write.receipts.begin(), write.receipts.end());
    const std::vector<PurchaseReceipt> receipts = m_receipts;
    std::vector<std::function<void()>> onSaved = std::exchange(m_onSaved, {});
    if (write.onSaved)
        onSaved.push_back(std::move(write.onSaved));
    const int number = ++m_lastWrite;
    if (write.rollBack)
        m_reversibleWrite = number;
    const double began = Clock::Get().GetRealTime();
    m_unansweredSince = m_unansweredSince.value_or(began);

    // Functions are copied, large documents aren't.
    const auto transact = [isCurrentSession = m_cloud.MakeSessionCheck(), others = write.writeOthers,
                           user = m_cloud.GetUserDocument(), receiptDocument = m_cloud.GetUserDocument("ReceiptID"),
                           fields = std::make_shared<const Document>(BuildFields()),
                           receiptFields = BuildReceipts(receipts)](DocumentTransaction& documents) {
        if (!isCurrentSession(documents))
            return Outcome::Replaced;
        if (others && !others(documents))
            return Outcome::Refused;
        documents.Merge(user, *fields);
        documents.Merge(receiptDocument, receiptFields);
        return Outcome::Written;
    };
    auto outcome = Outcome::Refused;
    std::exception_ptr error;
    try {
        outcome = co_await m_cloud.Store().Transact(transact,
                                                    receipts.empty() ? Durability::ProcessEnd : Durability::PowerCut);
    } catch (const AccessDenied& refusal) {
        if (!write.rollBack)
            throw;
        LogProblem(fmt::format("{}: {}", EnumName(write.kind), refusal.what()));
    } catch (const std::exception&) {
        error = std::current_exception();
    }

    if (number == m_reversibleWrite)
        m_reversibleWrite = 0;
    const double now = Clock::Get().GetRealTime();
    if (error) {
        m_nextSave = now + RetrySeconds;
        MarkStalled(); // however soon it failed
    } else if (number == m_lastWrite) {
        m_unansweredSince.reset();
    } else {
        m_unansweredSince = now;
    }
    if (outcome == Outcome::Replaced) {
        m_cloud.EndReplacedSession();
        throw TaskCancelled{};
    }
    if (outcome == Outcome::Written) {
        m_savedAt = began;
        std::erase_if(m_receipts,
                      [&](const PurchaseReceipt& receipt) { return std::ranges::count(receipts, receipt); });
        m_cloud.Player().Profile().SetDeviceInfoSent(true);
        for (std::function<void()>& callback : onSaved) // after the overlay has gone
            Scheduler::Get().Post(std::move(callback));
        co_return true;
    }
    if (write.rollBack)
        write.rollBack();
    m_pending.Add();
    std::ranges::move(onSaved, std::back_inserter(m_onSaved));
    if (error)
        std::rethrow_exception(error);
    co_return false;
}

bool PlayerSaves::IsStalled() const
{
    return m_unansweredSince && Clock::Get().GetRealTime() - *m_unansweredSince > StallSeconds;
}

void PlayerSaves::MarkStalled()
{
    m_unansweredSince = -std::numeric_limits<double>::infinity();
}

double PlayerSaves::GetUnsavedSeconds() const
{
    return Clock::Get().GetRealTime() - m_savedAt;
}

} // namespace lantern
