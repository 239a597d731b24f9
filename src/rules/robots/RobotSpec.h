#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/building/StructureKinds.h"

/// What a kind of robot dock is like, and what its robot can do. Metres and kilograms; points are seen from
/// above in the dock's frame, y ahead, where the robot comes out.
struct RobotSpec {
    int kind;           ///< of the dock's structure
    const char* robot;  ///< path of the robot's model
    int rings;          ///< of hexes round its own that the robot cleans
    double binKg;       ///< that the robot carries
    double storeKg;     ///< that the dock holds
    double unloadKg;    ///< a second
    float apothem;      ///< from the middle of the dock's hexagonal plate to a flat side
    float deck, ramp;   ///< height of the plate, and how wide the ramp round it is
    bool roams = false; ///< its robot goes wherever there is dust, and shoots it to a catcher

    static constexpr float EdgeHeight = 0.01f; ///< of the plate's rim
    static constexpr float Approach = 1.3f;    ///< between the plate's middle and a robot that lines up

    /// None for what is no robot dock.
    static constexpr const RobotSpec* Of(int kind);

    /// Hexes that its robot cleans, where no pentagon is near.
    int Hexes() const { return 3 * rings * (rings + 1) + 1; }
    /// Height of the plate under a point; −1 beside it.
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
