#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/Dressing.h"
#include "content/models/vehicles/VehicleModels.h"
#include "engine/physics/BoxCollider.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "rules/vehicles/GaragePlan.h"
#include "screens/vehicles/GarageInteraction.h"

#include <array>
#include <cmath>

// A hall on the right, open to −z. On the left is the pad, with a hood above it that collects dust, and a
// silo beside it. The game finds the hall's colliders by name and measures the room between them.

namespace {

constexpr Vec3 Low = garage_plan::Hall.low, High = garage_plan::Hall.high; // the hall's inner corners
constexpr Vec3 HallMiddle((Low.x + High.x) / 2, Low.y, (Low.z + High.z) / 2);
constexpr float DoorHalf = 2.9f, DoorHeight = 4.2f, Wall = garage_plan::Wall, Floor = Low.y, Top = High.y;
constexpr Vec3 Pad(-4.8f, 0, 0), Hood(Pad.x, 3.9f, Pad.z), Silo(-8.35f, 0, 4.1f);
constexpr float SiloRadius = 1.12f, SiloLow = 0.62f, SiloHigh = 5.05f;
constexpr float Gap = 0.05f;
constexpr float RampLength = 1.7f, RampSlope = 15.8f; // the ramp at the hall's exit: metres and degrees

// Places for vehicles in the hall, one for each of `GarageOffer::All`, in that order. The game uses only the
// fourth, to which it delivers all vehicles.
constexpr Vec3 Bays[] = {
    {1.6f, Floor, 4.2f}, {3.4f, Floor, 4}, {2.4f, Floor, 0.7f}, HallMiddle, {7.2f, Floor, 0.7f}};

void AddSolid(Model& model, const char* name, Vec3 low, Vec3 high) {
    model.Part(name).SolidBox((low + high) * 0.5f, high - low);
}

/// Adds panels side by side on a wall, in rows between the given heights. `at` is on the floor below their
/// middle, with +z pointing out of the wall.
void AddPanels(ModelPart& part, float width, std::initializer_list<float> rows, const Mat4& at,
               float bevel = 0.035f, const char* paint = material::Hull) {
    int columns = std::max(1, int(std::lround(width / 2.6f)));
    float step = width / float(columns);
    // A dark layer behind the panels reaches a little below and above them, so that no light comes through
    // slits.
    float bottom = *rows.begin() - 0.1f, top = *(rows.end() - 1) + 0.25f;
    part.Add(material::Dark, Upright(Contour::Rectangle({width, top - bottom}, 0), 0, 0),
             at * At(0, (top + bottom) / 2, -0.035f));
    for (auto row = rows.begin(); row + 1 != rows.end(); ++row) {
        for (int i = 0; i < columns; i++) {
            MeshData panel = Rimmed(
                Upright(Contour::Rectangle({step - Gap, row[1] - row[0] - Gap}, 0.09f), 0.04f, bevel), 0.35f);
            part.Add(paint, panel,
                     at * At(step * (float(i) + 0.5f) - width / 2, (row[0] + row[1]) / 2, -0.04f));
        }
    }
}

/// The board between the floor and a wall's panels.
void AddSkirting(ModelPart& part, float width, const Mat4& at) {
    part.Add(material::Foot, Upright(Contour::Rectangle({width, 0.3f}, 0.02f), 0.03f, 0.015f),
             at * At(0, 0.15f, 0));
}

// A wall of the hall.
struct Side {
    Vec3 middle; ///< on the inner face, at floor height
    float turn, width;
};
constexpr Side Sides[] = {{{Low.x, Floor, HallMiddle.z}, -90, High.z - Low.z},
                          {{High.x, Floor, HallMiddle.z}, 90, High.z - Low.z},
                          {{HallMiddle.x, Floor, High.z}, 0, High.x - Low.x}};

void AddHall(ModelPart& outside, ModelPart& inside) {
    constexpr float Height = Top - Floor;
    auto addFoot = [&](float width, const Mat4& at) {
        MeshData plate = Upright(Contour::Rectangle({width, 1.1f}, 0.03f), 0.1f, 0.03f);
        outside.Add(material::Foot, Worn(Rimmed(std::move(plate), 0.45f), 0.5f), at);
    };
    for (const Side& side : Sides) {
        Mat4 out = At(side.middle) * Turned(Up, side.turn) * At(0, 0, Wall),
             in = At(side.middle) * Turned(Up, side.turn + 180);
        float width = side.width + 2 * Wall;
        AddPanels(outside, width, {0.1f, 2.75f, Height - 0.22f}, out);
        addFoot(width + 0.1f, out * At(0, -0.15f, -0.04f));
        outside.Add(material::Orange, Upright(Contour::Rectangle({width, 0.14f}, 0), 0.05f, 0),
                    out * At(0, Height - 0.13f, -0.04f));
        // The hall's inner faces cast no shadows. Without this plate, the sun would shine in at the gate and
        // out through this wall. The plate reaches into the floor.
        outside.Add(material::Dark, Upright(Contour::Rectangle({width, Height + 0.2f}, 0), 0, 0),
                    in * At(0, Height / 2 - 0.1f, -Wall / 2));
        AddPanels(inside, side.width, {0.3f, 3.1f}, in, 0.025f, material::Foot);
        AddSkirting(inside, side.width, in);
        // An orange band covers the slit above the panels, through which players would see the moon.
        inside.Add(material::Orange, Upright(Contour::Rectangle({side.width, 0.16f}, 0.02f), 0.06f, 0.02f),
                   in * At(0, 3.17f, 0));
        inside.Add(material::Lamp,
                   Upright(Contour::Rectangle({side.width - 0.2f, 0.04f}, 0.01f), 0.04f, 0.01f),
                   in * At(0, 3.3f, 0));
        inside.Add(material::Hull,
                   Rimmed(Upright(Contour::Rectangle({side.width, Height - 3.2f}, 0), 0.01f, 0), 0.4f),
                   in * At(0, (Height + 3.2f) / 2, 0));
    }
    // The front wall, round the exit.
    float side = HallMiddle.x - DoorHalf - Low.x;
    for (float way : {-1.0f, 1.0f}) {
        float x = HallMiddle.x + way * (DoorHalf + side / 2);
        AddPanels(outside, side + Wall, {0.1f, 2.75f, Height - 0.22f},
                  At(x + way * Wall / 2, Floor, Low.z - Wall) * Turned(Up, 180));
        // Foot and skirting end inside the exit's frame. In its plane, they would flicker.
        constexpr float In = 0.02f;
        addFoot(side + Wall - In,
                At(x + way * (Wall + In) / 2, Floor - 0.15f, Low.z - Wall + 0.04f) * Turned(Up, 180));
        AddPanels(inside, side, {0.3f, 3.1f, Height}, At(x, Floor, Low.z), 0.025f);
        AddSkirting(inside, side - In, At(x + way * In / 2, Floor, Low.z));
    }
    Mat4 above = At(HallMiddle.x, Floor, Low.z - Wall) * Turned(Up, 180);
    AddPanels(outside, 2 * DoorHalf, {DoorHeight, Height - 0.22f}, above);
    outside.Add(material::Orange,
                Upright(Contour::Rectangle({High.x - Low.x + 2 * Wall, 0.14f}, 0), 0.05f, 0),
                above * At(0, Height - 0.13f, -0.04f));
    AddPanels(inside, 2 * DoorHalf, {DoorHeight, Height}, At(HallMiddle.x, Floor, Low.z), 0.025f);

    Contour opening = Contour::Outline(
        {{-DoorHalf, -0.3f}, {DoorHalf, -0.3f}, {DoorHalf, DoorHeight, 0.5f}, {-DoorHalf, DoorHeight, 0.5f}});
    Contour frame = Contour::Outline({{-DoorHalf - 0.34f, -0.1f},
                                      {DoorHalf + 0.34f, -0.1f},
                                      {DoorHalf + 0.34f, DoorHeight + 0.34f, 0.8f},
                                      {-DoorHalf - 0.34f, DoorHeight + 0.34f, 0.8f}});
    outside.Add(material::Orange, Worn(Upright(frame, Wall + 0.16f, 0.05f, std::array{opening.Hole()}), 0.8f),
                above * At(0, 0, -Wall));
    inside.Add(material::Orange, Upright(frame, 0.06f, 0.02f, std::array{opening.Hole()}),
               At(HallMiddle.x, Floor, Low.z));
    outside.Add(material::Lamp, Box({3.6f, 0.08f, 0.05f}, 0.02f), above * At(0, DoorHeight + 0.17f, 0.14f));
    outside.Add(material::Hull, Extrude(Contour::Rectangle({2 * DoorHalf + 1.2f, 1.1f}, 0.3f), 0.2f, 0.1f),
                above * At(0, DoorHeight + 0.5f, 0.4f));

    // Roof and posts.
    Vec3 middle(HallMiddle.x, Top, HallMiddle.z);
    Vec2 size(High.x - Low.x + 2 * Wall, High.z - Low.z + 2 * Wall);
    outside.Add(material::Hull,
                Rimmed(Extrude(Contour::Rectangle(size + Vec2(0.8f), 0.7f), 0.5f, 0.22f), 0.5f), At(middle));
    for (float x : {-2.2f, 2.2f}) {
        outside.Add(material::Foot, Extrude(Contour::Rectangle({1.6f, 2.4f}, 0.2f), 0.16f, 0.05f),
                    At(middle + Vec3(x, 0.46f, 0.6f)));
        outside.Add(material::Window, Upright(Contour::Rectangle({1.3f, 2.1f}, 0.14f), 0, 0),
                    At(middle + Vec3(x, 0.63f, 0.6f)) * Turned(Right, -90));
    }
    for (float x : {Low.x - Wall, High.x + Wall}) {
        for (float z : {Low.z - Wall, High.z + Wall}) {
            outside.Add(material::Hull, Drum(0.34f, Top - Floor, 0.02f), At(x, Floor, z));
            outside.Add(material::Foot, Drum(0.4f, 1.1f, 0.04f), At(x, Floor - 0.7f, z));
            outside.Add(material::Orange, Drum(0.355f, 0.14f, 0.01f), At(x, Top - 0.2f, z));
        }
    }
    // Ceiling with beams and strips of light.
    Vec2 room(High.x - Low.x, High.z - Low.z);
    inside.Add(material::Hull, Rimmed(Upright(Contour::Rectangle(room, 0), 0, 0), 1.0f),
               At(middle - Vec3(0, 0.004f, 0)) * Turned(Right, 90));
    for (float z : {-2.6f, 0.0f, 2.6f}) {
        inside.Add(material::Hull, Box({room.x, 0.3f, 0.24f}, 0.05f), At(middle + Vec3(0, -0.15f, z + 1.3f)));
        for (float x : {-2.4f, 2.4f})
            inside.Add(material::Lamp, Box({3, 0.04f, 0.14f}, 0.015f), At(middle + Vec3(x, -0.04f, z)));
    }
}

/// A steel bar with a jaw at its end, upright in front of a board.
void AddWrench(ModelPart& part, const Mat4& at, float length) {
    part.Add(material::Metal,
             Upright(Contour::Rectangle({length * 0.12f, length * 0.8f}, 0.01f), 0.02f, 0.006f), at);
    Contour jaw = Contour::Rectangle({length * 0.1f, length * 0.12f}, 0).Moved({0, length * 0.06f});
    part.Add(material::Metal,
             Upright(Contour::Circle(length * 0.13f), 0.024f, 0.006f, std::array{jaw.Hole()}),
             at * At(0, length * 0.45f, 0));
    part.Add(material::Orange,
             Upright(Contour::Rectangle({length * 0.15f, length * 0.3f}, 0.014f), 0.03f, 0.01f),
             at * At(0, -length * 0.28f, 0));
}

// A mechanic's tools and parts. None of them stands on the floor, where vehicles need the room.
void AddWorkshop(ModelPart& part) {
    auto on = [](const Side& side, float x, float y) {
        return At(side.middle) * Turned(Up, side.turn + 180) * At(x, y, 0.005f);
    };
    // Painted stripes run along the walls.
    for (const Side& side : Sides) {
        float y = 0.75f;
        for (float high : {0.3f, 0.16f, 0.08f}) {
            part.Add(material::Orange, Upright(Contour::Rectangle({side.width, high}, 0), 0.004f, 0),
                     on(side, 0, y + high / 2));
            y += high + 0.09f;
        }
    }

    Mat4 board = on(Sides[0], 0.6f, 2.25f);
    part.Add(material::Hull, Upright(Contour::Rectangle({3, 1.2f}, 0.08f), 0.04f, 0.015f), board);
    for (int i = 0; i < 6; i++)
        AddWrench(part, board * At(-1.15f + 0.3f * float(i), -0.05f, 0.045f), 0.85f - 0.09f * float(i));
    part.Add(material::Rubber, Ring(0.27f, 0.045f), board * At(1, 0.05f, 0.09f) * Turned(Right, 90));
    part.Add(material::Rubber, Ring(0.2f, 0.045f), board * At(1, 0.05f, 0.11f) * Turned(Right, 90));

    // Spare tyres on the back wall, boxes and tins on shelves
    for (float x : {-3.5f, -2.55f}) {
        Mat4 wheel = on(Sides[2], x, 2.35f) * Turned(Right, 90);
        part.Add(material::Rubber,
                 Lathe(Contour::Profile({{0.24f, 0},
                                         {0.42f, 0, 0.06f},
                                         {0.42f, 0.26f, 0.06f},
                                         {0.24f, 0.26f, 0.02f},
                                         {0.24f, 0.2f}})),
                 wheel);
        part.Add(material::Hull, Drum(0.25f, 0.2f, 0.02f), wheel);
        part.Add(material::Orange, Drum(0.08f, 0.24f, 0.02f), wheel);
    }
    for (const Side& side : {Sides[1], Sides[2]}) {
        Mat4 shelf = on(side, side.width / 2 - 2.2f, 2.3f);
        part.Add(material::Hull, Box({3.2f, 0.05f, 0.42f}, 0.015f), shelf * At(0, 0, 0.21f));
        part.Add(material::Orange, Box({3.2f, 0.06f, 0.02f}, 0.008f), shelf * At(0, 0, 0.42f));
        float x = -1.45f;
        for (float wide : {0.5f, 0.3f, 0.24f, 0.6f, 0.24f, 0.44f}) {
            float high = 0.2f + 0.5f * std::abs(wide - 0.42f);
            Mat4 at = shelf * At(x + wide / 2, 0.025f, 0.2f);
            if (wide < 0.27f) {
                part.Add(material::Orange, Drum(0.11f, 0.3f, 0.02f), at);
                part.Add(material::Dark, Drum(0.05f, 0.36f, 0.015f), at);
            } else {
                part.Add(material::White, Box({wide - 0.04f, high, 0.32f}, 0.03f), at * At(0, high / 2, 0));
                part.Add(material::Dark, Box({wide - 0.03f, 0.035f, 0.33f}, 0.01f),
                         at * At(0, high * 0.75f, 0));
            }
            x += wide + 0.08f;
        }
    }

    // A crane for heavy loads. It hangs under the roof, where it isn't in the way of the camera behind a
    // departing vehicle.
    constexpr float Rail = High.y - 0.62f, X = 1.6f, Trolley = 2.4f, Long = High.z - Low.z;
    part.Add(material::Orange, Box({0.16f, 0.3f, Long}, 0.03f), At(X, Rail, HallMiddle.z));
    part.Add(material::Orange, Box({0.34f, 0.05f, Long}, 0.015f), At(X, Rail - 0.15f, HallMiddle.z));
    part.Add(material::Dark, Box({0.44f, 0.34f, 0.5f}, 0.05f), At(X, Rail - 0.28f, Trolley));
    part.Add(material::Rubber, Drum(0.018f, 0.7f, 0), At(X, Rail - 1.1f, Trolley));
    part.Add(material::Orange, Box({0.2f, 0.2f, 0.12f}, 0.04f), At(X, Rail - 1.1f, Trolley));
    part.Add(
        material::Metal,
        Tube(Bent({{0, 0, 0}, {0, -0.12f, 0}, {0.12f, -0.2f, 0}, {0, -0.32f, 0}, {-0.1f, -0.22f, 0}}, 0.08f),
             0.025f),
        At(X, Rail - 1.18f, Trolley));

    // Warning stripes at the exit.
    constexpr int Stripes = 12;
    constexpr float Step = 2 * DoorHalf / Stripes;
    for (int i = 0; i < Stripes; i++) {
        MeshData stripe;
        Join(stripe, Upright(Contour::Outline({{0, 0}, {Step / 2, 0}, {Step, 0.3f}, {Step / 2, 0.3f}}), 0, 0),
             Turned(Right, -90));
        part.Add(material::Orange, stripe,
                 At(HallMiddle.x - DoorHalf + Step * (float(i) - 0.25f), Floor + 0.006f, Low.z + 0.34f));
    }
}

void AddFloor(ModelPart& outside, ModelPart& inside) {
    Vec2 size(High.x - Low.x, High.z - Low.z);
    outside.Add(material::Stone,
                Plain({Low.x - Wall, -0.5f, Low.z - Wall}, {High.x + Wall, Floor - 0.06f, High.z + Wall}));
    for (int x = 0; x < 3; x++) {
        for (int z = 0; z < 3; z++) {
            MeshData plate;
            Join(plate, Upright(Contour::Rectangle(size / 3.0f - Vec2(Gap), 0.09f), 0.05f, 0.03f),
                 Turned(Right, -90));
            inside.Add(material::Deck, plate,
                       At(Low.x + size.x * (float(x) + 0.5f) / 3, Floor - 0.05f,
                          Low.z + size.y * (float(z) + 0.5f) / 3));
        }
    }
    // The ramp to the outside, between orange edges.
    Mat4 ramp = At(HallMiddle.x, Floor, Low.z - Wall - 0.1f) * Turned(Up, 180) * Turned(Right, RampSlope);
    outside.Add(material::Foot, Plain({-DoorHalf, -0.3f, -0.2f}, {DoorHalf, 0, RampLength}), ramp);
    for (int i = 0; i < 6; i++)
        outside.Add(material::Deck, Box({2 * DoorHalf - 0.5f, 0.03f, 0.12f}, 0.01f),
                    ramp * At(0, 0, 0.2f + 0.27f * float(i)));
    for (float x : {-1.0f, 1.0f})
        outside.Add(material::Orange, Box({0.14f, 0.06f, RampLength - 0.02f}, 0.02f),
                    ramp * At(x * (DoorHalf - 0.09f), 0, RampLength / 2));
}

/// The picture on the desk's screen: a sweeper, beside a list of vehicles.
void AddOrderPicture(ModelPart& desk, const Mat4& at) {
    Coarse finer(0.0002f); // the player who orders stands close to it, so small discs need more corners
    auto show = [&](const char* paint, const Contour& shape, Vec2 place, int layer) {
        desk.Add(paint, Upright(shape.Moved(place), 0, 0), at * At(0, 0, 0.002f * float(layer)));
    };
    auto bar = [](float width, float height, float round = 0.008f) {
        return Contour::Rectangle({width, height}, round);
    };
    show(material::OrangeLamp, bar(0.88f, 0.05f), {0, 0.235f}, 0);
    show(material::Dark, bar(0.5f, 0.4f, 0.03f), {0.19f, -0.03f}, 0);
    // The sweeper: its body, then its cab, visor, an orange line and wheels.
    show(material::White, bar(0.34f, 0.1f, 0.035f), {0.19f, -0.02f}, 1);
    show(material::White, bar(0.15f, 0.14f, 0.05f), {0.26f, 0.07f}, 1);
    show(material::OrangeLamp, bar(0.09f, 0.06f, 0.025f), {0.27f, 0.08f}, 2);
    show(material::OrangeLamp, bar(0.34f, 0.014f, 0), {0.19f, -0.03f}, 2);
    for (float x : {0.08f, 0.3f}) {
        show(material::Foot, Contour::Circle(0.05f), {x, -0.08f}, 3);
        show(material::White, Contour::Circle(0.022f), {x, -0.08f}, 4);
    }
    show(material::OrangeLamp, bar(0.2f, 0.045f, 0.02f), {0.19f, -0.18f}, 1);
    for (int row = 0; row < 4; row++) {
        float y = 0.13f - 0.105f * float(row);
        show(row ? material::Dark : material::OrangeLamp, bar(0.34f, 0.085f, 0.02f), {-0.26f, y}, 0);
        show(material::White, Contour::Circle(0.024f), {-0.13f, y}, 1);
        show(material::White, bar(0.15f - 0.02f * float(row % 3), 0.018f), {-0.27f, y}, 1);
    }
}

void AddDesk(Model& model) {
    Coarse finer(0.0008f); // players stand right in front of it, so curves need more corners
    ModelPart& desk = model.Part("Order desk", {1.15f, Floor, -3.1f}, AxisTurn(Up, 45));
    desk.Add(material::Foot, Extrude(Contour::Rectangle({0.9f, 0.5f}, 0.14f), 0.12f, 0.03f));
    desk.Add(material::Hull, Extrude(Contour::Rectangle({0.74f, 0.36f}, 0.12f), 0.95f, 0.03f),
             At(0, 0.1f, 0));
    desk.Add(material::Orange, Extrude(Contour::Rectangle({0.77f, 0.39f}, 0.13f), 0.06f, 0.012f),
             At(0, 0.9f, 0));
    Mat4 screen = At(0, 1.36f, 0.06f) * Turned(Right, -24);
    desk.Add(material::Hull, Upright(Contour::Rectangle({1.1f, 0.72f}, 0.12f), 0.1f, 0.04f),
             screen * At(0, 0, -0.08f));
    desk.Add(material::Hull, Upright(Contour::Rectangle({1.1f, 0.72f}, 0.12f), 0.02f, 0.015f),
             screen * At(0, 0, -0.08f) * Turned(Up, 180));
    desk.Add(material::Screen, Upright(Contour::Rectangle({0.96f, 0.58f}, 0.08f), 0.01f, 0.004f),
             screen * At(0, 0, 0.02f));
    AddOrderPicture(desk, screen * At(0, 0, 0.033f));
    desk.SolidBox({0, 0.85f, 0}, {1.1f, 1.7f, 0.5f});
}

void AddPad(Model& model, ModelPart& outside) {
    outside.Add(material::Foot, Extrude(Contour::Rectangle({5, 9}, 0.5f), 0.36f, 0.05f),
                At(Pad - Vec3(0, 0.3f, 0)));
    for (float z : {-2.9f, 0.0f, 2.9f}) {
        MeshData plate;
        Join(plate, Upright(Contour::Rectangle({4.2f, 2.7f}, 0.2f), 0.02f, 0.015f), Turned(Right, -90));
        outside.Add(material::Deck, plate, At(Pad + Vec3(0, 0.055f, z)));
    }
    MeshData ring = Lathe(Contour::Profile({{1.55f, 0}, {1.55f, 0.006f}, {1.4f, 0.006f}, {1.4f, 0}}));
    outside.Add(material::Orange, ring, At(Pad + Vec3(0, 0.076f, 0)));
    for (float z : {-4.1f, 4.1f})
        outside.Add(material::Orange, Plain({-2, 0, -0.06f}, {2, 0.006f, 0.06f}),
                    At(Pad + Vec3(0, 0.062f, z)));
    AddSolid(model, "Pad", Pad - Vec3(2.5f, 0.3f, 4.5f), Pad + Vec3(2.5f, 0.07f, 4.5f));
    model.Part("Unload point", Pad);
}

/// Ramps at both ends of the pad, for places where the ground is lower. They rise only to y = 0, not to the
/// pad's top: fast vehicles got stuck where a higher ramp met the pad's edge. Players can also walk up. The
/// ramps end within the garage's footprint.
void AddPadRamps(Model& model, ModelPart& outside) {
    MeshData ramp =
        Extrude(Contour::Outline({{0, -0.59f}, {1.4f, -0.59f}, {0.95f, -0.12f, 0.05f}, {0, 0}}), 4.2f, 0);
    Deform(ramp, [](Vec3 p) { return Vec3(p.y - 2.1f, p.z, p.x); });
    for (float turn : {0.0f, 180.0f}) {
        Mat4 end = At(Pad) * Turned(Up, turn) * At(0, 0, 4.5f);
        outside.Add(material::Foot, ramp, end);
        for (float z : {0.14f, 0.36f, 0.58f, 0.8f})
            outside.Add(material::Deck, Box({3.7f, 0.012f, 0.12f}, 0.004f),
                        end * At(0, -0.126f * z, z) * Turned(Right, 7.2f));
        MeshData solid;
        Join(solid, ramp, end);
        model.Part("Pad ramp").SolidHull(std::move(solid));
    }
}

void AddCollector(Model& model, ModelPart& outside) {
    ModelPart& hood = model.Part("Collector hood", Hood);
    hood.Add(material::Hull, Lathe(Contour::Profile({{1.08f, -0.3f},
                                                     {1.16f, -0.32f, 0.03f},
                                                     {1.16f, -0.2f, 0.05f},
                                                     {0.56f, 0.02f, 0.1f},
                                                     {0.5f, 0.04f},
                                                     {0, 0.04f}})));
    hood.Add(material::Dark, Lathe(Contour::Profile({{0, 0}, {0.5f, -0.01f}, {1.08f, -0.3f}})),
             Scaled(1, 1, 1));
    hood.Add(material::OrangeLamp, Ring(1.1f, 0.028f), At(0, -0.31f, 0));
    hood.Add(material::Orange, Ring(0.9f, 0.03f), At(0, -0.1f, 0));
    ModelPart& bellows = model.Part("Collector bellows", Hood + Vec3(0, 0.435f, 0));
    bellows.Add(material::Rubber, Hose(std::array{Vec3(0, 0, 0), Vec3(0, -0.435f, 0)}, 0.46f, 0.087f));

    // A post next to the pad, its arm, and the pipe to the silo.
    constexpr float ArmY = 4.6f, PostX = -7.72f;
    outside.Add(material::Hull, Extrude(Contour::Rectangle({0.5f, 0.7f}, 0.16f), ArmY, 0.03f),
                At(PostX, 0, 0));
    outside.Add(material::Foot, Extrude(Contour::Rectangle({0.7f, 0.9f}, 0.18f), 0.9f, 0.05f),
                At(PostX, -0.3f, 0));
    outside.Add(material::Orange, Extrude(Contour::Rectangle({0.53f, 0.73f}, 0.17f), 0.14f, 0.012f),
                At(PostX, 3.7f, 0));
    outside.Add(material::Hull, Box({Pad.x - PostX + 1.1f, 0.5f, 0.74f}, 0.16f),
                At((Pad.x + PostX) / 2 + 0.2f, ArmY + 0.02f, 0));
    outside.Add(material::Foot, Drum(0.54f, 0.12f, 0.03f), At(Hood + Vec3(0, 0.4f, 0)));
    outside.Add(material::Hull, Tube(Bent({{Pad.x, ArmY, 0},
                                           {Pad.x, ArmY + 1, 0},
                                           {PostX, ArmY + 1.1f, 0.6f},
                                           {Silo.x, SiloHigh + 0.9f, Silo.z - 0.6f},
                                           {Silo.x, SiloHigh + 0.4f, Silo.z - 0.3f}},
                                          0.5f),
                                     0.2f));
    outside.Add(material::Lamp, Box({1.6f, 0.05f, 0.1f}, 0.02f), At(Pad.x - 1.4f, ArmY - 0.24f, 0));
    AddSolid(model, "Collector post", {PostX - 0.3f, 0, -0.4f}, {PostX + 0.3f, ArmY, 0.4f});
}

void AddSilo(Model& model, ModelPart& outside) {
    auto lathe = [&](const char* paint, std::initializer_list<Contour::Corner> profile) {
        outside.Add(paint, Lathe(Contour::Profile(profile)), At(Silo));
    };
    constexpr float R = SiloRadius;
    lathe(material::Foot, {{R + 0.16f, -0.3f}, {R + 0.16f, 0.34f, 0.05f}, {R, 0.36f}});
    lathe(material::Hull, {{R + 0.06f, 0.34f}, {R + 0.06f, SiloLow, 0.05f}, {R - 0.04f, SiloLow + 0.02f}});
    lathe(material::Glass, {{R, SiloLow}, {R, SiloHigh}});
    lathe(material::Orange, {{R + 0.08f, SiloHigh - 0.05f}, {R + 0.08f, SiloHigh + 0.07f}});
    lathe(material::Hull, {{R, SiloHigh},
                           {R + 0.14f, SiloHigh + 0.06f, 0.03f},
                           {R + 0.14f, SiloHigh + 0.2f, 0.1f},
                           {0.5f, SiloHigh + 0.55f, 0.3f},
                           {0, SiloHigh + 0.6f}});
    for (int i = 0; i < 6; i++)
        outside.Add(material::Hull, Box({0.12f, SiloHigh - SiloLow + 0.1f, 0.12f}, 0.03f),
                    At(Silo) * Turned(Up, 60 * float(i) + 30) * At(0, (SiloLow + SiloHigh) / 2, R + 0.02f));
    // Two belts leave at the silo's back.
    outside.Add(material::Hull, Extrude(Contour::Rectangle({2.2f, 0.9f}, 0.2f), 1.65f, 0.1f),
                At(Silo.x, -0.1f, Silo.z + 1.3f));
    outside.Add(material::Orange, Extrude(Contour::Rectangle({2.23f, 0.93f}, 0.2f), 0.07f, 0.012f),
                At(Silo.x, 1.36f, Silo.z + 1.3f));
    for (float x : {-0.55f, 0.55f}) {
        Mat4 at = At(Silo.x + x, 1.12f, Silo.z + 1.74f);
        Contour opening = Contour::Rectangle({0.82f, 0.62f}, 0.16f);
        outside.Add(material::Foot, Frame(opening, 0.08f, 0.1f, 0.03f), at * At(0, 0, -0.04f));
        for (int i = 0; i < 5; i++)
            outside.Add(material::Rubber, Box({0.15f, 0.58f, 0.012f}, 0.004f),
                        at * At(0.164f * (float(i) - 2), 0.02f, i % 2 ? 0.02f : 0.03f));
    }
    AddSolid(model, "Silo", Silo - Vec3(R, 0, R), Silo + Vec3(R, 5.6f, R));
    AddSolid(model, "Silo outfeed", Silo + Vec3(-1.1f, 0, 0.85f), Silo + Vec3(1.1f, 1.55f, 1.75f));
    model.Part("Silo dust", Silo + Vec3(0, SiloHigh - 1.15f, 0))
        .Add(material::Dust, Drum(R - 0.03f, 4.4f, 0.03f), At(0, -4.4f, 0));
}

void Make(Model& model) {
    Coarse coarse(0.006f);
    ModelPart& outside = model.Part("Garage (outside)");
    ModelPart& inside = model.Part("Garage (inside)");
    inside.castsShadow = false;
    AddHall(outside, inside);
    AddFloor(outside, inside);
    AddWorkshop(inside);
    AddDesk(model);
    AddPad(model, outside);
    AddPadRamps(model, outside);
    AddCollector(model, outside);
    AddSilo(model, outside);
    ModelPart& halo = model.Part("Halo", HallMiddle + Vec3(0, 0.012f, 0));
    MeshData line;
    Contour spot = Contour::Rectangle({3.7f, 7.7f}, 0.8f);
    Join(line, Frame(spot, 0.09f, 0.012f, 0), Turned(Right, -90));
    halo.Add(material::OrangeLamp, line);

    constexpr float D = Wall;
    AddSolid(model, "Deck", {Low.x - D, -0.3f, Low.z - D}, {High.x + D, Floor, High.z + D});
    AddSolid(model, "Hall left wall", {Low.x - D, Floor, Low.z}, {Low.x, Top, High.z});
    AddSolid(model, "Hall right wall", {High.x, Floor, Low.z}, {High.x + D, Top, High.z});
    AddSolid(model, "Hall back wall", {Low.x - D, Floor, High.z}, {High.x + D, Top, High.z + D});
    AddSolid(model, "Hall front left", {Low.x - D, Floor, Low.z - D}, {HallMiddle.x - DoorHalf, Top, Low.z});
    AddSolid(model, "Hall front right", {HallMiddle.x + DoorHalf, Floor, Low.z - D},
             {High.x + D, Top, Low.z});
    AddSolid(model, "Hall front top", {HallMiddle.x - DoorHalf, Floor + DoorHeight, Low.z - D},
             {HallMiddle.x + DoorHalf, Top, Low.z});
    AddSolid(model, "Hall roof", {Low.x - D, Top, Low.z - D}, {High.x + D, Top + 0.4f, High.z + D});
    MeshData ramp;
    Join(ramp, Plain({-DoorHalf, -0.3f, -0.2f}, {DoorHalf, 0, RampLength}),
         At(HallMiddle.x, Floor, Low.z - D - 0.1f) * Turned(Up, 180) * Turned(Right, RampSlope));
    model.Part("Ramp").SolidHull(std::move(ramp));

    for (size_t i = 0; i < std::size(Bays); i++)
        model.Part("Bay " + std::to_string(i + 1), Bays[i], AxisTurn(Up, 180)); // vehicles drive out forwards
    for (ModelPart& part : model.parts) part.fewTriangles = true;
    for (ModelPart* part : {&outside, &inside}) OnePaint(*part);
    model.onFloor = true;
}

int SlotOf(const MeshRenderer& renderer, std::string_view path) {
    auto wanted = Resources::Load<Material>(path);
    for (size_t i = 0; i < renderer.materials.size(); i++) {
        if (renderer.materials[i] == wanted) return int(i);
    }
    return -1;
}

void Dress(SceneObject& root) {
    auto& garage = root.Add<VaelGarage>();
    garage.bays = NumberedParts(root, "Bay");
    SceneObject& desk = PartOf(root, "Order desk");
    garage.orderDesk = desk.Get<BoxCollider>();
    desk.Add<GarageInteraction>();
    garage.unloadPoint = &PartOf(root, "Unload point");
    garage.collectorHood = &PartOf(root, "Collector hood");
    garage.collectorBellows = &PartOf(root, "Collector bellows");
    MeshRenderer& hood = ShownPart(root, "Collector hood");
    garage.hoodRenderer = &hood;
    garage.hoodLightSlot = SlotOf(hood, material::OrangeLamp);
    garage.siloDust = &PartOf(root, "Silo dust");
    MeshRenderer& halo = ShownPart(root, "Halo");
    garage.halo = &halo;
    garage.haloLightSlot = SlotOf(halo, material::OrangeLamp);
    // Lit evenly until `VaelGarageLights` switches on the hall's lamps, which burn only near the camera.
    ShownPart(root, "Garage (inside)").options.roomSides = side::All;
}

} // namespace

void RegisterGarageModel() { RegisterModel("Vael/Machines/Garage", "models/vehicles", Make, Dress); }
