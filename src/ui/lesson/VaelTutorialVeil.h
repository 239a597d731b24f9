#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

#include <span>

/// Darkens its element with the colour set by `SetColour`, except for the controls that a lesson is about.
class VaelTutorialVeil final : public Graphic {
    COMPONENT(VaelTutorialVeil, Graphic);

public:
    static constexpr size_t MostHoles = 4;
    /// A box with round corners, in the element's own units.
    struct Hole {
        Vec2 centre{0}, half{0};
        float radius = 0;
    };

    VaelTutorialVeil();

    /// The edge of each hole fades over `feather` units.
    void SetHoles(std::span<const Hole> holes, float feather = 10);

private:
    void Fill(GraphicMesh& mesh) override;
};
