#pragma once
#include "content/kit/Model.h"
#include "rules/capsules/CollectorPlan.h"

#include <array>
#include <vector>

// What the files in this folder share. Most of them add parts to the collector's model, which `Collector.cpp`
// puts together.

/// A side of the hall, with its wall's inner and outer face.
struct CollectorWall {
    size_t number;
    Vec3 middle;     ///< of the inner face, at y = 0
    Vec3 out;        ///< the direction that leads out of the hall
    float half;      ///< half of the inner face's length, in metres
    float thickness; ///< metres
    float from, to;  ///< the ends of the outer face, in metres along the x of `Outside`

    /// The pose of an upright shape on the outer face: x metres along it, y above the ground, `proud` in
    /// front of it.
    Mat4 Outside(float x = 0, float y = 0, float proud = 0) const;
    /// The same on the inner face, whose x runs the other way.
    Mat4 Inside(float x = 0, float y = 0, float proud = 0) const;
};
const std::vector<CollectorWall>& CollectorWalls();

/// An opening in a wall. Its middle is given as the x and y of `CollectorWall::Outside`.
struct CollectorWindow {
    Vec2 middle, size;
    float round;
};
std::vector<CollectorWindow> WindowsOf(const CollectorWall& wall);

/// The corners of all openings through which players can see in or out.
std::vector<std::array<Vec3, 4>> OpeningsOfCollector();

/// The hall's plan with each side moved outwards by its wall's thickness and `more` metres.
Contour OuterPlan(float more, float round);
/// The hall's plan with all sides moved outwards by `more` metres.
Contour HallPlan(float more = 0, float round = 0);
/// Makes a flat face in the shape of a plan (x, z), facing up or down.
MeshData FlatPlan(const Contour& plan, bool up, std::span<const Contour> holes = {});

/// The hall's lamps; the first hangs in the light well.
inline constexpr std::array<Vec3, 10> HallLamps{{{0, 11, 0},
                                                 {8.6f, 5.9f, 2.4f},
                                                 {-8.6f, 5.9f, 2.4f},
                                                 {8, 5.9f, 10.6f},
                                                 {-8, 5.9f, 10.6f},
                                                 {11.6f, 5.9f, 7.5f},
                                                 {-11.6f, 5.9f, 7.5f},
                                                 {0, 5.9f, 9},
                                                 {0, 6.4f, -8},
                                                 {0, 6.4f, -14}}};

/// The tank on the right half of the roof. The one on the left half mirrors it.
inline constexpr Vec3 TankFoot{10.4f, 9, 8};
inline constexpr float TankRadius = 1.8f, TankHeight = 5.45f; // metres

/// The small roof over the door, outside.
inline constexpr Vec3 BrowMiddle{0, collector_plan::DoorTop + 0.68f, 13.9f}, BrowSize{3.9f, 0.34f, 1.5f};

/// Two beds above each other. `foot` is their place on the floor; sleepers' heads lie towards `head`, and the
/// open side faces `open`.
struct BunkStack {
    Vec3 foot, head, open;
};
constexpr float BedLength = 2, BedWidth = 0.9f;
constexpr float BedHeights[] = {1, 2.35f}; ///< heights of the two mattresses above the ground
std::vector<BunkStack> BunkStacks();

void AddWalls(ModelPart& outside, ModelPart& inside, ModelPart& panes, bool plain);
void AddRoof(ModelPart& outside, ModelPart& inside, ModelPart& panes);
void AddEntrance(ModelPart& outside, ModelPart& inside);
void AddBeltIntakes(ModelPart& outside);
void AddDoorLeaves(Model& model);
void AddHall(ModelPart& inside, bool plain);
void AddFurniture(Model& model);
void AddBunks(Model& model);
void AddDecor(Model& model);
MeshData CollectorShell(); ///< the building's collider

// Each adds simple shapes without trim that fit inside the plain building: see `ModelPart::core`.
void AddWallsCore(MeshData& core);
void AddRoofCore(MeshData& core);
void AddEntranceCore(MeshData& core);
