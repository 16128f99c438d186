/*
 * Asks the player to buy, decline or cancel, and hands the answer to a waiting coroutine. Ask
 * fills the dialogue and waits on m_answer; a button or the hiding of the popup completes it
 * through Answer.
 */
#include "features/shop/screens/UIPracticeStore.h"

#include "features/shop/screens/PurchaseManager.h"
#include "tables/ShopRows.h"
#include "tables/TableManager.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPracticeStore);

void UIPracticeStore::OnCreate()
{
    Bind("BtnBuy", &UIPracticeStore::OnClick, PracticeStore::Answer::Buy);
    Bind("BtnDecline", &UIPracticeStore::OnClick, PracticeStore::Answer::Decline);
    Bind("BtnCancel", &UIPracticeStore::OnClick, PracticeStore::Answer::Cancel);
}

Task<PracticeStore::Answer> UIPracticeStore::Ask(std::string productId)
{
    // The id must be numeric, as std::stoi throws otherwise.
    const int id = std::stoi(productId);
    SetText("TextName", GetText(id));
    SetText("TextPrice", PurchaseManager::Instance().GetLocalizedPrice(id));
    if (const ShopProductRow* product = Tables().GetShopProduct(id); product && !product->GetRewards().empty())
        Find("Goods").GetOrAddComponent<UIGoodsItem>().Reset(product->GetRewards().front());
    // Each question gets a new Pending, so an earlier answer can't complete it.
    m_answer.emplace();
    co_return co_await *m_answer;
}

void UIPracticeStore::Answer(PracticeStore::Answer answer)
{
    // Hiding the popup before a question was asked finds no Pending and does nothing.
    if (m_answer)
        m_answer->Set(answer);
}

void UIPracticeStore::OnClick(PracticeStore::Answer answer)
{
    // Answers before closing, because OnHide answers Cancel and would otherwise come first.
    Answer(answer);
    OnClickEsc();
}

Task<PracticeStore::Answer> AskInPracticeStore(std::string productId)
{
    auto* dialogue = UIManager::Instance().OpenAbove<UIPracticeStore>();
    // A dialogue that can't open counts as cancelled, so the caller still gets an answer.
    if (!dialogue)
        co_return PracticeStore::Answer::Cancel;
    co_return co_await dialogue->Ask(std::move(productId));
}

} // namespace lantern
