#pragma once
#include "ui/graphics/VaelSlant.h"

/// The band of moon dust behind the main menu's screens, with its striped rim and its shadow. Made by
/// `VaelSimpleKit`.
class SimpleSidebar final : public Component {
    COMPONENT(SimpleSidebar);

public:
    Ref<VaelSlant> dust, ink, stripes, shadow;

    float Edge() const { return edge; }
    void Place(float edge); ///< moves it there without sliding
    void SlideTo(float edge) { target = edge; }

    void LateUpdate();

private:
    float edge = 0, target = 0;
};
