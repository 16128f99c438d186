// Gauge of a fighter's HP and shields: above its head, and in the list of the party. Lost HP stays visible for a
// moment, in a darker colour.
#pragma once

#include <string_view>

namespace lantern {

class BattleUnit;
class Image;
class View;

class HpGauge
{
public:
    void Create(const View& view, std::string_view path);
    void Show(const BattleUnit& unit); // each frame

private:
    Image* m_imgHP = nullptr;
    Image* m_imgHPBack = nullptr;
    Image* m_imgShield = nullptr;
};

} // namespace lantern
