#pragma once
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/kit/VaelWorkshopHover.h"

/// A rounded button with a label, and perhaps a picture before and a key cap behind it. Made by
/// `VaelSimpleKit`.
class SimpleChip final : public Component {
    COMPONENT(SimpleChip);

public:
    Ref<Image> fill, rim;
    Ref<Image> icon; ///< made by the screen; its size counts
    Ref<Text> label;
    Ref<Element> cap;
    Ref<Button> button;
    Ref<VaelWorkshopHover> hover;
    bool primary = false;
    bool picked = false; ///< the one in use, among several
    float width = 0;     ///< at least so wide, with its content in the middle; 0: as wide as that

    void SetEnabled(bool on) { button->SetInteractable(on); }
    void SetLabel(std::string_view text);
    void Layout(); ///< after a change of what it holds
    float Width() const;

    void LateUpdate();
};
