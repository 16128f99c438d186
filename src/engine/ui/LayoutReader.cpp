#include "engine/ui/LayoutReader.h"

#include "engine/device/Log.h"
#include "engine/device/Paths.h"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>
#include <stdexcept>

namespace lantern {

// --- files ---

std::unique_ptr<LayoutFile> LayoutFile::Load(const std::filesystem::path& path)
{
    auto text = ReadFile(path);
    if (!text) {
        LogProblem(path.string() + " can't be read.");
        return nullptr;
    }
    auto file = std::make_unique<LayoutFile>();
    file->m_path = path;
    file->m_text = std::move(*text);
    const pugi::xml_parse_result result = file->m_document.load_buffer(file->m_text.data(), file->m_text.size());
    if (result)
        return file;
    LogProblem(file->FindLine(result.offset) + result.description());
    return nullptr;
}

std::string LayoutFile::FindLine(ptrdiff_t offset) const
{
    const auto end = m_text.begin() + std::clamp<ptrdiff_t>(offset, 0, std::ssize(m_text));
    return fmt::format("{}:{}: ", m_path.string(), 1 + std::count(m_text.begin(), end, '\n'));
}

void LayoutFile::LogError(pugi::xml_node element, const std::string& error) const
{
    LogProblem(FindLine(element.offset_debug()) + error);
}

// --- values ---

namespace {

using LayoutError = std::runtime_error;

constexpr int MaxStyleDepth = 10; // of styles in styles

std::vector<std::string_view> Split(std::string_view text, char separator = ' ')
{
    std::vector<std::string_view> words;
    while (!text.empty()) {
        const size_t end = std::min(text.find(separator), text.size());
        if (end > 0)
            words.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return words;
}

float ReadNumber(std::string_view text)
{
    float number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        throw LayoutError(fmt::format("\"{}\" isn't a number", text));
    return number;
}

Vec2 ReadPair(std::string_view text, char separator)
{
    const size_t index = text.find(separator);
    if (index == std::string_view::npos)
        throw LayoutError(fmt::format("\"{}\" should be two numbers with \"{}\" between them", text, separator));
    return {ReadNumber(text.substr(0, index)), ReadNumber(text.substr(index + 1))};
}

bool ReadBool(std::string_view text)
{
    if (text != "yes" && text != "no")
        throw LayoutError(fmt::format("\"{}\" should be yes or no", text));
    return text == "yes";
}

Sprite::Insets ReadMargins(std::string_view text)
{
    const auto sides = Split(text);
    if (sides.size() != 4)
        throw LayoutError("margins must be left, right, top and bottom");
    return {ReadNumber(sides[0]), ReadNumber(sides[1]), ReadNumber(sides[2]), ReadNumber(sides[3])};
}

// #rrggbb or #rrggbbaa
Colour ReadColour(std::string_view text)
{
    uint32_t value = 0;
    const auto [end, error] = std::from_chars(text.data() + !text.empty(), text.data() + text.size(), value, 16);
    if (!text.starts_with('#') || error != std::errc() || end != text.data() + text.size() ||
        (text.size() != 7 && text.size() != 9))
        throw LayoutError(fmt::format("\"{}\" isn't a colour", text));
    if (text.size() == 7)
        value = value << 8 | 255;
    const auto channel = [value](int shift) { return static_cast<float>(value >> shift & 255) / 255; };
    return {channel(24), channel(16), channel(8), channel(0)};
}

template <class Value, size_t count>
Value ReadWord(std::string_view text, const std::pair<std::string_view, Value> (&words)[count])
{
    for (const auto& [word, value] : words)
        if (word == text)
            return value;
    throw LayoutError(fmt::format("unknown value \"{}\"", text));
}

struct Anchors
{
    Vec2 min, max;
};

// To which edge an object is anchored. With "wide" and "high" it stretches with its parent.
constexpr std::pair<std::string_view, Anchors> AnchorWords[] = {
    {"middle", {{0.5f, 0.5f}, {0.5f, 0.5f}}}, {"top", {{0.5f, 1}, {0.5f, 1}}},
    {"bottom", {{0.5f, 0}, {0.5f, 0}}},       {"left", {{0, 0.5f}, {0, 0.5f}}},
    {"right", {{1, 0.5f}, {1, 0.5f}}},        {"top-left", {{0, 1}, {0, 1}}},
    {"top-right", {{1, 1}, {1, 1}}},          {"bottom-left", {{0, 0}, {0, 0}}},
    {"bottom-right", {{1, 0}, {1, 0}}},       {"fill", {{0, 0}, {1, 1}}},
    {"wide", {{0, 0.5f}, {1, 0.5f}}},         {"high", {{0.5f, 0}, {0.5f, 1}}},
    {"top-wide", {{0, 1}, {1, 1}}},           {"bottom-wide", {{0, 0}, {1, 0}}}};

// "0,-40 980x1300 top": the middle, the size, the anchor. A missing middle or size keeps its value; a missing anchor is
// the centre. "320" is only a width.
void ReadRect(TransformSettings& transform, std::string_view text)
{
    transform.anchorMin = transform.anchorMax = {0.5f, 0.5f};
    for (const std::string_view word : Split(text)) {
        if (word.find(',') != std::string_view::npos) {
            transform.middle = ReadPair(word, ',');
        } else if (word == "down") {
            // The upper edge is as on a canvas of 1920 units, the lower edge at the bottom of any canvas.
            transform.anchorMin.y = 0;
            transform.middle.y += 480;
            transform.size.y -= 960;
        } else if (word.find_first_of("0123456789") == std::string_view::npos) {
            const Anchors anchors = ReadWord(word, AnchorWords);
            transform.anchorMin = anchors.min;
            transform.anchorMax = anchors.max;
        } else if (word.find('x') != std::string_view::npos) {
            transform.size = ReadPair(word, 'x');
        } else {
            transform.size = {ReadNumber(word), 0};
        }
    }
}

// "vertical 200 14": distance between rows, and margin before the first. "+12": gap between rows of different heights.
// "grid 5 205x230 10 middle": columns, distances and margin; an incomplete last row is centred.
ListLayout::Arrangement ReadList(std::string_view text)
{
    using Kind = ListLayout::Kind;
    constexpr std::pair<std::string_view, Kind> kinds[] = {{"vertical", Kind::Vertical},
                                                           {"grid", Kind::Vertical},
                                                           {"horizontal", Kind::Horizontal},
                                                           {"upwards", Kind::Upwards}};
    std::vector<std::string_view> words = Split(text);
    if (words.size() < (text.starts_with("grid") ? 3 : 2))
        throw LayoutError("a list needs a kind and a pitch, a grid also columns");
    ListLayout::Arrangement arrangement{.kind = ReadWord(words[0], kinds)};
    if (words.back() == "middle") {
        arrangement.centreLastRow = true;
        words.pop_back();
    }
    if (words[0] == "grid") {
        arrangement.columns = static_cast<int>(ReadNumber(words[1]));
        words.erase(words.begin() + 1);
    }
    const std::string_view pitch = words[1];
    if (pitch.starts_with('+'))
        arrangement.gap = ReadNumber(pitch.substr(1));
    else if (pitch.find('x') != std::string_view::npos)
        arrangement.pitch = ReadPair(pitch, 'x');
    else
        arrangement.pitch = Vec2{1, 1} * ReadNumber(pitch);
    if (words.size() > 2)
        arrangement.margin = ReadNumber(words[2]);
    return arrangement;
}

// "0.8@0 0@60 0.9@100": opacities, and their positions in percent from the top.
std::vector<Gradient::Stop> ReadGradient(std::string_view text)
{
    std::vector<Gradient::Stop> stops;
    for (const std::string_view word : Split(text)) {
        const Vec2 stop = ReadPair(word, '@');
        stops.push_back({stop.y / 100, stop.x});
    }
    return stops;
}

// "OnPopupEnable RotationObject(Z 100)"
std::vector<LayoutComponent> ReadComponents(std::string_view text)
{
    std::vector<LayoutComponent> components;
    while (!text.empty()) {
        const size_t end = std::min(text.find_first_of(" ("), text.size());
        if (end > 0)
            components.push_back({std::string(text.substr(0, end)), {}});
        if (end < text.size() && text[end] == '(') {
            const size_t close = text.find(')', end);
            if (end == 0 || close == std::string_view::npos)
                throw LayoutError("a bracket is missing");
            for (const std::string_view value : Split(text.substr(end + 1, close - end - 1)))
                components.back().values.emplace_back(value);
            text.remove_prefix(close + 1);
        } else {
            text.remove_prefix(std::min(end + 1, text.size()));
        }
    }
    return components;
}

template <class T>
T& GetOrAdd(std::optional<T>& settings)
{
    return settings ? *settings : settings.emplace();
}

// False if the node has them already.
template <class T>
bool Add(std::optional<T>& settings)
{
    if (settings)
        return false;
    settings.emplace();
    return true;
}

// Adds the viewport and the content, which is anchored to the beginning of the list.
bool AddScrollView(LayoutNode& node, bool horizontal)
{
    if (node.scroll)
        return false;
    node.scroll = horizontal;
    LayoutNode& viewport = node.FindOrAdd("Viewport");
    viewport.clip = true;
    LayoutNode& content = viewport.FindOrAdd("Content");
    content.transform.anchorMin = {0, horizontal ? 0.0f : 1.0f};
    content.transform.anchorMax = {horizontal ? 0.0f : 1.0f, 1};
    content.transform.pivot = horizontal ? Vec2{0, 0.5f} : Vec2{0.5f, 1};
    return true;
}

} // namespace

// --- attributes ---

struct LayoutReader::Attribute
{
    LayoutReader& reader;
    LayoutNode& node;
    std::string_view value;

    float Number() const { return ReadNumber(value); }
    bool Bool() const { return ReadBool(value); }
    ImageSettings& Image() const { return GetOrAdd(node.image); }
    InputSettings& Input() const { return GetOrAdd(node.input); }

    // The text of a button is in its child "Text".
    LayoutNode& GetTextNode() const
    {
        if (!node.button || node.text)
            return node;
        if (!node.Find("Text")) {
            LayoutNode& label = node.FindOrAdd("Text");
            label.text.emplace();
            reader.ApplyStyles("Text", label);
            reader.ApplyStyles(node.labelStyle, label);
        }
        return node.FindOrAdd("Text");
    }
    TextSettings& Text() const { return GetOrAdd(GetTextNode().text); }

    Colour& Tint() const
    {
        if (node.gradient)
            return node.gradient->colour;
        return node.text && !node.image ? node.text->colour : Image().colour;
    }
};

const std::map<std::string_view, void (*)(const LayoutReader::Attribute&)> LayoutReader::Attributes = {
    // transform
    {"rect", [](const Attribute& attribute) { ReadRect(attribute.node.transform, attribute.value); }},
    {"pivot", [](const Attribute& attribute) { attribute.node.transform.pivot = ReadPair(attribute.value, ','); }},
    {"scale", [](const Attribute& attribute) { attribute.node.transform.scale = Vec2{1, 1} * attribute.Number(); }},
    {"turn", [](const Attribute& attribute) { attribute.node.transform.rotation = attribute.Number(); }},
    {"mirrored",
     [](const Attribute& attribute) { attribute.node.transform.scale.x *= attribute.Bool() ? -1.0f : 1.0f; }},
    {"opacity", [](const Attribute& attribute) { attribute.node.transform.opacity = attribute.Number(); }},
    {"active", [](const Attribute& attribute) { attribute.node.active = attribute.Bool(); }},
    // image
    {"sprite", [](const Attribute& attribute) { attribute.Image().sprite = attribute.value; }},
    {"pressed", [](const Attribute& attribute) { attribute.Image().pressed = attribute.value; }},
    {"colour", [](const Attribute& attribute) { attribute.Tint() = ReadColour(attribute.value); }},
    {"slope",
     [](const Attribute& attribute) { // replaces the image
         const Colour colour = attribute.Tint();
         attribute.node.image.reset();
         attribute.node.gradient = {colour, ReadGradient(attribute.value)};
     }},
    {"cover", [](const Attribute& attribute) { attribute.Image().cover = attribute.Bool(); }},
    {"solid", [](const Attribute& attribute) { attribute.Image().opaque = attribute.Bool(); }},
    {"light", [](const Attribute& attribute) { attribute.Image().additive = attribute.Bool(); }},
    {"edges", [](const Attribute& attribute) { attribute.Image().spriteScale = attribute.Number(); }},
    {"fill",
     [](const Attribute& attribute) {
         attribute.Image().fillFrom = ReadWord<FillFrom>(attribute.value, {{"left", FillFrom::Left},
                                                                           {"right", FillFrom::Right},
                                                                           {"top", FillFrom::Top},
                                                                           {"bottom", FillFrom::Bottom}});
     }},
    {"margins", [](const Attribute& attribute) { attribute.Image().margins = ReadMargins(attribute.value); }},
    // text
    {"text", [](const Attribute& attribute) { attribute.Text().text = attribute.value; }},
    {"label", [](const Attribute& attribute) { attribute.Text().label = attribute.value; }},
    {"size", [](const Attribute& attribute) { attribute.Text().look.style.size = attribute.Number(); }},
    {"edge", [](const Attribute& attribute) { attribute.Text().look.style.outline = attribute.Number(); }},
    {"spacing", [](const Attribute& attribute) { attribute.Text().look.style.lineSpacing = attribute.Number(); }},
    {"heavy", [](const Attribute& attribute) { attribute.Text().look.style.heavy = attribute.Bool(); }},
    {"tags", [](const Attribute& attribute) { attribute.Text().look.style.parseTags = attribute.Bool(); }},
    {"cut", [](const Attribute& attribute) { attribute.Text().look.style.ellipsis = attribute.Bool(); }},
    {"wrap",
     [](const Attribute& attribute) { attribute.Text().look.wrap = attribute.Text().look.fit = attribute.Bool(); }},
    {"fit", [](const Attribute& attribute) { attribute.Text().look.fit = attribute.Bool(); }},
    {"align",
     [](const Attribute& attribute) {
         attribute.Text().look.style.align = ReadWord<TextAlign>(
             attribute.value, {{"left", TextAlign::Left}, {"centre", TextAlign::Centre}, {"right", TextAlign::Right}});
     }},
    {"lines",
     [](const Attribute& attribute) {
         attribute.Text().look.verticalAlign =
             ReadWord<Text::VerticalAlign>(attribute.value, {{"top", Text::VerticalAlign::Top},
                                                             {"middle", Text::VerticalAlign::Middle},
                                                             {"bottom", Text::VerticalAlign::Bottom}});
     }},
    // input
    {"button", [](const Attribute& attribute) { attribute.node.button = static_cast<int>(attribute.Number()); }},
    {"hit", [](const Attribute& attribute) { attribute.node.hitMargins = ReadMargins(attribute.value); }},
    {"labels", [](const Attribute& attribute) { attribute.node.labelStyle = attribute.value; }},
    {"limit", [](const Attribute& attribute) { attribute.Input().limit = static_cast<size_t>(attribute.Number()); }},
    {"digits", [](const Attribute& attribute) { attribute.Input().digits = attribute.Bool(); }},
    {"readonly", [](const Attribute& attribute) { attribute.Input().readOnly = attribute.Bool(); }},
    {"block", [](const Attribute& attribute) { attribute.node.block = attribute.Bool(); }},
    // containers and components
    {"clip", [](const Attribute& attribute) { attribute.node.clip = attribute.Bool(); }},
    {"list",
     [](const Attribute& attribute) {
         (attribute.node.scroll ? attribute.node.FindOrAdd("Viewport/Content") : attribute.node).list =
             ReadList(attribute.value);
     }},
    {"recycled", [](const Attribute& attribute) { attribute.node.recycled = ReadList(attribute.value); }},
    {"parts",
     [](const Attribute& attribute) {
         for (LayoutComponent& component : ReadComponents(attribute.value))
             attribute.node.components.push_back(std::move(component));
     }},
    {"sample", [](const Attribute& attribute) { attribute.GetTextNode().sample = attribute.value; }},
};

// By tag. They add a widget to the node, and return false if it has it already.
const std::map<std::string_view, bool (*)(LayoutNode&)> LayoutReader::Widgets = {
    {"Screen", [](LayoutNode&) { return true; }},
    {"Object", [](LayoutNode&) { return false; }},
    {"Use", [](LayoutNode&) { return false; }},
    {"Image", [](LayoutNode& node) { return Add(node.image); }},
    {"Text", [](LayoutNode& node) { return Add(node.text); }},
    {"Button", [](LayoutNode& node) { return Add(node.button); }},
    {"Input", [](LayoutNode& node) { return Add(node.input); }},
    {"Slider", [](LayoutNode& node) { return !std::exchange(node.slider, true); }},
    {"Joystick", [](LayoutNode& node) { return !std::exchange(node.joystick, true); }},
    {"List", [](LayoutNode& node) { return AddScrollView(node, false); }},
    {"Strip", [](LayoutNode& node) { return AddScrollView(node, true); }},
};

// --- elements ---

LayoutNode LayoutReader::Read(const LayoutFile& file, std::string name)
{
    LayoutNode root;
    root.name = std::move(name);
    Apply(file, file.GetRoot(), root);
    return root;
}

void LayoutReader::Apply(const LayoutFile& file, pugi::xml_node element, LayoutNode& node)
{
    if (const auto widget = Widgets.find(element.name()); widget == Widgets.end()) {
        if (std::string_view(element.name()) != "Style")
            file.LogError(element, fmt::format("unknown widget <{}>", element.name()));
    } else if (widget->second(node)) {
        ApplyStyles(element.name(), node);
    }

    if (const pugi::xml_attribute layout = element.attribute("layout")) {
        if (const LayoutNode* used = m_findLayout(layout.value())) {
            std::string name = std::move(node.name);
            node = *used;
            node.name = std::move(name);
        } else {
            file.LogError(element, fmt::format("unknown layout \"{}\"", layout.value()));
        }
    }
    if (const pugi::xml_attribute styles = element.attribute("style"))
        if (const std::string missing = ApplyStyles(FillNumber(styles.value()), node); !missing.empty())
            file.LogError(element, fmt::format("unknown style \"{}\"", missing));

    for (const pugi::xml_attribute attribute : element.attributes()) {
        const std::string_view name = attribute.name();
        if (name == "name" || name == "style" || name == "layout")
            continue;
        const auto apply = Attributes.find(name);
        if (apply == Attributes.end()) {
            file.LogError(element, fmt::format("<{}> has no attribute \"{}\"", element.name(), name));
            continue;
        }
        try {
            apply->second({*this, node, FillNumber(attribute.value())});
        } catch (const LayoutError& error) {
            file.LogError(element, fmt::format("{}: {}", name, error.what()));
        }
    }
    for (const pugi::xml_node child : element.children())
        AddChild(file, child, node, {});
}

// Returns the first style that doesn't exist, or that uses itself.
std::string LayoutReader::ApplyStyles(std::string_view names, LayoutNode& node)
{
    std::string missing;
    for (const std::string_view name : Split(names)) {
        const auto style = m_styles.find(name);
        if (style != m_styles.end() && m_styleDepth < MaxStyleDepth) {
            ++m_styleDepth;
            Apply(*style->second.file, style->second.element, node);
            --m_styleDepth;
        } else if (missing.empty()) {
            missing = name;
        }
    }
    return missing;
}

// Children of a list are added to its content, unless their name is a path.
void LayoutReader::AddChild(const LayoutFile& file, pugi::xml_node element, LayoutNode& parent, Vec2 offset)
{
    if (element.type() != pugi::node_element)
        return;
    if (std::string_view(element.name()) == "Repeat")
        return Repeat(file, element, parent, offset);
    const std::string name = FillNumber(element.attribute("name").value());
    if (name.empty())
        return file.LogError(element, fmt::format("<{}> has no name", element.name()));
    const bool inContent = parent.scroll && !name.starts_with("Viewport/");
    LayoutNode& child = (inContent ? parent.FindOrAdd("Viewport/Content") : parent).FindOrAdd(name);
    Apply(file, element, child);
    child.transform.middle += offset;
}

// <Repeat from="1" to="10" step="116,-112" columns="5">: its children, once for each number.
void LayoutReader::Repeat(const LayoutFile& file, pugi::xml_node element, LayoutNode& parent, Vec2 offset)
{
    const int from = element.attribute("from").as_int(1);
    const int to = element.attribute("to").as_int();
    const int columns = element.attribute("columns").as_int(to - from + 1);
    Vec2 step;
    try {
        if (const pugi::xml_attribute attribute = element.attribute("step"))
            step = ReadPair(attribute.value(), ',');
    } catch (const LayoutError& error) {
        file.LogError(element, fmt::format("step: {}", error.what()));
    }
    if (to < from || to - from > 1000 || columns < 1)
        return file.LogError(element, "invalid number of repetitions");
    const auto outer = m_number;
    for (int i = 0; i <= to - from; ++i) {
        m_number = from + i;
        const Vec2 cell{static_cast<float>(i % columns), static_cast<float>(i / columns)};
        for (const pugi::xml_node child : element.children())
            AddChild(file, child, parent, offset + cell * step);
    }
    m_number = outer;
}

std::string LayoutReader::FillNumber(std::string_view value) const
{
    std::string filled(value);
    if (!m_number)
        return filled;
    for (size_t index; (index = filled.find("{0}")) != std::string::npos;)
        filled.replace(index, 3, std::to_string(*m_number));
    return filled;
}

} // namespace lantern
