#include "play/player/look/VaelAstronautEditor.h"
#include "engine/core/Time.h"
#include "engine/graphics/Texture.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/EventSystem.h"
#include "services/input/VaelInput.h"

#include <random>

namespace {

using Kit = VaelWorkshopKit;

// Places and sizes on the editor's plate, in units of a 1920 × 1080 frame
constexpr float BayX = 24, BayWidth = 632, Inner = 16;
constexpr float EyesTop = 52, EyesHeight = 184, ColourHeight = 154;
constexpr float ButtonHeight = 72, Foot = 40;
constexpr float Swatch = 54, SwatchRange = 546;
constexpr float FocusGap = 4; // between a tile and the ring round it
constexpr float KnobSize = 28, KnobChosen = 34, KnobArea = 30;
// Texels across the strip of colours in a slider
constexpr int TrackTexels = 64;

constexpr double SaveSeconds = 0.5; // after the last change
constexpr float Grey = 0.02f;       // saturation or brightness below which a colour has no hue
constexpr float SameColour = 0.02f;

float Difference(const Colour& a, const Colour& b) {
    return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b);
}

/// Whether gamepad or keys have selected a control. What the mouse selects needs no mark.
bool ChosenByKeys(const Component& control) {
    const SceneObject& object = control.Object();
    bool byKeys = object.Get<VaelWorkshopHover>()->Over() && !object.Get<ElementEvents>()->Over();
    return EventSystem::Selected() == &object && (byKeys || VaelInput::UsingGamepad());
}

} // namespace

// Building

void VaelAstronautEditor::Build(Kit& kit, Element& plate) {
    eyes.clear();
    eyePictures.clear();
    AddEyes(kit, plate);
    float height = plate.RectSize().y > 1 ? plate.RectSize().y : Height;
    float gap = (height - EyesTop - EyesHeight - 2 * ColourHeight - ButtonHeight - Foot) / 3;
    float y = EyesTop + EyesHeight + gap;
    AddColour(kit, plate, eyeColour, VaelLoc::T("EYE COLOUR"), y);
    AddColour(kit, plate, suitColour, VaelLoc::T("SUIT COLOUR"), y + ColourHeight + gap);
    y = height - ButtonHeight - Foot;
    kit.Button(plate, VaelLoc::T("SURPRISE ME"), "", BayX, y, 308, ButtonHeight, [this] { Randomise(); });
    kit.Button(
        plate, VaelLoc::T("DEFAULT LOOK"), "", 348, y, 308, ButtonHeight,
        [this] {
            draft = {};
            Changed(true);
        },
        false);
    Refresh(true);
}

VaelAstronautEditor::Tile VaelAstronautEditor::AddTile(Kit& kit, UiParent parent, std::string_view name,
                                                       Rect place, std::function<void()> choose) {
    Element& lift = kit.Rect(parent, name, place.x, place.y, place.width, place.height);
    Kit::Centre(lift);
    Image& label = kit.Label(lift, 0, 0, place.width, place.height);
    auto play = kit.play;
    auto [button, hover] = kit.Clickable(label, [play, choose = std::move(choose)] {
        if (play) play(VaelSound::UiClick, 0.6f);
        choose();
    });
    hover.enter = [play] {
        if (play) play(VaelSound::UiHover, 0.35f);
    };
    auto& pop = lift.Object().GetOrAdd<VaelWorkshopPop>();
    pop.size = 1.1f;
    Image& focus = kit.Ring(lift, Kit::Cream());
    Kit::Inset(focus.GetElement(), -FocusGap, -FocusGap, -FocusGap, -FocusGap);
    return {label, focus, hover, pop};
}

void VaelAstronautEditor::AddEyes(Kit& kit, Element& plate) {
    Image& bay = kit.Socket(plate, BayX, EyesTop, BayWidth, EyesHeight);
    kit.Tab(plate, VaelLoc::T("VISOR EYES"), 40, 22);
    eyeName =
        kit.Text(plate, "", 276.8f, 24, 363.2f, 24, 17, Kit::Soft(), nullptr, AlignX::Right, AlignY::Top);
    eyeName->SetWrap(false);
    auto sheet = Resources::Load<Texture>("Vael/Astronaut/Eyes"); // four rows of four
    for (int style = 0; style < VaelAstronautLook::EyeStyles; style++) {
        auto column = float(style % 8), row = float(style / 8);
        Tile tile = AddTile(kit, bay, "Eyes", {Inner + column * 76, Inner + row * 80, 68, 72}, [this, style] {
            draft.eyes = style;
            Changed(false);
        });
        Image& chip = kit.Sliced(tile.plate, "Backing", "chip", Colour::Bytes(14, 16, 20));
        Kit::Place(chip.GetElement(), 5, 11, 58, 50);
        Image& picture = kit.Image(tile.plate, "Picture", "", draft.eyeColor);
        Kit::Place(picture.GetElement(), 7, 17, 54, 38);
        Vec2 middle = (Vec2(float(style % 4), float(3 - style / 4)) + 0.5f) * 0.25f;
        picture.SetTexture(sheet, {middle.x - 0.1f, middle.y - 0.06f, 0.2f, 0.12f});
        eyes.push_back(tile);
        eyePictures.emplace_back(picture);
    }
}

void VaelAstronautEditor::AddColour(Kit& kit, Element& plate, ColourBay& bay, std::string_view title,
                                    float y) {
    Image& socket = kit.Socket(plate, BayX, y, BayWidth, ColourHeight);
    kit.Tab(plate, title, 40, y - 30);
    bay.swatches.clear();
    for (size_t i = 0; i < bay.presets.size(); i++) {
        float x = Inner + float(i) * SwatchRange / float(std::max<size_t>(bay.presets.size() - 1, 1));
        const Colour& preset = bay.presets[i];
        Tile tile = AddTile(kit, socket, "Preset", {x, Inner, Swatch, Swatch}, [this, &bay, preset] {
            draft.*bay.colour = preset;
            Changed(true);
        });
        Image& chip = kit.Sliced(tile.plate, "Colour", "chip", preset);
        Kit::Place(chip.GetElement(), 8, 8, Swatch - 16, Swatch - 16);
        chip.SetBorderScale(1.4f);
        bay.swatches.push_back(tile);
    }
    AddChannel(kit, socket, bay, 0, VaelLoc::T("HUE"));
    AddChannel(kit, socket, bay, 1, VaelLoc::T("SATURATION"));
    AddChannel(kit, socket, bay, 2, VaelLoc::T("BRIGHTNESS"));
}

void VaelAstronautEditor::AddChannel(Kit& kit, UiParent socket, ColourBay& bay, int index,
                                     std::string_view caption) {
    constexpr float Width = 184;
    float x = Inner + 208 * float(index), y = 86;
    kit.Caps(socket, caption, x, y, Width, 12, Kit::Muted());
    Image& area = kit.Image(socket, "Slider", "", {0, 0, 0, 0});
    Kit::Place(area.GetElement(), x, y + 22, Width, KnobArea);
    area.SetTakesPointer(true);

    Image& groove = kit.Sliced(area, "Track", "pill", Colour::Bytes(12, 14, 17));
    Kit::Place(groove.GetElement(), 0, 7, Width, 16);
    Element& window = kit.Rect(groove, "Window", 3, 3, Width - 6, 10);
    window.Object().GetOrAdd<ElementClip>().SetRadius(5);
    Channel& channel = bay.channels[size_t(index)];
    if (!channel.track)
        channel.track = std::make_shared<Texture>(
            "Astronaut colour track", TextureInfo{.width = TrackTexels, .format = TextureFormat::Colour});
    Image& range = kit.Image(window, "Range", "", Colour());
    range.GetElement().Stretch();
    range.SetTexture(channel.track);

    Element& way = kit.Rect(area, "Handle area", 12, 0, Width - 24, KnobArea);
    Image& knob = kit.Image(way, "Knob", "knob", Colour());
    knob.SetKeepAspect(true);
    knob.SetTakesPointer(true);
    knob.GetElement().SetPlace(
        {.lowAnchor = {0, 0}, .highAnchor = {0, 1}, .size = {KnobSize, KnobSize - KnobArea}});
    channel.knob = knob.GetElement();

    area.Object().GetOrAdd<VaelWorkshopHover>();
    auto& slider = area.Object().GetOrAdd<Slider>();
    slider.SetHandle(&knob.GetElement());
    slider.SetTarget(&knob);
    slider.SetColours({});
    slider.Changed.Clear();
    slider.Changed.Add([this, &bay, index](float value) {
        bay.hsv[index] = value;
        draft.*bay.colour = Colour::Hsv(bay.hsv.x, bay.hsv.y, bay.hsv.z);
        Changed(false);
    });
    channel.slider = slider;
}

// Editing

void VaelAstronautEditor::Open() {
    draft = VaelAstronautLook::Local();
    Refresh(true);
}

void VaelAstronautEditor::Flush() {
    if (saveAt < 0) return;
    saveAt = -1;
    VaelAstronautLook::SetLocal(draft, true);
}

void VaelAstronautEditor::Changed(bool newColours) {
    VaelAstronautLook::SetLocal(draft, false);
    saveAt = Time::Unscaled() + SaveSeconds;
    Refresh(newColours);
}

void VaelAstronautEditor::Randomise() {
    static std::mt19937 random{std::random_device()()};
    auto below = [&](int count) { return std::uniform_int_distribution(0, count - 1)(random); };
    auto share = [&] { return std::uniform_real_distribution(0.0f, 1.0f)(random); };
    draft.eyes = below(VaelAstronautLook::EyeStyles);
    draft.eyeColor = VaelAstronautLook::EyePresets[size_t(below(10))];
    draft.suitColor = VaelAstronautLook::SuitPresets[size_t(below(10))];
    float hue = share();
    if (below(3)) draft.eyeColor = Colour::Hsv(hue, 0.35f + 0.5f * share(), 1);
    hue = share();
    float saturation = 0.55f + 0.35f * share();
    if (below(2)) draft.suitColor = Colour::Hsv(hue, saturation, 0.55f + 0.4f * share());
    Changed(true);
}

// Showing

void VaelAstronautEditor::Refresh(bool newColours) {
    for (size_t i = 0; i < eyes.size(); i++) {
        eyes[i].chosen = int(i) == draft.eyes;
        eyePictures[i]->SetColour(draft.eyeColor);
    }
    if (eyeName) eyeName->SetText(VaelLoc::T(VaelAstronautLook::EyeNames[size_t(draft.eyes)]));
    RefreshColour(eyeColour, newColours);
    RefreshColour(suitColour, newColours);
}

void VaelAstronautEditor::RefreshColour(ColourBay& bay, bool fromLook) {
    const Colour& colour = draft.*bay.colour;
    if (fromLook) {
        Vec3 hsv = colour.ToHsv();
        if (hsv.y <= Grey || hsv.z <= Grey) hsv.x = bay.hsv.x;
        bay.hsv = hsv;
    }
    for (int i = 0; i < 3; i++) {
        Channel& channel = bay.channels[size_t(i)];
        if (!channel.slider) return;
        channel.slider->SetValueSilently(bay.hsv[i]);
        std::array<uint32_t, TrackTexels> texels;
        for (int texel = 0; texel < TrackTexels; texel++) {
            float f = float(texel) / (TrackTexels - 1);
            Colour shown = i == 0   ? Colour::Hsv(f, 1, 1)
                           : i == 1 ? Colour::Hsv(bay.hsv.x, f, std::max(bay.hsv.z, 0.35f))
                                    : Colour::Hsv(bay.hsv.x, bay.hsv.y, f);
            auto byte = [](float value) { return uint32_t(Clamp01(value) * 255 + 0.5f); };
            texels[size_t(texel)] = byte(shown.r) | byte(shown.g) << 8 | byte(shown.b) << 16 | 0xff000000u;
        }
        channel.track->SetTexels(0, 0, TrackTexels, 1, std::span<const uint32_t>(texels));
    }
    for (size_t i = 0; i < bay.swatches.size(); i++)
        bay.swatches[i].chosen = Difference(bay.presets[i], colour) < SameColour;
}

void VaelAstronautEditor::Tile::Animate() {
    if (!plate) return;
    Kit::MarkLabel(plate, nullptr, chosen, !chosen && hover->Over());
    focus->SetEnabled(ChosenByKeys(*plate));
    if (chosen && !popped) pop->Pop();
    popped = chosen;
}

void VaelAstronautEditor::Update() {
    if (saveAt >= 0 && Time::Unscaled() >= saveAt) Flush();
    for (Tile& tile : eyes) tile.Animate();
    for (ColourBay* bay : {&eyeColour, &suitColour}) {
        for (Tile& tile : bay->swatches) tile.Animate();
        for (Channel& channel : bay->channels) {
            if (!channel.slider) continue;
            bool chosen = ChosenByKeys(*channel.slider);
            channel.knob->Object().Get<Image>()->SetColour(chosen ? Kit::Orange() : Colour());
            float now = channel.knob->Place().size.x, wanted = chosen ? KnobChosen : KnobSize;
            float next = now + Ease(14, Time::UnscaledDelta()) * (wanted - now);
            if (!Approximately(now, next)) channel.knob->SetSize({next, next - KnobArea});
        }
    }
}
