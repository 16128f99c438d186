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

void LayoutFile::Report(pugi::xml_node place, const std::string& problem) const
{
    LogProblem(FindLine(place.offset_debug()) + problem);
}

// --- values ---

namespace {

using Fault = std::runtime_error;

std::vector<std::string_view> Split(std::string_view text, char separator = ' ')
{
    std::vector<std::string_view> pieces;
    while (!text.empty()) {
        const size_t end = std::min(text.find(separator), text.size());
        if (end > 0)
            pieces.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return pieces;
}

float ReadNumber(std::string_view text)
{
    float number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        throw Fault(fmt::format("\"{}\" isn't a number", text));
    return number;
}

Vec2 ReadPair(std::string_view text, char separator)
{
    const size_t middle = text.find(separator);
    if (middle == std::string_view::npos)
        throw Fault(fmt::format("\"{}\" should be two numbers with \"{}\" between them", text, separator));
    return {ReadNumber(text.substr(0, middle)), ReadNumber(text.substr(middle + 1))};
}

bool ReadYes(std::string_view text)
{
    if (text != "yes" && text != "no")
        throw Fault(fmt::format("\"{}\" should be yes or no", text));
    return text == "yes";
}

// #rrggbb or #rrggbbaa
Colour ReadColour(std::string_view text)
{
    uint32_t value = 0;
    const auto [end, error] = std::from_chars(text.data() + !text.empty(), text.data() + text.size(), value, 16);
    if (!text.starts_with('#') || error != std::errc() || end != text.data() + text.size() ||
        (text.size() != 7 && text.size() != 9))
        throw Fault(fmt::format("\"{}\" isn't a colour", text));
    if (text.size() == 7)
        value = value << 8 | 255;
    const auto part = [value](int shift) { return static_cast<float>(value >> shift & 255) / 255; };
    return {part(24), part(16), part(8), part(0)};
}

template <class Value, size_t count>
Value ReadWord(std::string_view text, const std::pair<std::string_view, Value> (&words)[count])
{
    for (const auto& [word, value] : words)
        if (word == text)
            return value;
    throw Fault(fmt::format("unknown value \"{}\"", text));
}

struct Anchors
{
    Vec2 min, max;
};

// Where an object keeps to when its parent grows. "wide" and "high" ones grow along.
constexpr std::pair<std::string_view, Anchors> AnchorWords[] = {
    {"middle", {{0.5f, 0.5f}, {0.5f, 0.5f}}}, {"top", {{0.5f, 1}, {0.5f, 1}}},
    {"bottom", {{0.5f, 0}, {0.5f, 0}}},       {"left", {{0, 0.5f}, {0, 0.5f}}},
    {"right", {{1, 0.5f}, {1, 0.5f}}},        {"top-left", {{0, 1}, {0, 1}}},
    {"top-right", {{1, 1}, {1, 1}}},          {"bottom-left", {{0, 0}, {0, 0}}},
    {"bottom-right", {{1, 0}, {1, 0}}},       {"fill", {{0, 0}, {1, 1}}},
    {"wide", {{0, 0.5f}, {1, 0.5f}}},         {"high", {{0.5f, 0}, {0.5f, 1}}},
    {"top-wide", {{0, 1}, {1, 1}}},           {"bottom-wide", {{0, 0}, {1, 0}}}};

// "0,-40 980x1300 top": the middle, the size, what it keeps to. What is left out stays as it was, but for the last:
// then it keeps to the middle. "320" is a width alone.
void ReadRect(LayoutPlace& place, std::string_view text)
{
    place.anchorMin = place.anchorMax = {0.5f, 0.5f};
    for (const std::string_view piece : Split(text)) {
        if (piece.find(',') != std::string_view::npos) {
            place.middle = ReadPair(piece, ',');
        } else if (piece == "down") {
            // From where it begins on a canvas 1920 high down to the lower edge of any other.
            place.anchorMin.y = 0;
            place.middle.y += 480;
            place.size.y -= 960;
        } else if (piece.find_first_of("0123456789") == std::string_view::npos) {
            const Anchors anchors = ReadWord(piece, AnchorWords);
            place.anchorMin = anchors.min;
            place.anchorMax = anchors.max;
        } else if (piece.find('x') != std::string_view::npos) {
            place.size = ReadPair(piece, 'x');
        } else {
            place.size = {ReadNumber(piece), 0};
        }
    }
}

// "vertical 200 14": from one row to the next, and before the first one. "+12" is a gap between rows that have a height
// of their own. "grid 5 205x230 10": so many side by side; "middle" behind it: also those of a last row that isn't
// full.
ListLayout::Arrangement ReadList(std::string_view text)
{
    using Kind = ListLayout::Kind;
    constexpr std::pair<std::string_view, Kind> kinds[] = {
        {"vertical", Kind::Rows}, {"grid", Kind::Rows}, {"horizontal", Kind::Strip}, {"upwards", Kind::Upwards}};
    std::vector<std::string_view> words = Split(text);
    if (words.size() < (text.starts_with("grid") ? 3 : 2))
        throw Fault("a list needs a kind and a pitch, a grid also columns");
    ListLayout::Arrangement arrangement{.kind = ReadWord(words[0], kinds)};
    if (words.back() == "middle") {
        arrangement.bMiddle = true;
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

// "0.8@0 0@60 0.9@100": strengths, and how many percent of the way down they stand.
std::vector<Gradient::Stop> ReadGradient(std::string_view text)
{
    std::vector<Gradient::Stop> stops;
    for (const std::string_view piece : Split(text)) {
        const Vec2 stop = ReadPair(piece, '@');
        stops.push_back({stop.y / 100, stop.x});
    }
    return stops;
}

// "OnPopupEnable RotationObject(Z 100)"
std::vector<LayoutPart> ReadParts(std::string_view text)
{
    std::vector<LayoutPart> parts;
    while (!text.empty()) {
        const size_t end = std::min(text.find_first_of(" ("), text.size());
        if (end > 0)
            parts.push_back({std::string(text.substr(0, end)), {}});
        if (end < text.size() && text[end] == '(') {
            const size_t close = text.find(')', end);
            if (end == 0 || close == std::string_view::npos)
                throw Fault("a bracket is missing");
            for (const std::string_view value : Split(text.substr(end + 1, close - end - 1)))
                parts.back().values.emplace_back(value);
            text.remove_prefix(close + 1);
        } else {
            text.remove_prefix(std::min(end + 1, text.size()));
        }
    }
    return parts;
}

template <class T>
T& Need(std::optional<T>& part)
{
    return part ? *part : part.emplace();
}

// Returns whether there was none.
template <class T>
bool Add(std::optional<T>& part)
{
    if (part)
        return false;
    part.emplace();
    return true;
}

// The window of a list, and in it the content, which hangs from where the list begins.
bool MakeScroll(LayoutNode& node, bool sideways)
{
    if (node.scroll)
        return false;
    node.scroll = sideways;
    LayoutNode& viewport = node.FindOrAdd("Viewport");
    viewport.clip = true;
    LayoutNode& content = viewport.FindOrAdd("Content");
    content.place.anchorMin = {0, sideways ? 0.0f : 1.0f};
    content.place.anchorMax = {sideways ? 0.0f : 1.0f, 1};
    content.place.pivot = sideways ? Vec2{0, 0.5f} : Vec2{0.5f, 1};
    return true;
}

} // namespace

// --- attributes ---

struct LayoutReader::Setting
{
    LayoutReader& reader;
    LayoutNode& node;
    std::string_view value;

    float Number() const { return ReadNumber(value); }
    bool Yes() const { return ReadYes(value); }
    LayoutPicture& Picture() const { return Need(node.picture); }
    LayoutField& Field() const { return Need(node.field); }

    // The words of a button stand in a child of their own.
    LayoutNode& Wording() const
    {
        if (!node.button || node.words)
            return node;
        if (!node.Find("Text")) {
            LayoutNode& label = node.FindOrAdd("Text");
            label.words.emplace();
            reader.ApplyStyles("Text", label);
            reader.ApplyStyles(node.labelStyle, label);
        }
        return node.FindOrAdd("Text");
    }
    LayoutWords& Words() const { return Need(Wording().words); }

    Colour& Tint() const
    {
        if (node.gradient)
            return node.gradient->colour;
        return node.words && !node.picture ? node.words->colour : Picture().colour;
    }
};

// What every attribute does.
const std::map<std::string_view, void (*)(const LayoutReader::Setting&)> LayoutReader::Settings = {
    // place
    {"rect", [](const Setting& set) { ReadRect(set.node.place, set.value); }},
    {"pivot", [](const Setting& set) { set.node.place.pivot = ReadPair(set.value, ','); }},
    {"scale", [](const Setting& set) { set.node.place.scale = Vec2{1, 1} * set.Number(); }},
    {"turn", [](const Setting& set) { set.node.place.turn = set.Number(); }},
    {"mirrored", [](const Setting& set) { set.node.place.scale.x *= set.Yes() ? -1.0f : 1.0f; }},
    {"opacity", [](const Setting& set) { set.node.place.opacity = set.Number(); }},
    {"active", [](const Setting& set) { set.node.active = set.Yes(); }},
    // pictures
    {"sprite", [](const Setting& set) { set.Picture().sprite = set.value; }},
    {"pressed", [](const Setting& set) { set.Picture().pressed = set.value; }},
    {"colour", [](const Setting& set) { set.Tint() = ReadColour(set.value); }},
    {"slope",
     [](const Setting& set) { // in the place of a picture
         const Colour colour = set.Tint();
         set.node.picture.reset();
         set.node.gradient = {colour, ReadGradient(set.value)};
     }},
    {"cover", [](const Setting& set) { set.Picture().cover = set.Yes(); }},
    {"solid", [](const Setting& set) { set.Picture().solid = set.Yes(); }},
    {"light", [](const Setting& set) { set.Picture().light = set.Yes(); }},
    {"edges", [](const Setting& set) { set.Picture().spriteScale = set.Number(); }},
    {"fill",
     [](const Setting& set) {
         set.Picture().fillFrom = ReadWord<FillFrom>(set.value, {{"left", FillFrom::Left},
                                                                 {"right", FillFrom::Right},
                                                                 {"top", FillFrom::Top},
                                                                 {"bottom", FillFrom::Bottom}});
     }},
    {"margins",
     [](const Setting& set) {
         const auto sides = Split(set.value);
         if (sides.size() != 4)
             throw Fault("margins must be left, right, top and bottom");
         set.Picture().margins = {ReadNumber(sides[0]), ReadNumber(sides[1]), ReadNumber(sides[2]),
                                  ReadNumber(sides[3])};
     }},
    // words
    {"text", [](const Setting& set) { set.Words().text = set.value; }},
    {"label", [](const Setting& set) { set.Words().label = set.value; }},
    {"size", [](const Setting& set) { set.Words().look.style.size = set.Number(); }},
    {"edge", [](const Setting& set) { set.Words().look.style.outline = set.Number(); }},
    {"spacing", [](const Setting& set) { set.Words().look.style.lineSpacing = set.Number(); }},
    {"heavy", [](const Setting& set) { set.Words().look.style.heavy = set.Yes(); }},
    {"tags", [](const Setting& set) { set.Words().look.style.tags = set.Yes(); }},
    {"cut", [](const Setting& set) { set.Words().look.style.ellipsis = set.Yes(); }},
    {"wrap", [](const Setting& set) { set.Words().look.wrap = set.Words().look.fit = set.Yes(); }},
    {"fit", [](const Setting& set) { set.Words().look.fit = set.Yes(); }},
    {"align",
     [](const Setting& set) {
         set.Words().look.style.align = ReadWord<TextAlign>(
             set.value, {{"left", TextAlign::Left}, {"centre", TextAlign::Centre}, {"right", TextAlign::Right}});
     }},
    {"lines",
     [](const Setting& set) {
         set.Words().look.place = ReadWord<Text::VerticalAlign>(set.value, {{"top", Text::VerticalAlign::Top},
                                                                            {"middle", Text::VerticalAlign::Middle},
                                                                            {"bottom", Text::VerticalAlign::Bottom}});
     }},
    // what can be touched
    {"button", [](const Setting& set) { set.node.button = static_cast<int>(set.Number()); }},
    {"labels", [](const Setting& set) { set.node.labelStyle = set.value; }},
    {"limit", [](const Setting& set) { set.Field().limit = static_cast<size_t>(set.Number()); }},
    {"digits", [](const Setting& set) { set.Field().digits = set.Yes(); }},
    {"readonly", [](const Setting& set) { set.Field().readOnly = set.Yes(); }},
    {"block", [](const Setting& set) { set.node.block = set.Yes(); }},
    // what holds others
    {"clip", [](const Setting& set) { set.node.clip = set.Yes(); }},
    {"list",
     [](const Setting& set) {
         (set.node.scroll ? set.node.FindOrAdd("Viewport/Content") : set.node).list = ReadList(set.value);
     }},
    {"recycled", [](const Setting& set) { set.node.recycled = ReadList(set.value); }},
    {"parts",
     [](const Setting& set) {
         for (LayoutPart& part : ReadParts(set.value))
             set.node.parts.push_back(std::move(part));
     }},
    {"sample", [](const Setting& set) { set.Wording().sample = set.value; }},
};

// Turns a node into the widget that the tag names. Returns whether it wasn't one before.
const std::map<std::string_view, bool (*)(LayoutNode&)> LayoutReader::Kinds = {
    {"Screen", [](LayoutNode&) { return true; }},
    {"Object", [](LayoutNode&) { return false; }},
    {"Use", [](LayoutNode&) { return false; }},
    {"Image", [](LayoutNode& node) { return Add(node.picture); }},
    {"Text", [](LayoutNode& node) { return Add(node.words); }},
    {"Button", [](LayoutNode& node) { return Add(node.button); }},
    {"Input", [](LayoutNode& node) { return Add(node.field); }},
    {"Slider", [](LayoutNode& node) { return !std::exchange(node.slider, true); }},
    {"Joystick", [](LayoutNode& node) { return !std::exchange(node.joystick, true); }},
    {"List", [](LayoutNode& node) { return MakeScroll(node, false); }},
    {"Strip", [](LayoutNode& node) { return MakeScroll(node, true); }},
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
    if (const auto kind = Kinds.find(element.name()); kind == Kinds.end()) {
        if (std::string_view(element.name()) != "Style")
            file.Report(element, fmt::format("unknown widget <{}>", element.name()));
    } else if (kind->second(node)) {
        ApplyStyles(element.name(), node);
    }

    if (const pugi::xml_attribute layout = element.attribute("layout")) {
        if (const LayoutNode* used = m_findLayout(layout.value())) {
            std::string name = std::move(node.name);
            node = *used;
            node.name = std::move(name);
        } else {
            file.Report(element, fmt::format("unknown layout \"{}\"", layout.value()));
        }
    }
    if (const pugi::xml_attribute styles = element.attribute("style"))
        if (const std::string missing = ApplyStyles(Fill(styles.value()), node); !missing.empty())
            file.Report(element, fmt::format("unknown style \"{}\"", missing));

    for (const pugi::xml_attribute attribute : element.attributes()) {
        const std::string_view name = attribute.name();
        if (name == "name" || name == "style" || name == "layout")
            continue;
        const auto setting = Settings.find(name);
        if (setting == Settings.end()) {
            file.Report(element, fmt::format("<{}> has no attribute \"{}\"", element.name(), name));
            continue;
        }
        try {
            setting->second({*this, node, Fill(attribute.value())});
        } catch (const Fault& fault) {
            file.Report(element, fmt::format("{}: {}", name, fault.what()));
        }
    }
    for (const pugi::xml_node child : element.children())
        AddChild(file, child, node, {});
}

// Returns the first style that doesn't exist.
std::string LayoutReader::ApplyStyles(std::string_view names, LayoutNode& node)
{
    std::string missing;
    for (const std::string_view name : Split(names)) {
        if (const auto style = m_styles.find(name); style != m_styles.end())
            Apply(*style->second.file, style->second.element, node);
        else if (missing.empty())
            missing = name;
    }
    return missing;
}

// In a list children stand in its content, unless their name says otherwise.
void LayoutReader::AddChild(const LayoutFile& file, pugi::xml_node element, LayoutNode& parent, Vec2 shift)
{
    if (element.type() != pugi::node_element)
        return;
    if (std::string_view(element.name()) == "Repeat")
        return Repeat(file, element, parent, shift);
    const std::string name = Fill(element.attribute("name").value());
    if (name.empty())
        return file.Report(element, fmt::format("<{}> has no name", element.name()));
    const bool inContent = parent.scroll && !name.starts_with("Viewport/");
    LayoutNode& child = (inContent ? parent.FindOrAdd("Viewport/Content") : parent).FindOrAdd(name);
    Apply(file, element, child);
    child.place.middle += shift;
}

// <Repeat from="1" to="10" step="116,-112" columns="5">: its children, once for each number.
void LayoutReader::Repeat(const LayoutFile& file, pugi::xml_node element, LayoutNode& parent, Vec2 shift)
{
    const int from = element.attribute("from").as_int(1);
    const int to = element.attribute("to").as_int();
    const int columns = element.attribute("columns").as_int(to - from + 1);
    Vec2 step;
    try {
        if (const pugi::xml_attribute attribute = element.attribute("step"))
            step = ReadPair(attribute.value(), ',');
    } catch (const Fault& fault) {
        file.Report(element, fmt::format("step: {}", fault.what()));
    }
    if (to < from || to - from > 1000 || columns < 1)
        return file.Report(element, "this can't be repeated so often");
    const auto outer = m_number;
    for (int i = 0; i <= to - from; ++i) {
        m_number = from + i;
        const Vec2 place{static_cast<float>(i % columns), static_cast<float>(i / columns)};
        for (const pugi::xml_node child : element.children())
            AddChild(file, child, parent, shift + place * step);
    }
    m_number = outer;
}

std::string LayoutReader::Fill(std::string_view value) const
{
    std::string filled(value);
    if (!m_number)
        return filled;
    for (size_t place; (place = filled.find("{0}")) != std::string::npos;)
        filled.replace(place, 3, std::to_string(*m_number));
    return filled;
}

} // namespace lantern
