#pragma once
#include "Game.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

/// Shows the picture of a key, pad button or touch control in place of its printed name, if there is one.
/// Other code only writes the name on the label.
class VaelKeyGlyph final : public Component {
    COMPONENT(VaelKeyGlyph);

public:
    /// Call this once the label has its text and place; calling it again changes `size` and `cap`. `cap` is
    /// drawn behind the printed name, and hidden while a picture is shown.
    static void Add(Text& label, float size, Graphic* cap = nullptr);
    static Vec2 IconSize(const Texture& picture, float size);

    void LateUpdate();

private:
    void Show();

    /// The height and width of a gamepad button's picture, in units. A key's picture is a little lower, and
    /// keeps its proportions.
    float size = 32;
    Ref<Graphic> cap;
    Ref<Image> icon;
    std::string shownText;
    Colour shownColour;
    int shownDevice = -1;
};
