#pragma once
#include "Game.h"
#include "engine/graphics/StillThings.h"
#include "engine/maths/Vector.h"
#include "engine/scene/Component.h"

#include <vector>

/// Draws the capsules that ride on belts straight from the belts' data, except for those nearest to players,
/// which are objects. A component of the world's object.
class VaelBeltRiders final : public Component {
    COMPONENT(VaelBeltRiders);

public:
    int Drawn() const { return drawn; }
    void Update();

private:
    static constexpr int Levels = 4; ///< of detail

    /// All riders that look alike.
    struct Batch {
        const StillLook* look = nullptr;
        std::vector<Mat4> places[Levels]; ///< relative to the eye
    };
    Batch& BatchOf(const StillLook* look);
    void Draw(const Batch& batch, DVec3 eye);

    std::vector<Batch> batches;
    std::vector<Mat4> matrices;
    int drawn = 0;
};
