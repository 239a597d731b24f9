#pragma once
#include "engine/scene/Component.h"
#include "play/capsules/flight/CapsuleFlight.h"

#include <deque>

class VaelDustCanisterView;
class VaelWorld;

/// A capsule that a crewmate threw or knocked aside, as the crewmate's computer reports it: shown a little
/// late, so that its path is smooth. It can be aimed at and caught. On a model with a `VaelDustCanisterView`.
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
    std::deque<CapsuleFlight> samples; ///< in the order in which they were sent
    /// The least difference so far between a sample's arrival, on this computer's clock, and its `sent`, on
    /// the sender's clock.
    double delay = 1e300;
    double heard = 0; ///< real time at which the last sample arrived
};
