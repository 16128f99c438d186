// Opens all screens of the game one after the other, with the current player, and taps their buttons.
#pragma once

#include "core/ScreenTypes.h"
#include "engine/ui/Button.h"

#include <functional>
#include <set>
#include <string>
#include <utility>

namespace lantern {

class SceneObject;

// Those that take arguments get large values. Closes each screen after `visit`.
void VisitEveryScreen(const std::function<void(const SceneObject&)>& visit);

// Taps the next tab that isn't in `opened` yet. False when there is none.
bool OpenNextTab(const SceneObject& screen, std::set<const SceneObject*>& opened);

// Taps each button that isn't dimmed once: in the lobby, on all pages of all screens, and on those that they open.
class ButtonTapper
{
public:
    // To call Press. False when the button couldn't be tapped now.
    using Tap = std::function<bool(const WeakRef<Button>& button, const std::string& path)>;
    explicit ButtonTapper(Tap tap) : m_tap(std::move(tap)) {}

    void TapAll();
    static void Press(const WeakRef<Button>& button);

private:
    void TapButtons(const SceneObject& screen);
    void TapOpenedScreens(const SceneObject& opener);

    const Tap m_tap;
    std::set<std::string> m_tapped;
    std::set<PopupId> m_openers; // whose buttons are being tapped
};

} // namespace lantern
