#include "content/prompts/PromptPictures.h"
#include "content/prompts/Drawing.h"
#include "engine/core/Log.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"
#include "screens/hud/graphics/VaelHudGlyph.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "ui/graphics/VaelUseIcon.h"

#include <string>

namespace {

constexpr int Size = 128; // height of the pictures, in pixels: enough for prompts on a 4K screen
constexpr Vec2 Middle{Size / 2, Size / 2};
constexpr float Edge = 6;
constexpr Colour White{0.97f, 0.97f, 0.97f}, Shade{0.62f, 0.64f, 0.68f}, Ink{0.09f, 0.1f, 0.13f};

using Draw = Picture (*)(std::string_view label);

// Keys

/// An empty key cap, seen from slightly below, so that it looks as if one could press it.
Drawing Cap(float width) {
    Drawing drawing(int(width), Size);
    drawing.Fill([&](Vec2 p) { return Box(p, {Edge, Edge}, {width - Edge, Size - Edge}, 24); }, Shade);
    drawing.Fill([&](Vec2 p) { return Box(p, {Edge, Edge + 12}, {width - Edge, Size - Edge}, 22); }, White);
    return drawing;
}
constexpr float CapMiddle = Size / 2 + 6;

Picture Key(std::string_view label) {
    float letter = label.size() == 1 ? 56 : 40;
    float width = std::max(float(Size), Drawing::TextWidth(label, letter) + 56);
    Drawing drawing = Cap(width);
    drawing.Write(label, {width / 2, CapMiddle}, letter, Ink);
    return drawing.picture;
}

/// A sign on a key cap. Each list is one line through several points, measured from the cap's middle.
Picture Sign(std::initializer_list<std::initializer_list<Vec2>> lines) {
    Drawing drawing = Cap(Size);
    for (auto& line : lines) {
        for (const Vec2* to = line.begin() + 1; to != line.end(); to++) {
            Vec2 from = Vec2(Size / 2, CapMiddle) + to[-1], end = Vec2(Size / 2, CapMiddle) + *to;
            drawing.Fill([&](Vec2 p) { return Line(p, from, end, 10); }, Ink);
        }
    }
    return drawing.picture;
}
Picture Arrow(std::string_view label) {
    float turn = label == "Right" ? 0 : label == "Up" ? 90 : label == "Left" ? 180 : 270;
    auto at = [&](float x, float y) {
        float angle = turn * DegreesToRadians;
        return Vec2(x * std::cos(angle) - y * std::sin(angle), x * std::sin(angle) + y * std::cos(angle));
    };
    return Sign({{at(-26, 0), at(26, 0)}, {at(4, 22), at(26, 0), at(4, -22)}});
}
Picture EnterKey(std::string_view) {
    return Sign({{{28, 22}, {28, -8}, {-28, -8}}, {{-10, 10}, {-28, -8}, {-10, -26}}});
}
Picture BackspaceKey(std::string_view) {
    return Sign({{{30, 0}, {-30, 0}}, {{-10, 20}, {-30, 0}, {-10, -20}}});
}

// Mouse

constexpr Vec2 MouseLow{28, 8}, MouseHigh{100, 120};
float MouseBody(Vec2 p) { return Box(p, MouseLow, MouseHigh, 36); }
constexpr float Buttons = 70; // height at which the mouse's buttons begin

Drawing Mouse() {
    Drawing drawing(Size, Size);
    drawing.Fill(MouseBody, Shade);
    return drawing;
}
void Outline(Drawing& drawing) {
    drawing.Fill([](Vec2 p) { return std::abs(MouseBody(p) + 3) - 3.5f; }, Ink);
    drawing.Fill([](Vec2 p) { return std::max(std::abs(p.y - Buttons) - 3, MouseBody(p)); }, Ink);
    drawing.Fill(
        [](Vec2 p) {
            return std::max({std::abs(p.x - Size / 2) - 3, Buttons - p.y, MouseBody(p)});
        },
        Ink);
    drawing.Fill([](Vec2 p) { return Box(p, {55, 78}, {73, 108}, 9); }, Ink);
}
Picture MouseButton(std::string_view label) {
    Drawing drawing = Mouse();
    float side = label == "MouseLeft" ? 1.0f : label == "MouseRight" ? -1.0f : 0;
    if (side != 0)
        drawing.Fill(
            [&](Vec2 p) {
                return std::max({MouseBody(p), Buttons - p.y, (p.x - Size / 2) * side});
            },
            White);
    Outline(drawing);
    if (label == "MouseMiddle" || label == "MouseWheel")
        drawing.Fill([](Vec2 p) { return Box(p, {58, 81}, {70, 105}, 6); }, White);
    if (label == "MouseWheel") {
        for (float end : {1.0f, -1.0f}) {
            Vec2 tip(12, 93 + end * 22);
            drawing.Fill([&](Vec2 p) { return Line(p, tip, tip + Vec2(-8, -end * 10), 7); }, White);
            drawing.Fill([&](Vec2 p) { return Line(p, tip, tip + Vec2(8, -end * 10), 7); }, White);
        }
    }
    return drawing.picture;
}

// Gamepads

Drawing Button() {
    Drawing drawing(Size, Size);
    drawing.Fill([](Vec2 p) { return Disc(p, Middle - Vec2(0, 4), 56); }, Shade);
    drawing.Fill([](Vec2 p) { return Disc(p, Middle + Vec2(0, 3), 55); }, White);
    return drawing;
}
constexpr Vec2 Face = Middle + Vec2(0, 3);

Picture Letter(std::string_view label) {
    Drawing drawing = Button();
    drawing.Write(label, Face, 52, Ink);
    return drawing.picture;
}
Picture Symbol(std::string_view label) {
    Drawing drawing = Button();
    auto line = [&](Vec2 from, Vec2 to) {
        drawing.Fill([=](Vec2 p) { return Line(p, Face + from, Face + to, 9); }, Ink);
    };
    if (label == "Circle") drawing.Fill([](Vec2 p) { return Ring(p, Face, 27, 9); }, Ink);
    if (label == "Square")
        drawing.Fill([](Vec2 p) { return std::abs(Box(p, Face - 24.0f, Face + 24.0f, 3)) - 4.5f; }, Ink);
    if (label == "Cross") {
        line({-23, -23}, {23, 23});
        line({-23, 23}, {23, -23});
    }
    if (label == "Triangle") {
        line({-27, -16}, {27, -16});
        line({27, -16}, {0, 30});
        line({0, 30}, {-27, -16});
    }
    if (label == "Plus" || label == "Minus") line({-24, 0}, {24, 0});
    if (label == "Plus") line({0, -24}, {0, 24});
    if (label == "Menu" || label == "Options") {
        line({-22, 16}, {22, 16});
        line({-22, 0}, {22, 0});
        line({-22, -16}, {22, -16});
    }
    if (label == "View" || label == "Share") {
        drawing.Fill(
            [](Vec2 p) { return std::abs(Box(p, Face + Vec2(-10, -6), Face + Vec2(26, 22), 4)) - 4; }, Ink);
        drawing.Fill([](Vec2 p) { return Box(p, Face + Vec2(-26, -22), Face + Vec2(10, 6), 4); }, Ink);
    }
    return drawing.picture;
}
Picture Shoulder(std::string_view label) {
    Drawing drawing(Size, Size);
    drawing.Fill([](Vec2 p) { return Box(p, {6, 24}, {122, 100}, 24); }, Shade);
    drawing.Fill([](Vec2 p) { return Box(p, {6, 34}, {122, 104}, 24); }, White);
    drawing.Write(label, {Size / 2, 69}, 38, Ink);
    return drawing.picture;
}
Picture Trigger(std::string_view label) {
    Drawing drawing(Size, Size);
    drawing.Fill([](Vec2 p) { return Box(p, {12, 8}, {116, 122}, 40); }, Shade);
    drawing.Fill([](Vec2 p) { return Box(p, {12, 20}, {116, 122}, 40); }, White);
    drawing.Write(label, {Size / 2, 62}, 40, Ink);
    return drawing.picture;
}
Picture Stick(std::string_view label) {
    Drawing drawing(Size, Size);
    drawing.Fill([](Vec2 p) { return Disc(p, Middle, 57); }, Shade);
    drawing.Fill([](Vec2 p) { return Disc(p, Middle, 44); }, White);
    drawing.Write(label, Middle, 36, Ink);
    return drawing.picture;
}
Picture Directions(std::string_view label) {
    Drawing drawing(Size, Size);
    auto cross = [](Vec2 p) {
        return std::min(Box(p, {42, 6}, {86, 122}, 10), Box(p, {6, 42}, {122, 86}, 10));
    };
    drawing.Fill(cross, Shade);
    Vec2 way = label == "Up"     ? Vec2(0, 1)
               : label == "Down" ? Vec2(0, -1)
               : label == "Left" ? Vec2(-1, 0)
                                 : Vec2(1, 0);
    drawing.Fill([&](Vec2 p) { return std::max(cross(p), 22 - Dot(p - Middle, way)); }, White);
    return drawing.picture;
}

// Touch screens

constexpr Vec2 Half(0.5f);

/// Returns the lines that stand for a touch control, in a square of size 1.
VaelHudGlyph::Lines TouchLines(std::string_view name) {
    using Symbol = VaelHudGlyph::Symbol;
    constexpr std::pair<std::string_view, Symbol> Known[] = {
        {"Back", Symbol::Left},     {"Jump", Symbol::Jump}, {"Capsule", Symbol::Capsule},
        {"Action", Symbol::Action}, {"Lock", Symbol::Lock}, {"Leave", Symbol::Exit},
        {"Interact", Symbol::Hand}, {"Menu", Symbol::Menu}};
    for (auto& [known, symbol] : Known) {
        if (known == name) return VaelHudGlyph::LinesOf(symbol);
    }
    auto arc = [](float radius, float from, float to) {
        std::vector<Vec2> points;
        for (float angle = from; angle <= to; angle += 15)
            points.push_back(
                Half + radius * Vec2(std::cos(angle * DegreesToRadians), std::sin(angle * DegreesToRadians)));
        return points;
    };
    if (name == "Tap") return {arc(0.12f, 0, 360), arc(0.32f, 0, 360)};
    if (name == "Joystick") return {arc(0.4f, 0, 360), arc(0.17f, 0, 360)};
    if (name == "Undo") return {arc(0.32f, -90, 150), {{0.12f, 0.86f}, {0.22f, 0.66f}, {0.44f, 0.72f}}};
    if (name == "NewGame") return {arc(0.32f, 30, 330), {{0.84f, 0.14f}, {0.78f, 0.34f}, {0.56f, 0.3f}}};
    // The lines for "Drag". Those for "Free" also have arrows that point up and down.
    VaelHudGlyph::Lines arrows{{{0.3f, 0.68f}, {0.1f, 0.5f}, {0.3f, 0.32f}},
                               {{0.7f, 0.68f}, {0.9f, 0.5f}, {0.7f, 0.32f}},
                               {{0.1f, 0.5f}, {0.9f, 0.5f}}};
    if (name == "Free") {
        arrows.push_back({{0.32f, 0.7f}, {0.5f, 0.9f}, {0.68f, 0.7f}});
        arrows.push_back({{0.32f, 0.3f}, {0.5f, 0.1f}, {0.68f, 0.3f}});
        arrows.push_back({{0.5f, 0.1f}, {0.5f, 0.9f}});
    }
    return arrows;
}

std::shared_ptr<Texture> TouchPicture(const std::string& name) {
    // Half the width of the lines, as a share of the picture. They are thick enough for small phone screens,
    // where prompts show these pictures less than 20 pixels large.
    constexpr float HalfWidth = 0.028f;
    std::vector<VaelUseIcon::Stroke> strokes;
    for (const std::vector<Vec2>& line : TouchLines(name)) {
        for (size_t i = 1; i < line.size(); i++) strokes.push_back({line[i - 1], line[i]});
    }
    return VaelUseIcon::Paint("Touch " + name, strokes, VaelHudStyle::Cyan(), HalfWidth);
}

void Add(std::string_view folder, std::string_view name, Draw draw, std::string_view label) {
    std::string path = Format("InputPrompts/{}/{}", folder, name);
    Resources::Register<Texture>(path, [=, text = std::string(label)] {
        TextureInfo info{.format = TextureFormat::Colour, .filter = TextureFilter::Trilinear, .mips = true};
        return std::make_shared<Texture>(path, draw(text), info);
    });
}
void Add(std::string_view folder, Draw draw, std::initializer_list<std::string_view> names) {
    for (std::string_view name : names) Add(folder, name, draw, name);
}

} // namespace

void RegisterPromptPictures() {
    for (char key = '0'; key <= '9'; key++) Add("Keyboard", Key, {std::string_view(&key, 1)});
    for (char key = 'A'; key <= 'Z'; key++) Add("Keyboard", Key, {std::string_view(&key, 1)});
    for (int number = 1; number <= 12; number++) Add("Keyboard", Key, {"F" + std::to_string(number)});
    Add("Keyboard", Key, {"Space", "Shift", "Ctrl", "Alt", "Tab", "Esc", "Del", "Home", "End"});
    Add("Keyboard", "PageUp", Key, "PgUp");
    Add("Keyboard", "PageDown", Key, "PgDn");
    Add("Keyboard", Arrow, {"Up", "Down", "Left", "Right"});
    Add("Keyboard", EnterKey, {"Enter"});
    Add("Keyboard", BackspaceKey, {"Backspace"});
    Add("Keyboard", MouseButton, {"Mouse", "MouseLeft", "MouseRight", "MouseMiddle", "MouseWheel"});

    for (std::string_view folder : {"Xbox", "PS4", "PS5", "Switch"})
        Add(folder, Directions, {"Up", "Down", "Left", "Right"});
    for (std::string_view folder : {"Xbox", "Switch"}) {
        Add(folder, Letter, {"A", "B", "X", "Y"});
        Add(folder, Stick, {"LS", "RS"});
    }
    Add("Xbox", Symbol, {"Menu", "View"});
    Add("Switch", Symbol, {"Plus", "Minus"});
    Add("Xbox", Shoulder, {"LB", "RB"});
    Add("Xbox", Trigger, {"LT", "RT"});
    Add("Switch", Shoulder, {"L", "R"});
    Add("Switch", Trigger, {"ZL", "ZR"});
    for (std::string_view folder : {"PS4", "PS5"}) {
        Add(folder, Symbol, {"Cross", "Circle", "Square", "Triangle", "Options", "Share"});
        Add(folder, Shoulder, {"L1", "R1"});
        Add(folder, Trigger, {"L2", "R2"});
        Add(folder, Stick, {"L3", "R3"});
    }

    Resources::Register<Texture>("InputPrompts/touch/Use", VaelUseIcon::Texture);
    for (const char* name : {"Back", "Tap", "Jump", "Capsule", "NewGame", "Action", "Lock", "Undo", "Leave",
                             "Interact", "Menu", "Drag", "Joystick", "Free"})
        Resources::Register<Texture>(std::string("InputPrompts/touch/") + name,
                                     [name = std::string(name)] { return TouchPicture(name); });
}
