// Base class for the screens of limited-time events: tabs with pages, the player's event currencies, and the time left.
// Most pages are shared by several events, so a screen is mainly a table of its tabs:
//
//     constexpr std::array Pages = {MissionsTab<QuestType::REPEAT_EVENT>, ShopTab<ShopType::REPEAT_EVENT>,
//                                   PassTab<GetPass<EventType::REPEAT_EVENT>, TextId::EventTokensSpent>};
#pragma once

#include "core/FeatureTypes.h"
#include "features/events/QuestProgressBook.h"
#include "features/shop/EventPassProgress.h"
#include "features/shop/screens/ShopPage.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

enum class TextId : int;

class EventScreen : public TabbedScreen
{
public:
    struct GoodsLabel
    {
        std::string_view path;
        GoodsType type;
    };
    EventScreen(std::span<const PageRow> pages, std::span<const GoodsLabel> goods) : m_pages(pages), m_goods(goods) {}

    void OnCreate() override;
    void Reset();
    void Refresh() override;
    bool KeyDownEsc() override;

    // Ignores taps and keeps the screen open during an animation (RAII).
    class ScopedPlay
    {
    public:
        explicit ScopedPlay(EventScreen& screen) : m_screen(screen) { screen.SetPlaying(true); }
        ~ScopedPlay()
        {
            if (m_screen)
                m_screen->SetPlaying(false);
        }
        ScopedPlay(const ScopedPlay&) = delete;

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
    const std::span<const GoodsLabel> m_goods;
    bool m_bPlaying = false;
    bool m_bRunning = false; // the event, when the screen was opened; scripts and tests open it on any day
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
inline constexpr PageRow MissionsTab{.make = MakePage<EventMissionsPage, Type>,
                                     .hasNotification = [] { return Player().Quests().HasCompleteQuest(Type); }};

template <ShopType Category>
inline constexpr PageRow ShopTab{.make = MakePage<ShopPage, Category>, .hasNotification = [] {
                                     return Player().ShopPurchases().HasAvailableFreeProduct(Category);
                                 }};

template <PassType (*Pass)(), TextId Progress>
inline constexpr PageRow PassTab{.make = MakePage<EventPassPage, Pass, Progress>,
                                 .hasNotification = [] { return Player().PassProgress().HasClaimableStep(Pass()); }};

} // namespace lantern
