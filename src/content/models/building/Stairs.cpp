#include "content/kit/ModelLibrary.h"
#include "content/models/building/KitModels.h"
#include "content/models/building/KitParts.h"
#include "engine/maths/Scalar.h"

using namespace kit_size;
using namespace kit_look;

// Two flights that fill the hole of a stairwell: the first rises on the −x side towards −z, the second on the
// +x side back to +z, where the railing above is open.

namespace {

constexpr int Steps = 9;                                  // steps in each flight
constexpr float Rise = Storey / (2 * Steps), Turn = 1.3f, // `Turn`: depth of the landing between the flights
    Tread = (2 * StairwellZ - Turn) / Steps, Width = StairwellX - 0.1f, Run = Tread * Steps;

void Make(Model& model) {
    Coarse coarse(0.006f);
    ModelPart& stairs = model.Root();
    const Mat4 flights[] = {At(-StairwellX / 2, 0, StairwellZ) * Turned(Up, 180),
                            At(StairwellX / 2, Storey / 2, -StairwellZ + Turn)};
    float slope = std::atan2(Storey / 2, Run) * RadiansToDegrees, length = std::hypot(Run, Storey / 2);
    for (const Mat4& flight : flights) {
        for (int i = 0; i < Steps; i++)
            AddStep(stairs, Width - 0.02f, Tread + 0.02f,
                    flight * At(0, Rise * float(i + 1), Tread * float(i)));
        // Beams beside the steps. The steps end before them: ends inside the beams would be baked black.
        for (float x : {-1.0f, 1.0f})
            stairs.Add(material::Hull, Box({0.05f, 0.3f, length + 0.1f}, 0.015f),
                       flight * At(x * (Width / 2 + 0.02f), Storey / 4 + 0.06f, Run / 2) *
                           Turned(Right, -slope));
        MeshData ramp; // players walk up the flights as if they were ramps
        Join(ramp, Plain({-Width / 2, -0.14f, -length / 2}, {Width / 2, 0.02f, length / 2}),
             flight * At(0, Storey / 4 + Rise / 2, Run / 2) * Turned(Right, -slope));
        stairs.SolidHull(std::move(ramp));
    }
    float middle = Storey / 2, back = -StairwellZ + Turn / 2;
    stairs.Add(material::Hull, Box({2 * StairwellX - 0.04f, 0.14f, Turn}, 0.03f),
               At(0, middle - 0.085f, back));
    stairs.Add(material::Deck,
               Plate({-StairwellX + 0.1f, -Turn / 2 + 0.08f}, {StairwellX - 0.1f, Turn / 2 - 0.08f}, 0.02f,
                     0.012f, 0.04f),
               At(0, middle - 0.02f, back));
    SolidBlock(stairs, {0, middle - 0.07f, back}, {2 * StairwellX, 0.14f, Turn});
    for (float x : {-StairwellX + 0.1f, StairwellX - 0.1f}) // legs below the landing
        stairs.Add(material::Hull, Plain({x - 0.06f, 0, -StairwellZ + 0.05f},
                                         {x + 0.06f, middle - 0.1f, -StairwellZ + 0.17f}));

    // A handrail for each flight, between the two.
    Vec3 low(-0.05f, Rise, StairwellZ - 0.1f), turn(-0.05f, middle, -StairwellZ + Turn + 0.05f);
    Vec3 back2(0.05f, middle, turn.z), high(0.05f, Storey, StairwellZ - 0.1f);
    for (auto [from, to] : {std::pair(low, turn), {back2, high}}) {
        const Vec3 bars[] = {from + Up * 0.92f, to + Up * 0.92f};
        stairs.Add(material::Dark, Tube(bars, 0.03f));
        for (float t : {0.02f, 0.5f, 0.98f}) {
            Vec3 foot = from + (to - from) * t;
            stairs.Add(material::White,
                       Plain(foot - Vec3(0.02f, 0.1f, 0.02f), foot + Vec3(0.02f, 0.92f, 0.02f)));
        }
    }
    stairs.levels = 2; // coarser treads would lie in one plane with what carries them, and flicker
    stairs.fewTriangles = true;
    OnePaint(stairs);
}

} // namespace

void RegisterStairs() { RegisterModel("Vael/Building/InteriorStairs", "models/building", Make); }
