// What a product costs in money, on its button. It is written as soon as the store is open. Where nothing is sold for
// money the button is covered and says so.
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
    void Reset(const ShopProductRow& product); // "FREE" for what is free
    void Reset(std::string text);              // something else in its place

    void OnUpdate() override;

private:
    SceneObject& GetCover() const; // of the button

    const ShopProductRow* m_product = nullptr; // whose price is still to be written
};

} // namespace lantern
