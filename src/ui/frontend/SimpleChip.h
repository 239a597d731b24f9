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
    Ref<Image> icon; ///< made by the screen, which also sizes it
    Ref<Text> label;
    Ref<Element> cap;
    Ref<Button> button;
    Ref<VaelWorkshopHover> hover;
    bool primary = false;
    bool picked = false; ///< marks the one in use, among several
    float width = 0;     ///< at least this wide, with its content in the middle; 0: as wide as its content

    void SetEnabled(bool on) { button->SetInteractable(on); }
    void SetLabel(std::string_view text);
    void Layout(); ///< call this after changing its content
    float Width() const;

    void LateUpdate();
};
