#pragma once
#include "Game.h"
#include "engine/core/InvalidData.h"
#include "engine/maths/Vector.h"
#include "rules/records/StorageId.h"
#include "rules/vehicles/VaelVehicleSeats.h"
#include "rules/vehicles/VehicleState.h"

#include <cstdint>
#include <string>

/// Where a player's astronaut is and what it does. The player's computer sends this to all others up to 15
/// times per second. If one is lost, the next replaces it.
struct CrewPose {
    static constexpr uint8_t Kind = 1, Protocol = 38;
    static constexpr size_t LongestTool = 64;

    enum Flag : uint8_t {
        Grounded = 1,
        Mounted = 2,
        Cleaning = 4,
        Carrying = 8,
        Climbing = 16,
        Flattened = 128
    };
    enum Gear : uint8_t { Thrusting = 1, BootsOn = 2, JetpackWorn = 4, BootsWorn = 8, BoostsAt = 16 };

    uint8_t kind = Kind, protocol = Protocol;
    Vec3 position{0};
    Quat rotation{1, 0, 0, 0};
    Vec3 velocity{0};
    Vec3 carried{0}; ///< the part of `velocity` that comes from what they stand on, such as a belt
    uint8_t flags = 0;
    int32_t sections = -1;           ///< completed by the player; negative: they aren't in the crew's world
    float kilograms = 0, metres = 0; ///< dust that the player cleaned, distance that they walked
    std::string tool;                ///< id of the tool in hand; carried capsules are in the world's records
    uint8_t toolFill = 0;
    uint8_t lamp = 0; ///< the helmet lamp's level, plus 128 if it is on
    int8_t lampPitch = 0;
    uint8_t lounge = 0, gear = 0, coffee = 0;
    StorageId vehicle; ///< which the crewmate drives or rides in; none on foot
    uint8_t seat = 0;  ///< 0 for the driver, whose computer also sends `driven`
    VehicleState driven;

    template <class V> void Visit(V& v) {
        v(kind, protocol);
        v.Check(kind == Kind && protocol == Protocol, "Pose");
        v(position, rotation, velocity, carried, flags, sections, kilograms, metres, tool, toolFill, lamp,
          lampPitch, lounge, gear, coffee, vehicle, seat);
        if (vehicle && seat == 0) v(driven);
        float turn = rotation.x * rotation.x + rotation.y * rotation.y + rotation.z * rotation.z +
                     rotation.w * rotation.w;
        v.Check(VehicleState::MayBe(position, velocity) && VehicleState::MayBe(position, carried) &&
                    turn > 0.5f && turn < 2 && std::isfinite(kilograms + metres) &&
                    tool.size() <= LongestTool && seat < VaelVehicleSeats::MaxSeats,
                "Pose");
    }
};
