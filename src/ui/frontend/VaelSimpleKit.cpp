#include "ui/frontend/VaelSimpleKit.h"
#include "engine/core/Application.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelFonts.h"
#include "ui/prompts/VaelKeyGlyph.h"
#include "ui/theme/VaelUiTheme.h"
#include "ui/workshop/SpritePainter.h"

namespace {

constexpr float HazardTile = 39.597878f, DustTile = 420; // units covered by one copy of the texture
constexpr float Feather = 1.2f;                          // units over which slanted edges fade out
constexpr float FarLeft = -2400, FarRight = 4320;        // beyond the sides of all usual windows
constexpr float ClickGain = 0.7f, HoverGain = 0.35f;

/// Diagonal stripes, with soft edges between their colours.
std::shared_ptr<Texture> Hazard() {
    constexpr int Size = 64, Samples = 4;
    static std::shared_ptr<Texture> stripes;
    if (stripes) return stripes;
    std::vector<uint32_t> texels;
    const VaelUiTheme& theme = VaelUiTheme::Current();
    for (int y = 0; y < Size; y++) {
        for (int x = 0; x < Size; x++) {
            int light = 0;
            for (int i = 0; i < Samples * Samples; i++) {
                float across = float(x) + (float(i % Samples) + 0.5f) / Samples,
                      up = float(y) + (float(i / Samples) + 0.5f) / Samples;
                light += FloorMod(across - up, float(Size)) < Size / 2;
            }
            texels.push_back(
                ColourBytes(Lerp(theme.hazardDark, theme.hazardLight, float(light) / (Samples * Samples))));
        }
    }
    TextureInfo info = Texture::ForPictures();
    info.width = info.height = Size;
    info.anisotropy = 4;
    return stripes = std::make_shared<Texture>("Menu hazard stripes", info, std::as_bytes(std::span(texels)));
}

std::shared_ptr<Texture> Dust() { return Resources::Load<Texture>("Vael/UI/MenuDust"); }

float BoxDistance(Vec2 p) { return SpritePainter::Box(p, Vec2(24), Vec2(24), 12); }
Colour Fill(Vec2 p) { return Colour().WithAlpha(SpritePainter::Cover(BoxDistance(p))); }
Colour Rim(Vec2 p) {
    constexpr float Width = 1.5f;
    float far = BoxDistance(p);
    return Colour().WithAlpha(SpritePainter::Cover(far) * SpritePainter::Cover(-far - Width));
}

} // namespace

std::shared_ptr<const Sprite> VaelSimpleKit::Rounded(bool rim) {
    static const std::shared_ptr<const Sprite> sprites[] = {
        SpritePainter::Make("Menu chip fill", Vec2(48), Vec4(16), Fill),
        SpritePainter::Make("Menu chip rim", Vec2(48), Vec4(16), Rim)};
    return sprites[rim];
}

VaelSimpleKit::VaelSimpleKit() : bold(VaelFonts::Bold()) {}

const Colour& VaelSimpleKit::Cream() { return VaelUiTheme::Current().simpleCream; }
const Colour& VaelSimpleKit::Soft() { return VaelUiTheme::Current().simpleSoft; }
const Colour& VaelSimpleKit::Faint() { return VaelUiTheme::Current().simpleFaint; }
const Colour& VaelSimpleKit::Dimmed() { return VaelUiTheme::Current().simpleDimmed; }
const Colour& VaelSimpleKit::Ink() { return VaelUiTheme::Current().simpleInk; }
const Colour& VaelSimpleKit::Orange() { return VaelUiTheme::Current().simpleOrange; }
const Colour& VaelSimpleKit::Red() { return VaelUiTheme::Current().simpleRed; }

// Texts and lines

/// Adds a text that stays on one line.
engine::Text& VaelSimpleKit::Letters(UiParent parent, std::string_view value, float x, float y, float width,
                                     float height, float size, const Colour& colour, Face face,
                                     AlignX align) {
    engine::Text& text = Text(parent, value, x, y, width, height, size, colour, face, align, AlignY::Midline);
    text.SetWrap(false);
    return text;
}

engine::Text& VaelSimpleKit::Title(UiParent parent, std::string_view value, float y) {
    engine::Text& title = Letters(parent, value, Inset, y, 1100, 70, 56, Cream(), bold);
    title.SetCharacterSpacing(2);
    return title;
}

engine::Text& VaelSimpleKit::Caption(UiParent parent, std::string_view value, float x, float y, float width) {
    engine::Text& caption = Letters(parent, value, x, y, width, 30, 15, Faint(), bold);
    caption.SetCharacterSpacing(12);
    return caption;
}

engine::Image& VaelSimpleKit::Line(UiParent parent, float x, float y, float width, float height,
                                   const Colour& colour) {
    engine::Image& line = Image(parent, "Line", nullptr, colour);
    Place(line.GetElement(), x, y, width, height);
    return line;
}

engine::Image& VaelSimpleKit::Sliced(UiParent parent, std::string_view name,
                                     std::shared_ptr<const Sprite> sprite, const Colour& colour) {
    engine::Image& image = Image(parent, name, std::move(sprite), colour);
    image.SetMode(engine::Image::Mode::Sliced);
    image.GetElement().Stretch();
    return image;
}

// Bands

VaelSlant& VaelSimpleKit::Slanted(UiParent parent, std::string_view name, const Colour& colour) {
    auto& slant = Part<VaelSlant>(parent, name);
    Place(slant.GetElement(), 0, 0, FrameW, FrameH);
    slant.SetColour(colour);
    slant.SetTakesPointer(false);
    return slant;
}

VaelSlant& VaelSimpleKit::Textured(UiParent parent, std::string_view name, const Colour& colour,
                                   std::shared_ptr<Texture> texture, float tile) {
    VaelSlant& slant = Slanted(parent, name, colour);
    VaelSlant::Look look = slant.GetLook();
    look.texture = std::move(texture);
    look.tile = tile;
    look.feather = Feather;
    slant.SetLook(look);
    return slant;
}

SimpleSidebar& VaelSimpleKit::Sidebar(UiParent frame, float edge) {
    auto& sidebar = Part<SimpleSidebar>(frame, "Sidebar");
    Place(*sidebar.Object().Get<Element>(), 0, 0, FrameW, FrameH);
    bool fresh = !sidebar.dust;
    sidebar.shadow = Textured(sidebar, "Shadow", {0, 0, 0, 0.42f}, nullptr, 0);
    sidebar.ink = Textured(sidebar, "Band rim", Ink(), nullptr, 0);
    sidebar.stripes = Textured(sidebar, "Hazard band", Colour(), Hazard(), HazardTile);
    sidebar.dust = Textured(sidebar, "Dust", VaelUiTheme::Current().simpleDustTint, Dust(), DustTile);

    VaelSlant::Look shadow = sidebar.shadow->GetLook(), dust = sidebar.dust->GetLook();
    shadow.fadeRight = 0;
    shadow.feather = 0;
    sidebar.shadow->SetLook(shadow);
    dust.stops = {{0, 0.65f}, {280, 1}, {800, 1}, {1080, 0.6f}};
    sidebar.dust->SetLook(dust);
    for (VaelSlant* slant : {sidebar.dust.Get(), sidebar.ink.Get()}) {
        slant->SetTakesPointer(true);
        slant->SetHitMargins({-200, -900, 0, -900}); // the band reaches beyond the frame
    }
    if (fresh) {
        sidebar.Place(edge);
        sidebar.SlideTo(edge);
    }
    return sidebar;
}

void VaelSimpleKit::Band(UiParent frame, float top, float bottom) {
    auto straight = [&](VaelSlant& slant, float from, float to) {
        slant.SetBand({from, to, FarLeft, FarLeft, FarRight, FarRight});
    };
    const Colour& tint = VaelUiTheme::Current().simpleDustTint;
    straight(Textured(frame, "Band dust", tint, Dust(), DustTile), top, bottom);
    straight(Slanted(frame, "Band top rim", Ink()), top - 29, top);
    straight(Textured(frame, "Band top stripes", Colour(), Hazard(), HazardTile), top - 27, top - 3);
    straight(Slanted(frame, "Band foot rim", Ink()), bottom, bottom + 29);
    straight(Textured(frame, "Band foot stripes", Colour(), Hazard(), HazardTile), bottom + 3, bottom + 27);
}

// Controls

void VaelSimpleKit::Sound(engine::Button& button, VaelWorkshopHover& hover) {
    hover.enter = [play = play] { play(VaelSound::UiHover, HoverGain); };
    button.Clicked.Add([play = play] { play(VaelSound::UiClick, ClickGain); });
}

SimpleRow& VaelSimpleKit::Row(UiParent parent, std::string_view title, float y, float height, float edge,
                              std::function<void()> click, float size, bool detail) {
    Element& rect = Rect(parent, "Row", 0, y, 10, height);
    auto& row = rect.Object().GetOrAdd<SimpleRow>();
    row.edge = edge;
    row.box = Slanted(rect, "Box", VaelUiTheme::Current().simpleBox);
    row.bar = Line(rect, 0, 0, 6, height, Orange());
    float room = EdgeAt(edge, y) - 2 * Inset;
    row.title = Letters(rect, title, Inset, 0, room, 1.3f * size, size, Soft(), bold);
    row.title->SetCharacterSpacing(2);
    if (detail) row.detail = Letters(rect, "", Inset + 1, 0, room, 24, 17, Faint(), text);
    auto [button, hover] = Clickable(rect, nullptr);
    button.leadsToFirst = true;
    Sound(button, hover);
    if (click) button.Clicked.Add(std::move(click));
    row.button = button;
    row.hover = hover;
    row.Place(y, height);
    row.LateUpdate();
    return row;
}

SimpleChip& VaelSimpleKit::Chip(UiParent parent, std::string_view label, float x, float y, float height,
                                float size, std::function<void()> click, std::string_view key, bool primary) {
    if (Application::Mobile()) key = {}; // touch screens need no keys
    Element& rect = Rect(parent, "Chip", x, y, 10, height);
    auto& chip = rect.Object().GetOrAdd<SimpleChip>();
    chip.primary = primary;
    chip.fill = Sliced(rect, "Fill", Rounded(false), Colour());
    chip.rim = Sliced(rect, "Rim", Rounded(true), Colour());
    chip.label = Letters(rect, label, 0, 0, 10, height, size, Cream(), bold);
    chip.label->SetCharacterSpacing(1);
    // The chip grows with its label, so the label is neither shrunk nor cut.
    chip.label->SetAutoSize(0, 0);
    chip.label->SetOverflow(Overflow::Show);
    if (chip.cap) chip.cap->Object().SetActive(false);
    chip.cap = key.empty() ? nullptr : &Keycap(rect, key, 26);
    if (chip.cap) chip.cap->Object().SetActive(true); // `Keycap` may return an older one that is hidden
    auto [button, hover] = Clickable(rect, nullptr);
    // A larger area is easier to hit with a thumb.
    if (Application::Mobile()) rect.Object().Get<Graphic>()->SetHitMargins({-8, -18, -8, -18});
    Sound(button, hover);
    if (click) button.Clicked.Add(std::move(click));
    chip.button = button;
    chip.hover = hover;
    chip.Layout();
    chip.LateUpdate();
    return chip;
}

SimpleSegments& VaelSimpleKit::Segments(UiParent parent, const std::vector<std::string_view>& labels, float x,
                                        float y, float height, float size, std::function<void(int)> click) {
    constexpr float Margin = 5;
    Element& tray = Rect(parent, "Segments", x, y, 10, height);
    auto& segments = tray.Object().GetOrAdd<SimpleSegments>();
    Sliced(tray, "Tray", Rounded(false), VaelUiTheme::Current().simpleChipFill);
    Sliced(tray, "Tray rim", Rounded(true), VaelUiTheme::Current().simpleChipRim);
    segments.pill = Rect(tray, "Chosen", Margin, Margin, 10, height - 2 * Margin);
    Sliced(segments.pill, "Fill", Rounded(false), VaelUiTheme::Current().simplePillFill);
    segments.rim = Sliced(segments.pill, "Rim", Rounded(true), Orange());

    segments.cells.clear();
    float pad = RoundHalfEven(height * 0.36f), at = Margin;
    for (int i = 0; i < int(labels.size()); i++) {
        Element& cell = Rect(tray, "Cell", at, 0, 10, height);
        engine::Text& word =
            Letters(cell, labels[size_t(i)], 0, 0, 10, height, size, Soft(), bold, AlignX::Centre);
        word.SetCharacterSpacing(1);
        word.SetAutoSize(0, 0);
        word.SetOverflow(Overflow::Show);
        float width = 2 * pad + word.PreferredWidth() + 2;
        Place(cell, at, 0, width, height);
        Place(word.GetElement(), 0, 0, width, height);
        at += width;
        auto [button, hover] = Clickable(cell, nullptr);
        Sound(button, hover);
        button.Clicked.Add([click, i] { click(i); });
        segments.cells.push_back({cell, word, button, hover});
    }
    tray.SetWidth(at + Margin);
    return segments;
}

SimpleWord& VaelSimpleKit::Word(UiParent parent, std::string_view value, float x, float y, float size,
                                std::function<void()> click) {
    Element& rect = Rect(parent, "Word", x, y, 10, 1.5f * size);
    auto& word = rect.Object().GetOrAdd<SimpleWord>();
    word.text = Letters(rect, value, 0, 0, 10, 1.5f * size, size, Cream(), bold);
    word.text->SetCharacterSpacing(6);
    word.text->SetAutoSize(0, 0);
    word.text->SetOverflow(Overflow::Show);
    word.line = Line(rect, 0, 1.3f * size, 10, 4, Orange());
    Navigation before = std::exchange(navigation, Navigation::None);
    auto [button, hover] = Clickable(rect, nullptr);
    navigation = before;
    // A larger area is easier to hit with a thumb.
    if (Application::Mobile()) rect.Object().Get<Graphic>()->SetHitMargins({-18, -20, -18, -20});
    Sound(button, hover);
    if (click) button.Clicked.Add(std::move(click));
    word.hover = hover;
    word.SetSize(size);
    return word;
}

float VaelSimpleKit::Line(std::initializer_list<SimpleChip*> chips, float x, float gap) {
    for (SimpleChip* chip : chips) {
        if (!chip->Object().ActiveSelf()) continue;
        auto& element = *chip->Object().Get<Element>();
        element.SetPosition({x, element.Place().position.y});
        x += chip->Width() + gap;
    }
    return x;
}

// Keys

Element& VaelSimpleKit::Keycap(UiParent parent, std::string_view key, float height) {
    Element& cap = Rect(parent, "Key", 0, 0, height, height);
    auto& ring = cap.Object().GetOrAdd<engine::Image>();
    ring.SetSprite(Rounded(true));
    ring.SetMode(engine::Image::Mode::Sliced);
    ring.SetBorderScale(2);
    ring.SetColour(Faint());
    ring.SetTakesPointer(false);
    engine::Text& label =
        Letters(cap, key, 0, 0, height, height, 0.47f * height, Cream(), bold, AlignX::Centre);
    label.SetAutoSize(0, 0);
    label.SetOverflow(Overflow::Show);
    auto picture = VaelInput::GlyphForLabel(key);
    float width = picture ? VaelKeyGlyph::IconSize(*picture, height + 2).x + 4
                          : 0.56f * height + label.PreferredWidth();
    width = std::max(width, height);
    cap.SetSize({width, height});
    label.GetElement().SetSize({width, height});
    VaelKeyGlyph::Add(label, height + 2, &ring);
    return cap;
}

Element* VaelSimpleKit::KeyRow(UiParent parent, float x, float y, const std::vector<Hint>& hints) {
    if (Application::Mobile()) return nullptr; // touch screens need no keys
    constexpr float Height = 32, AfterCap = 6, BeforeLabel = 4, AfterLabel = 26;
    Element& row = Rect(parent, "Keys", x, y - Height / 2, 10, Height);
    Place(row, x, y - Height / 2, 10, Height);
    for (SceneObject* child : row.Object().Children()) child->Destroy();
    Element* last = nullptr;
    float left = 0;
    for (const Hint& hint : hints) {
        last = &Rect(row, "Hint", left, 0, 10, Height);
        float at = 0;
        for (const std::string& key : hint.keys) {
            Element& cap = Keycap(*last, key, Height);
            cap.SetPosition({at, cap.Place().position.y});
            at += cap.Place().size.x + AfterCap;
        }
        at += BeforeLabel;
        engine::Text& label = Letters(*last, hint.label, at, 0, 10, Height, 16, Faint(), text);
        label.SetAutoSize(0, 0);
        label.SetOverflow(Overflow::Show);
        float width = label.PreferredWidth() + 2;
        Place(label.GetElement(), at, 0, width, Height);
        left += at + width + AfterLabel;
    }
    return last;
}
