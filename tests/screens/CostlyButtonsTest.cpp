// Taps every button and checks that those that spend something are marked as Costly.
#include "engine/ui/PointerTarget.h"
#include "EveryScreen.h"
#include "features/events/PostBox.h"
#include "GameFixture.h"
#include "ui/MainScreen.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <fmt/ranges.h>
#include <ranges>
#include <set>
#include <string>

namespace lantern {
namespace {

// Whether the player has less of anything than before.
bool HasLess(const Document& now, const Document& before)
{
    return std::ranges::any_of(before, [&now](const Document::Field& field) {
        if (const Document* map = field.value.As<Document>())
            return HasLess(now.GetMap(field.name), *map);
        const std::string& name = field.name;
        const bool isCounted = name == "Quantity" || name == "Ticket" || name == "Level" || ParseEnum<GoodsType>(name);
        const Value* value = now.Find(name);
        return isCounted && value && value->AsNumber() < field.value.AsNumber();
    });
}

// Gives the player many of each card, and each card a level to lose.
void AddCards(Document& document)
{
    for (const auto& [name, value] : Document(document))
        if (value.As<Document>())
            AddCards(document.Map(name));
        else if (name == "Quantity")
            document.Set(name, 500);
        else if (name == "Level" && value == Value(1))
            document.Set(name, 2).Set("UsedEXP", 100.0);
}

// Whether a cover says that the button can't be used now.
bool IsDimmed(const SceneObject& button)
{
    for (const SceneObject* object = &button; object; object = object->GetParent())
        if (const SceneObject* cover = object->Find("Dimmed"); cover && cover->IsActive())
            return true;
    return false;
}

class CostlyButtonsTest : public GameFixture
{
protected:
    // Taps the buttons of all pages once, and those of the screens that they open. The last ones come first: those
    // above them choose what they are for.
    void TapButtons(const SceneObject& screen)
    {
        const WeakRef<SceneObject> open(const_cast<SceneObject*>(&screen));
        std::set<const SceneObject*> tabs;
        do {
            std::vector<std::pair<std::string, WeakRef<Button>>> buttons;
            FindButtons(screen, screen.GetName(), buttons);
            for (const auto& [path, button] : buttons | std::views::reverse)
                if (button && button->IsActive() && !m_tapped.contains(path) && !IsDimmed(button->GetObject())) {
                    TapButton(button, path);
                    TapOpenedScreens(screen);
                }
        } while (open && open->IsActive() && OpenNextTab(screen, tabs));
    }

    Document m_player; // before each tap
    std::set<std::string> m_tapped;
    std::set<std::string> m_faults;

private:
    static void FindButtons(const SceneObject& object, const std::string& path,
                            std::vector<std::pair<std::string, WeakRef<Button>>>& buttons)
    {
        if (auto* button = object.GetComponent<Button>())
            buttons.emplace_back(path, button);
        for (const auto& child : object.GetChildren())
            FindButtons(*child, path + "/" + child->GetName(), buttons);
    }

    void TapButton(const WeakRef<Button>& button, const std::string& path)
    {
        LoadPlayer(Player(), m_player);
        Player().PostBox().Tick(); // dates the mails
        for (const PopupId id : EnumMembers<PopupId>())
            UIManager::Instance().RefreshScreen(id);
        if (!button || !button->IsActive())
            return;
        m_tapped.insert(path);
        const bool isMarked = button->GetObject().GetComponent<Costly>();
        const Document before = WritePlayer(Player());
        button->OnPress({});
        if (button)
            button->OnRelease({});
        if (button)
            button->OnClick();
        RunFor(0.2);
        const bool isInBattle = BattleModeManager::Get().IsInDungeon();
        if (!isMarked && (isInBattle || HasLess(WritePlayer(Player()), before)))
            m_faults.insert(path);
        if (isInBattle)
            BattleModeManager::Get().Reset();
    }

    void TapOpenedScreens(const SceneObject& opener)
    {
        for (const PopupId id : EnumMembers<PopupId>()) {
            const WeakRef<UIPopupBase> popup = UIManager::Instance().GetOpenPopup(id);
            if (!popup || &popup->GetObject() == &opener || !m_openers.insert(id).second)
                continue;
            TapButtons(popup->GetObject());
            if (popup)
                ObjectManager::Instance().UnLoadObject(&popup->GetObject());
            m_openers.erase(id);
        }
    }

    std::set<PopupId> m_openers; // whose buttons are being tapped
};

TEST_F(CostlyButtonsTest, ButtonsThatSpendAreMarked)
{
    SignInAsGuest();                                 // random draws need it
    for (const char* preset : {"late", "starter"}) { // not every button can be used by both
        m_player = ReadProgress(preset);
        AddCards(m_player);
        size_t tapped = 0;
        do { // repeated, since some taps close the screen
            tapped = m_tapped.size();
            TapButtons(UIManager::Instance().GetLobby()->GetObject());
            VisitEveryScreen([this](const SceneObject& screen) { TapButtons(screen); });
        } while (m_tapped.size() > tapped);
    }
    EXPECT_EQ(fmt::format("{}", fmt::join(m_faults, "\n")), "") << "Their layouts lack parts=\"Costly\".";
}

} // namespace
} // namespace lantern
