#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"
#include <array>
#include <span>

/// The collector as the world and its visitors need it, without its model. Metres in the building's own
/// space: y 0 is the ground, y 0.5 the hall's floor; z leads out of the door.
namespace collector_plan {

inline constexpr float Floor = 0.5f, Ceiling = 8.45f;
/// The round well in the ceiling's middle, over the origin.
inline constexpr float WellRadius = 3.2f, WellTop = 12.6f;

/// The hall's floor: the inner faces of its walls, x and z, anticlockwise as seen from above with z up the
/// page.
inline constexpr std::array<Vec2, 13> Hall{{{0, -20.08f},
                                            {6.775f, -16.7f},
                                            {6.775f, -3.08f},
                                            {15.53f, 1.28f},
                                            {15.53f, 12.45f},
                                            {8.63f, 15.9f},
                                            {2.3f, 12.75f},
                                            {-2.3f, 12.75f},
                                            {-8.63f, 15.9f},
                                            {-15.53f, 12.45f},
                                            {-15.53f, 1.28f},
                                            {-6.775f, -3.08f},
                                            {-6.775f, -16.7f}}};
/// How thick the wall is that begins at each of these corners: thinner round the door.
inline constexpr std::array<float, 13> Walls{1.1f, 1.1f, 1.1f, 1.1f, 1.1f, 0.6f, 0.6f,
                                             0.6f, 1.1f, 1.1f, 1.1f, 1.1f, 1.1f};

/// Where the home building stands: relative to the world's centre, in a world of this radius.
inline Vec3 HomePlace(float radius, float craterDepth) { return {0, radius - craterDepth, -10.997f}; }
inline constexpr Quat HomeRotation{0, 0, 1, 0}; ///< half a turn: the door looks at the spawn places
/// The middles of the three cells of the world that it stands on; they meet at its origin.
inline constexpr std::array<Vec2, 3> HomeCells{{{10.8f, 6.25f}, {-10.8f, 6.25f}, {0, -12.5f}}};

/// Round the entrance, where no dust lies: x and z.
inline constexpr std::array<Vec2, 5> Apron{{{0, 13.6f}, {8.6f, 17.8f}, {4, 22}, {-4, 22}, {-8.6f, 17.8f}}};

/// Where a belt can end, and the way out of the wall, against the belt.
struct Intake {
    Vec3 place, out;
};
inline constexpr std::array<Intake, 6> Intakes{{{{7.9f, 0.85f, -8}, {1, 0, 0}},
                                                {{7.9f, 0.85f, -14}, {1, 0, 0}},
                                                {{16.65f, 0.85f, 7}, {1, 0, 0}},
                                                {{-7.9f, 0.85f, -8}, {-1, 0, 0}},
                                                {{-7.9f, 0.85f, -14}, {-1, 0, 0}},
                                                {{-16.65f, 0.85f, 7}, {-1, 0, 0}}}};

/// Half the doorway's width, its sill and its top; the leaves fill its wall between these depths.
inline constexpr float DoorHalf = 1.1f, DoorSill = 0.505f, DoorTop = 3.73f, DoorBack = 12.805f,
                       DoorFront = 13.059f;

/// What is placed at the hall's walls: its foot, and the turn about y by which it faces the room, in degrees.
struct Foot {
    Vec3 place;
    float turn;
};
inline constexpr Foot SupplyWall{{6.7749f, 0.5f, -9.6878f}, -90};
inline constexpr Foot DepositIntake{{15.529f, 0.5f, 5.489f}, -90};
inline constexpr Foot Kitchen{{-9.4112f, 0.5f, -1.7692f}, 26.493f};

} // namespace collector_plan
