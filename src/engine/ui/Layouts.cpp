/*
 * Reads layouts by name into a cache of shared node trees, and creates scene objects from them.
 * Each object made by Create or Clone gets a LayoutOrigin, which Clone uses to find the node of an
 * inner object, and a reload uses to update the live scene. A reload drops the cache and the
 * styles together, then parses again what the scene uses. SetFolder comes first, since it loads
 * the styles that Find applies.
 */
#include "engine/ui/Layouts.h"

#include "engine/device/Log.h"
#include "engine/scene/Scene.h"
#include "engine/ui/LayoutReader.h"

#include <algorithm>
#include <cxxabi.h>
#include <fmt/format.h>

namespace lantern {

namespace {

// The layout, and the node in it, from which an object was created.
struct LayoutOrigin : Component
{
    LayoutOrigin(std::string layout, std::string path, std::shared_ptr<const LayoutNode> node)
        : layout(std::move(layout)),
          path(std::move(path)),
          node(std::move(node))
    {
    }
    std::string layout;
    std::string path; // within the layout; empty: its root
    std::shared_ptr<const LayoutNode> node;
};

// The result points to the inner node but shares ownership of the whole tree, so a node held by an
// origin outlives the clearing of m_layouts.
std::shared_ptr<const LayoutNode> FindNode(const std::shared_ptr<const LayoutNode>& layout, std::string_view path)
{
    const LayoutNode* node = path.empty() ? layout.get() : layout->Find(path);
    return node ? std::shared_ptr<const LayoutNode>(layout, node) : nullptr;
}

std::string Join(std::string_view path, std::string_view name)
{
    return path.empty() ? std::string(name) : name.empty() ? std::string(path) : fmt::format("{}/{}", path, name);
}

} // namespace

// The entries of byName point into the document of the file, so both are replaced as one.
struct Layouts::Styles
{
    std::unique_ptr<LayoutFile> file;
    LayoutStyles byName;
};

Layouts::Layouts() : m_styles(std::make_unique<Styles>()) {}
Layouts::~Layouts() = default;

Layouts& Layouts::Get()
{
    static Layouts layouts;
    return layouts;
}

// --- files ---

void Layouts::SetFolder(std::filesystem::path folder)
{
    m_folder = std::move(folder);
    Reload();
}

std::unique_ptr<LayoutFile> Layouts::Open(const std::filesystem::path& file)
{
    std::error_code error;
    // The time is taken before parsing, so an edit made meanwhile is noticed later. A missing file
    // is watched too: its time is the error value, which differs once the file exists.
    m_watchedFiles.push_back({file, std::filesystem::last_write_time(file, error)});
    return LayoutFile::Load(file);
}

std::shared_ptr<const LayoutNode> Layouts::Find(std::string_view name)
{
    if (const auto known = m_layouts.find(name); known != m_layouts.end())
        return known->second;
    const std::string key(name);
    m_layouts[key] = nullptr; // for a layout that uses itself
    const auto file = Open(m_folder / (key + ".xml"));
    // The null entry stays, so a bad file isn't read again until a reload.
    if (!file)
        return nullptr;
    // Used layouts are parsed recursively. The raw pointer stays valid because m_layouts owns the
    // tree.
    LayoutReader reader(m_styles->byName, [this](std::string_view used) { return Find(used).get(); });
    return m_layouts[key] = std::make_shared<LayoutNode>(reader.Read(*file, key.substr(key.rfind('/') + 1)));
}

void Layouts::ReloadChangedFiles()
{
    constexpr size_t filesPerCall = 8;
    // Goes round the files: with 20, each is checked within three calls. The modulo also brings
    // m_nextFile back into range after the list has shrunk.
    for (size_t i = 0; i < std::min(filesPerCall, m_watchedFiles.size()); ++i) {
        m_nextFile = (m_nextFile + 1) % m_watchedFiles.size();
        std::error_code error;
        const auto time = std::filesystem::last_write_time(m_watchedFiles[m_nextFile].path, error);
        // A file that is briefly absent while being saved is skipped. Reload rebuilds the list, so
        // the loop must end here.
        if (!error && time != m_watchedFiles[m_nextFile].time)
            return Reload();
    }
}

void Layouts::Reload()
{
    m_layouts.clear();
    m_watchedFiles.clear();
    m_styles = std::make_unique<Styles>(Open(m_folder / "Styles.xml"));
    if (const LayoutFile* file = m_styles->file.get())
        for (const pugi::xml_node style : file->GetRoot().children("Style"))
            m_styles->byName[style.attribute("name").value()] = {file, style};
    UpdateObjects(Scene::Get().GetRoot());
}

// Applies changed layouts to the object and its subtree.
void Layouts::UpdateObjects(SceneObject& object)
{
    if (auto* origin = object.GetComponent<LayoutOrigin>())
        if (const auto layout = Find(origin->layout))
            if (auto node = FindNode(layout, origin->path)) {
                // Update needs the old node as well, so the origin takes the new one only
                // afterwards. If the layout or path isn't found, the object keeps its old node.
                node->Update(object, *origin->node);
                origin->node = std::move(node);
            }
    for (size_t i = 0; i < object.GetChildren().size(); ++i)
        UpdateObjects(*object.GetChildren()[i]);
}

// --- objects ---

SceneObject& Layouts::Create(std::string_view name, SceneObject& parent)
{
    const auto layout = Find(name);
    if (!layout)
        return parent.AddChild(std::string(name.substr(name.rfind('/') + 1)));
    SceneObject& object = layout->Create(parent);
    object.AddComponent<LayoutOrigin>(std::string(name), "", layout);
    return object;
}

// The original must have a parent, so the scene's root can't be passed.
SceneObject& Layouts::Clone(const SceneObject& original)
{
    return Clone(original, *original.GetParent());
}

SceneObject& Layouts::Clone(const SceneObject& original, SceneObject& parent)
{
    std::string path;
    const SceneObject* outer = &original;
    const LayoutOrigin* origin = outer->GetComponent<LayoutOrigin>();
    // Climbs to the nearest object with an origin, collecting names: "Row", then "List/Row". If
    // the original has an origin itself, the path stays empty and its own node is used.
    while (!origin && outer->GetParent()) {
        path = Join(outer->GetName(), path);
        outer = outer->GetParent();
        origin = outer->GetComponent<LayoutOrigin>();
    }
    auto node = origin ? FindNode(origin->node, path) : nullptr;
    if (!node) {
        LogProblem(original.GetPath() + " isn't part of a layout and can't be cloned.");
        return parent.AddChild(original.GetName());
    }
    SceneObject& object = node->Create(parent);
    // The path is stored from the root of the layout, so that a reload finds the node again:
    // "List/Row" and "Icon" give "List/Row/Icon".
    object.AddComponent<LayoutOrigin>(origin->layout, Join(origin->path, path), std::move(node));
    object.SetActive(true);
    return object;
}

// --- children ---

SceneObject& FindChild(SceneObject& object, std::string_view path)
{
    if (SceneObject* child = object.Find(path))
        return *child;
    LogProblem(fmt::format("{} has no child \"{}\".", object.GetPath(), path));
    SceneObject* inner = &object;
    for (std::string_view rest = path; !rest.empty();) {
        const std::string_view name = rest.substr(0, rest.find('/'));
        // The last name has no slash after it, and removing more than is left would be undefined.
        rest.remove_prefix(std::min(name.size() + 1, rest.size()));
        SceneObject* next = inner->Find(name);
        if (!next) {
            next = &inner->AddChild(std::string(name));
            next->SetOpacity(0);
        }
        inner = next;
    }
    return *inner;
}

void ReportMissingWidget(const SceneObject& object, const std::type_info& type)
{
    int status = 0;
    char* name = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    // The demangled name is a malloc buffer, or null on failure. The view points into it, so it is
    // freed only after logging.
    const std::string_view widget = name ? name : type.name();
    LogProblem(fmt::format("{} isn't of type {}.", object.GetPath(), widget.substr(widget.rfind(':') + 1)));
    std::free(name);
}

} // namespace lantern
