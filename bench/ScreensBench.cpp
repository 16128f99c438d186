// How long screens take to open, and the frame time while a long list of cards scrolls.
#include "engine/ui/ScrollView.h"
#include "Limits.h"
#include "RunningLobby.h"

#include <algorithm>
#include <SDL.h>

namespace lantern {

namespace {

constexpr PopupId Screens[] = {PopupId::UIPopupChar, PopupId::UIPopupCharView, PopupId::UIPopupGrow,
                               PopupId::UIPopupSummon, PopupId::UIPopupDungeon};

// CPU milliseconds until its first frame is drawn.
double OpenScreen(PopupId id)
{
    const double start = GetThreadCpuSeconds();
    UIManager::Instance().OpenScreen(id);
    RunningLobby::DrawFrame();
    const double seconds = GetThreadCpuSeconds() - start;
    RunningLobby::Run(0.5);
    UIManager::Instance().GetOpenPopup(id)->OnClickEsc();
    RunningLobby::Run(0.5);
    return seconds * 1000;
}

double FindSlowestOpening()
{
    double slowest = 0;
    for (const PopupId id : Screens)
        slowest = std::max(slowest, OpenScreen(id));
    return slowest;
}

} // namespace

static void FirstOpening(benchmark::State& state)
{
    for (auto _ : state) {
        const RunningLobby lobby;
        state.counters["ms to open"] = FindSlowestOpening();
    }
}
LIMIT(FirstOpening, 60, "ms to open");

static void NextOpening(benchmark::State& state)
{
    for (auto _ : state) {
        const RunningLobby lobby;
        FindSlowestOpening();
        state.counters["ms to open"] = FindSlowestOpening();
    }
}
LIMIT(NextOpening, 10, "ms to open");

// The list of all heroes, while the battle goes on behind it.
static void CardScroll(benchmark::State& state)
{
    constexpr int frames = 120;
    for (auto _ : state) {
        const RunningLobby lobby;
        UIManager::Instance().OpenScreen(PopupId::UIPopupChar);
        RunningLobby::Run(1);
        auto& list = FindWidget<ScrollView>(UIManager::Instance().GetOpenPopup(PopupId::UIPopupChar)->GetObject(),
                                            "MainTab1/Scroll View");
        const double start = GetThreadCpuSeconds();
        for (int i = 0; i < frames; ++i) {
            list.SetScroll(list.GetMaxScroll() * static_cast<float>(i) / frames);
            RunningLobby::DrawFrame();
        }
        state.counters["ms a frame"] = (GetThreadCpuSeconds() - start) * 1000 / frames;
    }
}
LIMIT(CardScroll, 16, "ms a frame");

} // namespace lantern
