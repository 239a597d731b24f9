#pragma once
#include "engine/scene/Component.h"
#include "play/capsules/flight/CapsuleFlight.h"

#include <deque>

class VaelDustCanisterView;
class VaelWorld;

/// A capsule that a crewmate threw, as their machine reports it: shown a little late, so that its path is
/// smooth. It can be aimed at and caught. On a model with a `VaelDustCanisterView`.
class VaelCrewCanisterFlight final : public Component {
    COMPONENT(VaelCrewCanisterFlight);

public:
    void Follow(VaelWorld& world, CapsuleId id);
    void Add(const CapsuleFlight& sample);
    void Update();

    /// Where a flight was at a time between two samples, or shortly after the last.
    static Vec3 Between(const CapsuleFlight& from, const CapsuleFlight& to, double at);

private:
    void Place();

    Ref<VaelWorld> world;
    CapsuleId id;
    std::deque<CapsuleFlight> samples; ///< by time
    double delay = 1e300;              ///< of the quickest message so far: its clock against ours
    double heard = 0;                  ///< real time of the last one
};
