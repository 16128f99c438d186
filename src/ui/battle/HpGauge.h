// HP and shields of a fighter in one bar: over its head, and on its place in the party. What a blow took away is seen a
// moment longer, darker.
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
