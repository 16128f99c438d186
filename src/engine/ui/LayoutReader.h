// Parses layouts and styles from XML: an element for each object, whose tag is the kind of widget.
//
//     <Screen style="popup">
//       <Text   name="Background/TextTitle" rect="0,659 268x56" style="title" label="Mail"/>
//       <List   name="Scroll View" rect="0,73 1008x1030" list="vertical 200 14">
//         <Use name="UIPopupPostItem" layout="Common/PostItem" active="no"/>
//       </List>
//       <Button name="btnAll" rect="0,-528 480x100" style="big_lit" label="ButtonClaimAll"/>
//     </Screen>
//
// docs/layouts.md describes the attributes. Those of the element override those of its styles and of the used layout.
#pragma once

#include "engine/ui/LayoutNode.h"

#include <filesystem>
#include <functional>
#include <map>
#include <pugixml.hpp>

namespace lantern {

class LayoutFile
{
public:
    // Null if the file can't be read; the reason is logged.
    static std::unique_ptr<LayoutFile> Load(const std::filesystem::path& file);

    pugi::xml_node GetRoot() const { return m_document.document_element(); }
    void LogError(pugi::xml_node element, const std::string& error) const; // with file and line

private:
    std::string FindLine(ptrdiff_t offset) const;

    std::filesystem::path m_path;
    std::string m_text;
    pugi::xml_document m_document;
};

struct LayoutStyle
{
    const LayoutFile* file;
    pugi::xml_node element;
};
using LayoutStyles = std::map<std::string, LayoutStyle, std::less<>>;

class LayoutReader
{
public:
    using FindLayout = std::function<const LayoutNode*(std::string_view name)>;

    LayoutReader(const LayoutStyles& styles, FindLayout findLayout)
        : m_styles(styles),
          m_findLayout(std::move(findLayout))
    {
    }
    LayoutNode Read(const LayoutFile& file, std::string name);

private:
    struct Attribute;
    static const std::map<std::string_view, void (*)(const Attribute&)> Attributes;
    static const std::map<std::string_view, bool (*)(LayoutNode&)> Widgets;

    void Apply(const LayoutFile& file, pugi::xml_node element, LayoutNode& node);
    std::string ApplyStyles(std::string_view names, LayoutNode& node);
    void AddChild(const LayoutFile& file, pugi::xml_node element, LayoutNode& parent, Vec2 offset);
    void Repeat(const LayoutFile& file, pugi::xml_node element, LayoutNode& parent, Vec2 offset);
    std::string FillNumber(std::string_view value) const; // replaces {0}

    const LayoutStyles& m_styles;
    FindLayout m_findLayout;
    std::optional<int> m_number; // of the current repetition
    int m_styleDepth = 0;
};

} // namespace lantern
