#include "content/models/tools/ToolModels.h"
#include "content/models/tools/ToolParts.h"
#include "engine/maths/Scalar.h"

// The tool belt lies on the ground with its buckle towards +z. Nobody wears it: in shops it stands for
// another slot for tools.
void MakeToolBelt(Model& model) {
    constexpr Vec2 Waist{0.165f, 0.135f};
    constexpr float Height = 0.06f;
    ModelPart& belt = model.Root();
    auto around = [&](float degrees, float out = 0, float y = Height / 2) {
        float turn = degrees * DegreesToRadians;
        return Vec3((Waist.x + out) * std::sin(turn), y, (Waist.y + out) * std::cos(turn));
    };
    std::vector<Vec3> line;
    for (int degrees = 0; degrees <= 369; degrees += 9) line.push_back(around(float(degrees)));
    belt.Add(material::Dark, Sweep(Contour::Rectangle({0.011f, Height}, 0.004f), line, 0.002f, Up));
    belt.Add(material::Metal, Box({0.08f, 0.074f, 0.018f}, 0.006f), At(around(0, 0.006f)));
    belt.Add(material::Orange, Box({0.042f, 0.034f, 0.014f}, 0.005f), At(around(0, 0.012f)));
    for (float side : {-1.0f, 1.0f}) {
        Mat4 pouch = At(around(side * 48, 0.028f, 0.005f)) * Turned(Up, side * 44);
        belt.Add(material::White, Box({0.092f, 0.1f, 0.05f}, 0.016f), pouch);
        belt.Add(material::Orange, Box({0.098f, 0.04f, 0.057f}, 0.013f), pouch * At(0, 0.036f, 0));
        belt.Add(material::Metal, Bolt(0.007f), pouch * At(0, 0.028f, 0.028f) * Turned(Right, 90));
        // A clip into which a tool's handle snaps.
        Mat4 clip = At(around(side * 96, 0.03f, Height / 2)) * Turned(Up, side * 90);
        belt.Add(material::Orange, Ring(0.026f, 0.006f), clip);
        belt.Add(material::Dark, Box({0.026f, 0.044f, 0.016f}, 0.005f), clip * At(0, 0, -0.026f));
    }
}
