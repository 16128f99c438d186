#include "features/summon/screens/SummonSteps.h"

#include "player/shared/SummonCollection.h"
#include "tables/TableManager.h"

namespace lantern {

namespace {

constexpr float StepWidth = 115;
constexpr float BarEdge = 10;

// Fill of the progress bar, 0 to 1. All steps have the same length on it.
float GetBarFill(const std::vector<SummonPickUpChoice>& steps, std::int64_t count)
{
    int before = 0;
    for (size_t i = 0; i < steps.size(); ++i) {
        const int threshold = steps[i].GetThreshold();
        if (threshold >= count) {
            const float fraction = static_cast<float>(count - before) / static_cast<float>(threshold - before);
            return (static_cast<float>(i) + fraction) / static_cast<float>(steps.size());
        }
        before = threshold;
    }
    return 1;
}

// The first claimable step, or else the last one that was claimed.
size_t FindCurrentStep(const std::vector<SummonPickUpChoice>& steps, const SummonCounter& counter)
{
    size_t current = 0;
    for (size_t i = 0; i < steps.size(); ++i) {
        if (SummonCollection::CanReceiveStep(counter, steps[i]))
            return i;
        if (counter.GetReceiveCount() >= steps[i].GetThreshold())
            current = i;
    }
    return current;
}

} // namespace

void SummonSteps::OnCreate()
{
    m_steps.Create(*this, "Scroll View/Viewport/Content/Item", {.pitch = StepWidth, .margin = 60, .scrollTime = 0});
}

void SummonSteps::Reset(const SummonPickUpRow& banner, const SummonCounter& counter, ListScroll scroll)
{
    const auto& steps = banner.GetChoices();
    const std::int64_t count = counter.GetCeilingCount();
    SetText("Count/Text", fmt::format("{}\n/{}", count, steps.empty() ? 0 : steps.back().GetThreshold()));

    const float length = static_cast<float>(steps.size()) * StepWidth;
    auto& background = Find("Scroll View/Viewport/Bar/Bar/Bg");
    background.SetSizeDelta({length + BarEdge, background.GetSizeDelta().y});
    auto& fill = Find<Image>("Scroll View/Viewport/Bar/Bar/Image");
    fill.GetObject().SetSizeDelta({length, fill.GetObject().GetSizeDelta().y});
    fill.SetFill(GetBarFill(steps, count));

    m_steps.FillCount(
        steps.size(),
        [&banner](UIPopupSummonPickUpItem& item, size_t index) { item.Reset(banner, static_cast<int>(index)); },
        scroll);
    if (scroll == ListScroll::ToStart)
        m_steps.ScrollTo(FindCurrentStep(steps, counter), 0);
}

} // namespace lantern
