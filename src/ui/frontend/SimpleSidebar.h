#pragma once
#include "ui/graphics/VaelSlant.h"

/// The band of moon dust on which the menus before and beside the game stand, with its striped rim and its
/// shadow. Made by `VaelSimpleKit`.
class SimpleSidebar final : public Component {
    COMPONENT(SimpleSidebar);

public:
    Ref<VaelSlant> dust, ink, stripes, shadow;

    float Edge() const { return edge; }
    void Place(float edge); ///< at once
    void SlideTo(float edge) { target = edge; }

    void LateUpdate();

private:
    float edge = 0, target = 0;
};
