#include "content/kit/ModelLibrary.h"
#include "content/models/building/KitModels.h"
#include "content/models/building/KitParts.h"

using namespace kit_size;

// What lies on walls: roofs and upper floors, and the landing before a door upstairs.

namespace {

void AddSlab(ModelPart& slab, Vec2 size, Vec2 centre, float thickness, const char* paint) {
    Vec3 middle(centre.x, thickness / 2, centre.y), extent(size.x, thickness, size.y);
    slab.Add(paint, Box(extent, 0.02f), At(middle));
    SolidBlock(slab, middle, extent);
}

void MakeRoof(Model& model) { AddSlab(model.Root(), Vec2(Cell), Vec2(0), 0.3f, material::White); }
void MakeUpperFloor(Model& model) {
    AddSlab(model.Root(), Vec2(Cell), Vec2(0), FloorThickness, material::Stone);
}

void MakeStairwellFloor(Model& model) {
    ModelPart& floor = model.Root();
    constexpr float Half = Cell / 2;
    for (float side : {-1.0f, 1.0f}) {
        AddSlab(floor, {Half - StairwellX, Cell}, {side * (Half + StairwellX) / 2, 0}, FloorThickness,
                material::Stone);
        AddSlab(floor, {StairwellX * 2, Half - StairwellZ}, {0, side * (Half + StairwellZ) / 2},
                FloorThickness, material::Stone);
    }
    const Vec3 rail[] = {{StairwellGate, FloorThickness, StairwellRailZ},
                         {-StairwellRailX, FloorThickness, StairwellRailZ},
                         {-StairwellRailX, FloorThickness, -StairwellRailZ},
                         {StairwellRailX, FloorThickness, -StairwellRailZ},
                         {StairwellRailX, FloorThickness, StairwellRailZ}};
    AddRailBars(floor, rail);
    for (size_t i = 0; i < std::size(rail); i++) {
        AddRailPost(floor, rail[i]);
        if (i > 0) SolidRail(floor, rail[i - 1], rail[i]);
    }
}

void MakeLanding(Model& model) { AddSlab(model.Root(), {3, 2}, Vec2(0), FloorThickness, material::Stone); }

} // namespace

void RegisterFloors() {
    const std::string folder = "Vael/Building/", sources = "models/building";
    RegisterModel(folder + "Roof", sources, MakeRoof);
    RegisterModel(folder + "UpperFloor", sources, MakeUpperFloor);
    RegisterModel(folder + "StairwellFloor", sources, MakeStairwellFloor);
    RegisterModel(folder + "Landing", sources, MakeLanding);
}
