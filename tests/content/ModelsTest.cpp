#include "content/Content.h"
#include "content/kit/BakedModel.h"
#include "content/kit/ModelLibrary.h"
#include "content/sounds/Sound.h"
#include "engine/core/InvalidData.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Texture.h"
#include "engine/physics/BoxCollider.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Sprite.h"
#include "play/rocks/VaelRockKit.h"
#include "rules/tools/GameTools.h"
#include "services/audio/VaelAudioLibrary.h"

#include <gtest/gtest.h>

namespace {

Model Lamp() {
    Model lamp;
    lamp.onFloor = true;
    lamp.Root().Add("Vael/Materials/Dark", Drum(0.2f, 0.05f, 0.01f));
    lamp.Root().SolidBox({0, 0.5f, 0}, {0.4f, 1, 0.4f});
    ModelPart& post = lamp.Part("Post", {0, 0.05f, 0});
    post.Add("Vael/Materials/White", Drum(0.02f, 1, 0.004f));
    post.Add("Vael/Materials/Orange", Drum(0.03f, 0.1f, 0.004f), At(0, 0.3f, 0));
    lamp.Part("Bulb", {0, 1, 0}, AxisTurn(Up, 90), &post).Add("Vael/Materials/Lamp", Ball(0.06f));
    return lamp;
}

} // namespace

TEST(BakedModel, CornersGetLessLightThanOpenPlaces) {
    BakedModel lamp = BakedModel::Finish(Lamp());
    const MeshData& foot = lamp.parts[0].mesh->Data();
    float open = 0, corner = 1;
    for (size_t i = 0; i < foot.positions.size(); i++) {
        // Only the top of the lamp's foot counts.
        if (foot.normals[i].y < 0.99f || foot.positions[i].y < 0.049f) continue;
        float aside = Length(Vec2(foot.positions[i].x, foot.positions[i].z));
        if (aside > 0.15f) open = std::max(open, foot.colours[i].x);
        if (aside < 0.05f) corner = std::min(corner, foot.colours[i].x);
    }
    EXPECT_GT(open, 0.85f);
    EXPECT_LT(corner, 0.7f);
}

TEST(BakedModel, ComesBackFromItsFile) {
    BakedModel made = BakedModel::Finish(Lamp());
    std::vector<uint8_t> bytes = made.Write();
    BakedModel read = BakedModel::Read(bytes);
    ASSERT_EQ(read.parts.size(), 3u);
    for (size_t i = 0; i < 3; i++) {
        EXPECT_EQ(read.parts[i].name, made.parts[i].name);
        EXPECT_EQ(read.parts[i].parent, made.parts[i].parent);
        EXPECT_EQ(read.parts[i].materials, made.parts[i].materials);
        EXPECT_EQ(read.parts[i].mesh->Data().positions, made.parts[i].mesh->Data().positions);
        EXPECT_EQ(read.parts[i].mesh->Data().indices, made.parts[i].mesh->Data().indices);
        EXPECT_EQ(read.parts[i].mesh->Levels(), made.parts[i].mesh->Levels());
    }
    for (size_t cut = 0; cut < bytes.size(); cut += 997)
        EXPECT_THROW(BakedModel::Read(std::span(bytes).first(cut)), std::runtime_error);
}

TEST(BakedModel, BuildsItsPartsWhereTheyBelong) {
    SceneObject& root = SceneObject::Create("lamp");
    root.SetPosition({10, 0, 0});
    BakedModel::Finish(Lamp()).Build(root);
    SceneObject* bulb = root.Find("Post/Bulb");
    ASSERT_TRUE(bulb);
    EXPECT_NEAR(bulb->Position().x, 10, 1e-5f);
    EXPECT_NEAR(bulb->Position().y, 1.05f, 1e-5f);
    EXPECT_EQ(root.Find("Post")->Get<MeshRenderer>()->materials.size(), 2u);
    EXPECT_TRUE(root.Get<BoxCollider>());
    root.DestroyNow();
}

// The game looks up parts of tool models by name.
TEST(GameModels, ToolsHaveTheirParts) {
    RegisterContent();
    for (const VaelToolDefinition& tool : GameTools()) {
        SCOPED_TRACE(tool.toolId);
        auto model = Resources::Load<BakedModel>(tool.prefab);
        ASSERT_TRUE(model);
        Bounds box;
        for (const BakedModel::Part& part : model->parts) {
            if (part.mesh && part.name != "Broom_Handle")
                box.Add(part.mesh->Box().Transformed(Compose(part.position, part.rotation)));
        }
        bool heldByHandle = tool.carryHoldAxis != Vec3(0);
        EXPECT_EQ(model->Find("Broom_Handle") != nullptr, heldByHandle);
        EXPECT_EQ(model->Find("Dust") != nullptr, !tool.buildTool);
        auto icon = Resources::Load<Sprite>(tool.icon);
        ASSERT_TRUE(icon);
        auto texels = icon->texture->Texels();
        int covered = 0;
        for (size_t i = 3; i < texels.size(); i += 4) covered += texels[i] == std::byte(255);
        EXPECT_GT(covered, int(texels.size()) / 4 / 20);
        if (tool.buildTool) continue;
        EXPECT_NEAR(box.low.y, 0, 0.004f); // the tips of the bristles touch the ground
        Vec3 grip = tool.rightGrip;
        const BakedModel::Part* handle = model->Find("Broom_Handle");
        EXPECT_TRUE(handle ? handle->mesh->Box().Contains(grip - handle->position) : box.Contains(grip));
    }
}

TEST(GameModels, RocksAreAboutAMetreWideAndStandOnTheGround) {
    RegisterContent();
    auto kit = Resources::Load<VaelRockKit>("Vael/RockKit");
    ASSERT_TRUE(kit);
    EXPECT_EQ(kit->boulderColliders.size(), kit->boulders.size());
    for (int layer = 0; layer < 3; layer++) {
        EXPECT_GE(kit->Layer(layer).size(), 4u);
        for (const auto& rock : kit->Layer(layer)) {
            EXPECT_NEAR(rock->Box().Size().x, 1, 0.1f);
            EXPECT_LT(rock->Box().low.y, -0.1f);
            EXPECT_GT(rock->Box().high.y, 0.3f);
            EXPECT_EQ(rock->Levels(), 3);
        }
    }
}

TEST(Sound, LoopsHaveNoSeam) {
    Sound hum = Sound::Tone(1, [](float) { return 50.0f; }).Loop(0.2f);
    EXPECT_NEAR(hum.Seconds(), 0.8f, 0.001f);
    float steepest = 0;
    for (size_t i = 1; i < hum.samples.size(); i++)
        steepest = std::max(steepest, std::abs(hum.samples[i] - hum.samples[i - 1]));
    EXPECT_LE(std::abs(hum.samples.front() - hum.samples.back()), steepest * 1.05f);
}

TEST(GameSounds, EveryEffectIsHeard) {
    RegisterContent();
    auto library = Resources::Load<VaelAudioLibrary>(VaelAudioLibrary::ResourcePath);
    ASSERT_TRUE(library);
    for (int sound = 0; sound < VaelSoundCount; sound++) {
        if (VaelSound(sound) == VaelSound::Motor) continue; // a hum, which `SoundsTest` checks
        SCOPED_TRACE(sound);
        auto clip = library->Clip(VaelSound(sound));
        ASSERT_TRUE(clip);
        double power = 0;
        int clipped = 0;
        for (int i = 0; i < clip->Frames(); i++) {
            power += double(clip->Samples()[i]) * clip->Samples()[i];
            clipped += std::abs(clip->Samples()[i]) > 32700;
        }
        EXPECT_GT(std::sqrt(power / clip->Frames()) / 32768, 0.02);
        EXPECT_EQ(clipped, 0);
    }
    ASSERT_GE(library->sweeps.size(), 6u);
    for (const auto& stroke : library->sweeps)
        EXPECT_GT(stroke->Length(), 0.45f); // strokes overlap by 0.22 s at each end
}
