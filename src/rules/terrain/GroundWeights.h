#pragma once

/// What a place of the ground is like, each 0 to 1: for its look, its dust and its rocks. Whatever shapes the
/// ground raises them; only the carving round the stations lowers them.
struct GroundWeights {
    float crater = 0; ///< in a bowl or hollow
    float rim = 0;    ///< on a rim or ridge
    float mare = 0;   ///< on a dark plain
    float talus = 0;  ///< on the debris of a steep flank
};
