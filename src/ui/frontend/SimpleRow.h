#pragma once
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/graphics/VaelSlant.h"
#include "ui/kit/VaelWorkshopHover.h"

/// A line of a menu. Its right end follows the slant of the band below it. It lights up while it is pointed
/// at or selected. Made by `VaelSimpleKit`.
class SimpleRow final : public Component {
    COMPONENT(SimpleRow);

public:
    Ref<Text> title;
    Ref<Text> detail; ///< below the title; takes up room only while it has text
    Ref<Text> right;  ///< made by the screen: a value at the end
    Ref<VaelSlant> box;
    Ref<Image> bar;
    Ref<Button> button;
    Ref<VaelWorkshopHover> hover;
    float edge = 0;
    bool chosen = false; ///< always lit up

    void Place(float y, float height);
    bool Lit() const { return chosen || hover->Over(); }
    /// Selected with keys or pad, while the pointer is elsewhere.
    bool Selected() const;
    void SetEnabled(bool on) { button->SetInteractable(on); }
    void SetDetail(std::string_view text, bool warning = false);

    void LateUpdate();

private:
    bool warning = false;
};
