#pragma once
#include "engine/maths/Rotation.h"
#include "rules/records/Ids.h"
#include "world/crew/WorldCrew.h"

#include <cmath>

/// How a flying capsule moves, sent by the computer of the player who threw it or knocked it aside.
struct CapsuleFlight {
    static constexpr CrewKind Kind{CrewMessage::CapsuleFlight, Way::Crew};
    static constexpr float Fastest = 50;  ///< for `velocity` and `spin`, in metres and radians per second
    static constexpr double Latest = 1e9; ///< seconds; keeps whatever is calculated with `sent` finite

    CapsuleId id;
    double sent = 0; ///< real time on the sender's computer
    Vec3 position{0}, velocity{0}, spin{0};
    Quat rotation{1, 0, 0, 0};

    template <class V> void Visit(V& v) {
        v(id, sent, position, rotation, velocity, spin);
        auto slow = [](Vec3 way) { return LengthSquared(way) <= Fastest * Fastest; }; // false for NaN
        v.Check(id && std::abs(sent) < Latest && IsFinite(position) && slow(velocity) && slow(spin) &&
                    std::isfinite(glm::dot(rotation, rotation)),
                "Capsule flight");
        if (v.Reading) rotation = Normalize(rotation);
    }
};
