#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"
#include "content/models/collector/Collector.h"
#include "content/models/collector/CollectorModel.h"
#include "engine/maths/Scalar.h"
#include "play/leisure/bunks/VaelBunks.h"

#include <cmath>

using namespace collector_plan;

namespace {

constexpr float Back = 0.53f; // metres from the mattress's middle to the wall
constexpr float Top = 3.35f;  // height of the stack's roof above the ground
constexpr float FirstRung = 0.5f;

/// A curtain, drawn aside, that hangs in folds from its rail.
MeshData Curtain(float wide, float high) {
    constexpr int Folds = 5, Steps = Folds * 4;
    constexpr float Deep = 0.035f;
    MeshData cloth;
    for (int i = 0; i <= Steps; i++) {
        float share = float(i) / Steps, turn = share * Folds * 2 * Pi;
        Vec3 out = Normalize(Vec3(-std::cos(turn) * Deep * Folds * 2 * Pi / wide, 0, 1));
        for (float y : {0.0f, high}) {
            // The folds are flatter at the top.
            cloth.positions.push_back(
                {(share - 0.5f) * wide, y, std::sin(turn) * Deep * (y > 0 ? 0.5f : 1.0f)});
            cloth.normals.push_back(out);
            cloth.colours.push_back({1, 0, 0, 1});
        }
    }
    for (uint32_t i = 0; i < Steps * 2; i += 2)
        cloth.indices.insert(cloth.indices.end(), {i, i + 2, i + 1, i + 1, i + 2, i + 3});
    return cloth;
}

// Built in a stack's own space: x towards the heads, z out of the open side, y from the ground.
void AddStack(ModelPart& part, const Mat4& at, int number) {
    constexpr float Half = BedLength / 2 + 0.04f, Front = BedWidth / 2 + 0.02f;
    float deep = Back + Front, middle = (Front - Back) / 2;
    // The sides of the cupboard that holds both berths. Their corners are dark; without `Rimmed`, that shade
    // would spread over each whole side.
    for (float end : {-1.0f, 1.0f})
        part.Add(material::White, Rimmed(Box({0.08f, Top - Floor, deep}, 0.03f), 0.2f),
                 at * At(end * (Half - 0.01f), (Top + Floor) / 2, middle));
    part.Add(material::Hull, Box({Half * 2, 0.12f, deep + 0.06f}, 0.04f), at * At(0, Top, middle));
    part.Add(material::Foot, Box({Half * 2 - 0.04f, 0.3f, deep - 0.1f}, 0.03f),
             at * At(0, Floor + 0.15f, middle));
    part.Add(HomePaint, Upright(Contour::Rectangle({Half * 2, Top - Floor}, 0), 0.02f, 0),
             at * At(0, (Top + Floor) / 2, -Back + 0.01f));
    for (float height : BedHeights) {
        part.Add(material::White, Box({Half * 2 - 0.1f, 0.1f, deep - 0.02f}, 0.03f),
                 at * At(0, height - 0.16f, middle));
        part.Add(material::Orange, Box({Half * 2 - 0.1f, 0.035f, 0.03f}, 0.012f),
                 at * At(0, height - 0.16f, Front));
        part.Add(material::Cloth, Box({BedLength - 0.08f, 0.16f, BedWidth - 0.06f}, 0.06f),
                 at * At(0, height - 0.04f, 0));
        part.Add(material::Cloth, Box({0.4f, 0.13f, 0.62f}, 0.06f),
                 at * At(BedLength / 2 - 0.28f, height + 0.08f, 0));
        part.Add((number + (height > 2)) % 2 ? material::Orange : HomeCloth,
                 Box({1.15f, 0.07f, BedWidth - 0.02f}, 0.03f), at * At(-0.36f, height + 0.03f, 0));
        part.Add(material::Lamp, Box({0.5f, 0.03f, 0.03f}, 0.01f),
                 at * At(0.55f, height + 0.78f, -Back + 0.05f));
        part.Add(material::Foot, Box({0.5f, 0.04f, 0.16f}, 0.015f),
                 at * At(-0.5f, height + 0.52f, -Back + 0.1f));
    }
    // Light comes only from above, so it would be black under each berth's roof. A faintly glowing face there
    // prevents that.
    for (float y : {BedHeights[1] - 0.215f, Top - 0.065f})
        part.Add(material::RoomAfar, Upright(Contour::Rectangle({Half * 2 - 0.1f, deep - 0.06f}, 0), 0, 0),
                 at * At(0, y, middle) * Turned(Right, 90));
    for (float height : BedHeights) {
        float rail = height < BedHeights[1] ? BedHeights[1] - 0.2f : Top - 0.05f;
        part.Add(number % 3 ? HomeCloth : material::Orange, Curtain(0.34f, rail - height - 0.02f),
                 at * At(-Half + 0.24f, height + 0.02f, Front - 0.02f));
    }
    // The upper berth's guard rail, and the ladder next to it.
    part.Add(material::White, Box({1.2f, 0.05f, 0.03f}, 0.015f),
             at * At(-0.35f, BedHeights[1] + 0.22f, Front));
    for (float side : {-0.19f, 0.19f})
        part.Add(material::White, Drum(0.022f, BedHeights[1] + 0.75f - Floor, 0.008f),
                 at * At(0.76f + side, Floor, Front + 0.06f));
    for (float y = Floor + FirstRung; y < BedHeights[1] + 0.7f; y += VaelBunks::RungSpacing)
        part.Add(material::Orange, Drum(0.018f, 0.38f, 0.004f),
                 at * At(0.95f, y, Front + 0.06f) * Turned(Forward, 90));
}

} // namespace

std::vector<BunkStack> BunkStacks() {
    std::vector<BunkStack> stacks;
    for (int i = 0; i < 5; i++) stacks.push_back({{-15, Floor, 2.75f + 2.1f * float(i)}, -Forward, Right});
    const CollectorWall& wall = CollectorWalls()[8];
    for (Vec3 at : {Vec3(-13.2f, Floor, 13), Vec3(-11.4f, Floor, 14), Vec3(-9.5f, Floor, 14.9f)})
        stacks.push_back({at, Cross(Up, -wall.out), -wall.out});
    return stacks;
}

void AddBunks(Model& model) {
    ModelPart& bunks = model.Part("Bunks");
    int number = 0;
    for (const BunkStack& stack : BunkStacks()) {
        // Each stack is a part of its own, because collision boxes are aligned with their object's axes, and
        // because stacks out of view needn't be drawn.
        Quat turn = Look(stack.open);
        bool headRight = Dot(turn * Right, stack.head) > 0;
        ModelPart& stacked =
            model.Part("Bunk " + std::to_string(number + 1), {stack.foot.x, 0, stack.foot.z}, turn);
        AddStack(stacked, Scaled(headRight ? 1.0f : -1.0f, 1, 1), number++);
        float deep = Back + BedWidth / 2;
        for (float height : BedHeights)
            stacked.SolidBox({0, height - 0.12f, (BedWidth / 2 - Back) / 2}, {BedLength, 0.18f, deep});
        stacked.SolidBox({0, Top, (BedWidth / 2 - Back) / 2}, {BedLength, 0.12f, deep});
        for (float end : {-1.0f, 1.0f})
            stacked.SolidBox({end * BedLength / 2, (Top + Floor) / 2, (BedWidth / 2 - Back) / 2},
                             {0.08f, Top - Floor, deep});
    }
    // Closes the corner where the two rows meet. Otherwise, a player who runs over the stacks could fall in
    // and be trapped.
    Vec3 corner(-14.8f, (Top + Floor) / 2, 12.75f), size(0.7f, Top - Floor, 0.7f);
    bunks.Add(material::White, Rimmed(Box(size, 0.03f), 0.2f), At(corner.x, corner.y, corner.z));
    bunks.SolidBox(corner, size);
}
