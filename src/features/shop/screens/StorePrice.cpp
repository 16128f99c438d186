#include "features/shop/screens/StorePrice.h"

#include "core/TextId.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Layouts.h"
#include "engine/ui/Text.h"
#include "features/shop/screens/PurchaseManager.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"

namespace lantern {

void StorePrice::Reset(const ShopProductRow& product)
{
    if (product.GetBuyType() == ShopBuyType::FREE)
        return Reset("FREE");
    const bool bForSale = PurchaseManager::Instance().IsForSale();
    Reset(bForSale ? "" : GetText(TextId::NotForSale));
    GetCover().SetActive(!bForSale);
    if (!bForSale)
        return;
    m_product = &product;
    OnUpdate();
}

void StorePrice::Reset(std::string text)
{
    GetObject().GetOrAddComponent<Text>().SetText(std::move(text));
    GetCover().SetActive(false);
    m_product = nullptr;
}

SceneObject& StorePrice::GetCover() const
{
    return FindChild(*GetObject().GetParent(), "Dimmed");
}

void StorePrice::OnUpdate()
{
    if (!m_product || !PurchaseManager::Instance().IsInitialized())
        return;
    GetObject().GetOrAddComponent<Text>().SetText(PurchaseManager::Instance().GetLocalizedPrice(m_product->GetId()));
    m_product = nullptr;
}

} // namespace lantern
