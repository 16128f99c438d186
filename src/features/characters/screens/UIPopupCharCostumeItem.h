// A costume as a card, or the look that the hero always has.
#pragma once

#include "ui/shared/StarRow.h"

namespace lantern {

class CostumeData;
class OwnedCharacter;

class UIPopupCharCostumeItem : public View
{
public:
    void Reset(const OwnedCharacter& hero, const CostumeData* costume); // none: the hero's own look
    void ShowTranscendEf() const { m_stars.PopNewest(); }

    void OnCreate() override;

private:
    StarRow m_stars;
};

// What a costume adds to a stat of every hero; after an ascension also what it was before.
class UIPopupCharCostumeTranscendResultItem : public View
{
public:
    void Reset(const CostumeData* costume, int stat, bool bAscended) const;
};

} // namespace lantern
