#pragma once
#include "Game.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

/// Shows the picture of a key or pad button instead of its printed name, if the player's device has one. Code
/// that writes the name on the label needn't know the device.
class VaelKeyGlyph final : public Component {
    COMPONENT(VaelKeyGlyph);

public:
    /// Call this for a label that already has its text and place; another call changes the settings. Without
    /// a picture, the name appears on the cap.
    static void Add(Text& label, float size, Graphic* cap = nullptr);
    static Vec2 IconSize(const Texture& picture, float size);

    void LateUpdate();

private:
    void Show();

    float size = 32; ///< of pad buttons; keys are a little lower, and as wide as their pictures
    Ref<Graphic> cap;
    Ref<Image> icon;
    std::string shownText;
    Colour shownColour;
    int shownDevice = -1;
};
