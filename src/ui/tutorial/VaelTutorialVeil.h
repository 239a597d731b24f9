#pragma once
#include "Game.h"
#include "engine/ui/Graphic.h"

#include <vector>

/// Darkens its rectangle but for holes with soft edges, over the controls that a lesson is about.
class VaelTutorialVeil final : public Graphic {
    COMPONENT(VaelTutorialVeil, Graphic);

public:
    struct Hole {
        Vec2 centre{0}, half{0}; ///< in the element's own space
        float radius = 0;        ///< of its corners

        /// How far a point lies outside of it, below 0 inside.
        float Outside(Vec2 point) const;
    };
    /// Costs nothing while they stay where they are. The feather is how far an edge fades.
    void SetHoles(const std::vector<Hole>& to, float feather);

private:
    void Fill(GraphicMesh& mesh) override;
    void FillRound(GraphicMesh& mesh, const Hole& hole) const;

    std::vector<Hole> holes;
    float feather = 10;
};
