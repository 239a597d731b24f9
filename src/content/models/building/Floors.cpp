#include "content/kit/ModelLibrary.h"
#include "content/models/building/KitModels.h"
#include "content/models/building/KitParts.h"

using namespace kit_size;
using namespace kit_look;

// Roofs and upper floors, which rest on walls, and the landing, which is attached to a deck's edge. Roofs and
// floors are also the ceilings of the rooms below, with strips of light.

namespace {

constexpr float Half = Cell / 2, Inner = Half - Rim;
constexpr float RoofHeight = 0.32f, RoofOverhang = 0.3f;

// The underside: a pale ceiling and its lamps.
void AddCeiling(ModelPart& slab, Vec2 hole = Vec2(0)) {
    auto down = [&](const char* paint, std::span<const Vec2> plan, float thickness) {
        MeshData plate = Plate(plan, thickness, 0, 0);
        slab.Add(paint, plate, Scaled(1, -1, 1));
    };
    auto ceiling = [&](Vec2 low, Vec2 high) {
        const Vec2 plan[] = {low, {high.x, low.y}, high, {low.x, high.y}};
        down(material::Hull, plan, 0.004f);
    };
    if (hole.x == 0) {
        ceiling(Vec2(-Half), Vec2(Half));
    } else { // four strips round the hole
        for (float side : {-1.0f, 1.0f}) {
            ceiling({-Half, side < 0 ? -Half : hole.y}, {Half, side < 0 ? -hole.y : Half});
            ceiling({side < 0 ? -Half : hole.x, -hole.y}, {side < 0 ? -hole.x : Half, hole.y});
        }
    }
    for (float side : {-1.0f, 1.0f}) {
        Vec2 from(side * 2.6f - 0.07f, -2.4f), to = from + Vec2(0.14f, 4.8f);
        const Vec2 frame[] = {from - Vec2(0.05f),
                              {to.x + 0.05f, from.y - 0.05f},
                              to + Vec2(0.05f),
                              {from.x - 0.05f, to.y + 0.05f}};
        const Vec2 strip[] = {from, {to.x, from.y}, to, {from.x, to.y}};
        down(material::Foot, frame, 0.02f);
        down(material::Lamp, strip, 0.026f);
    }
}

void MakeRoof(Model& model) {
    Coarse coarse(0.006f);
    ModelPart& roof = model.Root();
    Contour hole = Contour::Rectangle(Vec2(2 * Inner), 0.12f);
    roof.Add(material::Hull, Extrude(Contour::Rectangle(Vec2(2 * (Half + RoofOverhang)), 0.28f), RoofHeight,
                                     0.1f, std::array{hole.Hole()}));
    float in = Inner - Gap, seam = Gap / 2;
    for (float x : {-1.0f, 1.0f}) {
        for (float z : {-1.0f, 1.0f}) {
            Vec2 far(x * in, z * in), near(x * seam, z * seam);
            roof.Add(material::Hull, Plate(glm::min(far, near), glm::max(far, near), 0.08f),
                     At(0, RoofHeight - 0.1f, 0));
        }
    }
    roof.Add(material::Dark, Plate(Vec2(-Inner), Vec2(Inner), 0, 0, 0), At(0, RoofHeight - 0.1f, 0));
    // Roofs are seen from hills, so they get a hatch, solar cells, a vent and its duct.
    roof.Add(material::Foot, Drum(0.42f, 0.06f, 0.02f), At(1.7f, RoofHeight - 0.03f, 1.7f));
    roof.Add(material::White, Drum(0.34f, 0.12f, 0.05f), At(1.7f, RoofHeight - 0.03f, 1.7f));
    float top = RoofHeight - 0.02f;
    roof.Add(material::Foot, Plain({-3, top, -1.9f}, {-0.6f, top + 0.05f, 1.9f}));
    for (int i = 0; i < 6; i++) {
        Vec3 corner(i % 2 ? -1.77f : -2.95f, top, -1.85f + 1.24f * float(i / 2));
        roof.Add(material::Solar, Plain(corner, corner + Vec3(1.12f, 0.07f, 1.18f)));
    }
    roof.Add(material::Hull, Box({1.1f, 0.34f, 0.9f}, 0.06f), At(1.7f, top + 0.15f, -1.6f));
    for (float y : {0.08f, 0.16f, 0.24f})
        roof.Add(material::Dark, Plain({1.25f, top + y, -2.06f}, {2.15f, top + y + 0.035f, -1.14f}));
    roof.Add(material::Foot, Plain({1.55f, top, -1.2f}, {1.85f, top + 0.14f, 1.3f}));
    AddCeiling(roof);
    for (size_t level : {0, 1})
        roof.AddAfar(level, material::Hull,
                     Plain({-Half - 0.26f, 0, -Half - 0.26f}, {Half + 0.26f, RoofHeight, Half + 0.26f}));
    for (size_t level : {0, 1})
        roof.AddAfar(level, material::Solar, Plain({-3, RoofHeight, -1.9f}, {-0.6f, top + 0.08f, 1.9f}));
    roof.AddAfar(0, material::Hull, Plain({1.15f, RoofHeight, -2.05f}, {2.25f, top + 0.32f, -1.15f}));
    roof.AddAfar(0, material::Foot, Plain({1.55f, RoofHeight, -1.15f}, {1.85f, top + 0.14f, 1.3f}));
    SolidBlock(roof, {0, RoofHeight / 2, 0}, {Cell, RoofHeight, Cell});
    roof.fewTriangles = true;
    OnePaint(roof);
}

/// A floor's rim, which reaches `overhang` metres outwards and `rim` metres inwards from the floor's edge.
void AddFloorRim(ModelPart& floor, Vec2 half, float overhang, float rim) {
    Contour hole = Contour::Rectangle((half - Vec2(rim)) * 2.0f, 0.03f);
    floor.Add(material::Foot, Worn(Extrude(Contour::Rectangle((half + Vec2(overhang)) * 2.0f, 0.06f),
                                           FloorThickness, 0.035f, std::array{hole.Hole()}),
                                   0.5f));
}

void AddPlates(ModelPart& floor, std::span<const std::vector<Vec2>> fields) {
    for (const auto& field : fields)
        floor.Add(material::Deck, Plate(field, 0.06f), At(0, FloorThickness - 0.06f, 0));
}

void Finish(ModelPart& floor, Vec2 half) {
    floor.AddAfar(0, material::Foot,
                  Plain({-half.x - Overhang, 0, -half.y - Overhang},
                        {half.x + Overhang, FloorThickness - 0.01f, half.y + Overhang}));
    floor.AddAfar(0, material::Deck,
                  Plain({-half.x + Rim, 0.05f, -half.y + Rim}, {half.x - Rim, FloorThickness, half.y - Rim}));
    floor.AddAfar(1, material::Deck, Plain({-half.x, 0, -half.y}, {half.x, FloorThickness, half.y}));
    floor.fewTriangles = true;
    OnePaint(floor);
}

void MakeUpperFloor(Model& model) {
    Coarse coarse(0.006f);
    ModelPart& floor = model.Root();
    AddFloorRim(floor, Vec2(Half), Overhang, Rim);
    std::vector<std::vector<Vec2>> fields;
    float in = Inner - Gap, seam = Gap / 2;
    for (float x : {-1.0f, 1.0f}) {
        for (float z : {-1.0f, 1.0f}) {
            Vec2 far(x * in, z * in), near(x * seam, z * seam), low = glm::min(far, near),
                                                                high = glm::max(far, near);
            fields.push_back({low, {high.x, low.y}, high, {low.x, high.y}});
        }
    }
    AddPlates(floor, fields);
    floor.Add(material::Rubber, Plate(Vec2(-Inner), Vec2(Inner), 0, 0, 0), At(0, FloorThickness - 0.06f, 0));
    AddCeiling(floor);
    SolidBlock(floor, {0, FloorThickness / 2, 0}, {Cell, FloorThickness, Cell});
    Finish(floor, Vec2(Half));
}

// Nothing within the railing moves when the game fits the floor to its cell. The plates have no corners
// between the hole and the rim, so their edges stay straight.
void MakeStairwellFloor(Model& model) {
    Coarse coarse(0.006f);
    ModelPart& floor = model.Root();
    AddFloorRim(floor, Vec2(Half), Overhang, Rim);
    float in = Inner - Gap;
    const Vec2 hole(StairwellX + 0.05f, StairwellZ + 0.05f);
    auto far = [&](int i) { return Vec2(i == 1 || i == 2 ? in : -in, i > 1 ? in : -in); };
    auto near = [&](int i) { return Vec2(i == 1 || i == 2 ? hole.x : -hole.x, i > 1 ? hole.y : -hole.y); };
    std::vector<std::vector<Vec2>> fields;
    for (int i = 0; i < 4; i++) {
        Vec2 along = Normalize(far((i + 1) % 4) - far(i)) * (Gap * 0.7f);
        fields.push_back(
            {far(i) + along, far((i + 1) % 4) - along, near((i + 1) % 4) - along, near(i) + along});
    }
    AddPlates(floor, fields);
    floor.Add(material::Rubber,
              Upright(Contour::Rectangle(Vec2(2 * Inner), 0), 0, 0,
                      std::array{Contour::Rectangle(hole * 2.0f, 0).Hole()}),
              At(0, FloorThickness - 0.06f, 0) * Turned(Right, -90)); // seen between the plates
    for (float side : {-1.0f, 1.0f}) {
        floor.Add(material::Foot, Plain({side * StairwellX - 0.05f, 0, -hole.y},
                                        {side * StairwellX + 0.05f, FloorThickness, hole.y}));
        floor.Add(material::Foot, Plain({-hole.x, 0, side * StairwellZ - 0.05f},
                                        {hole.x, FloorThickness, side * StairwellZ + 0.05f}));
        SolidBlock(floor, {side * (Half + StairwellX) / 2, FloorThickness / 2, 0},
                   {Half - StairwellX, FloorThickness, Cell});
        SolidBlock(floor, {0, FloorThickness / 2, side * (Half + StairwellZ) / 2},
                   {StairwellX * 2, FloorThickness, Half - StairwellZ});
    }
    AddCeiling(floor, {StairwellX, StairwellZ});

    constexpr float X = StairwellRailX, Z = StairwellRailZ, Y = FloorThickness;
    const Vec3 rail[] = {{StairwellGate, Y, Z}, {-X, Y, Z}, {-X, Y, -Z}, {X, Y, -Z}, {X, Y, Z}};
    AddRailBars(floor, rail);
    for (size_t i = 0; i < std::size(rail); i++) {
        AddRailPost(floor, rail[i]);
        if (i > 0) SolidRail(floor, rail[i - 1], rail[i]);
    }
    for (float side : {-1.0f, 1.0f}) AddRailPost(floor, {side * X, Y, 0}, {-side, 0, 0});
    Finish(floor, Vec2(Half));
}

void MakeLanding(Model& model) {
    Coarse coarse(0.006f);
    ModelPart& landing = model.Root();
    constexpr Vec2 Size(1.5f, 1);
    AddFloorRim(landing, Size, 0, 0.2f);
    landing.Add(material::Deck, Plate(Vec2(0.25f) - Size, Size - Vec2(0.25f), 0.06f),
                At(0, FloorThickness - 0.06f, 0));
    landing.Add(material::Rubber, Plate(Vec2(0.2f) - Size, Size - Vec2(0.2f), 0, 0, 0),
                At(0, FloorThickness - 0.06f, 0));
    landing.Add(material::Hull, Plate(Vec2(0.17f) - Size, Size - Vec2(0.17f), 0.004f, 0, 0),
                Scaled(1, -1, 1));
    for (float x : {-1.1f, 1.1f}) // struts to what is below the deck's edge
        landing.Add(material::White, Tube(std::array{Vec3(x, 0.02f, -0.5f), Vec3(x, -0.9f, 0.96f)}, 0.05f));
    landing.Add(material::Lamp, Plain({-0.4f, -0.02f, -0.1f}, {0.4f, 0, -0.02f}));
    SolidBlock(landing, {0, FloorThickness / 2, 0}, {Size.x * 2, FloorThickness, Size.y * 2});
    landing.fewTriangles = true;
    OnePaint(landing);
}

} // namespace

void RegisterFloors() {
    const std::string folder = "Vael/Building/", sources = "models/building";
    RegisterModel(folder + "Roof", sources, MakeRoof);
    RegisterModel(folder + "UpperFloor", sources, MakeUpperFloor);
    RegisterModel(folder + "StairwellFloor", sources, MakeStairwellFloor);
    RegisterModel(folder + "Landing", sources, MakeLanding);
}
