#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/building/StructureKinds.h"

/// The data of one kind of robot dock and of its robot. Lengths are in metres, weights in kilograms. Points
/// are seen from above, relative to the dock: y points ahead, where the robot drives out.
struct RobotSpec {
    int kind;           ///< of the dock's structure
    const char* robot;  ///< path of the robot's model
    int rings;          ///< of hexes round the dock's own that the robot cleans, unless it `roams`
    double binKg;       ///< capacity of the robot's bin
    double storeKg;     ///< capacity of the dock
    double unloadKg;    ///< per second, from the robot into the dock
    float apothem;      ///< from the middle of the dock's hexagonal plate to a flat side
    float deck, ramp;   ///< height of the plate, and how wide the ramp round it is
    bool roams = false; ///< the robot goes wherever there is dust, and shoots it to a catcher

    static constexpr float EdgeHeight = 0.01f; ///< of the plate's outer edge
    /// From the plate's middle to the rear of a robot that has lined up to back in.
    static constexpr float Approach = 1.3f;

    /// Returns null if this kind of structure isn't a robot dock.
    static constexpr const RobotSpec* Of(int kind);

    /// How many hexes its robot cleans, unless it roams or one of the moon's few pentagons is near.
    int Hexes() const { return 3 * rings * (rings + 1) + 1; }
    /// The height of the plate under a point; −1 if the point is beside the plate.
    float BaseHeightAt(Vec2 point) const;
};

inline constexpr RobotSpec RobotSpecs[] = {
    {structure::RobotDock, "Vael/Robots/VacuumMk1", 1, 15, 100, 6, 1.085f, 0.06f, 0.13f},
    {structure::RobotDockMk2, "Vael/Robots/VacuumMk2", 2, 30, 250, 10, 1.4f, 0.06f, 0.15f},
    {structure::BigSweeperDock, "Vael/Robots/BigSweeper", 1, 60, 100, 0, 3.2f, 0.1f, 0.4f, true},
};

constexpr const RobotSpec* RobotSpec::Of(int kind) {
    for (const RobotSpec& spec : RobotSpecs) {
        if (spec.kind == kind) return &spec;
    }
    return nullptr;
}
