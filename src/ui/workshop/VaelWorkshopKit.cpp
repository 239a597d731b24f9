#include "ui/workshop/VaelWorkshopKit.h"
#include "engine/core/Application.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/EventSystem.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelFonts.h"
#include "ui/menukit/VaelMenuKit.h"
#include "ui/theme/VaelUiTheme.h"

namespace {

// Units that stay free at each end of a plate's stripes, at least.
constexpr float StripeSide = 34;
constexpr float StripeHeight = 12, StripeLength = 24; // `StripeLength` covers an orange and a dark stripe
constexpr float ScrewInset = 17, ScrewSize = 16;

VaelWorkshopKit::Face FirstOf(const VaelWorkshopKit::Face& wished) {
    return wished ? wished : VaelFonts::Bold() ? VaelFonts::Bold() : VaelFonts::Text();
}

} // namespace

VaelWorkshopKit::VaelWorkshopKit()
    : head(FirstOf(VaelFonts::WorkshopHead())), caps(FirstOf(VaelFonts::WorkshopCaps())) {
    text = FirstOf(VaelFonts::WorkshopText());
}

engine::Image& VaelWorkshopKit::Image(UiParent parent, std::string_view name, std::string_view sprite,
                                      const Colour& colour) {
    return UiKit::Image(parent, name, sprite.empty() ? nullptr : Sprite(sprite), colour);
}

engine::Image& VaelWorkshopKit::Sliced(UiParent parent, std::string_view name, std::string_view sprite,
                                       const Colour& colour) {
    engine::Image& image = Image(parent, name, sprite, colour);
    image.SetMode(engine::Image::Mode::Sliced);
    return image;
}

// Surfaces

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
    // Hides stripes and screws that were made for an earlier theme.
    for (SceneObject* child : plate.Object().Children()) {
        if ((child->Name() == "Speed stripes" && !theme.workshopStripes) ||
            (child->Name() == "Screw" && !theme.workshopScrews))
            child->SetActive(false);
    }
    return plate;
}

// Fits only whole pairs of stripes onto the plate, one orange and one dark, so that both ends look alike.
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

// Colours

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
