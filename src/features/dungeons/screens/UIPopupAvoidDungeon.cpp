#include "features/dungeons/screens/UIPopupAvoidDungeon.h"

#include "core/constants/Dungeons.h"
#include "core/constants/Party.h"
#include "core/GameNumber.h"
#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "features/characters/CharacterCollection.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/events/StoryProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "tables/HeroRows.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ModelSlot.h"
#include "ui/SoundService.h"

#include <cmath>

namespace lantern {

LANTERN_SCREEN(UIPopupAvoidDungeon);

namespace {

constexpr double ResultSeconds = 3;
constexpr float MinTurnDistance = 1; // smaller movements don't turn the runner around

// Reports how far a finger is dragged, wherever it touches the screen.
class DragArea : public PointerTarget
{
public:
    void SetOnDrag(std::function<void(Vec2 delta)> handler) { m_handler = std::move(handler); }

    void OnPress(Vec2 position) override { m_last = position; }
    bool ClaimsDrag(Vec2) override { return true; }
    void OnDrag(Vec2 position) override { m_handler(position - std::exchange(m_last, position)); }

private:
    std::function<void(Vec2 delta)> m_handler;
    Vec2 m_last;
};

// Clones the original when the copies are used up.
SceneObject& GetCopy(std::vector<SceneObject*>& copies, size_t index, const SceneObject& original)
{
    if (index == copies.size())
        copies.push_back(&Layouts::Get().Clone(original));
    return *copies[index];
}

} // namespace

void UIPopupAvoidDungeon::OnCreate()
{
    Find("Background").AddComponent<DragArea>().SetOnDrag([this](Vec2 delta) { MoveRunner(delta); });
    Bind("Result/Esc", &UIPopupAvoidDungeon::OnClickEsc);
    for (const char* original : {"Char/Enemy", "Char/Clover"})
        SetShown(original, false);
}

void UIPopupAvoidDungeon::Reset()
{
    m_run = DodgeRun(GameConstants::AvoidCloverCap - Player().AvoidDungeon().GetCloverGet());
    m_bPlaying = true;
    const OwnedCharacter* wick = Player().Characters().GetCharacter(GameConstants::StartCharacterIds.front());
    m_runner = &ShowModel(Find("Char/Char/Model"), wick->GetRow().GetModelName());
    m_runner->Play("Run", true);
    SetShown("Result", false);
    AddClovers(0);
    ShowObjects();
}

void UIPopupAvoidDungeon::MoveRunner(Vec2 delta)
{
    m_run.MoveRunner(delta);
    if (std::abs(delta.x) > MinTurnDistance && m_bPlaying)
        m_runner->GetObject().SetRotation({0, delta.x < 0 ? 180.0f : 0, 0});
}

void UIPopupAvoidDungeon::OnUpdate()
{
    TimedScreen::OnUpdate();
    if (!m_bPlaying)
        return;
    const int collected = m_run.GetCloverCount();
    m_run.Step(static_cast<float>(Clock::Get().GetDelta()));
    ShowObjects();
    if (m_run.GetCloverCount() > collected)
        AddClovers(m_run.GetCloverCount() - collected);
    if (m_run.IsOver())
        EndGame().Forget();
}

void UIPopupAvoidDungeon::ShowObjects()
{
    SetText("Info/Time/Text", GameUtil::FormatDecimals(m_run.GetSeconds(), 2) + "s");
    Find("Char/Char").SetPosition(m_run.GetRunner());
    const auto& rockets = m_run.GetRockets();
    for (size_t i = 0; i < std::max(rockets.size(), m_rockets.size()); ++i) {
        SceneObject& rocket = GetCopy(m_rockets, i, Find("Char/Enemy"));
        rocket.SetActive(i < rockets.size() && rockets[i].bActive);
        if (!rocket.IsActive())
            continue;
        const Vec2 velocity = rockets[i].velocity;
        rocket.SetPosition(rockets[i].position);
        rocket.SetRotation({0, 0, std::atan2(velocity.y, velocity.x) * DegreesPerRadian});
        rocket.SetScale({1, velocity.x < 0 ? -1.0f : 1.0f, 1}); // the picture is lit from above
    }
    const auto& clovers = m_run.GetClovers();
    for (size_t i = 0; i < std::max(clovers.size(), m_clovers.size()); ++i) {
        SceneObject& clover = GetCopy(m_clovers, i, Find("Char/Clover"));
        clover.SetActive(i < clovers.size() && clovers[i].bActive);
        if (clover.IsActive())
            clover.SetPosition(clovers[i].position);
    }
}

void UIPopupAvoidDungeon::AddClovers(int count)
{
    const std::string total = "+" + GameUtil::FormatThousands(m_run.GetCloverCount());
    SetText("Info/Goods/Text", total);
    SetText("Result/Reward/Score/Text", total);
    if (count <= 0)
        return;
    AvoidDungeonRecord& record = Player().AvoidDungeon();
    record.SetCloverGet(record.GetCloverGet() + count);
    SceneObject& label = Find("Info/Goods/Text");
    constexpr float ExtraScale = 1.5f;
    Tween::Value(label, ExtraScale, 0, 0.15f, Ease::Linear,
                 [&label](float extra) { label.SetScale({1 + extra, 1 + extra, 1}); });
    SoundService::Instance().PlaySound(SoundId::UI_CLOVER_GET);
}

Task<> UIPopupAvoidDungeon::EndGame()
{
    m_bPlaying = false;
    PlayerData& player = Player();
    const double seconds = std::round(m_run.GetSeconds() * 100.0) / 100; // as shown, so that rewards agree
    const bool bBest = seconds > player.AvoidDungeon().GetBestTime();
    if (bBest)
        player.AvoidDungeon().SetBestTime(seconds);
    player.Profile().AddGoods(GoodsType::CLOVER_DROP, m_run.GetCloverCount());

    PlayOnce(*m_runner, "Damage");
    SetShown("Result", true);
    SetText("Result/Title/TextResult", GameUtil::FormatDecimals(seconds, 2) + "s");
    BeginCountdown(ResultSeconds, "Result/TextOutTime");
    SoundService::Instance().PlaySound(SoundId::UI_RESULT_RELIC_DUNGEON);
    player.Story().AddProgress(StoryProgressType::AVOID_DUNGEON, 1);
    if (bBest || m_run.GetCloverCount() > 0)
        co_await player.Host().SaveAsync();
}

void UIPopupAvoidDungeon::OnClickEsc()
{
    if (!m_bPlaying)
        TimedScreen::OnClickEsc();
}

} // namespace lantern
