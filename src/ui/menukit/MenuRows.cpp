// The glass look's rows of settings, which belong to `VaelMenuKit`.
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/menukit/MenuChoiceList.h"
#include "ui/menukit/VaelMenuKit.h"

namespace {

// In units; positions are measured from the row's top left corner.
constexpr float Width = 866, TitleSize = 15, ValueSize = 14, NoteSize = 13;
constexpr float SliderX = 430, SliderWidth = 342, SliderHeight = 34, TrackHeight = 6, KnobSize = 18;
constexpr float SwitchX = 793, SwitchWidth = 72, SwitchHeight = 30, SwitchKnob = 20;
constexpr float BoxX = 464, BoxWidth = 401, BoxHeight = 36;

/// Colours of a slider's knob. While it is selected with keys or gamepad, the knob must stand out.
const StateColours KnobStates{.normal = {0.86f, 0.9f, 0.96f, 1},
                              .highlighted = {},
                              .pressed = Colour::Bytes(251, 177, 57),
                              .selected = Colour::Bytes(251, 177, 57),
                              .disabled = {0.45f, 0.45f, 0.45f, 1},
                              .fadeSeconds = 0.08f};

} // namespace

void VaelMenuKit::Keep(std::function<void()> reread) {
    reread();
    rows.push_back(std::move(reread));
}
void VaelMenuKit::Refresh() const {
    for (const auto& reread : rows) reread();
}

engine::Slider& VaelMenuKit::SliderRow(UiParent parent, float y, Range range) {
    Element& row = Rect(parent, "Slider row", 0, y, Width, 76);
    Label(row, range.title, 0, range.compact ? 15 : 4, 400, 27, TitleSize, White());
    if (!range.subtitle.empty()) Label(row, range.subtitle, 0, 35, 400, 23, NoteSize, Muted());
    if (!range.compact) Panel(row, "Separator", 0, 75, Width, 1, {0.78f, 0.85f, 0.94f, 0.09f}, 0);

    Element& area = Rect(row, "Slider", SliderX, 8, SliderWidth, SliderHeight);
    // Invisible, but larger than the track, so that the pointer hits it more easily.
    area.Object().GetOrAdd<engine::Image>().SetColour({0, 0, 0, 0});
    constexpr float Middle = SliderHeight / 2;
    Glass(area, "Track", 0, Middle - TrackHeight / 2, SliderWidth, TrackHeight, TrackHeight / 2);
    Element& line = Rect(area, "Line", 0, Middle - 2, SliderWidth, 4);
    VaelHudPanel& fill = Panel(line, "Fill", 0, 0, 0, 4, Orange(), 2);
    fill.GetElement().Stretch();
    Element& way = Rect(area, "Way", 0, Middle - KnobSize / 2, SliderWidth, KnobSize);
    VaelScoreboardGlass& knob = Glass(way, "Knob", 0, 0, KnobSize, KnobSize, KnobSize / 2);
    knob.SetTint({White(), White(), Orange()});
    knob.GetElement().SetPlace({.lowAnchor = {0, 0.5f}, .highAnchor = {0, 0.5f}, .size = Vec2(KnobSize)});

    auto& slider = area.Object().GetOrAdd<engine::Slider>();
    slider.SetTarget(&knob);
    slider.SetColours(KnobStates);
    slider.SetRange(range.low, range.high);
    slider.SetFill(&fill.GetElement());
    slider.SetHandle(&knob.GetElement());
    engine::Text& value = Label(row, "", 785, 8, 80, SliderHeight, ValueSize, Orange(), true);
    value.SetAlignment(AlignX::Right, AlignY::Midline);

    Ref<engine::Text> shown = value;
    slider.Changed.Clear();
    slider.Changed.Add([shown, write = range.write, format = range.format](float now) {
        write(now);
        if (shown) shown->SetText(format(now));
    });
    Keep([shown, slider = Ref(slider), read = range.read, format = range.format] {
        if (!slider) return;
        slider->SetValueSilently(read());
        shown->SetText(format(read()));
    });
    return slider;
}

engine::Button& VaelMenuKit::ToggleRow(UiParent parent, std::string_view title, float y,
                                       std::function<bool()> read, std::function<void(bool)> write) {
    Element& row = Rect(parent, "Switch row", 0, y, Width, 40);
    Label(row, title, 0, 0, 640, 40, TitleSize, White()).SetAlignment(AlignX::Left, AlignY::Midline);
    engine::Text& word = Label(row, "", 660, 0, 115, 40, NoteSize, Muted());
    word.SetAlignment(AlignX::Right, AlignY::Midline);
    engine::Button& button = Button(row, "", SwitchX, 5, SwitchWidth, SwitchHeight, nullptr);
    VaelHudPanel& knob = Panel(button, "Knob", 0, 0, SwitchKnob, SwitchKnob, White(), SwitchKnob / 2);

    auto show = [slate = solid, read, button = Ref(button), knob = Ref(knob), word = Ref(word)] {
        if (!button) return;
        bool on = read();
        constexpr float Side = (SwitchHeight - SwitchKnob) / 2;
        knob->GetElement().SetPosition({on ? SwitchWidth - Side - SwitchKnob : Side, -Side});
        knob->SetColour(on ? Orange() : White());
        word->SetText(on ? VaelLoc::T("ON") : VaelLoc::T("OFF"));
        word->SetColour(on ? Orange() : Muted());
        Tint(*button->Object().Get<VaelScoreboardGlass>(), on, slate);
    };
    button.Clicked.Add([read, write, show] {
        write(!read());
        show();
    });
    Keep(show);
    return button;
}

engine::Button& VaelMenuKit::ChoiceRow(UiParent parent, std::string_view title, float y,
                                       std::vector<std::string> options, std::function<int()> read,
                                       std::function<void(int)> write) {
    Element& row = Rect(parent, "Choice row", 0, y, Width, 42);
    Label(row, title, 0, 0, 450, 42, TitleSize, White()).SetAlignment(AlignX::Left, AlignY::Midline);
    engine::Button& box = Button(row, "", BoxX, 3, BoxWidth, BoxHeight, nullptr);
    engine::Text& caption = *box.Object().InChildren<engine::Text>();
    caption.GetElement().SetWidth(BoxWidth - 62);
    Element& arrow = Rect(box, "Arrow", BoxWidth - 34, BoxHeight / 2 - 6, 14, 12);
    for (float side : {-1.0f, 1.0f}) {
        VaelHudPanel& arm = Panel(arrow, "Arm", 0, 0, 0, 0, Muted(), 1.2f);
        arm.GetElement().SetPlace({.position = {side * 3.2f, 0}, .size = {10, 2.4f}, .turn = side * 45});
    }

    auto show = [options, read, caption = Ref(caption)] {
        if (!caption) return;
        int now = read();
        caption->SetText(now >= 0 && now < int(options.size()) ? options[size_t(now)] : "");
    };
    box.Clicked.Add([options, read, write, show, box = Ref(box)] {
        auto* menu = box->Object().InParents<Screen>();
        SceneObject* owner = menu ? &menu->Object() : &box->Object();
        while (!menu && owner->Parent()) owner = owner->Parent();
        owner->GetOrAdd<MenuChoiceList>().Show(*box->Object().Get<Element>(), options, read(),
                                               [write, show](int chosen) {
                                                   write(chosen);
                                                   show();
                                               });
    });
    Keep(show);
    return box;
}
