#include "screens/audio/RadioKit.h"
#include "engine/core/Application.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/ScrollView.h"
#include "ui/audio/VaelButtonAudio.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/scroll/VaelSmoothScroll.h"
#include "ui/workshop/VaelWorkshopKit.h"

namespace {

const StateColours States{.highlighted = {1.35f, 1.2f, 0.95f, 1},
                          .pressed = {0.8f, 0.8f, 0.8f, 1},
                          .selected = {1.35f, 1.2f, 0.95f, 1},
                          .disabled = {0.5f, 0.5f, 0.5f, 0.6f},
                          .fadeSeconds = 0.08f};

} // namespace

RadioKit::RadioKit() { solid = true; }

engine::Button& RadioKit::Press(VaelHudPanel& panel, std::function<void()> action) {
    engine::Button& button = Clickable(panel, nullptr).button;
    button.SetColours(States);
    VaelButtonAudio::Bind(button, [play = play](VaelSound sound) {
        if (play) play(sound, 1);
    });
    button.Clicked.Add(std::move(action));
    return button;
}

RadioKit::RoundButton RadioKit::Round(UiParent parent, std::string_view name, float x, float y, float size,
                                      Sign sign, std::function<void()> action, bool lit) {
    VaelHudPanel& face = Panel(parent, name, x, y, size, size, Idle, size / 2);
    // Larger areas are easier to hit with a thumb. In lists, these ones just touch each other.
    if (Application::Mobile()) face.SetHitMargins({-3, -13, -3, -13});
    RoundButton round{Press(face, std::move(action)), face};
    constexpr float Border = 0.27f;
    Element& place =
        Rect(face, "Sign", Border * size, Border * size, (1 - 2 * Border) * size, (1 - 2 * Border) * size);
    round.sign = place.Object().GetOrAdd<VaelRadioGlyph>();
    round.sign->SetTakesPointer(false);
    round.Show(sign, lit);
    return round;
}

void RadioKit::RoundButton::Show(Sign shape, bool lit) const {
    face->SetColour(lit ? Orange() : Idle);
    sign->Set(shape, lit ? Ink : White());
}

engine::Button& RadioKit::Pill(UiParent parent, std::string_view label, float x, float y, float width,
                               float height, std::function<void()> action) {
    VaelHudPanel& face = Panel(parent, "Pill", x, y, width, height, Idle, height / 2);
    if (Application::Mobile()) face.SetHitMargins({0, -10, 0, -10});
    constexpr float Margin = 6;
    engine::Text& text = Line(face, Margin, 0, width - 2 * Margin, 12, White(), true, AlignX::Centre);
    text.GetElement().SetHeight(height);
    text.SetText(label);
    text.SetCharacterSpacing(2);
    return Press(face, std::move(action));
}

void RadioKit::Light(const engine::Button& pill, bool lit) {
    pill.Object().Get<VaelHudPanel>()->SetColour(lit ? Orange() : Idle);
    pill.Object().InChildren<engine::Text>()->SetColour(lit ? Ink : White());
}

void RadioKit::Box(UiParent parent, std::string_view name, float x, float y, float width, float height,
                   const Colour& colour) {
    engine::Image& box = Image(parent, name, nullptr, colour);
    Place(box.GetElement(), x, y, width, height);
    box.SetTakesPointer(false);
}

VaelScoreboardGlass& RadioKit::Card(UiParent parent, std::string_view name, float x, float y, float width,
                                    float height) {
    VaelScoreboardGlass& card = Glass(parent, name, x, y, width, height, 26);
    card.SetTint({{0.17f, 0.23f, 0.35f, 0.92f}, {0.11f, 0.16f, 0.25f, 0.92f}, {0.82f, 0.89f, 1, 0.22f}});
    return card;
}

engine::Text& RadioKit::Heading(UiParent parent, std::string_view text, float x, float y, float width) {
    engine::Text& heading = Line(parent, x, y, width, 16, Orange(), true);
    heading.SetText(text);
    heading.SetCharacterSpacing(3);
    return heading;
}

engine::Text& RadioKit::Line(UiParent parent, float x, float y, float width, float size, const Colour& colour,
                             bool heavy, AlignX align) {
    constexpr float Height = 26; // least height of a line, because letters are larger in small windows
    engine::Text& line = Label(parent, "", x, y, width, std::max(Height, size * 1.3f), size, colour, heavy);
    line.SetAlignment(align, AlignY::Midline);
    line.SetWrap(false);
    return line;
}

engine::Slider& RadioKit::Slide(UiParent parent, std::string_view name, float x, float y, float width,
                                float knob, std::function<void(float)> moved) {
    constexpr float Height = 30, Track = 8, Fill = 5;
    Element& area = Rect(parent, name, x, y, width, Height);
    area.Object().GetOrAdd<engine::Image>().SetColour({0, 0, 0, 0}); // makes the thin track easier to hit
    Glass(area, "Track", 0, (Height - Track) / 2, width, Track, Track / 2);
    Element& line = Rect(area, "Line", 0, (Height - Fill) / 2, width, Fill);
    VaelHudPanel& fill = Panel(line, "Fill", 0, 0, 0, Fill, Orange(), Fill / 2);
    fill.GetElement().Stretch();
    Element& way = Rect(area, "Way", 0, (Height - knob) / 2, width, knob);
    VaelScoreboardGlass& handle = Glass(way, "Knob", 0, 0, knob, knob, knob / 2);
    handle.SetTint({White(), White(), Orange()});
    handle.GetElement().SetPlace({.lowAnchor = {0, 0.5f}, .highAnchor = {0, 0.5f}, .size = Vec2(knob)});

    auto& slider = area.Object().GetOrAdd<engine::Slider>();
    slider.SetTarget(&handle);
    slider.SetColours(States);
    slider.SetFill(&fill.GetElement());
    slider.SetHandle(&handle.GetElement());
    slider.Changed.Clear();
    slider.Changed.Add(std::move(moved));
    return slider;
}

ScrollView& RadioKit::List(UiParent parent, std::string_view name, float x, float y, float width,
                           float height) {
    Element& window = Rect(parent, name, x, y, width, height);
    window.Object().GetOrAdd<ElementClip>().SetRadius(14);
    window.Object().GetOrAdd<engine::Image>().SetColour({0, 0, 0, 0}); // receives the mouse wheel
    auto& scroll = window.Object().GetOrAdd<ScrollView>();
    scroll.SetContent(&Rect(window, "Content", 0, 0, width, 0));
    auto& glide = window.Object().GetOrAdd<VaelSmoothScroll>();
    scroll.SetBar(&VaelWorkshopKit().Thumb(parent, x + width - 4, y, height, &glide), true);
    return scroll;
}
