// Relics: each copy is one attempt to raise its relic's level.
#pragma once

#include "engine/async/Task.h"
#include "ui/pieces/HoldButton.h"
#include "ui/pieces/LevelUpFlash.h"
#include "ui/pieces/TabbedScreen.h"

namespace lantern {

class RelicRecord;

class UIPopupRelicItem : public View
{
public:
    void Reset(RelicRecord& relic);

    void OnCreate() override;

private:
    void Refresh() const;
    void UseCopy();
    void OnRelease();

    RelicRecord* m_relic = nullptr;
    LevelUpFlash* m_flash = nullptr;
    bool m_bChanged = false; // since the button was pressed
};

class GrowRelicPage : public ScreenPage
{
public:
    void Refresh(ListScroll scroll) override;

    void OnCreate() override;

private:
    Task<> OnClickAll();

    RowList<UIPopupRelicItem> m_rows;
};

} // namespace lantern
