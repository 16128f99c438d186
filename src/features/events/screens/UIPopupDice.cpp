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

constexpr std::array Pages = {
    PageRow{.make = MakePage<DicePage>,
            .hasNotification = [] { return Player().Profile().GetGoods(GoodsType::DICE) >= 1; }},
    MissionsTab<QuestType::DICE>, ShopTab<ShopType::DICE_POINT>, PassTab<GetPass<EventType::DICE>, TextId::LapsDone>};
constexpr std::array Goods = {EventScreen::GoodsLabel{"Goods/Goods (1)/Text", GoodsType::DICE_POINT},
                              EventScreen::GoodsLabel{"Goods/Goods (2)/Text", GoodsType::DICE}};

constexpr AutoOption AllDice{&GameOptions::GetEventPlayAll, &GameOptions::SetEventPlayAll};

constexpr int Faces = 6;
constexpr float TokenHeight = 110; // of its middle above that of the cell
constexpr float StepSeconds = 0.12f;
constexpr int Tumbles = 7; // faces that the die shows before it lies still
constexpr double TumbleSeconds = 0.06;
constexpr double RestSeconds = 0.25;

// Where the token is. The first cell is only the start: after the last one comes the second.
struct Lap
{
    int cell;
    int laps = 0;

    void Move(int steps)
    {
        for (; steps > 0; --steps) {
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
    for (int cell = 0; cell < GameConstants::DiceBoardCellCount; ++cell) {
        const RewardEntry& reward = Tables().GetDiceBoardRow(cell).GetRewards().front();
        const std::string place = fmt::format("Board/UIPopupDiceItem ({})", cell + 1);
        Find<Image>(place + "/Icon").SetSprite(GetSprite(GameUtil::GetGoodsIconName(reward.GetGoodsType())));
        SetText(place + "/Text", GameUtil::FormatThousands(reward.GetMaxCount()));
    }
    if (const OwnedCharacter* hero = Player().Characters().GetCharacter(Player().Profile().GetProfileId()))
        Find<Image>("Board/Char/IconMask/Icon").SetSprite(GetSprite(hero->GetIconName()));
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

DicePage::Rolls DicePage::Draw(Random& chance, int count) const
{
    Rolls faces(count);
    for (int& face : faces)
        face = chance.NextInt(1, Faces + 1);
    return faces;
}

RewardList DicePage::Take(const Rolls& faces)
{
    EventStatus& events = Player().Events();
    m_start = events.GetDiceIndex();
    Lap lap{m_start};
    RewardList rewards;
    for (const int face : faces) {
        lap.Move(face);
        rewards.push_back(Tables().GetDiceBoardRow(lap.cell).GetRewards().front());
    }
    events.SetDiceIndex(lap.cell);
    events.SetDiceFinishCount(events.GetDiceFinishCount() + lap.laps);
    if (lap.laps > 0)
        rewards.emplace_back(GoodsType::DICE_POINT, lap.laps);
    return rewards;
}

Task<> DicePage::ShowAsync(Rolls faces)
{
    Lap lap{m_start};
    if (faces.size() == 1) {
        PlaceToken(lap.cell, 0);
        co_await RollDie(faces.front());
        for (int step = 0; step < faces.front(); ++step) {
            lap.Move(1);
            PlaceToken(lap.cell, StepSeconds);
            co_await Delay(StepSeconds);
        }
    } else {
        SoundService::Instance().PlaySound(SoundId::UI_DICE_PLAY);
        for (size_t roll = 0; roll < faces.size(); ++roll) {
            lap.Move(faces[roll]);
            if (roll + MaxShown < faces.size())
                continue;
            ShowFace(faces[roll]);
            PlaceToken(lap.cell, 0);
            co_await Delay(0.01);
        }
    }
    co_await Delay(RestSeconds);
}

// It jumps, turns over and lands.
Task<> DicePage::RollDie(int face)
{
    SoundService::Instance().PlaySound(SoundId::UI_DICE_PLAY);
    constexpr auto Seconds = static_cast<float>(Tumbles * TumbleSeconds);
    const float ground = m_die->GetPosition().y;
    Tween::Value(*m_die, 0, 1, Seconds, Ease::Linear, [this, ground](float time) {
        m_die->SetY(ground + 4 * 130 * time * (1 - time));
        m_die->SetRotation({0, 0, -360 * time});
    });
    for (int tumble = 0; tumble < Tumbles; ++tumble) {
        ShowFace(Random::Get().NextInt(1, Faces + 1));
        co_await Delay(TumbleSeconds);
    }
    ShowFace(face);
    Tween::ShakeScale(*m_die, 0.2f, 1, 30);
    co_await Delay(RestSeconds);
}

UIPopupDice::UIPopupDice() : EventScreen(Pages, Goods) {}

} // namespace lantern
