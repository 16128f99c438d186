// All layouts of the game. A file is parsed when it is first needed. Changed files are reloaded while the game runs
// (hot reload).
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

    // With Styles.xml, and Popup/UIPopupPost.xml for "Popup/UIPopupPost".
    void SetFolder(std::filesystem::path folder);
    const std::filesystem::path& GetFolder() const { return m_folder; }

    std::shared_ptr<const LayoutNode> Find(std::string_view name); // null if it can't be read
    // As the last child of `parent`, named like the file. A missing layout is logged, and creates an empty object.
    SceneObject& Create(std::string_view name, SceneObject& parent);

    // Creates a list row from its hidden template: the object is created again from its layout, without the changes
    // that code has made to the original. It is visible, and becomes the last child of its parent.
    SceneObject& Clone(const SceneObject& original);
    SceneObject& Clone(const SceneObject& original, SceneObject& parent);

    // Checks a few of the files, so that it can be called in each frame.
    void ReloadChangedFiles();

private:
    struct Styles; // hides the XML library

    Layouts();
    ~Layouts();

    struct WatchedFile
    {
        std::filesystem::path path;
        std::filesystem::file_time_type time;
    };

    std::unique_ptr<LayoutFile> Open(const std::filesystem::path& file);
    void Reload();
    void UpdateObjects(SceneObject& object);

    std::filesystem::path m_folder;
    std::map<std::string, std::shared_ptr<const LayoutNode>, std::less<>> m_layouts; // null: missing, or being read
    std::unique_ptr<Styles> m_styles;
    std::vector<WatchedFile> m_watchedFiles;
    size_t m_nextFile = 0; // to check
};

// The child at this path. A missing one is logged, and created as an invisible object.
SceneObject& FindChild(SceneObject& object, std::string_view path);

void ReportMissingWidget(const SceneObject& object, const std::type_info& type);

// The same for a component, such as FindWidget<Text>(object, "Background/TextTitle").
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
