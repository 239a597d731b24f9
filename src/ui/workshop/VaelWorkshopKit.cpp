#include "ui/workshop/VaelWorkshopKit.h"
#include "engine/core/Application.h"
#include "engine/core/NotBuiltYet.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/EventSystem.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelFonts.h"
#include "ui/menukit/VaelMenuKit.h"
#include "ui/theme/VaelUiTheme.h"

namespace {

constexpr float SmallestFrame = 0.45f; // share of the frame's own size: below, texts can't be read
constexpr float SmallestText = 0.7f;   // how far a translation may shrink before it is cut
constexpr float StripeSide = 34, StripeHeight = 12,
                StripeLength = 24; // from the plate's sides; one orange and one dark
constexpr float ScrewInset = 17, ScrewSize = 16;

VaelWorkshopKit::Face FirstOf(const VaelWorkshopKit::Face& wished) {
    return wished ? wished : VaelFonts::Bold() ? VaelFonts::Bold() : VaelFonts::Text();
}

} // namespace

VaelWorkshopKit::VaelWorkshopKit()
    : head(FirstOf(VaelFonts::WorkshopHead())), text(FirstOf(VaelFonts::WorkshopText())),
      caps(FirstOf(VaelFonts::WorkshopCaps())) {}

// ---- the stage

Element& VaelWorkshopKit::Stage(UiParent parent, std::string_view name, int order, bool tinted) {
    root = VaelMenuKit::Canvas(parent, name, order);
    if (tinted) {
        engine::Image& tint = Image(root, "Tint", "solid", Deep().WithAlpha(0.6f));
        tint.GetElement().Stretch();
        tint.SetTakesPointer(true);
    }
    Element& stage = Rect(root, "Frame", 0, 0, FrameW, FrameH);
    stage.SetAnchor(Vec2(0.5f));
    stage.SetPivot(Vec2(0.5f));
    stage.SetSize({FrameW, FrameH});
    frame = stage;
    Fit();
    return stage;
}

void VaelWorkshopKit::Fit() {
    if (!root || !frame) return;
    if (Application::Mobile()) NOT_BUILT_YET("screens make no room for the advert banner");
    Vec2 size = root->Size();
    if (size.x <= 1 || size.y <= 1) return;
    frame->SetScale(Clamp(std::min(size.x / FrameW, size.y / FrameH), SmallestFrame, 1.0f));
    if (navigation == Navigation::Automatic) KeepSelection();
}

/// Whoever takes up the pad or presses an arrow finds something selected, and in view.
void VaelWorkshopKit::KeepSelection() {
    const Keyboard* keys = VaelInput::PlayKeyboard();
    auto pressed = [&](Key key) { return keys && keys->Pressed(key); };
    bool arrow = pressed(Key::Left) || pressed(Key::Right) || pressed(Key::Up) || pressed(Key::Down);
    if (!arrow && !VaelInput::UsingGamepad()) return;
    auto isHere = [&](SceneObject* object) {
        auto* control = object ? object->Get<Selectable>() : nullptr;
        return control && control->Usable() && control->navigation == Navigation::Automatic &&
               object->IsUnder(root->Object());
    };
    if (!isHere(EventSystem::Selected())) {
        for (Selectable* control : root->Object().AllInChildren<Selectable>(false)) {
            if (!isHere(&control->Object())) continue;
            control->Select();
            break;
        }
    }
    if (SceneObject* selected = EventSystem::Selected()) VaelInput::ScrollIntoView(*selected);
}

// ---- base builders

Element* VaelWorkshopKit::FindChild(UiParent parent, std::string_view name) {
    return VaelUiKey::Find(parent, name, claimed);
}

template <class T> T& VaelWorkshopKit::Part(UiParent parent, std::string_view name) {
    if (Element* found = FindChild(parent, name)) return found->Object().GetOrAdd<T>();
    SceneObject& made = VaelUiKey::Make<T>(name, parent);
    claimed.insert(made.Number());
    return *made.Get<T>();
}

Element& VaelWorkshopKit::Rect(UiParent parent, std::string_view name, float x, float y, float width,
                               float height) {
    if (Element* found = FindChild(parent, name)) return *found;
    Element& element = Part<Element>(parent, name);
    Place(element, x, y, width, height);
    return element;
}

void VaelWorkshopKit::Inset(Element& element, float left, float bottom, float right, float top) {
    element.SetAnchors(Vec2(0), Vec2(1));
    element.SetPivot(Vec2(0.5f));
    element.SetOffsets({left, bottom}, {-right, -top});
}

engine::Image& VaelWorkshopKit::Image(UiParent parent, std::string_view name, std::string_view sprite,
                                      const Colour& colour) {
    auto& image = Part<engine::Image>(parent, name);
    image.SetSprite(sprite.empty() ? nullptr : Sprite(sprite));
    image.SetColour(colour);
    image.SetTakesPointer(false);
    return image;
}

engine::Image& VaelWorkshopKit::Sliced(UiParent parent, std::string_view name, std::string_view sprite,
                                       const Colour& colour) {
    engine::Image& image = Image(parent, name, sprite, colour);
    image.SetMode(engine::Image::Mode::Sliced);
    return image;
}

engine::Text& VaelWorkshopKit::Text(UiParent parent, std::string_view value, float x, float y, float width,
                                    float height, float size, const Colour& colour, Face face, AlignX alignX,
                                    AlignY alignY) {
    auto& label = Rect(parent, "Text", x, y, width, height).Object().GetOrAdd<engine::Text>();
    TextStyle style{.font = face ? face : text, .size = size, .alignX = alignX, .alignY = alignY};
    style.overflow = Overflow::Ellipsis;
    if (!VaelLoc::IsEnglish()) style.smallest = SmallestText * size, style.largest = size;
    label.SetStyle(style);
    label.SetText(value);
    label.SetColour(colour);
    label.SetTakesPointer(false);
    return label;
}

// ---- surfaces

Element& VaelWorkshopKit::Plate(UiParent parent, std::string_view name, float x, float y, float width,
                                float height, bool stripe, bool screws) {
    Element& plate = Rect(parent, name, x, y, width, height);
    Inset(Sliced(plate, "Plate", "plate", Colour()).GetElement(), 0, 0, 0, 0);
    const VaelUiTheme& theme = VaelUiTheme::Current();
    if (stripe && theme.workshopStripes) {
        engine::Image& stripes = Image(plate, "Speed stripes", "stripes", Colour());
        stripes.SetMode(engine::Image::Mode::Tiled);
        stripes.GetElement().SetPlace(
            {.lowAnchor = {0.5f, 1}, .highAnchor = {0.5f, 1}, .pivot = {0.5f, 1}, .position = {0, -3}});
        FitStripe(plate);
    }
    for (int corner = 0; screws && theme.workshopScrews && corner < 4; corner++) {
        Vec2 at(float(corner % 2), float(corner / 2));
        Image(plate, "Screw", "screw", Colour())
            .GetElement()
            .SetPlace({.lowAnchor = at,
                       .highAnchor = at,
                       .position = (Vec2(1) - at * 2.0f) * ScrewInset,
                       .size = Vec2(ScrewSize),
                       .turn = 15 + 37 * float(corner)});
    }
    // What an earlier look left behind
    for (SceneObject* child : plate.Object().Children()) {
        if ((child->Name() == "Speed stripes" && !theme.workshopStripes) ||
            (child->Name() == "Screw" && !theme.workshopScrews))
            child->SetActive(false);
    }
    return plate;
}

// Whole stripes only, so that both ends look alike.
void VaelWorkshopKit::FitStripe(Element& plate) {
    SceneObject* stripes = plate.Object().Find("Speed stripes");
    if (!stripes) return;
    float room = plate.RectSize().x - 2 * StripeSide;
    float length = std::max(std::floor(room / StripeLength), 1.0f) * StripeLength;
    stripes->Get<Element>()->SetSize({length, StripeHeight});
}

engine::Image& VaelWorkshopKit::Socket(UiParent parent, float x, float y, float width, float height) {
    engine::Image& socket = Sliced(parent, "Socket", "inset", Colour());
    Place(socket.GetElement(), x, y, width, height);
    return socket;
}

engine::Image& VaelWorkshopKit::Board(UiParent parent, float x, float y, float width, float height) {
    engine::Image& board = Sliced(parent, "Shelf board", "board", Colour());
    Place(board.GetElement(), x, y, width, height);
    return board;
}

Element& VaelWorkshopKit::Pegboard(UiParent parent, float x, float y, float width, float height) {
    Element& socket = Socket(parent, x, y, width, height).GetElement();
    engine::Image& holes = Image(socket, "Peg holes", "pegboard", Colour());
    holes.SetMode(engine::Image::Mode::Tiled);
    holes.SetEnabled(VaelUiTheme::Current().workshopPegHoles);
    Inset(holes.GetElement(), 10, 10, 10, 14);
    return socket;
}

// ---- colours

const Colour& VaelWorkshopKit::LabelIdle() { return VaelUiTheme::Current().workshopLabelIdle; }
const Colour& VaelWorkshopKit::LabelHover() { return VaelUiTheme::Current().workshopLabelHover; }
const Colour& VaelWorkshopKit::Deep() { return VaelUiTheme::Current().workshopDeep; }
const Colour& VaelWorkshopKit::Cream() { return VaelUiTheme::Current().workshopCream; }
const Colour& VaelWorkshopKit::Soft() { return VaelUiTheme::Current().workshopSoft; }
const Colour& VaelWorkshopKit::Muted() { return VaelUiTheme::Current().workshopMuted; }
const Colour& VaelWorkshopKit::Orange() { return VaelUiTheme::Current().workshopOrange; }
const Colour& VaelWorkshopKit::Cyan() { return VaelUiTheme::Current().workshopCyan; }
const Colour& VaelWorkshopKit::Green() { return VaelUiTheme::Current().workshopGreen; }
const Colour& VaelWorkshopKit::Red() { return VaelUiTheme::Current().workshopRed; }
const Colour& VaelWorkshopKit::TabBack() { return VaelUiTheme::Current().workshopTabBack; }
const Colour& VaelWorkshopKit::TabHover() { return VaelUiTheme::Current().workshopTabHover; }
const Colour& VaelWorkshopKit::PlateTop() { return VaelUiTheme::Current().workshopPlateTop; }
const Colour& VaelWorkshopKit::PlateBottom() { return VaelUiTheme::Current().workshopPlateBottom; }
const Colour& VaelWorkshopKit::HudLine() { return VaelUiTheme::Current().workshopHudLine; }
const Colour& VaelWorkshopKit::HudDark() { return VaelUiTheme::Current().workshopHudDark; }
