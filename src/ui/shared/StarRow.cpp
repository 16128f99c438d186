#include "ui/shared/StarRow.h"

#include "engine/motion/Tween.h"

#include <fmt/format.h>

namespace lantern {

void StarRow::Create(const View& view, std::string_view parent, int count)
{
    for (int number = 1; number <= count; ++number)
        m_stars.push_back(&view.Find(fmt::format("{}/Transcend ({})", parent, number)));
}

void StarRow::Show(int steps)
{
    m_steps = steps;
    for (size_t i = 0; i < m_stars.size(); ++i)
        m_stars[i]->SetActive(static_cast<int>(i) < steps);
}

void StarRow::PopNewest() const
{
    if (m_steps < 1 || m_steps > static_cast<int>(m_stars.size()))
        return;
    SceneObject& star = *m_stars[static_cast<size_t>(m_steps) - 1];
    star.SetActive(false);
    star.SetScale(1);
    Tween::Scale(star, 3, 0.2f, Ease::OutBounce).OnDone([&star] {
        star.SetActive(true);
        Tween::Scale(star, 1, 0.17f, Ease::InCirc);
    });
}

} // namespace lantern
