#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"
#include "engine/maths/Vector.h"

#include <vector>

class VaelWorld;

/// Once a section is nearly clean, marks the dust left in it with small lights, so that nobody has to search
/// for the last crumbs. Owned by the scanner.
class LastDust {
public:
    /// Call this once a frame. `progress` is how much of the region is clean, 0 to 1.
    void Draw(const VaelWorld& world, int region, float progress, const Colour& colour, float opacity);

private:
    /// Searches a few more cells of the region.
    void Search(const VaelWorld& world);

    int region = -1;
    int next = 0; ///< the cell to search next
    /// `found` collects the places where the current search finds dust, as directions from the world's
    /// centre. `standing` holds the feet of the lights from the last complete search, relative to that
    /// centre.
    std::vector<Vec3> found, standing;
};
