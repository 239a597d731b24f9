#include "content/materials/Materials.h"
#include "content/models/collector/Collector.h"
#include "content/models/collector/CollectorModel.h"
#include "content/models/machines/MachineParts.h"

#include <algorithm>
#include <utility>

using namespace collector_plan;

namespace {

constexpr float Width = DoorHalf * 2, Height = DoorTop - DoorSill, Middle = (DoorTop + DoorSill) / 2;

// A lit sign; its x axis points to the reader's left.
void AddLogo(Model& model, const Mat4& at, Vec2 size) {
    MeshData sign;
    for (Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
        sign.positions.push_back({(0.5f - corner.x) * size.x, (corner.y - 0.5f) * size.y, 0});
        sign.normals.push_back(Forward);
        sign.colours.push_back({1, 1, 1, 1});
        sign.uvs.push_back(corner);
    }
    sign.indices = {0, 2, 1, 0, 3, 2};
    ModelPart& part = model.Part("Collector | station logo");
    part.castsShadow = false;
    part.plain = true;
    part.Add(StationLogo, sign, at);
}

// One of the door's two leaves; `side` is −1 for the one at −x, and 1 for the one at +x. Its origin is the
// middle of its lower edge.
void AddLeaf(Model& model, float side) {
    ModelPart& leaf = model.Part(side < 0 ? "Door leaf left" : "Door leaf right",
                                 {side * DoorHalf / 2, DoorSill, (DoorBack + DoorFront) / 2});
    leaf.levels = 2; // coarser levels have bright patches
    constexpr float Thick = DoorFront - DoorBack, Pane = 0.5f;
    Contour window = Contour::Rectangle({Pane, 1.3f}, 0.2f).Moved({0, 0.35f});
    Contour plate = Contour::Rectangle({DoorHalf - 0.01f, Height - 0.01f}, 0.04f);
    const std::array hole{window.Grown(0.005f).Hole()}; // its edge is hidden behind the window's lining
    for (float face : {0.0f, 180.0f}) {
        Mat4 at = At(0, Height / 2, 0) * Turned(Up, face);
        leaf.Add(material::White, Upright(plate, Thick / 2 - 0.02f, 0.02f, hole), at);
        leaf.Add(material::Foot, Frame(window, 0.07f, 0.02f, 0.008f), at * At(0, 0, Thick / 2 - 0.022f));
        leaf.Add(material::Foot,
                 Upright(window.Grown(0.01f), Thick / 2 - 0.02f, 0, std::array{window.Hole()}), at);
        // The door opens automatically; this handle is only for show.
        float inner = (face == 0 ? -side : side) * (DoorHalf / 2 - 0.09f);
        leaf.Add(material::Orange, Box({0.07f, 1.1f, 0.022f}, 0.01f),
                 at * At(inner, -0.35f, Thick / 2 - 0.013f));
        leaf.Add(material::Foot,
                 Upright(Contour::Rectangle({DoorHalf - 0.03f, 0.24f}, 0.02f), 0.012f, 0.005f),
                 at * At(0, -Height / 2 + 0.14f, Thick / 2 - 0.021f));
    }
    leaf.Add(material::Window, Upright(window.Grown(0.01f), 0.004f, 0), At(0, Height / 2, 0));
    // Seals reach into the wall and up to the other leaf; otherwise the hall's light would shine through the
    // gaps.
    constexpr float Half = DoorHalf / 2, Wide = 0.1f, Thin = 0.01f;
    float outer = side * Half;
    for (auto [from, to] : {std::pair(outer - Wide, outer + Wide), std::pair(-outer, side * Wide - outer)})
        leaf.Add(material::Rubber, Plain({std::min(from, to), 0, -Thin}, {std::max(from, to), Height, Thin}));
    leaf.Add(material::Rubber, Plain({-Half, Height - Wide, -Thin}, {Half, Height + Wide, Thin}));
    leaf.SolidBox({0, Height / 2, 0}, {DoorHalf, Height, Thick});
}

const Mat4 RampMiddle = At(0, Floor - 0.5f, 14.6f);

// A ramp that is flat at the door, then slopes down to the ground.
MeshData Ramp(Vec3 size, float round) {
    MeshData ramp = Box(size, round);
    Slice(ramp, 2, -0.9f);
    Deform(ramp, [](Vec3 p) {
        float down = std::clamp((p.z + 0.9f) / 2.2f, 0.0f, 1.0f) * 0.5f;
        return Vec3(p.x, p.y > 0 ? p.y - down : p.y, p.z);
    });
    return ramp;
}

} // namespace

void AddEntrance(ModelPart& outside, ModelPart& inside) {
    const CollectorWall& wall = CollectorWalls()[6];
    Contour opening = Contour::Rectangle({Width, Height}, 0.02f);
    Contour hole = opening.Grown(0.01f); // its edge is hidden behind the doorway's lining
    Contour frame = Contour::Rectangle({Width, Height}, 0.1f);
    float top = 8.25f, half = wall.to;

    // One plate up to the lid, with the doorway cut out. Its sides end behind the walls next to it.
    MeshData face = Upright(Contour::Rectangle({half * 2 + 0.06f, top + 0.6f}, 0.02f), 0.05f, 0.02f,
                            std::array{hole.Moved({0, Middle - (top - 0.6f) / 2}).Hole()});
    outside.Add(material::Hull, face, wall.Outside(0, (top - 0.6f) / 2, -0.05f));
    outside.Add(material::Orange, Worn(Frame(frame, 0.34f, 0.2f, 0.05f), 0.8f), wall.Outside(0, Middle));
    outside.Add(material::Foot,
                Upright(opening.Grown(0.02f), wall.thickness - (DoorFront - 12.75f) - 0.005f, 0,
                        std::array{opening.Hole()}),
                wall.Outside(0, Middle, DoorFront + 0.005f - 12.75f - wall.thickness));
    // A small white roof over the door, with a lamp under it.
    outside.Add(material::White, Box(BrowSize, 0.14f), At(BrowMiddle));
    outside.Add(material::Lamp, Box({3.1f, 0.06f, 0.16f}, 0.02f), wall.Outside(0, DoorTop + 0.51f, 1.0f));
    outside.Add(material::Foot, Upright(Contour::Rectangle({2.9f, 1.5f}, 0.3f), 0.1f, 0.04f),
                wall.Outside(0, 5.95f));

    inside.Add(material::Foot, Upright(Contour::Rectangle({2.5f, 1.4f}, 0.25f), 0.07f, 0.03f),
               wall.Inside(0, 5.2f));
    MeshData inner = Upright(Contour::Rectangle({wall.half * 2, Ceiling}, 0), 0.02f, 0,
                             std::array{hole.Moved({0, Middle - Ceiling / 2}).Hole()});
    inside.Add(material::Hull, inner, wall.Inside(0, Ceiling / 2));
    inside.Add(material::Orange, Worn(Frame(frame, 0.3f, 0.08f, 0.03f), 0.8f), wall.Inside(0, Middle));
    inside.Add(material::Foot,
               Upright(opening.Grown(0.02f), DoorBack - 12.755f, 0, std::array{opening.Hole()}),
               wall.Inside(0, Middle, 12.755f - DoorBack));

    // The ramp, and lamps on posts to both sides of it.
    outside.Add(material::Deck, Ramp({4.2f, 1, 2.75f}, 0.03f), RampMiddle);
    for (float side : {-1.0f, 1.0f}) {
        Mat4 at = At(side * 2.5f, -0.3f, 15.7f);
        outside.Add(material::Foot, Drum(0.11f, 1.25f, 0.02f), at);
        outside.Add(material::Lamp, Drum(0.1f, 0.09f, 0.02f), at * At(0, 1.25f, 0));
        outside.Add(material::White, Drum(0.12f, 0.05f, 0.02f), at * At(0, 1.33f, 0));
    }
}

// The intakes are orange and lit, so that players who want to lay a belt find them.
void AddBeltIntakes(ModelPart& outside) {
    constexpr float Proud = 0.08f; // metres by which the intakes stand in front of the wall, like its foot
    for (const Intake& intake : Intakes) {
        Vec3 foot = intake.place + intake.out * Proud;
        Mat4 at = Compose({foot.x, 0, foot.z}, Look(intake.out));
        AddPort(outside, at);
        outside.Add(material::Orange,
                    Worn(Frame(Contour::Rectangle({1.02f, 0.84f}, 0.24f), 0.13f, 0.13f, 0.04f), 0.8f),
                    at * At(0, 1.15f, -0.1f));
        outside.Add(material::White, Box({0.9f, 0.1f, 0.3f}, 0.04f), at * At(0, 1.92f, 0.03f));
        outside.Add(material::Lamp, Box({0.7f, 0.04f, 0.1f}, 0.015f), at * At(0, 1.86f, 0.08f));
    }
}

void AddEntranceCore(MeshData& core) {
    // On each side, the core's plate and ramp are at least this many metres smaller than the visible ones.
    constexpr float In = 0.02f;
    const CollectorWall& wall = CollectorWalls()[6];
    float top = 8.25f, low = -0.6f + In, high = top - In;
    Contour doorway =
        Contour::Rectangle({Width, Height}, 0).Grown(0.02f).Moved({0, Middle - (low + high) / 2});
    Join(core, Upright(Contour::Rectangle({wall.to * 2, high - low}, 0), 0, 0, std::array{doorway.Hole()}),
         wall.Outside(0, (low + high) / 2));
    Join(core, Box(BrowSize, 0.14f), At(BrowMiddle));
    Join(core, Ramp(Vec3(4.2f, 1, 2.75f) - 2 * In, 0), RampMiddle);
    for (float side : {-1.0f, 1.0f})
        Join(core, Lathe(Contour::Profile({{0.075f, 0}, {0.075f, 1.36f}, {0, 1.36f}})),
             At(side * 2.5f, -0.3f, 15.7f));
}

void AddDoorLeaves(Model& model) {
    const CollectorWall& wall = CollectorWalls()[6];
    AddLogo(model, wall.Outside(0, 5.95f, 0.105f), {2.6f, 1.3f});
    AddLogo(model, wall.Inside(0, 5.2f, 0.08f), {2.2f, 1.1f});
    AddLeaf(model, -1);
    AddLeaf(model, 1);
}
