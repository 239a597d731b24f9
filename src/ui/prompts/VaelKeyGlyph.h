#pragma once
#include "Game.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

/// Shows the picture of a key or pad button in place of its printed name, as long as the player's device has
/// one. Whoever writes the name on the label needn't know the device.
class VaelKeyGlyph final : public Component {
    COMPONENT(VaelKeyGlyph);

public:
    /// On a label; once more changes its settings. `frame` shows only while there is no picture.
    static VaelKeyGlyph& Add(Text& label, float size, SceneObject* frame = nullptr);
    static Vec2 IconSize(const Texture& picture, float size);

    float size = 32; ///< of pad buttons; keys are a little lower, and as wide as they are
    Ref<SceneObject> frame;
    Ref<Graphic> frameGraphic; ///< the same for a single graphic, as the key cap behind the label

    void LateUpdate();

private:
    void OnEnabled() override { shownDevice = -1; }
    void OnDisabled() override { Show(nullptr); }
    void Show(const std::shared_ptr<Texture>& picture);

    Ref<Image> icon;
    std::string shownText;
    Colour shownColour;
    int shownDevice = -1;
};
