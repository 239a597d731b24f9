#include "content/kit/ModelLibrary.h"
#include "content/models/building/KitModels.h"
#include "content/models/building/KitParts.h"

using namespace kit_size;

// Walls fill an edge between two joints, whole or in equal parts; +z is indoors.

namespace {

constexpr float Span = Cell - 2 * CornerSeat;

void AddWall(Model& model, float span) {
    model.Root().Add(material::White, Box({span, WallHeight, WallThickness}, 0.03f),
                     At(0, WallHeight / 2, 0));
    SolidBlock(model.Root(), {0, WallHeight / 2, 0}, {span, WallHeight, WallThickness});
}

template <int divisions> void MakeWall(Model& model) { AddWall(model, Span / divisions); }

template <int divisions> void MakeWindowWall(Model& model) {
    ModelPart& wall = model.Root();
    float span = Span / divisions;
    wall.Add(material::White, Box({span, 0.9f, WallThickness}, 0.03f), At(0, 0.45f, 0));
    wall.Add(material::White, Box({span, 0.6f, WallThickness}, 0.03f), At(0, WallHeight - 0.3f, 0));
    wall.Add(material::Glass, Box({span, 1.5f, 0.04f}, 0.01f), At(0, 1.65f, 0));
    SolidBlock(wall, {0, WallHeight / 2, 0}, {span, WallHeight, WallThickness});
}

template <int divisions> void MakeDoorWall(Model& model) {
    constexpr float Opening = 0.75f, Height = 2.3f;
    ModelPart& wall = model.Root();
    float span = Span / divisions, side = span / 2 - Opening;
    for (float x : {-1.0f, 1.0f}) {
        Vec3 centre(x * (Opening + side / 2), WallHeight / 2, 0), size(side, WallHeight, WallThickness);
        wall.Add(material::White, Box(size, 0.03f), At(centre));
        SolidBlock(wall, centre, size);
        ModelPart& leaf = model.Part(x < 0 ? "Left leaf" : "Right leaf", {x * Opening / 2, 0, 0});
        leaf.Add(material::Orange, Box({Opening, Height, 0.08f}, 0.02f), At(0, Height / 2, 0));
        leaf.SolidBox({0, Height / 2, 0}, {Opening, Height, 0.08f});
    }
    Vec3 centre(0, (WallHeight + Height) / 2, 0), size(Opening * 2, WallHeight - Height, WallThickness);
    wall.Add(material::White, Box(size, 0.03f), At(centre));
    SolidBlock(wall, centre, size);
}

void AddJoint(Model& model, std::initializer_list<float> turns) {
    ModelPart& joint = model.Root();
    joint.Add(material::White, Drum(0.2f, WallHeight, 0.02f));
    for (float turn : turns)
        joint.Add(material::White, Box({WallThickness, WallHeight, CornerSeat}, 0.01f),
                  Turned(Up, turn) * At(0, WallHeight / 2, CornerSeat / 2));
    SolidBlock(joint, {0, WallHeight / 2, 0}, {0.34f, WallHeight, 0.34f});
}

// Degrees from +z; as `junctionRays` of the catalogue.
void MakeCorner(Model& model) { AddJoint(model, {-150, -30}); }
void MakeThreeWay(Model& model) { AddJoint(model, {180, 90, 0}); }
void MakeFourWay(Model& model) { AddJoint(model, {180, 90, 0, -90}); }

} // namespace

void RegisterWalls() {
    const std::string folder = "Vael/Building/", sources = "models/building";
    RegisterModel(folder + "Wall", sources, MakeWall<1>);
    RegisterModel(folder + "HalfWall", sources, MakeWall<2>);
    RegisterModel(folder + "ThirdWall", sources, MakeWall<3>);
    RegisterModel(folder + "WindowWall", sources, MakeWindowWall<1>);
    RegisterModel(folder + "HalfWindowWall", sources, MakeWindowWall<2>);
    RegisterModel(folder + "DoorWall", sources, MakeDoorWall<1>);
    RegisterModel(folder + "HalfDoorWall", sources, MakeDoorWall<2>);
    RegisterModel(folder + "WallCorner", sources, MakeCorner);
    RegisterModel(folder + "WallThreeWay", sources, MakeThreeWay);
    RegisterModel(folder + "WallFourWay", sources, MakeFourWay);
}
