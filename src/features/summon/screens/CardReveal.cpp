#include "features/summon/screens/CardReveal.h"

#include "core/constants/Party.h"
#include "engine/motion/Tween.h"
#include "ui/View.h"

namespace lantern {

namespace {

void ShowSparks(const View& card, bool bShown)
{
    if (SceneObject* sparks = card.GetObject().Find("Sparks"))
        sparks->SetActive(bShown);
}

} // namespace

void PlayReveal(const View& card, int rarity, const RevealEffects& effects)
{
    const RevealEffect& effect = effects.at(static_cast<size_t>(rarity));
    Tween::StopAll(card.GetObject()); // effects of the previous card

    auto& fade = card.Find<Image>("Fade");
    fade.GetObject().SetActive(true);
    fade.SetColour({1, 1, 1, 1});
    Tween::Alpha(fade, 0, 0.4f, Ease::InSine);

    auto& glow = card.Find<Image>("Fresh");
    glow.GetObject().SetActive(effect.seconds > 0);
    ShowSparks(card, rarity == GameConstants::TopRarity);
    if (effect.seconds <= 0)
        return;
    glow.SetColour(effect.glow);
    Tween::ShakeScale(card.GetObject(), effect.seconds, effect.strength, effect.vibrato);
}

void HideReveal(const View& card)
{
    card.SetShown("Fade", false);
    card.SetShown("Fresh", false);
    ShowSparks(card, false);
}

} // namespace lantern
