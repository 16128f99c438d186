// Heroes and pets come from summons by the same rules: a level that decides the rates, a count on each banner that
// leads to rewards, and a few summons a day for adverts. Both collections begin here.
#pragma once

#include "core/FeatureTypes.h"
#include "core/Reward.h"
#include "engine/async/Task.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"
#include "player/shared/SummonResult.h"

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <vector>

namespace lantern {

class DrawTransaction;
class SummonedCard;
class SummonPickUpChoice;
class SummonPickUpRow;

// What was summoned on one banner, and up to where its rewards were taken.
class SummonCounter
{
public:
    std::int64_t GetCeilingCount() const { return m_ceilingCount; }
    void SetCeilingCount(std::int64_t count) { m_ceilingCount = count; }
    std::int64_t GetReceiveCount() const { return m_receiveCount; }
    void SetReceiveCount(std::int64_t count) { m_receiveCount = count; }

    void VisitFields(DocumentFields& fields);

private:
    std::int64_t m_ceilingCount = 0;
    std::int64_t m_receiveCount = 0;
};

class SummonCollection : public PlayerRecord
{
public:
    static constexpr int CrystalsPerSummon = 100;
    static constexpr int StandingBanner = 1; // the others last for some days

    SummonCollection(PlayerData& player, SummonType type) : PlayerRecord(player), m_eSummonType(type) {}

    int GetSummonLevel() const { return m_summonLevel; }
    void SetSummonLevel(int level);                                  // 1 to 10
    int GetSummonRewardLevel() const { return m_summonRewardLevel; } // last level whose reward was taken
    void SetSummonRewardLevel(int level);
    // Takes the card that reaching the next summon level gives, and tells its id; 0 when all were taken.
    int ReceiveLevelReward();
    std::int64_t GetSummonExp() const { return m_summonExp; } // summons towards the next level
    void SetSummonExp(std::int64_t exp);                      // raises the level by one at most
    std::int64_t GetSummonCountTotal() const { return m_summonCountTotal; }
    void SetSummonCountTotal(std::int64_t count) { m_summonCountTotal = count; }
    int GetAdSummonCount() const { return m_adSummonCount; } // advert summons left today
    void SetAdSummonCount(int count) { m_adSummonCount = count; }
    virtual bool HasAdSummon() const { return m_adSummonCount > 0; } // and the summons are open

    // --- banners ---

    SummonCounter* FindCounter(int banner);
    void RemoveCounter(int banner) { m_ceilings.erase(banner); } // the banner has ended
    // A banner pays for steps first, then for every so many summons; the standing one by the latter only.
    bool IsInStepMode(int banner) const;
    static int GetCeiling(int banner); // summons for one hero of the top rarity
    static bool CanReceiveStep(const SummonCounter& counter, const SummonPickUpChoice& step);
    bool CanReceiveCeilingReward(int banner) const;
    // Takes the steps up to this one that are reached.
    RewardList ReceiveSteps(int banner, int lastStep);
    // Takes what the ceiling pays: the number of heroes of the top rarity.
    int ReceiveCeiling(int banner);
    bool HasSummonNoti() const; // something to collect, or an advert summon left

    // --- drawing ---

    // Draws cards by a rate for each rarity and gives them to the player. Of a banner's featured ones every second card
    // of the top rarity.
    SummonResult Draw(DrawTransaction& draw, int count, std::span<const float> rates,
                      const SummonPickUpRow* banner = nullptr);
    // Pays, draws and counts. None when the player can't pay; a message says so. The caller shows the result.
    Task<std::optional<SummonResult>> SummonAsync(int count, int banner);
    // The same for an advert. With the ad-free product, all summons of the day at once.
    Task<std::optional<SummonResult>> SummonByAdvertAsync(int banner);
    int PickRandomTopGradeId() const;
    const std::vector<int>& GetGradeIds(int rarity) const { return m_gradeIds.at(rarity); }

    // --- the cards ---

    virtual SummonedCard* FindCard(int id) const = 0;
    int GetNeighbour(int id, int offset) const; // in the order of the list, from the last on to the first
    std::vector<int> TranscendAll();            // each card that can, by one step
    bool CanTranscendAny() const;

protected:
    virtual std::vector<SummonedCard*> GetCards() const = 0; // in the order of the list
    virtual void ReportSummons(int count) = 0;

    void InitSummons(); // after the cards were made
    void VisitSummons(DocumentFields& fields);

private:
    SummonResult Summon(DrawTransaction& draw, int count, int banner);

    const SummonType m_eSummonType;
    int m_summonLevel = 1;
    int m_summonRewardLevel = 1;
    std::int64_t m_summonExp = 0;
    std::int64_t m_summonCountTotal = 0;
    int m_adSummonCount = 0;
    std::map<int, SummonCounter> m_ceilings;  // by banner
    std::vector<std::vector<int>> m_gradeIds; // ids of each rarity
};

} // namespace lantern
