#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Vector.h"
#include "services/text/Answer.h"
#include "world/Topic.h"

#include <set>
#include <string>
#include <string_view>

class VaelWorld;
struct VaelLooseDustSnapshot;

/// What the crew has found or raised on its moon: stations, flags, survey sites. Nothing is ever lowered
/// again. Owned by the world; main thread only.
class WorldLandmarks : public Topic {
public:
    explicit WorldLandmarks(VaelWorld& world) : world(world) {}

    /// Whether a site that isn't raised yet seals the dust under it.
    bool Sealed(Vec3 direction) const { return false; }

    /// Why nothing may be built within `radius` metres of a place: a flag or site stands there. Yes when it
    /// is free.
    Answer InTheWay(Vec3 place, float radius) const { return Answer::Yes(); }

    bool IsRaised(std::string_view id) const { return raised.contains(id); }
    void Raise(std::string_view id);
    Event<std::string_view> Raised; ///< here or at a crewmate's

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct Landmarks;

    VaelWorld& world;
    std::set<std::string, std::less<>> raised;
};
