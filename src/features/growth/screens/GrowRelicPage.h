// Relics page. Each copy of a relic is one attempt to raise its level; at the maximum, copies are sold.
#pragma once

#include "engine/async/Task.h"
#include "ui/shared/LevelUpFlash.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class RelicRecord;

class UIPopupRelicItem : public View
{
public:
    void Reset(RelicRecord& relic);

    void OnCreate() override;

private:
    void Refresh() const;
    Task<> UseCopyAsync();

    RelicRecord* m_relic = nullptr;
    LevelUpFlash* m_flash = nullptr;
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
