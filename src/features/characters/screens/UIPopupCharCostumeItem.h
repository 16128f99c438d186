// Card of a costume, or of the hero without one.
#pragma once

#include "ui/shared/StarRow.h"

namespace lantern {

class CostumeData;
class OwnedCharacter;

class UIPopupCharCostumeItem : public View
{
public:
    void Reset(const OwnedCharacter& hero, const CostumeData* costume); // null: without a costume
    void ShowTranscendEf() const { m_stars.PopNewest(); }

    void OnCreate() override;

private:
    StarRow m_stars;
};

// Bonus of a costume to a stat of all heroes; after an ascension also the bonus before it.
class UIPopupCharCostumeTranscendResultItem : public View
{
public:
    void Reset(const CostumeData* costume, int stat, bool bAscended) const;
};

} // namespace lantern
