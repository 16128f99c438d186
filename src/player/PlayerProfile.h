// The player's profile: name, level, stage, currencies, and the dates of the periodic resets.
#pragma once

#include "core/GoodsTypes.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"
#include "player/shared/UpgradeResult.h"

#include <cstdint>
#include <string>

namespace lantern {

class PlayerProfile : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init();
    void Tick(); // once a second: triggers the periodic resets

    const std::string& GetUserId() const { return m_userId; }
    void SetUserId(std::string id) { m_userId = std::move(id); }
    std::string GetNickName() const; // the default name when none is set
    void SetNickName(std::string name) { m_nickName = std::move(name); }

    std::int64_t GetLevel() const { return m_level; }
    void SetLevel(std::int64_t level);
    double GetExp() const { return m_exp; }
    void SetExp(double exp); // raises the level, by 500 levels at most
    double GetRequiredExp() const;

    std::int64_t GetStage() const { return m_stage; }
    void SetStage(std::int64_t stage);
    std::int64_t GetStageBest() const { return m_stageBest; }
    void SetStageBest(std::int64_t stage);

    // Currencies: the goods that GoodsInfo marks as held in the profile. Callers save the changes.
    double GetGoods(GoodsType type) const { return m_goods[type]; }
    void SetGoods(GoodsType type, double amount);
    void AddGoods(GoodsType type, double amount) { SetGoods(type, GetGoods(type) + amount); } // negative: spends
    void AddCloverDrop(double amount) { AddGoods(GoodsType::CLOVER_DROP, amount); }
    double GetUsedGoods(GoodsType type) const { return m_usedGoods[type]; } // ever spent
    void SetUsedGoods(GoodsType type, double amount) { m_usedGoods[type] = amount; }
    // Refunds spent goods for a fee in crystals.
    UpgradeResult RefundForCrystals(GoodsType type, double spent, double crystals);
    void UndoSpending(GoodsType type, double amount); // refunds a failed purchase
    void ClearGoods(GoodsType type);                  // for a new event: also clears the spent amount

    // Refills the tickets that come with a new day.
    void DailyReset();
    // Spends such tickets for a match that began on `day`, a value of GetServerTimeDay. Those of later days are kept.
    void SpendDailyTickets(GoodsType ticket, int count, int day);

    // Periods of the last resets: day, week (as the date of the next Monday) and month.
    int GetServerTimeDay() const { return m_serverTimeDay; }
    void SetServerTimeDay(int day) { m_serverTimeDay = day; }
    int GetServerTimeWeek() const { return m_serverTimeWeek; }
    void SetServerTimeWeek(int monday) { m_serverTimeWeek = monday; }
    int GetServerTimeMonth() const { return m_serverTimeMonth; }
    void SetServerTimeMonth(int month) { m_serverTimeMonth = month; }

    int GetGameStartDay() const { return m_gameStartDay; }
    void SetGameStartDay(int day) { m_gameStartDay = day; }
    std::int64_t GetUseCash() const { return m_useCash; } // money spent in the store
    void SetUseCash(std::int64_t cash) { m_useCash = cash; }
    bool IsDeviceInfoSent() const { return m_bDeviceInfoSent; }
    void SetDeviceInfoSent(bool bSent) { m_bDeviceInfoSent = bSent; }
    int GetDailyDungeonIndex() const { return m_dailyDungeonIndex; }
    void SetDailyDungeonIndex(int index) { m_dailyDungeonIndex = index; }
    int GetProfileId() const { return m_profileId; } // hero in the profile picture
    void SetProfileId(int charId) { m_profileId = charId; }
    int GetCostumeId() const { return m_costumeId; } // of that hero
    void SetCostumeId(int costumeId) { m_costumeId = costumeId; }

    bool HasDailyDungeonCoinNotice() const; // a free product in the shop for these coins
    bool HasDailyDungeonTicketNotice() const;
    bool HasDungeonNotice() const;

    void VisitFields(DocumentFields& fields);

private:
    std::string m_userId;
    std::string m_nickName;
    std::int64_t m_level = 1;
    double m_exp = 0;
    std::int64_t m_stage = 1;
    std::int64_t m_stageBest = 1;
    EnumArray<GoodsType, double> m_goods{};
    EnumArray<GoodsType, double> m_usedGoods{};

    int m_serverTimeDay = 0;
    int m_serverTimeWeek = 0;
    int m_serverTimeMonth = 0;
    int m_gameStartDay = 0;
    std::int64_t m_useCash = 0;
    bool m_bDeviceInfoSent = false;
    int m_dailyDungeonIndex = 0;
    int m_profileId = 0;
    int m_costumeId = 0;
};

} // namespace lantern
