#include "features/summon/screens/SummonSteps.h"

#include "player/shared/SummonCollection.h"
#include "tables/TableManager.h"

namespace lantern {

namespace {

constexpr float StepWidth = 115;
constexpr float BarEdge = 10;

// The part of the way that lies behind, where each step is as long as the next.
float FindProgress(const std::vector<SummonPickUpChoice>& steps, std::int64_t count)
{
    int before = 0;
    for (size_t i = 0; i < steps.size(); ++i) {
        const int threshold = steps[i].GetThreshold();
        if (threshold >= count) {
            const float part = static_cast<float>(count - before) / static_cast<float>(threshold - before);
            return (static_cast<float>(i) + part) / static_cast<float>(steps.size());
        }
        before = threshold;
    }
    return 1;
}

// The first step to collect, or else the last one that was collected.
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
    auto& ground = Find("Scroll View/Viewport/Bar/Bar/Bg");
    ground.SetSizeDelta({length + BarEdge, ground.GetSizeDelta().y});
    auto& fill = Find<Image>("Scroll View/Viewport/Bar/Bar/Image");
    fill.GetObject().SetSizeDelta({length, fill.GetObject().GetSizeDelta().y});
    fill.SetFill(FindProgress(steps, count));

    m_steps.FillCount(
        steps.size(),
        [&banner](UIPopupSummonPickUpItem& item, size_t index) { item.Reset(banner, static_cast<int>(index)); },
        scroll);
    if (scroll == ListScroll::ToStart)
        m_steps.ScrollTo(FindCurrentStep(steps, counter), 0);
}

} // namespace lantern
