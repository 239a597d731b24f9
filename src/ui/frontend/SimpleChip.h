#pragma once
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/kit/VaelWorkshopHover.h"

/// A rounded button with a label, and optionally a picture before it and a key cap after it. Made by
/// `VaelSimpleKit`.
class SimpleChip final : public Component {
    COMPONENT(SimpleChip);

public:
    Ref<Image> fill, rim;
    Ref<Image> icon; ///< added by the screen, which also sets its size
    Ref<Text> label;
    Ref<Element> cap;
    Ref<Button> button;
    Ref<VaelWorkshopHover> hover;
    bool primary = false;
    bool picked = false; ///< shows the label in orange, to mark the one in use among several chips
    float width = 0;     ///< least width in units; longer content makes the chip wider

    void SetEnabled(bool on) { button->SetInteractable(on); }
    void SetLabel(std::string_view text);
    void Layout(); ///< call this after changing its content or `width`
    float Width() const;

    void LateUpdate();
};
