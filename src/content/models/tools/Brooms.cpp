#include "content/models/tools/ToolModels.h"
#include "content/models/tools/ToolParts.h"

namespace {

constexpr float BristleLength = 0.08f;
constexpr float Joint = 0.192f; // height of the ball joint on which the handle leans

struct Broom {
    // The bristles' width and depth on the ground, and the length of the whole broom when it stands upright,
    // in metres.
    float width, depth, length;
    int columns, rows; // tufts across the width, and from front to back
    int tanks;         // tanks on each side of the joint
    float shaft;       // radius
    bool rollers = false, lamps = false;
    float bar = 0; // length of the bar on top, to push with both hands; 0: a straight handle
};

// A section through the head from front to back.
Contour HeadSection(float depth, float grow) {
    float low = depth * 0.46f + grow, high = depth * 0.34f + grow;
    return Contour::Outline({{-low, 0.092f - grow, 0.008f},
                             {low, 0.092f - grow, 0.008f},
                             {low, 0.108f, 0.01f},
                             {high, 0.134f + grow, 0.016f},
                             {-high, 0.134f + grow, 0.016f},
                             {-low, 0.108f, 0.01f}});
}

MeshData Across(const Contour& section, float from, float to, float round) {
    Vec3 line[] = {{from, 0, 0}, {to, 0, 0}};
    return Sweep(section, line, round);
}

void AddHead(Model& model, const Broom& broom) {
    ModelPart& head = model.Root();
    float half = broom.width / 2, depth = broom.depth;
    head.Add(material::Bristle, Tufts({broom.width, depth}, broom.columns, broom.rows, BristleLength));
    head.Add(material::Dark, Box({broom.width - 0.008f, 0.026f, depth * 0.9f}, 0.007f), At(0, 0.083f, 0));
    head.Add(material::White, Across(HeadSection(depth, 0), -half + 0.01f, half - 0.01f, 0.004f));
    head.AddBoth(material::Orange, Across(HeadSection(depth, 0.004f), half - 0.034f, half + 0.006f, 0.006f),
                 Mat4(1));
    for (float z : {-0.25f, 0.25f})
        head.AddBoth(material::Metal, Bolt(0.0075f),
                     At(half + 0.004f, 0.108f, z * depth) * Turned(Forward, -90));
    for (float side : {-1.0f, 1.0f}) { // bumpers at the front and the back
        Vec3 line[] = {{-half + 0.036f, 0.1f, side * depth * 0.46f},
                       {half - 0.036f, 0.1f, side * depth * 0.46f}};
        head.Add(material::Rubber, Tube(line, 0.0065f));
    }
}

// Tanks on both sides of the joint show the dust that has been swept up, also from above.
void AddTanks(Model& model, const Broom& broom) {
    ModelPart& head = model.Root();
    float from = 0.056f, each = (broom.width / 2 - 0.04f - from) / float(broom.tanks);
    Vec2 size(each - 0.014f, broom.depth * 0.52f);
    Contour frame = Contour::Rectangle(size + 0.01f, 0.02f),
            opening = Contour::Rectangle(size - 0.008f, 0.012f).Hole();
    for (int i = 0; i < broom.tanks; i++) {
        for (float side : {-1.0f, 1.0f}) {
            float x = side * (from + each * (float(i) + 0.5f));
            AddTank(model, Contour::Rectangle(size, 0.016f), 0.044f, At(x, 0.131f, 0));
            for (float y : {0.13f, 0.167f})
                head.Add(material::Dark, Extrude(frame, 0.01f, 0.003f, {&opening, 1}), At(x, y, 0));
            for (float end : {-1.0f, 1.0f}) {
                for (float corner : {-1.0f, 1.0f})
                    head.Add(material::Dark, Drum(0.0045f, 0.04f, 0.001f),
                             At(x + corner * (size.x / 2 - 0.003f), 0.133f, end * (size.y / 2 - 0.003f)));
                head.Add(material::Orange, Box({0.02f, 0.009f, 0.014f}, 0.003f),
                         At(x, 0.176f, end * (size.y / 2 + 0.001f))); // clips
            }
        }
    }
}

void AddHandle(Model& model, const Broom& broom) {
    ModelPart& head = model.Root();
    head.Add(material::Dark,
             Lathe(Contour::Profile({{0, 0},
                                     {0.05f, 0, 0.004f},
                                     {0.048f, 0.012f, 0.006f},
                                     {0.026f, 0.026f, 0.012f},
                                     {0.02f, 0.05f, 0.002f},
                                     {0, 0.05f}})),
             At(0, 0.13f, 0));
    head.Add(material::Metal, Ball(0.0235f), At(0, Joint, 0));

    ModelPart& handle = model.Part("Broom_Handle", {0, Joint, 0});
    float r = broom.shaft, top = broom.length - Joint, split = top * 0.46f, grip = 0.26f;
    handle.Add(material::Orange, Lathe(Contour::Profile({{0.02f, 0.006f},
                                                         {0.031f, 0.006f, 0.003f},
                                                         {0.031f, 0.03f, 0.008f},
                                                         {r + 0.006f, 0.06f, 0.01f},
                                                         {r + 0.006f, 0.1f, 0.003f},
                                                         {r - 0.002f, 0.1f}})));
    handle.Add(material::White, Drum(r, split - 0.05f, 0.002f), At(0, 0.05f, 0));
    for (float y : {0.125f, 0.14f})
        handle.Add(material::Orange, Drum(r + 0.0006f, 0.008f, 0.0005f), At(0, y, 0));
    // The upper half slides into the lower one, held by a clamp.
    handle.Add(material::Dark,
               Lathe(Contour::Profile({{0, -0.03f},
                                       {r + 0.005f, -0.03f, 0.003f},
                                       {r + 0.007f, 0.03f, 0.004f},
                                       {r, 0.042f, 0.003f},
                                       {0, 0.042f}})),
               At(0, split, 0));
    handle.Add(material::Dark, Box({0.012f, 0.034f, 0.024f}, 0.003f), At(r + 0.009f, split, 0));
    handle.Add(material::Orange, Box({0.009f, 0.062f, 0.016f}, 0.004f),
               At(r + 0.019f, split + 0.012f, 0) * Turned(Forward, -5));
    handle.Add(material::Metal, Bolt(0.006f), At(r + 0.009f, split - 0.008f, 0.012f) * Turned(Right, 90));
    handle.Add(material::Metal, Drum(r - 0.003f, top - split - 0.06f, 0.002f), At(0, split, 0));
    MeshData cap =
        Lathe(Contour::Profile({{0, 0}, {r + 0.005f, 0, 0.003f}, {r + 0.005f, 0.018f, 0.009f}, {0, 0.028f}}));
    if (broom.bar == 0) {
        handle.Add(material::Rubber, RibbedGrip(r + 0.002f, grip), At(0, top - grip - 0.028f, 0));
        handle.Add(material::Orange, cap, At(0, top - 0.028f, 0));
        return;
    }
    float axis = top - r - 0.01f, each = 0.15f;
    Mat4 middle = At(0, axis, 0) * Turned(Forward, -90);
    handle.Add(material::Metal, Drum(r - 0.003f, broom.bar - 0.04f, 0.002f),
               middle * At(0, 0.02f - broom.bar / 2, 0));
    handle.Add(material::Orange, Drum(r + 0.009f, 0.07f, 0.007f), middle * At(0, -0.035f, 0));
    handle.Add(material::Dark, Drum(r + 0.006f, 0.05f, 0.006f), At(0, axis - 0.075f, 0));
    handle.AddBoth(material::Rubber, RibbedGrip(r + 0.001f, each),
                   middle * At(0, broom.bar / 2 - 0.028f - each, 0));
    handle.AddBoth(material::Orange, cap, middle * At(0, broom.bar / 2 - 0.028f, 0));
}

// Small wheels at both ends keep a wide head level.
void AddRollers(Model& model, const Broom& broom) {
    ModelPart& head = model.Root();
    float x = broom.width / 2 + 0.026f, radius = 0.036f;
    for (float z : {-0.2f, 0.2f}) {
        Mat4 axle = At(x, radius, z * broom.depth) * Turned(Forward, 90);
        head.AddBoth(
            material::Rubber,
            Lathe(Contour::Profile(
                {{0.02f, -0.011f}, {radius, -0.011f, 0.005f}, {radius, 0.011f, 0.005f}, {0.02f, 0.011f}})),
            axle);
        head.AddBoth(material::Orange, Drum(0.022f, 0.02f, 0.004f), axle * At(0, -0.01f, 0));
        head.AddBoth(material::Metal, Bolt(0.008f), axle * Turned(Forward, 180) * At(0, 0.009f, 0));
    }
    head.AddBoth(material::Dark, Box({0.022f, 0.05f, broom.depth * 0.62f}, 0.008f),
                 At(x - 0.004f, 0.088f, 0));
}

void AddLamps(Model& model, const Broom& broom) {
    for (float side : {-0.55f, 0.55f}) {
        Mat4 place = At(side * broom.width / 2, 0.122f, broom.depth * 0.42f) * Turned(Right, 62);
        model.Root().Add(material::Dark, Extrude(Contour::Rectangle({0.12f, 0.034f}, 0.014f), 0.02f, 0.005f),
                         place);
        model.Root().Add(material::Lamp, Extrude(Contour::Rectangle({0.1f, 0.018f}, 0.008f), 0.004f, 0.002f),
                         place * At(0, 0.0185f, 0));
    }
}

void Make(Model& model, const Broom& broom) {
    AddHead(model, broom);
    AddTanks(model, broom);
    AddHandle(model, broom);
    if (broom.rollers) AddRollers(model, broom);
    if (broom.lamps) AddLamps(model, broom);
    model.onFloor = true;
}

} // namespace

void MakeHouseholdBroom(Model& model) {
    Make(model, {.width = 0.4f,
                 .depth = 0.14f,
                 .length = 1.4f,
                 .columns = 22,
                 .rows = 6,
                 .tanks = 1,
                 .shaft = 0.0155f});
}
void MakeWideBroom(Model& model) {
    Make(model, {.width = 0.7f,
                 .depth = 0.18f,
                 .length = 1.44f,
                 .columns = 28,
                 .rows = 6,
                 .tanks = 2,
                 .shaft = 0.017f,
                 .rollers = true,
                 .bar = 0.5f});
}
void MakeExtraWideBroom(Model& model) {
    Make(model, {.width = 1.1f,
                 .depth = 0.24f,
                 .length = 1.48f,
                 .columns = 36,
                 .rows = 6,
                 .tanks = 3,
                 .shaft = 0.0185f,
                 .rollers = true,
                 .lamps = true,
                 .bar = 0.56f});
}
