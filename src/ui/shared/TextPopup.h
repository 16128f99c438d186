// Help dialogs. The text is in the layout, or is passed on opening: Open<UIPopupCharFameDesc>(text).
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
