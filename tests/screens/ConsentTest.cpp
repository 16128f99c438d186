// When the consent form for adverts opens, and how often.
#include "features/shop/screens/GDPRScript.h"
#include "features/shop/screens/UIConsentForm.h"
#include "GameFixture.h"

namespace lantern {
namespace {

struct Asked
{
    ConsentStatus status;
    int closed = 0; // without an answer, before it is given
    bool bKnown = true;
    int forms = 0;
};

class FakeConsent : public ConsentService
{
public:
    explicit FakeConsent(Asked& asked) : m_asked(asked) {}
    Task<bool> Update() override { co_return m_asked.bKnown; }
    ConsentStatus GetStatus() const override { return m_asked.status; }
    Task<bool> ShowForm() override
    {
        if (++m_asked.forms > m_asked.closed)
            m_asked.status = ConsentStatus::Obtained;
        co_return true;
    }

private:
    Asked& m_asked;
};

class ConsentTest : public GameFixture
{
};

TEST_F(ConsentTest, ConsentFormOpensUntilAnsweredWhereRequired)
{
    const std::pair<Asked, int> cases[] = {{{ConsentStatus::Required}, 1},
                                           {{ConsentStatus::Required, 2}, 3},
                                           {{ConsentStatus::NotRequired}, 0},
                                           {{ConsentStatus::Obtained}, 0},
                                           {{ConsentStatus::Required, 0, false}, 0}};
    for (auto [asked, forms] : cases) {
        Scene::Get().GetRoot().AddChild("Consent").AddComponent<GDPRScript>(std::make_unique<FakeConsent>(asked));
        EXPECT_EQ(asked.forms, forms);
    }
}

TEST_F(ConsentTest, ConsentFormStoresTheAnswer)
{
    for (const auto& [button, may] : {std::pair("BtnNo", false), std::pair("BtnYes", true)}) {
        bool bShown = false;
        const auto ask = [&]() -> Task<> { bShown = co_await HouseConsent().ShowForm(); };
        ask().Forget();
        const SceneObject* form = Scene::Get().Find("UIRoot/PopupParent/UIConsentForm");
        ASSERT_NE(form, nullptr);
        form->Find(button)->GetComponent<Button>()->OnClick();
        RunFor(0.1);
        EXPECT_TRUE(bShown);
        EXPECT_EQ(HouseConsent::MayRemember(), may);
    }
}

} // namespace
} // namespace lantern
