// The workshop kit's texts, tabs, pictures, price tags, bars and scroll bar.
#include "engine/core/Application.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/text/Font.h"
#include "ui/scroll/VaelScrollThumb.h"
#include "ui/scroll/VaelSmoothScroll.h"
#include "ui/workshop/VaelWorkshopKit.h"

namespace {

// Shares of the font size: from the top of a headline's box to its capitals, and the box's least height.
constexpr float CapitalsDrop = 0.48f;
constexpr float HeadHeight = 1.66f;
// The height of the pill sprite, in units, at which its ends are half circles while its border scale is 1.
constexpr float PillBorder = 24;

constexpr float PipStep = 18, PipSize = 12;
constexpr Colour EmptyOnOrange = Colour::Bytes(156, 62, 11);

/// What a headline was last fitted to, so that fitting it again every frame costs nothing.
struct HeadFit final : Component {
    COMPONENT(HeadFit);
    struct To {
        float size, minimum, capTop, room;
        uint64_t fonts;
        bool operator==(const To&) const = default;
    };
    std::optional<To> last;
};

} // namespace

// Texts

engine::Text& VaelWorkshopKit::Head(UiParent parent, std::string_view value, float x, float y, float width,
                                    float height, float size, Tone colour, AlignX alignX, AlignY alignY) {
    if (alignY == AlignY::Top) y -= CapitalsDrop * size;
    engine::Text& label = Text(parent, value, x, y, width, std::max(height, HeadHeight * size), size,
                               colour.value_or(Cream()), head, alignX, alignY);
    label.SetWrap(false);
    label.SetOverflow(Overflow::Show);
    return label;
}

void VaelWorkshopKit::FitHead(engine::Text* label, std::string_view value, float size, float minimum,
                              float capTop) {
    if (!label) return;
    Element& element = label->GetElement();
    float room = element.RectSize().x;
    auto& fitted = label->Object().GetOrAdd<HeadFit>();
    HeadFit::To now{size, minimum, capTop, room, Font::Revision()};
    if (label->GetText() == value && fitted.last == now) return;
    fitted.last = now;

    label->SetAutoSize(0, 0);
    label->SetText(value);
    TextStyle style = label->Style();
    style.size = size;
    float wanted = MeasureText(value, style).x;
    if (room < wanted) size = std::max(minimum, std::floor(room * size / wanted));
    label->SetSize(size);
    element.SetPosition({element.Place().position.x, CapitalsDrop * size - capTop});
    element.SetHeight(std::max(element.Place().size.y, HeadHeight * size));
}

engine::Text& VaelWorkshopKit::Caps(UiParent parent, std::string_view value, float x, float y, float width,
                                    float size, Tone colour, AlignX alignX) {
    engine::Text& label =
        Text(parent, value, x, y, width, size + 8, size, colour.value_or(Muted()), caps, alignX);
    label.SetCharacterSpacing(6);
    label.SetWrap(false);
    return label;
}

void VaelWorkshopKit::GoldText(engine::Text& label) {
    label.SetColour(Colour());
    label.SetGradient(Colour::Bytes(255, 222, 120), Colour::Bytes(222, 140, 24));
}

// Tabs

Element& VaelWorkshopKit::Tab(UiParent parent, std::string_view caption, float x, float y, float size) {
    engine::Image& plate = Sliced(parent, "Tab", "tab", Deep());
    engine::Text& label = Caps(plate, caption, 0, 8, 300, size, Cream(), AlignX::Centre);
    if (size < 13) label.SetCharacterSpacing(6 * size / 13);
    Place(plate.GetElement(), x - 8, y, label.PreferredWidth() + 46, 32);
    Element& line = label.GetElement();
    line.SetAnchors({0, 1}, {1, 1});
    line.SetPivot({0.5f, 1});
    line.SetOffsets({8, -29}, {-8, -8});
    return plate.GetElement();
}

VaelWorkshopKit::TabView VaelWorkshopKit::Tab(UiParent parent, std::string_view caption, float x, float y,
                                              std::function<void()> click, float size) {
    Element& element = Tab(parent, caption, x, y, size);
    auto [button, hover] = Clickable(element, [play = play, click = std::move(click)] {
        play(VaelSound::UiClick, 0.6f);
        if (click) click();
    });
    hover.enter = [play = play] { play(VaelSound::UiHover, 0.35f); };
    TabView tab{element, element.Object().Get<engine::Image>(), element.Object().InChildren<engine::Text>(),
                button, hover};
    // A larger area is easier to hit with a thumb.
    if (Application::Mobile()) tab.body->SetHitMargins({0, 0, 0, -24});
    MarkTab(tab, false);
    return tab;
}

void VaelWorkshopKit::MarkTab(TabView& tab, bool front) {
    if (!tab.body || !tab.text) return;
    bool over = tab.hover && tab.hover->Over();
    tab.front = front;
    tab.body->SetSprite(Sprite(front ? "tab" : "tab back"));
    tab.body->SetColour(front ? Deep() : over ? TabHover() : TabBack());
    tab.text->SetColour(front || over ? Cream() : Muted());
}

// Pictures

engine::Image& VaelWorkshopKit::Chip(UiParent parent, float x, float y, float width, float height,
                                     float alpha) {
    engine::Image& chip = Sliced(parent, "Chip", "chip", Deep().WithAlpha(alpha));
    Place(chip.GetElement(), x, y, width, height);
    return chip;
}

engine::Image& VaelWorkshopKit::Coin(UiParent parent, float x, float y, float size) {
    engine::Image& coin = Image(parent, "Coin", "", Colour());
    coin.SetSprite(Resources::Load<engine::Sprite>("Vael/Hud/wallet_coin_icon"));
    coin.SetKeepAspect(true);
    Place(coin.GetElement(), x, y, size, size);
    return coin;
}

engine::Image& VaelWorkshopKit::Ring(UiParent parent, const Colour& colour) {
    return Sliced(parent, "Outline", "ring", colour);
}

engine::Image& VaelWorkshopKit::Picture(UiParent parent, float x, float y, float width, float height) {
    engine::Image& picture = Image(parent, "Picture", "", Colour());
    picture.SetKeepAspect(true);
    Place(picture.GetElement(), x, y, width, height);
    return picture;
}

engine::Image& VaelWorkshopKit::Light(UiParent parent) {
    engine::Image& light = Image(parent, "Light", "light", {0.62f, 0.72f, 0.86f, 0.2f});
    Inset(light.GetElement(), 0, 0, 0, 0);
    return light;
}

// Price tags

VaelWorkshopKit::TagView VaelWorkshopKit::Tag(UiParent parent) {
    engine::Image& tag = Sliced(parent, "Tag", "tag", Colour());
    engine::Text& label = Text(tag, "", 38, 0, 10, 40, 24, Deep(), head, AlignX::Left, AlignY::CapLine);
    label.SetWrap(false);
    Inset(label.GetElement(), 38, 0, 12, 0);
    return {tag.GetElement(), label};
}

void VaelWorkshopKit::SetTag(const TagView& tag, std::string_view value) {
    tag.label->SetText(value);
    tag.rect->SetSize({std::max(tag.label->PreferredWidth() + 54, 72.0f), 40});
}

void VaelWorkshopKit::MarkTag(const TagView& tag, bool affordable) {
    tag.rect->Object().Get<engine::Image>()->SetSprite(Sprite(affordable ? "tag green" : "tag red"));
    tag.label->SetColour(Colour());
}

// Bars and pips

engine::Image& VaelWorkshopKit::Bar(UiParent parent, float x, float y, float width, float height,
                                    const Colour& colour) {
    engine::Image& groove = Sliced(parent, "Bar", "pill", Deep());
    groove.SetBorderScale(PillBorder / std::max(height, 2.0f));
    Place(groove.GetElement(), x, y, width, height);
    engine::Image& fill = Sliced(groove, "Fill", "pill", colour);
    fill.SetBorderScale(groove.BorderScale());
    fill.GetElement().SetPlace({.lowAnchor = {0, 0},
                                .highAnchor = {0, 1},
                                .pivot = {0, 0.5f},
                                .size = {fill.GetElement().Place().size.x, 0}});
    return fill;
}

void VaelWorkshopKit::SetBar(engine::Image* fill, float share, Tone colour) {
    if (!fill) return;
    share = std::isnan(share) ? 0 : Clamp01(share);
    bool shown = share > 0.004f;
    Vec2 groove = fill->GetElement().Parent()->RectSize();
    fill->SetEnabled(shown);
    fill->GetElement().SetWidth(shown ? std::max(groove.y, share * groove.x) : 0);
    if (colour) fill->SetColour(*colour);
}

Element& VaelWorkshopKit::Pips(UiParent parent, float x, float y, int count) {
    Element& row = Rect(parent, "Level", x, y, float(count) * PipStep - (PipStep - PipSize), PipSize);
    for (int i = 0; i < count; i++) {
        engine::Image& pip = Sliced(row, "Pip", "chip", Deep());
        pip.SetBorderScale(3.2f);
        Place(pip.GetElement(), float(i) * PipStep, 0, PipSize, PipSize);
    }
    return row;
}

void VaelWorkshopKit::SetPips(Element& row, int level, int max, bool onOrange) {
    int i = 0;
    for (SceneObject* pip : row.Object().Children()) {
        pip->SetActive(i < max);
        bool filled = i++ < level;
        pip->Get<engine::Image>()->SetColour(filled     ? onOrange ? Cream() : Orange()
                                                 : onOrange ? EmptyOnOrange
                                                        : Deep());
    }
}

// Scroll bar

engine::ScrollBar& VaelWorkshopKit::Thumb(UiParent parent, float x, float y, float height,
                                          VaelSmoothScroll* glide) {
    Element& strip = Rect(parent, "Scroll bar", x - 8, y, 16, height);
    strip.Object().GetOrAdd<engine::Image>().SetColour(
        {0, 0, 0, 0}); // lets the pointer work over the strip's whole width
    auto middle = [](engine::Image& image, float width, float borderScale) {
        image.SetBorderScale(borderScale);
        image.GetElement().SetPlace({.lowAnchor = {0.5f, 0}, .highAnchor = {0.5f, 1}, .size = {width, 0}});
    };
    middle(Sliced(strip, "Groove", "pill", {1, 1, 1, 0.06f}), 4, 6);
    Element& handle = Rect(strip, "Handle", 0, 0, 0, 0);
    handle.Stretch();
    engine::Image& pill = Sliced(handle, "Pill", "pill", Soft());
    middle(pill, VaelScrollThumb::Rest, PillBorder / VaelScrollThumb::Rest);

    auto& bar = strip.Object().GetOrAdd<engine::ScrollBar>();
    bar.SetHandle(&handle);
    bar.SetColours({});
    bar.navigation = Navigation::None;
    auto& thumb = strip.Object().GetOrAdd<VaelScrollThumb>();
    thumb.pill = pill;
    thumb.bar = bar;
    thumb.glide = glide;
    return bar;
}
