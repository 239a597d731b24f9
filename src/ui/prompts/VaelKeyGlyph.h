#pragma once
#include "Game.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

/// Shows the picture of a key or pad button in place of its printed name, as long as the player's device has
/// one. Whoever writes the name on the label needn't know the device.
class VaelKeyGlyph final : public Component {
    COMPONENT(VaelKeyGlyph);

public:
    /// On a label that has its text and place; once more changes its settings. Without a picture the name
    /// stands on the cap.
    static void Add(Text& label, float size, Graphic* cap = nullptr);
    static Vec2 IconSize(const Texture& picture, float size);

    void LateUpdate();

private:
    void Show();

    float size = 32; ///< of pad buttons; keys are a little lower, and as wide as they are
    Ref<Graphic> cap;
    Ref<Image> icon;
    std::string shownText;
    Colour shownColour;
    int shownDevice = -1;
};
