#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <vector>

class VaelWalker;

/// A survey of the dust round a place: discs on the ground, the larger the more of it is left.
class TrialScan {
public:
    ~TrialScan() { Clear(); }
    void Show(const VaelWalker& player, DVec3 centre, float range);
    void Update(); ///< they last for some seconds
    void Clear();

private:
    std::vector<Ref<SceneObject>> markers;
    double until = 0; ///< unscaled time
};
