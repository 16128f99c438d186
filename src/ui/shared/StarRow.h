// The stars of a hero, pet or figure, one for each ascension. From the sixth on they are of another colour and stand in
// the places of the first.
#pragma once

#include "ui/View.h"

#include <vector>

namespace lantern {

class StarRow
{
public:
    // "Transcend ({})" for each number up to `count`, below `place`.
    void Create(const View& view, std::string_view place, int count);

    void Show(int steps);
    void PopNewest() const; // the last one shown jumps into its place

private:
    std::vector<SceneObject*> m_stars;
    int m_steps = 0;
};

} // namespace lantern
