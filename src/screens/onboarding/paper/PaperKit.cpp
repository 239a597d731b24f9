#include "screens/onboarding/paper/PaperKit.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Image.h"
#include "services/text/VaelFonts.h"
#include "ui/graphics/VaelHudPanel.h"

PaperKit::Type PaperKit::Serif(float size, const Colour& tint) const {
    return {.font = VaelFonts::Manual(), .size = S(size), .colour = tint, .lineSpacing = 6};
}
PaperKit::Type PaperKit::Bold(float size, const Colour& tint) const {
    return {.font = VaelFonts::ManualBold(), .size = S(size), .colour = tint};
}
PaperKit::Type PaperKit::Written(float size, const Colour& tint) const {
    return {.font = VaelFonts::Hand(), .size = S(size), .colour = tint, .lineSpacing = -8};
}

Text& PaperKit::Write(UiParent on, std::string_view text, const Type& type, float x, float top, float width) {
    Element& place = Element::Create("Text", on.Get());
    auto& written = place.Object().Add<Text>();
    written.SetFont(type.font);
    written.SetSize(type.size);
    written.SetColour(type.colour);
    written.SetAlignment(type.align, AlignY::Top);
    written.SetLineSpacing(type.lineSpacing);
    written.SetCharacterSpacing(type.spacing);
    written.SetText(text);
    place.SetTopLeft(x, top, width, written.PreferredHeight(width));
    return written;
}

Text& PaperKit::Line(UiParent on, std::string_view text, const Type& type, float x, float top, float width,
                     float height, float smallest) const {
    Text& line = Write(on, text, type, x, top, width);
    line.SetWrap(false);
    line.SetAutoSize(S(smallest), type.size);
    line.SetAlignment(type.align, AlignY::Midline);
    line.GetElement().SetTopLeft(x, top, width, height);
    return line;
}

Element& PaperKit::Panel(UiParent on, const Colour& tint, float x, float top, float width, float height,
                         float radius) {
    Element& place = Element::Create("Panel", on.Get());
    auto& panel = place.Object().Add<VaelHudPanel>();
    panel.radius = radius;
    panel.SetColour(tint);
    place.SetTopLeft(x, top, width, height);
    return place;
}

Element& PaperKit::Picture(UiParent on, const std::string& name, const Colour& tint, float x, float top,
                           float width, float height) {
    Element& place = Element::Create(name, on.Get());
    place.SetTopLeft(x, top, width, height);
    if (auto picture = Resources::Load<Texture>(name)) {
        auto& image = place.Object().Add<Image>();
        image.SetTexture(picture);
        image.SetColour(tint);
    }
    return place;
}

Element& PaperKit::Centred(UiParent on, const std::string& name, const Colour& tint, Vec2 middle, Vec2 size,
                           float turn) {
    return Turn(Picture(on, "Vael/HowToPlay/Pages/" + name, tint, middle.x - size.x / 2,
                        middle.y - size.y / 2, size.x, size.y),
                turn);
}

void PaperKit::TapeAt(UiParent on, Vec2 middle, float turn, float width) const {
    Centred(on, "tape", Tape, middle, Vec2(S(width), S(width) * 56 / 170), turn);
}

Element& PaperKit::Turn(Element& element, float degrees) {
    element.MovePivot(Vec2(0.5f));
    element.SetTurn(degrees);
    return element;
}
