#include "engine/ui/gallery/InterfaceGallery.h"
#include "engine/graphics/Texture.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Font.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollBar.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Stack.h"
#include "engine/ui/Text.h"

#include <array>

namespace engine {
namespace {

constexpr Colour Ink = Colour::Bytes(236, 241, 250), Soft = Colour::Bytes(152, 168, 192),
                 Amber = Colour::Bytes(251, 177, 57), Slate = Colour::Bytes(30, 39, 54),
                 Line = Colour::Bytes(70, 86, 112), Deep = Colour::Bytes(17, 23, 34),
                 Blue = Colour::Bytes(92, 178, 255);

// Pictures made from a formula, which returns the colour of each texel

template <class F> std::shared_ptr<Texture> Paint(int side, F&& colourAt) {
    std::vector<uint8_t> texels;
    for (int y = 0; y < side; y++) {
        for (int x = 0; x < side; x++) {
            uint32_t bytes = ColourBytes(colourAt(Vec2(x, y) + 0.5f));
            for (int shift : {0, 8, 16, 24}) texels.push_back(uint8_t(bytes >> shift));
        }
    }
    return std::make_shared<Texture>("painted", TextureInfo{.width = side, .height = side},
                                     std::as_bytes(std::span(texels)));
}

// How deep a point lies inside a square with round corners, in texels; negative outside.
float InsideRounded(Vec2 p, float side, float radius) {
    Vec2 outside = glm::abs(p - side / 2) - (side / 2 - radius);
    return radius - Length(glm::max(outside, Vec2(0))) - std::min(std::max(outside.x, outside.y), 0.0f);
}

// Makes a square with round corners: light grey with a white rim, or all white if `rim` is 0. The image that
// shows it dyes it with its own colour. Two texels per canvas unit keep it sharp on large screens.
std::shared_ptr<const Sprite> Plate(float radius, float rim) {
    constexpr float Side = 96;
    auto texture = Paint(int(Side), [&](Vec2 p) {
        float inside = InsideRounded(p, Side, radius * 2);
        float light = rim == 0 || inside < rim * 2 ? 1 : 0.72f;
        return Colour{light, light, light, Clamp01(inside)};
    });
    return Sprite::Make(texture, Vec4(std::min(radius * 2 + 2, Side / 2)), 200);
}

// Functions that make elements. Their positions are measured from the parent's upper left corner.

struct Builder {
    std::shared_ptr<Font> text = Load("Outfit SDF", "Medium"), bold = Load("Outfit Bold SDF", "Bold"),
                          head = Font::Load("Baloo 2 ExtraBold"), hand = Font::Load("Caveat SemiBold"),
                          serif = Font::Load("IBM Plex Serif Medium");
    std::shared_ptr<const Sprite> card = Plate(14, 1), pill = Plate(20, 1.5f), dot = Plate(24, 0);

    static std::shared_ptr<Font> Load(const char* name, const std::string& weight,
                                      std::initializer_list<const char*> order = {"JP", "SC", "KR"}) {
        auto font = Font::Load(name);
        std::vector<std::shared_ptr<Font>> others{Font::Load("Jost " + weight)};
        for (const char* group : order)
            others.push_back(Font::Load("Noto Sans " + std::string(group) + " " + weight));
        font->SetFallbacks(others);
        return font;
    }

    Element& Place(const char* name, Element& parent, float x, float y, float width, float height) {
        Element& element = Element::Create(name, &parent.Object());
        element.SetTopLeft(x, y, width, height);
        return element;
    }
    Image& Picture(Element& parent, float x, float y, float width, float height, Colour colour,
                   std::shared_ptr<const Sprite> sprite = nullptr) {
        Image& image = Place("picture", parent, x, y, width, height).Object().Add<Image>();
        image.SetColour(colour);
        image.SetSprite(std::move(sprite));
        image.SetMode(Image::Mode::Sliced);
        return image;
    }
    Text& Label(Element& parent, std::string_view words, float x, float y, float width, float size,
                Colour colour = Ink) {
        Text& label = Place("label", parent, x, y, width, size * 1.4f).Object().Add<Text>();
        label.SetFont(text);
        label.SetSize(size);
        label.SetColour(colour);
        label.SetWrap(false);
        label.SetTakesPointer(false);
        label.SetText(words);
        return label;
    }
    Element& Card(Element& parent, const char* title, float x, float y, float width, float height) {
        Element& body = Picture(parent, x, y, width, height,
                                Slate.WithAlpha(0.94f) * Colour{1.38f, 1.38f, 1.38f, 1}, card)
                            .GetElement();
        Text& label = Label(body, title, 24, 16, 400, 15, Amber);
        label.SetFont(bold);
        label.SetCharacterSpacing(10);
        return body;
    }
    Button& PushButton(Element& parent, const char* words, float x, float y, float width, bool works = true) {
        Image& face = Picture(parent, x, y, width, 44, Colour::Bytes(74, 94, 128), pill);
        Button& button = face.Object().Add<Button>();
        button.SetColours(StateColours{.highlighted = {1.4f, 1.4f, 1.4f, 1},
                                       .pressed = {0.75f, 0.8f, 0.9f, 1},
                                       .selected = {2.7f, 1.6f, 0.5f, 1},
                                       .disabled = {0.6f, 0.6f, 0.6f, 0.6f},
                                       .fadeSeconds = 0.08f});
        button.SetInteractable(works);
        Text& label = Label(face.GetElement(), words, 0, 0, width, 17, works ? Ink : Soft);
        label.GetElement().Stretch();
        label.SetFont(bold);
        label.SetAlignment(AlignX::Centre, AlignY::CapLine);
        return button;
    }
};

// The screen and its three columns

void AddControls(Builder& make, Element& page) {
    Element& card = make.Card(page, "CONTROLS", 60, 170, 560, 840);
    make.PushButton(card, "Idle", 24, 58, 118);
    make.PushButton(card, "Selected", 154, 58, 118).Select();
    make.PushButton(card, "Disabled", 284, 58, 118, false);
    make.PushButton(card, "Ready", 414, 58, 118);

    make.Label(card, "Volume", 24, 130, 200, 17);
    Text& value = make.Label(card, "", 432, 130, 100, 17, Amber);
    value.SetAlignment(AlignX::Right, AlignY::Top);
    Element& track = make.Picture(card, 24, 166, 508, 10, Deep, make.dot).GetElement();
    Element& fill = make.Picture(track, 0, 0, 0, 0, Amber, make.dot).GetElement();
    Element& knob = make.Picture(track, 0, 0, 0, 0, Ink, make.dot).GetElement();
    fill.SetPlace({.lowAnchor = {0, 0}, .highAnchor = {0, 1}, .size = {0, 0}});
    knob.SetPlace({.lowAnchor = {0, 0.5f}, .highAnchor = {0, 0.5f}, .size = {24, 24}});
    Slider& slider = track.Object().Add<Slider>();
    slider.SetFill(&fill);
    slider.SetHandle(&knob);
    slider.SetRange(0, 100);
    slider.Changed.Add([&value](float now) { value.SetNumber("{0} %", now); });
    slider.SetValue(64);

    // A bar, and rings that are filled in part.
    make.Label(card, "Dust container", 24, 204, 300, 17);
    make.Picture(card, 24, 238, 300, 20, Deep, make.dot);
    make.Picture(card, 24, 238, 300, 20, Blue, make.dot).GetElement().SetWidth(190);
    auto ring = Sprite::Make(Paint(128, [](Vec2 p) {
        float distance = Length(p - 64.0f);
        return Colour{1, 1, 1, Clamp01(62 - distance) * Clamp01(distance - 44)};
    }));
    for (int i = 0; i < 3; i++) {
        float x = 356 + float(i) * 62;
        make.Picture(card, x, 204, 54, 54, Deep, ring);
        Image& part = make.Picture(card, x, 204, 54, 54, i == 1 ? Amber : Blue, ring);
        part.SetFill(0.3f + 0.28f * float(i), Image::FillFrom::Clockwise);
    }

    // A list that scrolls.
    Element& frame = make.Picture(card, 24, 290, 508, 522, Deep.WithAlpha(0.8f), make.card).GetElement();
    Element& window = make.Place("window", frame, 10, 10, 470, 502);
    window.Object().Add<ElementClip>().SetRadius(8);
    window.Object().Add<Image>().SetAlpha(0);
    Element& content = make.Place("content", window, 0, 0, 0, 0);
    content.SetPlace({.lowAnchor = {0, 1}, .highAnchor = {1, 1}, .pivot = {0.5f, 1}, .size = {0, 0}});
    content.Object().Add<Stack>().spacing = {0, 6};
    const char* names[] = {"Hand brush", "Dust vacuum",     "Wide sweeper", "Moon buggy",
                           "Robot dock", "Packager",        "Solar mast",   "Stone press",
                           "Garage",     "Capsule catcher", "Roof"};
    int price = 180;
    for (const char* name : names) {
        Image& row = make.Picture(content, 0, 0, 0, 56, Colour::Bytes(62, 78, 104, 150), make.card);
        row.Object().Add<Button>();
        make.Picture(row.GetElement(), 12, 10, 36, 36, price % 3 ? Blue : Amber, make.dot);
        make.Label(row.GetElement(), name, 62, 0, 250, 19).SetAlignment(AlignX::Left, AlignY::Midline);
        Text& cost = make.Label(row.GetElement(), "", 300, 0, 154, 19, Soft);
        cost.SetText("<color=#FBB139>$</color>" + std::to_string(price));
        cost.SetAlignment(AlignX::Right, AlignY::CapLine);
        for (SceneObject* child : row.Object().Children()) {
            if (child->Get<Text>()) child->Get<Element>()->SetHeight(56);
        }
        price = price * 8 / 5;
    }
    ScrollView& view = window.Object().Add<ScrollView>();
    view.SetContent(&content);
    Element& groove = make.Picture(frame, 488, 14, 8, 494, Slate, make.dot).GetElement();
    ScrollBar& bar = groove.Object().Add<ScrollBar>();
    Element& thumb = make.Picture(groove, 0, 0, 0, 0, Soft, make.dot).GetElement();
    thumb.Stretch();
    bar.SetHandle(&thumb);
    view.SetBar(&bar);
}

void AddTexts(Builder& make, Element& page) {
    Element& card = make.Card(page, "LETTERS", 650, 170, 620, 840);
    Text& title = make.Label(card, "Sweep the Vael!", 24, 44, 570, 66);
    title.SetFont(make.head);
    title.SetGradient(Colour::Bytes(255, 240, 190), Amber);
    title.SetOutline(TextOutline{Deep, 0.55f});
    title.SetShadow(TextShadow{{0, 0, 0, 0.6f}, {0, -0.7f}, 0.5f, 0.35f});

    struct {
        const char* language;
        const char* group;
        const char* words;
    } scripts[] = {{"English", "JP", "Every grain counts: À Ç É Ñ Ö Ü ß"},
                   {"Русский", "JP", "Каждая пылинка на счету, Ёжик!"},
                   {"简体中文", "SC", "清扫整个月球，一粒不留。"},
                   {"日本語", "JP", "月をまるごと掃除しよう。"},
                   {"한국어", "KR", "달 전체를 깨끗이 청소하세요."}};
    float y = 156;
    for (auto& script : scripts) {
        auto font = Builder::Load("Outfit SDF", "Medium", {script.group, "JP", "SC", "KR"});
        make.Label(card, script.language, 24, y + 7, 110, 15, Soft).SetFont(font);
        make.Label(card, script.words, 128, y, 460, 24).SetFont(font);
        make.Label(card, script.words, 128, y + 34, 460, 13, Soft).SetFont(font);
        y += 70;
    }
    make.Picture(card, 24, y + 2, 572, 1, Line);
    make.Label(card,
               "<b>Bold</b>, <i>slanted</i>, <color=#5CB2FF>blue</color>, "
               "1,250<space=.13em><size=45%><color=#F2EDE4DB>KG</color></size> and <alpha=#66>faint</alpha>",
               24, y + 20, 570, 23);
    make.Label(card, "Handwritten notes of the field manual", 24, y + 64, 570, 30,
               Colour::Bytes(158, 200, 255))
        .SetFont(make.hand);
    make.Label(card, "Its printed pages speak in a calmer voice.", 24, y + 112, 570, 20,
               Colour::Bytes(230, 222, 206))
        .SetFont(make.serif);
    Text& glow = make.Label(card, "UPGRADES", 24, y + 160, 570, 40);
    glow.SetFont(Font::Load("IBM Plex Sans Condensed Bold"));
    glow.SetCharacterSpacing(16);
    glow.SetShadow(TextShadow{{0.3f, 0.6f, 1, 0.8f}, {0, 0}, 0.3f, 0.6f});

    Element& note = make.Picture(card, 330, y + 162, 266, 110, Deep.WithAlpha(0.7f), make.card).GetElement();
    Text& wrapped = make.Label(note,
                               "A long note wraps at its box and ends in dots where there is no more room "
                               "for the rest of it. This is such a note, and it goes on.",
                               14, 10, 238, 17, Soft);
    wrapped.SetWrap(true);
    wrapped.SetOverflow(Overflow::Ellipsis);
    wrapped.GetElement().SetHeight(92);
    Text& squeezed = make.Label(card, "This line shrinks until it fits its narrow box", 24, y + 236, 290, 26);
    squeezed.SetAutoSize(10, 26);
}

void AddPictures(Builder& make, Element& page) {
    Element& card = make.Card(page, "PLACES AND PICTURES", 1300, 170, 560, 840);
    const AlignY rows[] = {AlignY::Top,      AlignY::Middle,  AlignY::Bottom,
                           AlignY::Baseline, AlignY::Midline, AlignY::CapLine};
    const char* names[] = {"Top", "Middle", "Bottom", "Baseline", "Midline", "Capital"};
    for (int i = 0; i < 6; i++) {
        Element& box = make.Picture(card, 24 + float(i % 3) * 174, 56 + float(i / 3) * 72, 164, 62,
                                    Deep.WithAlpha(0.7f), make.card)
                           .GetElement();
        make.Picture(box, 8, 30.5f, 148, 1, Line);
        Text& label = make.Label(box, names[i], 8, 0, 148, 24);
        label.GetElement().SetHeight(62);
        label.SetAlignment(AlignX(i % 3), rows[i]);
    }

    // Sprites in different modes.
    auto tile =
        Sprite::Make(Paint(32,
                           [](Vec2 p) {
                               float hole = Clamp01(Length(p - 16.0f) - 5);
                               return Colour{0.5f + 0.3f * hole, 0.56f + 0.3f * hole, 0.66f + 0.3f * hole, 1};
                           }),
                     Vec4(0), 120);
    make.Label(card, "Tiled", 24, 212, 100, 15, Soft);
    make.Picture(card, 24, 236, 164, 92, Ink, tile).SetMode(Image::Mode::Tiled);
    make.Label(card, "Sliced", 198, 212, 100, 15, Soft);
    make.Picture(card, 198, 236, 164, 92, Blue, make.pill);
    make.Label(card, "In its aspect", 372, 212, 140, 15, Soft);
    make.Picture(card, 372, 236, 164, 92, Deep.WithAlpha(0.7f));
    Image& kept = make.Picture(card, 372, 236, 164, 92, Amber, make.dot);
    kept.SetMode(Image::Mode::Simple);
    kept.SetKeepAspect(true);

    make.Label(card, "Clipped to a pill", 24, 348, 200, 15, Soft);
    Element& hole = make.Place("pill", card, 24, 374, 338, 34);
    hole.Object().Add<ElementClip>().SetRadius(17);
    auto hues = Paint(64, [](Vec2 p) { return Colour::Hsv(p.x / 64, 0.75f, 1); });
    make.Place("hues", hole, 0, 0, 338, 34).Object().Add<Image>().SetTexture(hues);
    make.Label(card, "Turned", 372, 348, 100, 15, Soft);
    for (int i = 0; i < 4; i++) {
        Element& leaf =
            make.Picture(card, 0, 0, 0, 0, Amber.WithAlpha(0.35f + 0.2f * float(i)), make.card).GetElement();
        leaf.SetPlace({.lowAnchor = {0, 1},
                       .highAnchor = {0, 1},
                       .position = {454, -396},
                       .size = {70, 22},
                       .turn = float(i) * 45});
    }

    make.Label(card, "A group fades as one", 24, 436, 300, 15, Soft);
    for (int i = 0; i < 5; i++) {
        Element& chip = make.Place("chip", card, 24 + float(i) * 104, 462, 96, 40);
        chip.Object().Add<Group>().SetAlpha(1 - 0.2f * float(i));
        make.Picture(chip, 0, 0, 96, 40, Colour::Bytes(74, 94, 128), make.pill);
        Text& label = make.Label(chip, std::to_string(100 - 20 * i) + " %", 0, 0, 96, 17);
        label.GetElement().SetHeight(40);
        label.SetAlignment(AlignX::Centre, AlignY::CapLine);
    }

    make.Label(card, "Sizes", 24, 528, 300, 15, Soft);
    float y = 552;
    for (float size : {10.0f, 12.0f, 14.0f, 17.0f, 21.0f, 27.0f, 36.0f, 47.0f}) {
        make.Label(card, "Moon dust 0123456789", 24, y, 530, size);
        y += size * 1.3f;
    }
}

Routine Screen(SceneLoad&) {
    SceneObject& root = SceneObject::Create("interface");
    root.Add<Canvas>().SetReference({1920, 1080});
    Element& page = *root.Get<Element>();
    Builder make;
    auto sky = Paint(
        64, [](Vec2 p) { return Lerp(Colour::Bytes(24, 33, 50), Colour::Bytes(52, 70, 100), p.y / 64); });
    Image& background = make.Place("background", page, 0, 0, 0, 0).Object().Add<Image>();
    background.SetTexture(sky);
    background.GetElement().Stretch();
    Text& title = make.Label(page, "Interface", 60, 44, 800, 60);
    title.SetFont(make.head);
    title.SetShadow(TextShadow{{0.03f, 0.05f, 0.085f, 0.78f}, {0, -0.3f}, 0.12f, 0.2f});
    make.Label(page, "Every element, alignment and letter on one screen", 64, 122, 800, 20, Soft);
    AddControls(make, page);
    AddTexts(make, page);
    AddPictures(make, page);
    co_return;
}

} // namespace

void RegisterInterfaceGallery() { Scenes::Register("Gallery/Interface", Screen); }

} // namespace engine
