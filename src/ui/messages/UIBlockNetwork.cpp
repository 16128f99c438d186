#include "ui/messages/UIBlockNetwork.h"

#include "core/LogUtil.h"
#include "engine/async/Task.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <fmt/ranges.h>

namespace lantern {

LANTERN_SCREEN(UIBlockNetwork);

void UIBlockNetwork::Reset(double timeout, bool spinner)
{
    const bool title = UIManager::Instance().GetGameScene() == GameScene::TITLE;
    SetShown("imgRotation", spinner && !title);
    if (title)
        return;
    StartRoutine(GetObject().GetShownScope(), [this, timeout]() -> Task<> {
        co_await DelayReal(timeout);
        std::vector<std::string_view> names(m_kinds.size());
        std::ranges::transform(m_kinds, names.begin(), [](NetworkOpKind kind) { return EnumName(kind); });
        UIManager::Instance().ReportTimeout(fmt::format("Block: {}, {}", names.size(), fmt::join(names, ", ")));
    });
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
