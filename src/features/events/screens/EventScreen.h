// Base of the screens of events that run for some weeks: pages, the player's goods of that event, and the time that is
// left. Most of their pages are alike, so that a screen is a table:
//
//     constexpr std::array Pages = {MissionsPage<QuestType::REPEAT_EVENT>, ShelfPage<ShopType::REPEAT_EVENT>,
//                                   PassPage<GetPass<EventType::REPEAT_EVENT>, TextId::EventTokensSpent>};
#pragma once

#include "core/FeatureTypes.h"
#include "features/events/QuestProgressBook.h"
#include "features/shop/EventPassProgress.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

enum class TextId : int;

class EventScreen : public TabbedScreen
{
public:
    struct GoodsPlace
    {
        std::string_view path;
        GoodsType type;
    };
    EventScreen(std::span<const PageRow> pages, std::span<const GoodsPlace> goods) : m_pages(pages), m_goods(goods) {}

    void OnCreate() override;
    void Reset() { OpenPage(0); }
    bool KeyDownEsc() override;

    // While one of these exists, something plays: taps are ignored, and the screen can't close.
    class Play
    {
    public:
        explicit Play(EventScreen& screen) : m_screen(screen) { screen.SetPlaying(true); }
        ~Play()
        {
            if (m_screen)
                m_screen->SetPlaying(false);
        }
        Play(const Play&) = delete;

    private:
        WeakRef<EventScreen> m_screen;
    };
    bool IsPlaying() const { return m_bPlaying; }

protected:
    virtual EventType GetEvent() const = 0;
    void ShowFrame(int page) override;

private:
    void SetPlaying(bool bPlaying);

    const std::span<const PageRow> m_pages;
    const std::span<const GoodsPlace> m_goods;
    bool m_bPlaying = false;
};

// --- pages that several events have ---

class EventMissionsPage : public ScreenPage
{
public:
    explicit EventMissionsPage(QuestType type) : m_eType(type) {}
    void Refresh(ListScroll scroll) override;

private:
    const QuestType m_eType;
};

class EventShelfPage : public ScreenPage
{
public:
    explicit EventShelfPage(ShopType shelf) : m_eShelf(shelf) {}
    void Refresh(ListScroll scroll) override;

private:
    const ShopType m_eShelf;
};

class EventPassPage : public ScreenPage
{
public:
    // `progress` says how far the player is.
    EventPassPage(PassType (*getPass)(), TextId progress) : m_getPass(getPass), m_eProgress(progress) {}
    void Refresh(ListScroll scroll) override;

private:
    PassType (*const m_getPass)();
    const TextId m_eProgress;
};

PassType FindPass(EventType event);

template <EventType Event>
PassType GetPass()
{
    return FindPass(Event);
}

template <QuestType Type>
inline constexpr PageRow MissionsPage{.make = MakePage<EventMissionsPage, Type>,
                                      .hasNotification = [] { return Player().Quests().HasCompleteQuest(Type); }};

template <ShopType Shelf>
inline constexpr PageRow ShelfPage{.make = MakePage<EventShelfPage, Shelf>, .hasNotification = [] {
                                       return Player().ShopPurchases().HasAvailableFreeProduct(Shelf);
                                   }};

template <PassType (*Pass)(), TextId Progress>
inline constexpr PageRow PassPage{.make = MakePage<EventPassPage, Pass, Progress>,
                                  .hasNotification = [] { return Player().PassProgress().HasClaimableStep(Pass()); }};

} // namespace lantern
