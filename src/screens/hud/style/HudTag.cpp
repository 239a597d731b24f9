#include "screens/hud/style/HudTag.h"
#include "services/text/VaelFonts.h"
#include "ui/workshop/VaelWorkshopKit.h"

namespace {
// The size of the letters, and the space at each side of the word, as shares of the tag's height.
constexpr float LetterShare = 0.56f, SideShare = 0.4f;
} // namespace

HudTag HudTag::Add(UiParent parent, std::string_view name, float height, const Colour& colour) {
    auto& plate = VaelUiKey::Child<Image>(parent, name);
    plate.SetSprite(VaelWorkshopKit::Sprite("chip"));
    plate.SetMode(Image::Mode::Sliced);
    plate.SetColour(colour);
    plate.SetTakesPointer(false);
    plate.GetElement().SetHeight(height);

    auto& word = VaelUiKey::Child<Text>(plate, "Word");
    word.GetElement().Stretch();
    word.SetStyle({.font = VaelFonts::WorkshopCaps(),
                   .size = LetterShare * height,
                   .characterSpacing = 6,
                   .alignX = AlignX::Centre,
                   .alignY = AlignY::Midline,
                   .wrap = false,
                   .overflow = Overflow::Ellipsis});
    word.SetColour(VaelWorkshopKit::Deep());
    word.SetTakesPointer(false);
    return {plate, word};
}

void HudTag::Set(std::string_view text, float widest) {
    word->SetText(text);
    Element& element = GetElement();
    Vec2 size = element.Place().size, pivot = element.Place().pivot;
    float width = std::min(std::ceil(word->PreferredWidth() + 2 * SideShare * size.y), widest);
    if (width == size.x) return;
    element.MovePivot({0, pivot.y});
    element.SetWidth(width);
    element.MovePivot(pivot);
}
