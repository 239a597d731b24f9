#pragma once
#include "ui/graphics/VaelSlant.h"

/// The band of moon dust at the left of a `FrontScreen`, with its striped rim and its shadow. Made by
/// `VaelSimpleKit`.
class SimpleSidebar final : public Component {
    COMPONENT(SimpleSidebar);

public:
    Ref<VaelSlant> dust, ink, stripes, shadow;

    float Edge() const { return edge; }
    void Place(float edge); ///< ends the band at this x at once; it then slides on to where `SlideTo` says
    void SlideTo(float edge) { target = edge; }

    void LateUpdate();

private:
    float edge = 0, target = 0;
};
