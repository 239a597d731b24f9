#include "content/kit/Sculpture.h"
#include "content/models/tools/ToolModels.h"
#include "content/models/tools/ToolParts.h"

// Degrees at which the toothbrush's handle rises from the ground, which leaves room for a glove. The hand
// brush's rises 8 degrees less.
namespace {
constexpr float Rise = 33;
}

// The first tool of every new player: a toothbrush for very large teeth.
void MakeToothbrush(Model& model) {
    ModelPart& brush = model.Root();
    constexpr float Bristles = 0.017f;
    brush.Add(material::Bristle, Tufts({0.045f, 0.024f}, 8, 4, Bristles));
    brush.Add(material::Orange, Tufts({0.012f, 0.02f}, 2, 3, Bristles + 0.0015f), At(0.026f, -0.0005f, 0));

    // Everything behind the neck is placed along the handle's own x axis, which points away from the head.
    Mat4 handle = At(-0.034f, 0.026f, 0) * Turned(Forward, -Rise) * Turned(Up, 180);
    auto along = [&](float x, float y = 0) { return TransformPoint(handle, {x, y, 0}); };
    Sculpture body;
    body.Add(Block({0, 0.0205f, 0}, {0.062f, 0.009f, 0.03f}, 0.0042f));
    body.Add(Limb({-0.022f, 0.021f, 0}, 0.0055f, along(0.03f), 0.0065f), 0.012f);
    body.Add(Limb(along(0.03f), 0.0065f, along(0.062f), 0.0125f), 0.012f);
    body.Add(Limb(along(0.062f), 0.0125f, along(0.086f), 0.0135f), 0.01f);
    brush.Add(material::White, body.Mesh(0.0014f));

    brush.Add(material::Orange,
              Lathe(Contour::Profile({{0, 0}, {0.0155f, 0, 0.002f}, {0.0155f, 0.009f, 0.002f}, {0, 0.009f}})),
              handle * Turned(Forward, -90) * At(0, 0.08f, 0));
    // The tank is between the neck and the grip. It fills up from the end near the head.
    AddTank(model, Contour::Circle(0.0125f), 0.056f, handle * Turned(Forward, -90) * At(0, 0.088f, 0));
    for (float turn : {0.0f, 120.0f, 240.0f}) {
        brush.Add(material::Dark, Box({0.0035f, 0.058f, 0.005f}, 0.0015f),
                  handle * Turned(Forward, -90) * At(0, 0.116f, 0) * Turned(Up, turn) * At(0.0128f, 0, 0));
    }
    brush.Add(material::Orange, Drum(0.0155f, 0.008f, 0.002f),
              handle * Turned(Forward, -90) * At(0, 0.142f, 0));
    brush.Add(material::Rubber, RibbedGrip(0.0145f, 0.118f),
              handle * Turned(Forward, -90) * At(0, 0.149f, 0));
    brush.Add(material::White,
              Lathe(Contour::Profile({{0, 0},
                                      {0.0165f, 0, 0.002f},
                                      {0.0165f, 0.012f, 0.004f},
                                      {0.009f, 0.022f, 0.005f},
                                      {0, 0.022f}})),
              handle * Turned(Forward, -90) * At(0, 0.266f, 0));
    Mat4 ring = handle * Turned(Forward, -90) * At(0, 0.296f, 0) * Turned(Right, 90);
    brush.Add(material::Metal, Ring(0.011f, 0.0018f), ring);
    model.onFloor = true;
}

// A brush that fits in the palm of a hand.
void MakeNailbrush(Model& model) {
    ModelPart& brush = model.Root();
    constexpr float Bristles = 0.022f;
    Contour outline = Contour::Rectangle({0.088f, 0.05f}, 0.022f);
    brush.Add(material::Bristle, Tufts({0.08f, 0.045f}, 11, 6, Bristles));
    brush.Add(material::Dark, Extrude(outline, 0.008f, 0.003f), At(0, Bristles - 0.001f, 0));
    AddTank(model, Contour::Rectangle({0.084f, 0.046f}, 0.02f), 0.016f, At(0, 0.028f, 0));

    brush.Add(material::White, Extrude(Contour::Rectangle({0.09f, 0.052f}, 0.023f), 0.012f, 0.005f),
              At(0, 0.042f, 0));
    Sculpture grip; // with hollows for the thumb and the fingers
    grip.Add(Block({0, 0.056f, 0}, {0.066f, 0.012f, 0.038f}, 0.0055f));
    grip.Add(Limb({-0.022f, 0.072f, 0}, 0.013f, {0.022f, 0.072f, 0}, 0.013f), 0.016f);
    for (float side : {-1.0f, 1.0f})
        grip.Cut(Limb({-0.02f, 0.0665f, side * 0.03f}, 0.014f, {0.02f, 0.0665f, side * 0.03f}, 0.014f),
                 0.006f);
    brush.Add(material::Orange, grip.Mesh(0.0014f));
    Sculpture pad; // ribbed, on top
    pad.Add(Limb({-0.019f, 0.0735f, 0}, 0.0128f, {0.019f, 0.0735f, 0}, 0.0128f));
    pad.Fold([](Vec3 p) { return 0.0006f * Wave(p.x, 0.0065f); }, 0.0006f);
    pad.Keep(Behind({0, 0.0765f, 0}, -Up), 0.002f);
    brush.Add(material::Rubber, pad.Mesh(0.0012f));
    brush.AddBoth(material::Metal, Bolt(0.0035f), At(0.038f, 0.0535f, 0));
    model.onFloor = true;
}

void MakeHandBrush(Model& model) {
    ModelPart& brush = model.Root();
    constexpr float Bristles = 0.04f;
    brush.Add(material::Bristle, Tufts({0.12f, 0.06f}, 12, 6, Bristles));
    Contour outline = Contour::Rectangle({0.124f, 0.058f}, 0.018f);
    brush.Add(material::Dark, Extrude(outline, 0.012f, 0.004f), At(0, Bristles - 0.002f, 0));
    AddTank(model, Contour::Rectangle({0.116f, 0.05f}, 0.015f), 0.024f, At(0, Bristles + 0.009f, 0));
    brush.Add(material::White, Extrude(outline, 0.016f, 0.006f), At(0, Bristles + 0.031f, 0));
    brush.AddBoth(material::Metal, Bolt(0.0055f), At(0.047f, Bristles + 0.046f, 0.016f));
    brush.AddBoth(material::Metal, Bolt(0.0055f), At(0.047f, Bristles + 0.046f, -0.016f));

    Mat4 handle = At(0.036f, Bristles + 0.044f, 0) * Turned(Forward, Rise - 8) *
                  Turned(Forward, -90); // its y axis leads to the hand
    auto along = [&](float y) { return TransformPoint(handle, {0, y, 0}); };
    Sculpture neck;
    neck.Add(Block({0.012f, Bristles + 0.045f, 0}, {0.07f, 0.012f, 0.034f}, 0.0055f));
    neck.Add(Limb({0.01f, Bristles + 0.046f, 0}, 0.011f, along(0.05f), 0.0125f), 0.018f);
    neck.Add(Limb(along(0.05f), 0.0125f, along(0.075f), 0.015f), 0.01f);
    brush.Add(material::Orange, neck.Mesh(0.0022f));
    brush.Add(material::Rubber, RibbedGrip(0.0165f, 0.13f), handle * At(0, 0.072f, 0));
    brush.Add(material::Orange,
              Lathe(Contour::Profile({{0, 0}, {0.019f, 0, 0.002f}, {0.019f, 0.012f, 0.006f}, {0, 0.02f}})),
              handle * At(0, 0.2f, 0));
    model.onFloor = true;
}

// The tool for placing buildings: a body like a camera's, with a nozzle, a screen and a pistol grip.
void MakeBuildingTool(Model& model) {
    ModelPart& tool = model.Root();
    Contour side = Contour::Outline({{-0.1f, -0.03f, 0.012f},
                                     {0.075f, -0.03f, 0.012f},
                                     {0.105f, -0.008f, 0.012f},
                                     {0.105f, 0.034f, 0.018f},
                                     {0.05f, 0.052f, 0.02f},
                                     {-0.085f, 0.052f, 0.018f},
                                     {-0.1f, 0.036f, 0.012f}});
    // Outlines are drawn as seen from the right: x leads ahead, along the model's z, and y up.
    Mat4 upright = Mat4(Vec4(0, 0, 1, 0), Vec4(-1, 0, 0, 0), Vec4(0, 1, 0, 0), Vec4(0, 0, 0, 1));
    auto slab = [&](const char* of, const Contour& outline, float thickness, float round, float x = 0) {
        tool.Add(of, Extrude(outline, thickness, round), At(x + thickness / 2, 0, 0) * upright);
    };
    slab(material::White, side, 0.066f, 0.01f);
    Contour cheek = Contour::Outline({{-0.078f, -0.012f, 0.008f},
                                      {0.05f, -0.012f, 0.008f},
                                      {0.07f, 0.004f, 0.008f},
                                      {0.07f, 0.02f, 0.008f},
                                      {0.045f, 0.034f, 0.008f},
                                      {-0.078f, 0.034f, 0.008f}});
    slab(material::Orange, cheek, 0.074f, 0.003f);
    Contour grip = Contour::Outline({{-0.088f, -0.15f, 0.012f},
                                     {-0.045f, -0.155f, 0.014f},
                                     {-0.02f, -0.025f, 0.01f},
                                     {-0.062f, -0.02f, 0.01f}});
    slab(material::Dark, grip, 0.036f, 0.01f);
    Contour pad = Contour::Outline({{-0.08f, -0.135f, 0.008f},
                                    {-0.052f, -0.138f, 0.008f},
                                    {-0.034f, -0.045f, 0.008f},
                                    {-0.062f, -0.043f, 0.008f}});
    slab(material::Rubber, pad, 0.041f, 0.004f);
    slab(material::Orange,
         Contour::Outline({{-0.014f, -0.075f, 0.005f},
                           {0.0f, -0.068f, 0.005f},
                           {0.006f, -0.028f, 0.004f},
                           {-0.014f, -0.028f, 0.004f}}),
         0.016f, 0.004f);

    Mat4 ahead = At(0, 0.014f, 0.1f) * Turned(Right, 90);
    tool.Add(material::Dark,
             Lathe(Contour::Profile({{0, 0},
                                     {0.034f, 0, 0.004f},
                                     {0.034f, 0.018f, 0.004f},
                                     {0.027f, 0.026f, 0.004f},
                                     {0.027f, 0.056f, 0.004f},
                                     {0.02f, 0.056f, 0.003f},
                                     {0.016f, 0.04f},
                                     {0, 0.04f}})),
             ahead);
    tool.Add(material::Lamp, Ring(0.0235f, 0.0022f), ahead * At(0, 0.0565f, 0));
    for (float y : {0.03f, 0.038f, 0.046f})
        tool.Add(material::Metal, Ring(0.0272f, 0.0016f), ahead * At(0, y, 0));

    Mat4 screen = At(0, 0.066f, -0.064f) * Turned(Right, -58);
    tool.Add(material::Dark, Extrude(Contour::Rectangle({0.084f, 0.058f}, 0.012f), 0.014f, 0.005f), screen);
    tool.Add(material::Screen, Extrude(Contour::Rectangle({0.068f, 0.042f}, 0.005f), 0.002f, 0.001f),
             screen * At(0, 0.013f, 0));
    // The screen shows the plan of a building, and a list.
    auto line = [&](const char* paint, Vec2 middle, Vec2 size) {
        tool.Add(paint, Box({size.x, 0.0006f, size.y}, 0), screen * At(middle.x, 0.0152f, middle.y));
    };
    constexpr float Thin = 0.0016f;
    for (float side : {-1.0f, 1.0f}) {
        line(material::White, {-0.014f + side * 0.013f, 0}, {Thin, 0.026f + Thin});
        line(material::White, {-0.014f, side * 0.013f}, {0.026f, Thin});
        line(material::White, {-0.014f + side * 0.0045f, 0}, {Thin, 0.009f + Thin});
        line(material::White, {-0.014f, side * 0.0045f}, {0.009f, Thin});
    }
    line(material::OrangeLamp, {-0.014f, 0}, {0.006f, 0.006f});
    for (int row = 0; row < 4; row++)
        line(row ? material::White : material::OrangeLamp, {0.018f, 0.0115f - 0.0077f * float(row)},
             {0.018f, 0.0034f});
    tool.Add(material::Dark, Box({0.03f, 0.03f, 0.03f}, 0.006f), At(0, 0.05f, -0.058f));
    for (float z : {-0.066f, 0.052f}) {
        tool.Add(material::Metal, Bolt(0.005f), At(0.0365f, 0.024f, z) * Turned(Forward, -90));
        tool.Add(material::Metal, Bolt(0.005f), At(-0.0365f, 0.024f, z) * Turned(Forward, 90));
    }
    Vec3 cable[] = {
        {0.0f, -0.02f, -0.098f}, {0.0f, -0.05f, -0.125f}, {0.004f, -0.1f, -0.118f}, {0.0f, -0.145f, -0.083f}};
    tool.Add(material::Rubber, Hose(Flowing(cable), 0.006f, 0.005f));
}
