#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"
#include "engine/maths/Vector.h"

#include <vector>

class VaelWorld;

/// Once a section is nearly clean, small lights stand where dust still lies in it, so that nobody has to
/// search for the last crumbs. Owned by the scanner.
class LastDust {
public:
    /// Once a frame. `progress`: how much of the region is clean, 0 to 1.
    void Draw(const VaelWorld& world, int region, float progress, const Colour& colour, float opacity);

private:
    /// Looks at some more of the region, row by row.
    void Search(const VaelWorld& world);

    int region = -1;
    int next = 0;                      ///< the cell that is looked at next
    std::vector<Vec3> found, standing; ///< this time, and at the last full search; from the world's centre
};
