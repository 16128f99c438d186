#include "ui/messages/UIBlockNetwork.h"

#include "core/LogUtil.h"
#include "engine/device/Clock.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <fmt/ranges.h>

namespace lantern {

LANTERN_SCREEN(UIBlockNetwork);

namespace {
constexpr double SpinnerDelay = 0.4;
constexpr double FadeSeconds = 0.2;
} // namespace

void UIBlockNetwork::Reset(double timeout, bool spinner)
{
    m_timeout = timeout;
    m_bSpinner = spinner;
    m_start = Clock::Get().GetRealTime();
    OnUpdate();
}

void UIBlockNetwork::OnUpdate()
{
    const double now = Clock::Get().GetRealTime();
    if (UIManager::Instance().GetGameScene() == GameScene::TITLE) // shows its progress as text, and never times out
        m_start = now;
    const double shown = (now - m_start - SpinnerDelay) / FadeSeconds;
    for (const auto& child : GetObject().GetChildren())
        child->SetOpacity(m_bSpinner ? static_cast<float>(std::clamp(shown, 0.0, 1.0)) : 0);
    if (now - m_start < m_timeout)
        return;
    m_start = now;
    std::vector<std::string_view> names(m_kinds.size());
    std::ranges::transform(m_kinds, names.begin(), [](NetworkOpKind kind) { return EnumName(kind); });
    UIManager::Instance().ReportTimeout(fmt::format("Block: {}, {}", names.size(), fmt::join(names, ", ")));
}

void UIBlockNetwork::RemoveType(NetworkOpKind kind)
{
    const auto last = std::find(m_kinds.rbegin(), m_kinds.rend(), kind);
    if (last != m_kinds.rend())
        m_kinds.erase(std::next(last).base());
    else
        LogUtil::Log("Block Type 이 없음: {}", EnumName(kind));
}

bool UIBlockNetwork::CheckBlockType(NetworkOpKind kind) const
{
    return std::ranges::find(m_kinds, kind) != m_kinds.end();
}

} // namespace lantern
