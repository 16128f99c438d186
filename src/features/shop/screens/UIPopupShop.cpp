/*
 * Shows the products of one shop category at a time as a list of cards. Choosing a tab leads to
 * ShowCategory, which looks up the category in a table by tab number, shows its root object,
 * updates the marks on the tabs and fills the list that belongs to the category. Refresh takes the
 * same path but keeps the scroll position. The cards handle their own purchases, so the popup
 * itself only starts the restoring of earlier ones.
 */
#include "features/shop/screens/UIPopupShop.h"

#include "core/GameNumber.h"
#include "features/shop/screens/PurchaseManager.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupShop);

namespace {

struct Category
{
    ShopType type;
    const char* root;
    bool bDot; // for products that are free or cost an advert
};
// The position in this table is the number of the tab, so the order must match the tabs of the
// screen. Three categories share GoodsRoot and with it the list m_goods.
constexpr Category Categories[] = {{ShopType::PACKAGE, "GoodsRoot", true}, {ShopType::GROW, "GoodsRoot", true},
                                   {ShopType::MONTH, "MonthRoot", false},  {ShopType::GOODS, "TicketRoot", true},
                                   {ShopType::CRYSTAL, "GoodsRoot", true}, {ShopType::MILEAGE, "MileageRoot", false}};

constexpr RowListShape GoodsShape{.pitch = 450, .minLength = 1450, .scrollTime = 0};
constexpr RowListShape MonthShape{.pitch = 600, .margin = 10, .minLength = 1200, .scrollTime = 0};
constexpr RowListShape TicketShape{.columns = 3, .pitch = 480, .minLength = 1450, .scrollTime = 0};

constexpr auto ShowProduct = [](auto& card, const ShopProductRow& product) { card.Reset(product); };

} // namespace

void UIPopupShop::OnCreate()
{
    // The callback ignores its argument because ShowCategory asks m_tabs for the selected tab.
    m_tabs.Create(*this, static_cast<int>(std::size(Categories)),
                  {.button = "TabMain/Scroll View/Viewport/Content/Tab{}"},
                  [this](int) { ShowCategory(ListScroll::ToStart); });
    m_goods.Create(*this, "GoodsRoot/Scroll View/Viewport/Content/UIPopupShopGoodsItem", GoodsShape);
    m_months.Create(*this, "MonthRoot/Scroll View/Viewport/Content/UIPopupShopMonthItem", MonthShape);
    m_tickets.Create(*this, "TicketRoot/Scroll View/Viewport/Content/UIPopupShopTicketItem", TicketShape);
    m_mileage.Create(*this, "MileageRoot/Scroll View/Viewport/Content/UIPopupShopTicketItem", TicketShape);
    Bind("btnRestore", &UIPopupShop::OnClickRestore);
}

void UIPopupShop::Reset()
{
    Find<ScrollView>("TabMain/Scroll View").ScrollTo(0, 0);
    m_tabs.Select(0);
}

void UIPopupShop::ShowCategory(ListScroll scroll)
{
    const Category& shown = Categories[m_tabs.GetSelected()];
    for (int tab = 0; tab < m_tabs.GetCount(); ++tab) {
        const Category& category = Categories[tab];
        // Compares the roots, not the categories: GoodsRoot comes up three times in this loop, and
        // comparing categories would let a later tab hide it again.
        SetShown(category.root, std::string_view(category.root) == shown.root);
        m_tabs.SetNoti(tab, category.bDot && Player().ShopPurchases().HasAvailableFreeProduct(category.type));
    }
    switch (shown.type) {
    case ShopType::MONTH:
        m_months.Fill(ShopPurchaseState::FindProductsOnSale(shown.type), ShowProduct, scroll);
        break;
    case ShopType::GOODS:
        // Takes the rows straight from the table, without asking the purchase state what is on
        // sale; sold-out cards dim themselves.
        m_tickets.Fill(Tables().GetShopProducts(shown.type), ShowProduct, scroll);
        break;
    case ShopType::MILEAGE:
        m_mileage.Fill(ShopPurchaseState::FindProductsOnSale(shown.type), ShowProduct, scroll);
        SetText("MileageRoot/Mileage/Text", GameUtil::FormatThousands(Player().Profile().GetGoods(GoodsType::MILEAGE)));
        break;
    // PACKAGE, GROW and CRYSTAL, the categories on GoodsRoot.
    default:
        m_goods.Fill(Player().ShopPurchases().FindGoodsOnSale(shown.type), ShowProduct, scroll);
        break;
    }
    Player().Host().RefreshDots();
}

void UIPopupShop::OnClickRestore()
{
    PurchaseManager::Instance().AskRestorePurchases();
}

} // namespace lantern
