// Base class of the hero and pet collections: summons (gacha) with rates by summon level, pity and step rewards for
// each banner, and daily summons for adverts.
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

// Pity counter of a banner: the number of summons, and up to which number their rewards were claimed.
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
    static constexpr int StandingBanner = 1; // without end; all others are featured banners

    SummonCollection(PlayerData& player, SummonType type) : PlayerRecord(player), m_eSummonType(type) {}

    int GetSummonLevel() const { return m_summonLevel; }
    void SetSummonLevel(int level);                                  // 1 to 10
    int GetSummonRewardLevel() const { return m_summonRewardLevel; } // last level with a claimed reward
    void SetSummonRewardLevel(int level);
    // Claims the card for the next summon level and returns its id; 0 if all are claimed.
    int ReceiveLevelReward();
    std::int64_t GetSummonExp() const { return m_summonExp; } // summons towards the next level
    void SetSummonExp(std::int64_t exp);                      // raises the level by one at most
    std::int64_t GetSummonCountTotal() const { return m_summonCountTotal; }
    void SetSummonCountTotal(std::int64_t count) { m_summonCountTotal = count; }
    int GetAdSummonCount() const { return m_adSummonCount; } // advert summons left today
    void SetAdSummonCount(int count) { m_adSummonCount = count; }
    virtual bool HasAdSummon() const { return m_adSummonCount > 0; } // and the summons are unlocked

    // --- banners ---

    SummonCounter* FindCounter(int banner);
    void RemoveCounter(int banner) { m_ceilings.erase(banner); } // the banner has ended
    // A featured banner first gives the rewards of its steps, then its pity. The standing banner has no steps.
    bool IsInStepMode(int banner) const;
    static int GetCeiling(int banner); // pity: summons for one guaranteed card of the top rarity
    static bool CanReceiveStep(const SummonCounter& counter, const SummonPickUpChoice& step);
    bool CanReceiveCeilingReward(int banner) const;
    // Claims the reached steps up to this one.
    RewardList ReceiveSteps(int banner, int lastStep);
    // Claims the pity: returns the number of guaranteed cards of the top rarity, which the caller has to
    // add.
    int ReceiveCeiling(int banner);
    bool HasSummonNoti() const; // a claimable reward, or an advert summon left

    // --- drawing ---

    // Draws cards by the rates of the rarities, and adds them to the collection. On a featured banner, every second
    // card of the top rarity is a featured one.
    SummonResult Draw(DrawTransaction& draw, int count, std::span<const float> rates,
                      const SummonPickUpRow* banner = nullptr);
    // Pays and draws. The caller shows the result. Without enough crystals: shows a message and returns nullopt.
    Task<std::optional<SummonResult>> SummonAsync(int count, int banner);
    // The same for an advert. With the ad-free product, all summons of the day at once.
    Task<std::optional<SummonResult>> SummonByAdvertAsync(int banner);
    int PickRandomTopGradeId() const;
    const std::vector<int>& GetGradeIds(int rarity) const { return m_gradeIds.at(rarity); }

    // --- the cards ---

    virtual SummonedCard* FindCard(int id) const = 0;
    int GetNeighbour(int id, int offset) const; // next or previous in the list, cyclic
    std::vector<int> TranscendAll();            // each possible card by one step; returns their ids
    bool CanTranscendAny() const;

protected:
    virtual std::vector<SummonedCard*> GetCards() const = 0; // in the order of the list
    virtual void ReportSummons(int count) = 0;

    void InitSummons(); // call it after creating the cards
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
