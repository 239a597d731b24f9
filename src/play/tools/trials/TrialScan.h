#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <vector>

class VaelWalker;

/// Shows how much dust is left round a place, with discs on the ground: the more dust, the larger the disc.
class TrialScan {
public:
    ~TrialScan() { Clear(); }
    void Show(const VaelWalker& player, DVec3 centre, float range);
    void Update(); ///< removes the discs after some seconds
    void Clear();

private:
    std::vector<Ref<SceneObject>> markers;
    double until = 0; ///< unscaled time at which the discs vanish
};
