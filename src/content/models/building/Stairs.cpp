#include "content/kit/ModelLibrary.h"
#include "content/models/building/KitModels.h"
#include "content/models/building/KitParts.h"

using namespace kit_size;

// Two flights that fill the hole of a stairwell: up on the left, away from the gate, and back on the right.

namespace {

constexpr int Steps = 9;                                  // a flight
constexpr float Rise = Storey / (2 * Steps), Turn = 1.3f, // depth of the landing between the flights
    Tread = (2 * StairwellZ - Turn) / Steps, Width = StairwellX - 0.06f;

void Make(Model& model) {
    ModelPart& stairs = model.Root();
    auto step = [&](float x, float z, float top) {
        stairs.Add(material::Stone, Box({Width, 0.08f, Tread}, 0.01f), At(x, top - 0.04f, z));
    };
    for (int i = 0; i < Steps; i++) {
        float along = Tread * (float(i) + 0.5f);
        step(-StairwellX / 2, StairwellZ - along, Rise * float(i + 1));
        step(StairwellX / 2, -StairwellZ + Turn + along, Storey / 2 + Rise * float(i + 1));
    }
    stairs.Add(material::Stone, Box({2 * StairwellX, 0.1f, Turn}, 0.01f),
               At(0, Storey / 2 - 0.05f, -StairwellZ + Turn / 2));
    SolidBlock(stairs, {0, Storey / 2 - 0.05f, -StairwellZ + Turn / 2}, {2 * StairwellX, 0.1f, Turn});
    // One walks up them as on ramps.
    float run = Tread * Steps, slope = std::sqrt(run * run + Storey * Storey / 4);
    for (float side : {-1.0f, 1.0f}) {
        MeshData ramp = Box({Width, 0.12f, slope}, 0);
        Mat4 pose = At(side * StairwellX / 2, side < 0 ? Storey / 4 : Storey * 0.75f, Turn / 2) *
                    Turned(Right, side * std::atan2(Storey / 2, run) * -57.29578f) * At(0, -0.06f, 0);
        for (Vec3& point : ramp.positions) point = TransformPoint(pose, point);
        stairs.SolidHull(std::move(ramp));
    }
}

} // namespace

void RegisterStairs() { RegisterModel("Vael/Building/InteriorStairs", "models/building", Make); }
