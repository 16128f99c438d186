// Sheets of paper that explain something. Most have a fixed text in their layout; others get it as an argument:
// Open<UIPopupCharFameDesc>(text).
#pragma once

#include "ui/UIPopupBase.h"

#include <string>

namespace lantern {

class TextPopup : public UIPopupBase
{
public:
    void Reset() {}
    void Reset(std::string text) const { SetText("Desc/Text", std::move(text)); }
};

// One for each layout.
class UIPopupCharFameDesc : public TextPopup
{
};
class UIPopupCharIfritDesc : public TextPopup
{
};
class UIPopupCharViewCostumeDesc : public TextPopup
{
};
class UIPopupCharViewDesc : public TextPopup
{
};
class UIPopupCharWeaponDesc : public TextPopup
{
};
class UIPopupDungeonViewDesc : public TextPopup
{
};
class UIPopupFigureViewDesc : public TextPopup
{
};
class UIPopupGuildDesc : public TextPopup
{
};
class UIPopupGuildDungeonWarDesc : public TextPopup
{
};
class UIPopupPetIfritDesc : public TextPopup
{
};

} // namespace lantern
