#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"
#include "content/models/collector/Collector.h"
#include "content/models/collector/CollectorModel.h"

#include <algorithm>
#include <cmath>
#include <string>

using namespace collector_plan;

namespace {

// Carpets mark the zones for sitting and sleeping, and the way in.
void AddCarpets(ModelPart& part) {
    // Finely rounded on weak computers, too: a new player wakes up in front of a carpet.
    Coarse corners(0.003f);
    auto carpet = [&](Vec2 middle, Vec2 size) {
        Mat4 at = At(middle.x, Floor + 0.006f, middle.y);
        part.Add(HomeCloth, FlatPlan(Contour::Rectangle(size, 0.5f), true), at);
        part.Add(HomeLine,
                 FlatPlan(Contour::Rectangle(size - 0.3f, 0.4f), true,
                          std::array{Contour::Rectangle(size - 0.48f, 0.31f).Hole()}),
                 at * At(0, 0.002f, 0));
    };
    carpet({7.4f, 9.4f}, {7, 2.1f});
    carpet({13.3f, 10}, {2.4f, 3.6f});
    carpet({0, 8.15f}, {2.4f, 8.3f});
    carpet({-8.4f, 2.3f}, {4.6f, 3.2f});
    carpet({-13.1f, 6.9f}, {1.9f, 9.8f});
    // The round carpet at the desk. Players walk right over it, so it mustn't show corners.
    Coarse round(0.0003f);
    auto ring = [&](const char* paint, float from, float to, float high) {
        std::array hole{Contour::Circle(from).Hole()};
        part.Add(paint, FlatPlan(Contour::Circle(to), true, hole), At(0, Floor + high, 0));
    };
    ring(HomeCloth, 0.6f, 3.7f, 0.006f);
    ring(HomeLine, 3.42f, 3.52f, 0.008f);
}

// Painted lanes lead from the way in to the kiosk and to the beds, and through the workshop to the upgrades.
void AddLanes(ModelPart& part) {
    constexpr float Gap = 0.12f, Widths[] = {0.4f, 0.22f, 0.1f};
    auto lane = [&](Vec2 middle, float length, float turn) {
        float at = -(Widths[0] + Widths[1] + Widths[2] + 2 * Gap) / 2;
        for (float wide : Widths) {
            part.Add(HomeLine, FlatPlan(Contour::Rectangle({length, wide}, 0), true),
                     At(middle.x, Floor + 0.006f, middle.y) * Turned(Up, turn) * At(0, 0, at + wide / 2));
            at += wide + Gap;
        }
    };
    float z = DepositIntake.place.z;
    lane({7.65f, z}, 12.9f, 0);
    lane({-6.55f, z}, 10.7f, 0);
    lane({0, -10.1f}, 11, 90);
}

void AddFloor(ModelPart& part) {
    part.Add(HomeFloor, Rimmed(FlatPlan(HallPlan(0.02f), true), 1.5f), At(0, Floor, 0));
    AddCarpets(part);
    AddLanes(part);
}

// Pipes for air and water run under the ceiling, from one side of the door round the room to the other.
void AddPipes(ModelPart& part) {
    for (int pipe = 0; pipe < 3; pipe++) {
        std::array<float, Hall.size()> in;
        in.fill(-0.14f - 0.15f * float(pipe));
        std::vector<Vec3> line;
        std::vector<Vec2> plan = Offset(Hall, in);
        for (size_t i = 7; i <= 7 + 12; i++)
            line.push_back({plan[i % plan.size()].x, Ceiling - 0.16f, plan[i % plan.size()].y});
        part.Add(pipe == 1 ? material::Orange : material::White,
                 Tube(Bent(line, 0.3f), pipe == 1 ? 0.035f : 0.055f));
    }
}

void AddPosts(ModelPart& part) {
    // Round posts hide the corners that jut into the room.
    for (Vec2 at : {Vec2(6.775f, -3.08f), Vec2(2.3f, 12.75f)}) {
        for (float side : {-1.0f, 1.0f}) {
            Mat4 foot = At(side * at.x, Floor, at.y);
            part.Add(material::White, Drum(0.3f, Ceiling - Floor, 0.02f), foot);
            part.Add(material::Foot, Drum(0.36f, 0.35f, 0.05f), foot);
            part.Add(material::Orange, Drum(0.32f, 0.16f, 0.03f), foot * At(0, 3.06f, 0));
        }
    }
}

void AddCeilingLamps(ModelPart& part) {
    Coarse corners(0.02f); // as round on weak computers as on others
    for (Vec3 lamp : HallLamps) {
        if (lamp.y > Ceiling) continue;
        Mat4 at = At(lamp.x, Ceiling, lamp.z) * Turned(Right, 180);
        part.Add(
            material::White,
            Lathe(Contour::Profile({{0.95f, 0}, {0.88f, 0.16f, 0.05f}, {0.62f, 0.16f, 0.02f}, {0.6f, 0.1f}})),
            at);
        part.Add(material::Lamp, FlatPlan(Contour::Circle(0.62f), true), at * At(0, 0.11f, 0));
    }
}

// A sheet with a picture that is read from its front. From there x runs to the left, so the texture's u runs
// against x.
MeshData Sheet(Vec2 size) {
    MeshData sheet;
    for (Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
        sheet.positions.push_back({(0.5f - corner.x) * size.x, (corner.y - 0.5f) * size.y, 0});
        sheet.normals.push_back(Forward);
        sheet.colours.push_back(Vec4(1));
        sheet.uvs.push_back(corner);
    }
    sheet.indices = {0, 2, 1, 0, 3, 2};
    return sheet;
}

void AddDesk(Model& model) {
    ModelPart& desk = model.Part("Desk | continuous sculpted monocoque", {0, Floor, 0});
    Vec3 size(3, 1, 2);
    desk.Add(material::Foot, Worn(Box({size.x - 0.5f, 0.14f, size.z - 0.5f}, 0.05f), 0.5f), At(0, 0.07f, 0));
    desk.Add(material::Hull, Extrude(Contour::Rectangle({size.x, size.z}, 0.6f), 0.76f, 0.16f),
             At(0, 0.12f, 0));
    desk.Add(material::Orange,
             Extrude(Contour::Rectangle({size.x - 0.16f, size.z - 0.16f}, 0.55f), 0.06f, 0.015f),
             At(0, 0.86f, 0));
    desk.Add(material::White,
             Extrude(Contour::Rectangle({size.x - 0.04f, size.z - 0.04f}, 0.58f), 0.08f, 0.03f),
             At(0, 0.92f, 0));
    // Height of the bowl's floor: just above the desk's top, or the two would flicker.
    constexpr float Bowl = 1.015f;
    desk.Add(material::Metal,
             Lathe(Contour::Profile(
                 {{0.62f, 0.98f}, {0.62f, 1.06f, 0.02f}, {0.5f, 1.06f, 0.02f}, {0.44f, Bowl}, {0, Bowl}})));
    desk.Add(material::OrangeLamp, Ring(0.56f, 0.014f), At(0, 1.062f, 0));
    desk.SolidBox({0, 0.5f, 0}, size);
    model.Part("Desk | touch glass", {0, Floor + 1, 0});

    model.Part("Globe", {0, 2.2f, 0}); // shows the moon as it is now
    // The screen that shows how many sections are clean is fixed to the desk's front.
    ModelPart& screen = model.Part("Desk | figure screen", {0, 1.2f, 0.99f});
    screen.Add(material::Foot, Upright(Contour::Rectangle({1.07f, 0.36f}, 0.06f), 0.05f, 0.015f));
    screen.Add(material::Screen, Upright(Contour::Rectangle({0.95f, 0.26f}, 0.03f), 0.054f, 0));
}

void AddShop(Model& model) {
    ModelPart& display = model.Part("Shop | hologram display", {0, 4.7f, -17.9f});
    display.plain = true;
    display.castsShadow = false;
    display.Add(UpgradeHologram, Sheet({4, 2}), At(0, 0, 0.06f));
    display.SolidBox({0, 0, 0}, {4, 2, 0.12f});
    ModelPart& stand = model.Part("Shop | hologram stand", {0, 0, -17.9f});
    stand.Add(material::Foot, Frame(Contour::Rectangle({4, 2}, 0.12f), 0.14f, 0.24f, 0.05f),
              At(0, 4.7f, -0.12f));
    for (float side : {-1.0f, 1.0f}) {
        stand.Add(material::White, Box({0.22f, 3.3f, 0.26f}, 0.06f), At(side * 1.5f, Floor + 1.62f, -0.1f));
        stand.Add(material::Foot, Box({0.5f, 0.16f, 0.6f}, 0.05f), At(side * 1.5f, Floor + 0.08f, -0.1f));
    }
    ModelPart& emitters = model.Part("Shop | hologram emitters", {0, 4.7f, -17.9f});
    for (float side : {-1.0f, 1.0f})
        emitters.Add(HologramEmitter, Box({3.6f, 0.05f, 0.06f}, 0.02f), At(0, side * 1.07f, 0.13f));

    ModelPart& table = model.Part("Shop | service table", {0, 1, -16.6f});
    table.Add(material::Foot, Worn(Box({2.2f, 0.14f, 0.6f}, 0.04f), 0.5f), At(0, -0.43f, 0));
    table.Add(material::Hull, Extrude(Contour::Rectangle({2.6f, 0.9f}, 0.3f), 0.76f, 0.1f), At(0, -0.38f, 0));
    table.Add(material::Orange, Extrude(Contour::Rectangle({2.5f, 0.8f}, 0.26f), 0.05f, 0.01f),
              At(0, 0.37f, 0));
    table.Add(material::White, Extrude(Contour::Rectangle({2.58f, 0.88f}, 0.28f), 0.09f, 0.03f),
              At(0, 0.41f, 0));
    // Samples of what is sold here: parts for tools, laid out on a mat.
    constexpr float Top = 0.5f;
    table.Add(material::Rubber, Extrude(Contour::Rectangle({2, 0.56f}, 0.06f), 0.012f, 0.004f),
              At(0, Top, 0));
    for (int i = 0; i < 5; i++) {
        Mat4 at = At(-0.76f + 0.38f * float(i), Top + 0.012f, 0) * Turned(Up, i % 2 ? 9 : -7);
        float wide = i % 2 ? 0.2f : 0.26f, high = i == 2 ? 0.16f : 0.1f;
        table.Add(i == 3 ? material::Dark : material::White,
                  Extrude(Contour::Rectangle({wide, 0.32f}, 0.04f), high, 0.018f), at);
        table.Add(material::Orange, Extrude(Contour::Rectangle({wide + 0.012f, 0.07f}, 0.01f), 0.03f, 0.006f),
                  at * At(0, high * 0.5f, 0.07f));
        table.Add(material::Metal, Drum(0.045f, 0.05f, 0.01f), at * At(0, high - 0.005f, -0.05f));
        table.Add(material::OrangeLamp, Drum(0.018f, 0.012f, 0.004f),
                  at * At(wide * 0.3f, high - 0.003f, 0.12f));
    }
    table.SolidBox({0, 0, 0}, {2.6f, 1, 0.9f});
}

void AddLockers(Model& model) {
    // The lockers stand along the wall, next to the kitchen.
    const CollectorWall& wall = CollectorWalls()[10];
    constexpr float Width = 0.7f, Height = 2.2f, Deep = 0.4f;
    float middle = Dot(Vec3(-12.2f, 0, -0.35f) - wall.middle, Cross(Up, -wall.out));
    ModelPart& case_ = model.Part("Collector | lockers");
    Mat4 back = wall.Inside(middle, Floor);
    case_.Add(material::Foot, Worn(Box({Width * 5 + 0.1f, 0.16f, Deep}, 0.03f), 0.5f),
              back * At(0, 0.08f, Deep / 2));
    case_.Add(material::Dark, Box({Width * 5 + 0.04f, Height, Deep - 0.06f}, 0.02f),
              back * At(0, 0.16f + Height / 2, Deep / 2 - 0.03f));
    case_.Add(material::White, Box({Width * 5 + 0.14f, 0.14f, Deep + 0.06f}, 0.05f),
              back * At(0, Height + 0.22f, Deep / 2));
    case_.SolidBox(TransformPoint(back, {0, 1.2f, Deep / 2}), {0.1f, 2.4f, 0.1f});
    for (int i = 0; i < 5; i++) {
        ModelPart& door =
            model.Part("Collector | locker door " + std::to_string(i + 1),
                       TransformPoint(back, {Width * (float(i) - 2), 0.18f, Deep - 0.04f}), Look(-wall.out));
        Contour plate = Contour::Rectangle({Width - 0.03f, Height - 0.06f}, 0.07f);
        door.Add(material::Hull, Upright(plate, 0.05f, 0.02f), At(0, Height / 2, 0));
        door.Add(material::Orange, Box({0.05f, 0.34f, 0.05f}, 0.018f), At(-Width / 2 + 0.12f, 1.1f, 0.07f));
        door.Add(material::Foot, Upright(Contour::Rectangle({0.34f, 0.16f}, 0.05f), 0.012f, 0.004f),
                 At(0, 1.78f, 0.049f));
        // The slots are flat: from afar, only the rims of deeper ones would be left.
        for (int slot = 0; slot < 3; slot++)
            door.Add(material::Foot, Upright(Contour::Rectangle({0.36f, 0.03f}, 0.012f), 0, 0),
                     At(0, 0.3f + 0.07f * float(slot), 0.054f));
        door.SolidBox({0, Height / 2, -0.15f}, {Width, Height + 0.2f, 0.42f});
    }
}

void AddWhiteboard(Model& model) {
    constexpr Vec2 Size(7.45f, 2.85f);
    ModelPart& board = model.Part("Whiteboard", {-6.7f, 2.75f, -9.9f});
    ModelPart& frame = model.Part("Whiteboard frame", {0, 0, 0}, AxisTurn(Up, 90), &board);
    frame.Add(material::Foot, Frame(Contour::Rectangle(Size, 0.04f), 0.08f, 0.06f, 0.02f), At(0, 0, -0.04f));
    frame.Add(material::Metal, Box({2.4f, 0.04f, 0.14f}, 0.015f), At(0, -Size.y / 2 - 0.1f, 0.05f));
    for (int i = 0; i < 4; i++)
        frame.Add(i % 2 ? material::Orange : material::Foot, Drum(0.016f, 0.15f, 0.004f),
                  At(-0.7f + 0.3f * float(i), -Size.y / 2 - 0.065f, 0.07f) * Turned(Forward, 90));

    MeshData sheet = Sheet(Size);
    ModelPart& surface = model.Part("Whiteboard surface", {0, 0, 0}, Quat(1, 0, 0, 0), &frame);
    surface.plain = true;
    surface.Add(WhiteboardPaper, sheet);
    surface.SolidSurface(sheet);
}

// A glass wall with a door makes the back of the hall a workshop.
void AddWorkshopScreen(Model& model) {
    constexpr float Z = -4.2f, Half = 6.775f, Height = 3.2f, Opening = 1.45f;
    ModelPart& screen = model.Part("Workshop screen", {0, Floor, Z});
    auto both = [&](const char* paint, const MeshData& shape, const Mat4& at) {
        screen.AddBoth(paint, shape, at);
    };
    float wide = Half - Opening - 0.1f, middle = Opening + 0.1f + wide / 2;
    both(material::Foot, Worn(Box({wide, 0.3f, 0.16f}, 0.04f), 0.5f), At(middle, 0.15f, 0));
    // Begins where the orange beam ends: an end inside that beam would darken the rail's whole length.
    both(material::White, Box({wide - 0.1f, 0.14f, 0.14f}, 0.04f), At(middle + 0.05f, Height - 0.07f, 0));
    both(material::White, Box({0.19f, Height, 0.2f}, 0.05f), At(Opening + 0.1f, Height / 2, 0));
    both(material::White, Box({0.12f, Height - 0.3f, 0.12f}, 0.03f), At(middle, Height / 2 + 0.1f, 0));
    both(material::Orange, Box({wide, 0.05f, 0.15f}, 0.015f), At(middle, 1.05f, 0));
    // The posts end inside the beam: in its planes, they would flicker for players who jump.
    screen.Add(material::Orange, Box({Opening * 2 + 0.4f, 0.2f, 0.26f}, 0.05f), At(0, Height - 0.095f, 0));
    ModelPart& panes = model.Part("Workshop panes", {0, Floor, Z});
    panes.castsShadow = false;
    panes.AddBoth(material::Window, Box({wide - 0.1f, Height - 0.4f, 0.02f}, 0),
                  At(middle, Height / 2 + 0.08f, 0));
    for (float side : {-1.0f, 1.0f})
        screen.SolidBox({side * middle, Height / 2, 0}, {wide + 0.2f, Height, 0.16f});

    model.Part("Workshop door", {0, Floor, Z});
    for (float side : {-1.0f, 1.0f}) {
        ModelPart& leaf = model.Part(side < 0 ? "Workshop leaf left" : "Workshop leaf right",
                                     {side * 0.725f, Floor, Z - 0.12f});
        Contour pane = Contour::Rectangle({1.21f, 2.5f}, 0.1f).Moved({0, 0.1f});
        for (float face : {0.0f, 180.0f}) {
            Mat4 at = At(0, 1.5f, 0) * Turned(Up, face);
            leaf.Add(
                material::White,
                Upright(Contour::Rectangle({1.44f, 2.96f}, 0.05f), 0.03f, 0.015f, std::array{pane.Hole()}),
                at);
            leaf.Add(material::Orange, Box({0.05f, 0.9f, 0.03f}, 0.012f),
                     at * At((face == 0 ? -side : side) * 0.66f, -0.2f, 0.035f));
        }
        leaf.Add(material::Window, Box({1.24f, 2.54f, 0.01f}, 0), At(0, 1.6f, 0));
        leaf.SolidBox({0, 1.5f, 0}, {1.44f, 3, 0.08f});
    }
}

void AddRadioTable(Model& model) {
    constexpr float Top = 1.4f;
    Quat turn = AxisTurn(Up, -26.5f);
    model.Part("Radio table spot", {10.8f, Top, -0.6f}, turn);
    ModelPart& table = model.Part("Radio table", {10.8f, Floor, -0.6f}, turn);
    float high = Top - Floor;
    table.Add(material::White, Box({1.7f, 0.08f, 0.9f}, 0.03f), At(0, high - 0.04f, 0));
    table.Add(material::Foot, Box({1.6f, 0.05f, 0.8f}, 0.02f), At(0, high - 0.1f, 0));
    for (float x : {-0.7f, 0.7f}) {
        for (float z : {-0.32f, 0.32f})
            table.Add(material::White, Drum(0.04f, high - 0.1f, 0.01f), At(x, 0, z));
        table.Add(material::Foot, Box({0.12f, 0.05f, 0.8f}, 0.02f), At(x, 0.025f, 0));
    }
    table.SolidBox({0, high / 2, 0}, {1.7f, high, 0.9f});
}

// Benches below the large windows, from which players can see who arrives.
void AddBenches(Model& model) {
    for (size_t number : {5, 7}) {
        const CollectorWall& wall = CollectorWalls()[number];
        ModelPart& bench = model.Part("Bench", wall.middle + Up * Floor, Look(-wall.out));
        constexpr float Long = 4.4f;
        bench.Add(material::Foot, Worn(Box({Long - 0.5f, 0.32f, 0.3f}, 0.05f), 0.5f), At(0, 0.16f, 0.24f));
        bench.Add(material::White, Box({Long, 0.1f, 0.52f}, 0.04f), At(0, 0.37f, 0.3f));
        for (int i = 0; i < 3; i++)
            bench.Add(i == 1 ? material::Cloth : material::Orange, Box({1.36f, 0.09f, 0.46f}, 0.04f),
                      At(1.42f * float(i - 1), 0.46f, 0.3f));
        bench.SolidBox({0, 0.25f, 0.3f}, {Long, 0.5f, 0.52f});
    }
}

// Boxes in the corners of the workshop.
void AddCrates(Model& model) {
    struct Crate {
        Vec3 place;
        float turn, size;
    };
    constexpr Crate Crates[] = {{{5.6f, 0, -15.3f}, 8, 0.9f},       {{4.6f, 0, -16.1f}, -14, 0.8f},
                                {{5.5f, 0.79f, -15.4f}, -10, 0.7f}, {{-5.7f, 0, -15.4f}, 20, 0.9f},
                                {{-4.7f, 0, -16.2f}, -6, 0.7f},     {{-5.8f, 0, -5.2f}, 4, 0.8f}};
    for (const Crate& crate : Crates) {
        ModelPart& box = model.Part("Crate", crate.place + Up * Floor, AxisTurn(Up, crate.turn));
        float s = crate.size;
        box.Add(material::Hull, Box({s, s * 0.8f, s * 0.8f}, 0.05f), At(0, s * 0.42f, 0));
        box.Add(material::Foot, Box({s * 0.96f, 0.06f, s * 0.76f}, 0.02f), At(0, 0.03f, 0));
        box.Add(material::White, Box({s + 0.03f, s * 0.16f, s * 0.83f}, 0.05f), At(0, s * 0.8f, 0));
        box.Add(material::Orange, Box({s + 0.02f, 0.035f, s * 0.82f}, 0.012f), At(0, s * 0.69f, 0));
        for (float side : {-1.0f, 1.0f})
            box.Add(material::Foot, Box({0.1f, 0.14f, 0.03f}, 0.012f),
                    At(side * s * 0.28f, s * 0.7f, s * 0.41f));
        box.SolidBox({0, s * 0.44f, 0}, {s, s * 0.88f, s * 0.82f});
    }
}

} // namespace

void AddHall(ModelPart& inside, bool plain) {
    AddFloor(inside);
    AddPosts(inside);
    AddCeilingLamps(inside);
    if (!plain) AddPipes(inside);
}

void AddFurniture(Model& model) {
    AddDesk(model);
    AddShop(model);
    AddLockers(model);
    AddWhiteboard(model);
    AddWorkshopScreen(model);
    AddRadioTable(model);
    AddBunks(model);
    AddBenches(model);
    AddCrates(model);
    AddDecor(model);
}
