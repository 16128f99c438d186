// All layouts of the game: read when they are first asked for, then made into objects from memory. A file that is
// changed while the game runs shows at once.
#pragma once

#include "engine/scene/SceneObject.h"

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace lantern {

class LayoutFile;
struct LayoutNode;

class Layouts
{
public:
    static Layouts& Get();

    // Where "Popup/UIPopupPost" stands as Popup/UIPopupPost.xml, beside Styles.xml.
    void SetFolder(std::filesystem::path folder);
    const std::filesystem::path& GetFolder() const { return m_folder; }

    std::shared_ptr<const LayoutNode> Find(std::string_view name); // none for a missing or broken one
    // As the last child of `parent`, named like the file. A missing layout is logged and gives an empty object.
    SceneObject& Create(std::string_view name, SceneObject& parent);

    // Makes an object of a layout once more, as it stands in the file, and shows it: rows from their hidden template.
    // It becomes the last child of the same parent, or of another one. What code added to the original is not copied.
    SceneObject& Clone(const SceneObject& original);
    SceneObject& Clone(const SceneObject& original, SceneObject& parent);

    // Looks whether some of the files have changed: every frame a few, so that it costs nothing.
    void ReloadChangedFiles();

private:
    struct Styles; // keeps the XML library out of every screen

    Layouts();
    ~Layouts();

    struct Watched
    {
        std::filesystem::path path;
        std::filesystem::file_time_type time;
    };

    std::unique_ptr<LayoutFile> Open(const std::filesystem::path& file);
    void Reload();
    void Refresh(SceneObject& object);

    std::filesystem::path m_folder;
    std::map<std::string, std::shared_ptr<const LayoutNode>, std::less<>> m_layouts; // none: missing, or being read
    std::unique_ptr<Styles> m_styles;
    std::vector<Watched> m_watched;
    size_t m_next = 0; // of the watched files
};

// The child at this path. A missing one is logged, and replaced by an empty object that isn't visible.
SceneObject& FindChild(SceneObject& object, std::string_view path);

void ReportMissingWidget(const SceneObject& object, const std::type_info& type);

// The same for a widget: FindWidget<Text>(object, "Background/TextTitle")
template <class T>
T& FindWidget(SceneObject& object, std::string_view path)
{
    SceneObject& child = FindChild(object, path);
    if (T* widget = child.GetComponent<T>())
        return *widget;
    ReportMissingWidget(child, typeid(T));
    return child.AddComponent<T>();
}

} // namespace lantern
