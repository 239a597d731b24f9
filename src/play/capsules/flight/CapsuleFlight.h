#pragma once
#include "engine/maths/Rotation.h"
#include "rules/records/Ids.h"
#include "world/crew/WorldCrew.h"

#include <cmath>

/// How a thrown capsule moves, sent by the machine whose player threw it.
struct CapsuleFlight {
    static constexpr CrewKind Kind{CrewMessage::CapsuleFlight, Way::Crew};
    static constexpr float Fastest = 50;  ///< metres, or radians, a second
    static constexpr double Latest = 1e9; ///< seconds: whatever is calculated with `sent` stays finite

    CapsuleId id;
    double sent = 0; ///< real time of its machine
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
