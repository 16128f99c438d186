#include "features/shop/screens/StorePrice.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"
#include "features/shop/screens/PurchaseManager.h"
#include "tables/ShopRows.h"

namespace lantern {

void StorePrice::Reset(const ShopProductRow& product)
{
    const bool bFree = product.GetBuyType() == ShopBuyType::FREE;
    Reset(bFree ? "FREE" : "");
    if (bFree)
        return;
    m_product = &product;
    OnUpdate();
}

void StorePrice::Reset(std::string text)
{
    GetObject().GetOrAddComponent<Text>().SetText(std::move(text));
    m_product = nullptr;
}

void StorePrice::OnUpdate()
{
    if (!m_product || !PurchaseManager::Instance().IsInitialized())
        return;
    GetObject().GetOrAddComponent<Text>().SetText(PurchaseManager::Instance().GetLocalizedPrice(m_product->GetId()));
    m_product = nullptr;
}

} // namespace lantern
