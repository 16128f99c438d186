// Taps every button and checks that those that spend something are marked as Costly.
#include "engine/ui/PointerTarget.h"
#include "EveryScreen.h"
#include "features/events/PostBox.h"
#include "GameFixture.h"

#include <algorithm>
#include <fmt/ranges.h>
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

class CostlyButtonsTest : public GameFixture
{
protected:
    bool TapButton(const WeakRef<Button>& button, const std::string& path)
    {
        LoadPlayer(Player(), m_player);
        Player().PostBox().Tick(); // dates the mails
        for (const PopupId id : EnumMembers<PopupId>())
            UIManager::Instance().RefreshScreen(id);
        if (!button || !button->IsActive())
            return false;
        const bool isMarked = button->GetObject().GetComponent<Costly>();
        const Document before = WritePlayer(Player());
        ButtonTapper::Press(button);
        RunFor(0.2);
        const bool isInBattle = BattleModeManager::Get().IsInDungeon();
        if (!isMarked && (isInBattle || HasLess(WritePlayer(Player()), before)))
            m_faults.insert(path);
        if (isInBattle)
            BattleModeManager::Get().Reset();
        return true;
    }

    Document m_player; // before each tap
    std::set<std::string> m_faults;
};

TEST_F(CostlyButtonsTest, ButtonsThatSpendAreMarked)
{
    SignInAsGuest(); // random draws need it
    ButtonTapper tapper([this](const auto& button, const std::string& path) { return TapButton(button, path); });
    for (const char* preset : {"late", "starter"}) { // not every button can be used by both
        m_player = ReadProgress(preset);
        AddCards(m_player);
        tapper.TapAll();
    }
    EXPECT_EQ(fmt::format("{}", fmt::join(m_faults, "\n")), "") << "Their layouts lack parts=\"Costly\".";
}

} // namespace
} // namespace lantern
