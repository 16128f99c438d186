// The stars of a hero, pet or figure, one for each ascension. From the sixth on, stars of another colour cover the
// first ones.
#pragma once

#include "ui/View.h"

#include <vector>

namespace lantern {

class StarRow
{
public:
    // The stars are the children "Transcend (1)" to "Transcend (count)" of `parent`.
    void Create(const View& view, std::string_view parent, int count);

    void Show(int steps);
    void PopNewest() const; // animates the last one shown

private:
    std::vector<SceneObject*> m_stars;
    int m_steps = 0;
};

} // namespace lantern
