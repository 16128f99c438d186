/*
 * Runs the dice board: rolls dice, moves the player along the cells, collects the rewards and
 * animates the result. Roll only produces faces, ApplyRolls turns them into a saved position and
 * rewards, and ShowAsync replays the same faces for the eye. ApplyRolls must come before
 * ShowAsync, because it leaves the starting cell in m_start while the saved index already holds
 * the end. Both walk the board with BoardPosition, so they end on the same cell.
 */
#include "features/events/screens/UIPopupDice.h"

#include "core/constants/Chance.h"
#include "core/GameNumber.h"
#include "core/GoodsInfo.h"
#include "core/Random.h"
#include "core/TextId.h"
#include "engine/motion/Tween.h"
#include "features/characters/CharacterCollection.h"
#include "features/events/EventStatus.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/SoundService.h"
#include "ui/SpriteAtlasCache.h"

#include <array>

namespace lantern {

LANTERN_SCREEN(UIPopupDice);

namespace {

// The dice tab is marked while the player has at least one die to roll.
constexpr std::array Pages = {
    PageRow{.make = MakePage<DicePage>,
            .hasNotification = [] { return Player().Profile().GetGoods(GoodsType::DICE) >= 1; }},
    MissionsTab<QuestType::DICE>, ShopTab<ShopType::DICE_POINT>, PassTab<GetPass<EventType::DICE>, TextId::LapsDone>};
constexpr std::array Goods = {EventScreen::GoodsLabel{"Goods/Goods (1)/Text", GoodsType::DICE_POINT},
                              EventScreen::GoodsLabel{"Goods/Goods (2)/Text", GoodsType::DICE}};

constexpr AutoOption AllDice{&GameOptions::GetEventPlayAll, &GameOptions::SetEventPlayAll};

constexpr int Faces = 6;
constexpr float TokenHeight = 110; // of its centre above that of the cell
constexpr float StepSeconds = 0.12f;
constexpr int TumbleCount = 7; // faces shown before the result
constexpr double TumbleSeconds = 0.06;
constexpr double PauseSeconds = 0.25;

// Position of the token. The first cell is only used at the start: the last one is followed by the second.
struct BoardPosition
{
    int cell;
    int laps = 0;

    void Move(int steps)
    {
        for (; steps > 0; --steps) {
            // With 20 cells, 3 steps from cell 18 go to 19, then past the end to cell 1 with one
            // lap counted, then to 2. Cell 0 is never entered again.
            if (++cell < GameConstants::DiceBoardCellCount)
                continue;
            cell = 1;
            ++laps;
        }
    }
};

} // namespace

DicePage::DicePage() : ChancePage(GoodsType::DICE, AllDice) {}

void DicePage::OnCreate()
{
    ChancePage::OnCreate();
    m_die = &Find("Board/Dice");
    m_token = &Find("Board/Char");
}

void DicePage::Refresh(ListScroll scroll)
{
    ChancePage::Refresh(scroll);
    // Cells count from 0, but the objects in the layout from 1.
    for (int cell = 0; cell < GameConstants::DiceBoardCellCount; ++cell) {
        const RewardEntry& reward = Tables().GetDiceBoardRow(cell).GetRewards().front();
        const std::string path = fmt::format("Board/UIPopupDiceItem ({})", cell + 1);
        Find<Image>(path + "/Icon").SetSprite(GetSprite(GameUtil::GetGoodsIconName(reward.GetGoodsType())));
        SetText(path + "/Text", GameUtil::FormatThousands(reward.GetMaxCount()));
    }
    if (const OwnedCharacter* hero = Player().Characters().GetCharacter(Player().Profile().GetProfileId()))
        Find<Image>("Board/Char/IconMask/Icon").SetSprite(GetSprite(hero->GetIconName()));
    // During an animation the saved index is already the final cell, so placing the token here
    // would give away the result.
    if (!IsPlaying())
        PlaceToken(Player().Events().GetDiceIndex(), 0);
}

void DicePage::ShowFace(int face) const
{
    m_die->GetComponent<Image>()->SetSprite(GetSprite(fmt::format("Icon_Dice_{}", face)));
}

void DicePage::PlaceToken(int cell, float seconds) const
{
    const DiceBoardRow& row = Tables().GetDiceBoardRow(cell);
    Tween::Move(*m_token, {row.GetX(), row.GetY() + TokenHeight, 0}, seconds, Ease::OutSine);
}

DicePage::Rolls DicePage::Roll(Random& random, int count) const
{
    Rolls faces(count);
    // The upper bound is passed as Faces + 1 to get faces from 1 to 6.
    for (int& face : faces)
        face = random.NextInt(1, Faces + 1);
    return faces;
}

RewardList DicePage::ApplyRolls(const Rolls& faces)
{
    EventStatus& events = Player().Events();
    m_start = events.GetDiceIndex();
    BoardPosition position{m_start};
    RewardList rewards;
    // Only the cell where each roll ends gives its reward, not the cells passed on the way. Each
    // roll starts where the one before it ended.
    for (const int face : faces) {
        position.Move(face);
        rewards.push_back(Tables().GetDiceBoardRow(position.cell).GetRewards().front());
    }
    events.SetDiceIndex(position.cell);
    events.SetDiceFinishCount(events.GetDiceFinishCount() + position.laps);
    // One point per lap, added as a single entry after the cell rewards: two laps in a batch give
    // one entry of 2.
    if (position.laps > 0)
        rewards.emplace_back(GoodsType::DICE_POINT, position.laps);
    return rewards;
}

Task<> DicePage::ShowAsync(Rolls faces)
{
    BoardPosition position{m_start};
    if (faces.size() == 1) {
        PlaceToken(position.cell, 0);
        co_await AnimateRoll(faces.front());
        // Walks cell by cell so the token follows the board round its corner. A 4 takes 4 * 0.12 =
        // 0.48 seconds.
        for (int step = 0; step < faces.front(); ++step) {
            position.Move(1);
            PlaceToken(position.cell, StepSeconds);
            co_await Delay(StepSeconds);
        }
    } else {
        SoundService::Instance().PlaySound(SoundId::UI_DICE_PLAY);
        for (size_t roll = 0; roll < faces.size(); ++roll) {
            position.Move(faces[roll]);
            // Only the last MaxShown rolls are drawn, but the earlier ones must still move the
            // position. If MaxShown were 10, a batch of 30 would skip rolls 0 to 19 and show 20 to
            // 29.
            if (roll + MaxShown < faces.size())
                continue;
            ShowFace(faces[roll]);
            PlaceToken(position.cell, 0);
            co_await Delay(0.01);
        }
    }
    co_await Delay(PauseSeconds);
}

// The die jumps, turns and lands.
Task<> DicePage::AnimateRoll(int face)
{
    SoundService::Instance().PlaySound(SoundId::UI_DICE_PLAY);
    // 7 * 0.06 = 0.42 seconds, so the jump lasts as long as the tumbling faces below.
    constexpr auto Seconds = static_cast<float>(TumbleCount * TumbleSeconds);
    const float ground = m_die->GetPosition().y;
    Tween::Value(*m_die, 0, 1, Seconds, Ease::Linear, [this, ground](float time) {
        // A parabola that is 0 at both ends and highest halfway: 4 * 130 * 0.5 * 0.5 = 130 above
        // the ground.
        m_die->SetY(ground + 4 * 130 * time * (1 - time));
        m_die->SetRotation({0, 0, -360 * time});
    });
    for (int tumble = 0; tumble < TumbleCount; ++tumble) {
        // These faces are for show only; the real one was rolled before and appears after the
        // loop.
        ShowFace(Random::Get().NextInt(1, Faces + 1));
        co_await Delay(TumbleSeconds);
    }
    ShowFace(face);
    Tween::ShakeScale(*m_die, 0.2f, 1, 30);
    co_await Delay(PauseSeconds);
}

UIPopupDice::UIPopupDice() : EventScreen(Pages, Goods) {}

} // namespace lantern
