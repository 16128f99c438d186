// Shows the price of an in-app purchase on its button, localised, as soon as the store is open. In worlds without
// purchases, the button is covered and says so.
//
//     Find("btnBuy/Text").GetOrAddComponent<StorePrice>().Reset(*product);
#pragma once

#include "engine/scene/Component.h"

#include <string>

namespace lantern {

class ShopProductRow;

class StorePrice : public Component
{
public:
    void Reset(const ShopProductRow& product); // "FREE" for free products
    void Reset(std::string text);              // another text in place of the price

    void OnUpdate() override;

private:
    SceneObject& GetCover() const; // of the button

    const ShopProductRow* m_product = nullptr; // null once its price is shown
};

} // namespace lantern
