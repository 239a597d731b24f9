#pragma once

/// What the ground is like at one place, for its colour, its dust and its rocks. Each value is from 0 to 1.
/// Landforms and craters raise the values; only ground that is carved for players lowers them.
struct GroundWeights {
    float crater = 0; ///< in a bowl or hollow
    float rim = 0;    ///< on a rim or ridge
    float mare = 0;   ///< on a dark plain
    float talus = 0;  ///< on the debris of a steep flank
};
