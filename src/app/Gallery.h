// Gallery of all built art and sounds, for artists and composers. The option --gallery opens it instead of the game.
// Its buttons have names, so that scripts can page through it and take screenshots.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/WeakRef.h"

#include <functional>
#include <string>
#include <vector>

namespace lantern {

class Gallery : public Component
{
public:
    // One kind of art or sound, and how an item of it is shown.
    struct Category
    {
        std::string name;
        int columns;
        int rows;
        std::vector<std::string> items;
        std::function<void(SceneObject& cell, const std::string& item)> show;
    };

    void OnCreate() override;

private:
    void Open(size_t category, size_t page);
    void TurnPage(int pages);
    size_t GetPageCount() const;

    std::vector<Category> m_categories;
    size_t m_category = 0;
    size_t m_page = 0;
    WeakRef<SceneObject> m_cells;
    WeakRef<SceneObject> m_title;
};

} // namespace lantern
