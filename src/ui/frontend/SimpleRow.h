#pragma once
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/graphics/VaelSlant.h"
#include "ui/kit/VaelWorkshopHover.h"

/// A line of a menu. Its right end follows the slant of the band behind it. It lights up while the player
/// points at it or has selected it. Made by `VaelSimpleKit`.
class SimpleRow final : public Component {
    COMPONENT(SimpleRow);

public:
    Ref<Text> title;
    Ref<Text> detail; ///< smaller text below the title
    Ref<Text> right;  ///< a value at the row's right end, added by the screen
    Ref<VaelSlant> box;
    Ref<Image> bar;
    Ref<Button> button;
    Ref<VaelWorkshopHover> hover;
    float edge = 0;
    bool chosen = false; ///< keeps the row lit up

    void Place(float y, float height);
    bool Lit() const { return chosen || hover->Over(); }
    /// Whether keys or gamepad have selected the row while the pointer is elsewhere.
    bool Selected() const;
    void SetEnabled(bool on) { button->SetInteractable(on); }
    /// Call `Place` afterwards: it makes room for the detail, or hides it if the text is empty.
    void SetDetail(std::string_view text, bool warning = false);

    void LateUpdate();

private:
    bool warning = false;
};
