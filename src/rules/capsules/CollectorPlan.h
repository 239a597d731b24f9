#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"
#include <array>
#include <span>

/// Measures of the collector, kept apart from its model because the rules need them, too. In metres, in the
/// building's own space: y 0 is the ground, y 0.5 the hall's floor; z points out of the door.
namespace collector_plan {

inline constexpr float Floor = 0.5f, Ceiling = 8.45f;
/// The round skylight in the ceiling, over the origin: its radius, and the height of its top.
inline constexpr float WellRadius = 3.2f, WellTop = 12.6f;

/// The corners of the hall's floor, x and z, along the inner faces of its walls; anticlockwise as seen from
/// above.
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
/// The thickness of the wall that begins at each corner of `Hall`. It is thinner round the door.
inline constexpr std::array<float, 13> Walls{1.1f, 1.1f, 1.1f, 1.1f, 1.1f, 0.6f, 0.6f,
                                             0.6f, 1.1f, 1.1f, 1.1f, 1.1f, 1.1f};

/// Where the home building stands, relative to the world's centre. `radius` is the world's.
inline Vec3 HomePlace(float radius, float craterDepth) { return {0, radius - craterDepth, -10.997f}; }
inline constexpr Quat HomeRotation{0, 0, 1, 0}; ///< half a turn: the door faces the first spawn place
/// The middles, x and z, of the three sections that the building stands on. They meet at its origin.
inline constexpr std::array<Vec2, 3> HomeCells{{{10.8f, 6.25f}, {-10.8f, 6.25f}, {0, -12.5f}}};

/// The apron in front of the entrance, where no dust lies: its corners' x and z.
inline constexpr std::array<Vec2, 5> Apron{{{0, 13.6f}, {8.6f, 17.8f}, {4, 22}, {-4, 22}, {-8.6f, 17.8f}}};

/// A place in the wall where a belt can end. `out` points out of the wall, against the belt's direction.
struct Intake {
    Vec3 place, out;
};
inline constexpr std::array<Intake, 6> Intakes{{{{7.9f, 0.85f, -8}, {1, 0, 0}},
                                                {{7.9f, 0.85f, -14}, {1, 0, 0}},
                                                {{16.65f, 0.85f, 7}, {1, 0, 0}},
                                                {{-7.9f, 0.85f, -8}, {-1, 0, 0}},
                                                {{-7.9f, 0.85f, -14}, {-1, 0, 0}},
                                                {{-16.65f, 0.85f, 7}, {-1, 0, 0}}}};

/// The doorway: half its width, and the heights of its sill and top. The leaves reach from z `DoorBack` to
/// `DoorFront`.
inline constexpr float DoorHalf = 1.1f, DoorSill = 0.505f, DoorTop = 3.73f, DoorBack = 12.805f,
                       DoorFront = 13.059f;

/// Where furniture stands at the hall's walls, and its turn about y in degrees, so that it faces the room.
struct Foot {
    Vec3 place;
    float turn;
};
inline constexpr Foot SupplyWall{{6.7749f, 0.5f, -9.6878f}, -90};
inline constexpr Foot DepositIntake{{15.529f, 0.5f, 5.489f}, -90};
inline constexpr Foot Kitchen{{-9.4112f, 0.5f, -1.7692f}, 26.493f};

} // namespace collector_plan
