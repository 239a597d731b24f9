#include "engine/core/Preferences.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/scene/Scenes.h"
#include "play/player/look/VaelAstronautAppearance.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {
struct LookTest : testing::Test {
    LookTest() {
        VaelAstronautLook::ResetState();
        Preferences::ResetState();
    }
    ~LookTest() override {
        VaelAstronautLook::ResetState();
        Preferences::ResetState();
        Scenes::UnloadAll();
    }
};
using AstronautLook = LookTest;
using AstronautAppearance = LookTest;
} // namespace

TEST_F(AstronautLook, TravelsAsText) {
    EXPECT_EQ(VaelAstronautLook().Encode(), "0;8CEDFF;C47513");
    struct Case {
        const char *text, *again; ///< `again`: what the decoded look encodes to; null if the text is invalid
    };
    for (Case c :
         {Case{"0;8CEDFF;C47513", "0;8CEDFF;C47513"}, Case{" +3 ;1AE;fff", "3;11AAEE;FFFFFF"},
          Case{"99;8CEDFF;C47513;extra", "15;8CEDFF;C47513"}, Case{"-4;8CEDFF00;C47513", "0;8CEDFF;C47513"},
          Case{"3;8CEDFF", nullptr}, Case{"x;8CEDFF;C47513", nullptr}, Case{"3;#8CEDFF;C47513", nullptr},
          Case{"3;red;C47513", nullptr}, Case{"", nullptr}, Case{";;", nullptr},
          Case{"99999999999;fff;fff", nullptr}}) {
        auto look = VaelAstronautLook::TryDecode(c.text);
        EXPECT_EQ(look.has_value(), c.again != nullptr) << c.text;
        if (look && c.again) EXPECT_EQ(look->Encode(), c.again);
    }
}

TEST_F(AstronautLook, IsKeptAndToldToAllWhoShowIt) {
    int told = 0;
    VaelAstronautLook::LocalChanged().Add([&] { told++; });
    VaelAstronautLook mine{7, {0.5f, NAN, 0}, {2, 0.25f, -1}};
    VaelAstronautLook::SetLocal(mine, false);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(VaelAstronautLook::Local().Encode(), "7;8CEDFF;FF4000");
    VaelAstronautLook::ResetState(); // as when the game starts again: the look wasn't saved
    EXPECT_EQ(VaelAstronautLook::Local().eyes, 0);

    VaelAstronautLook::SetLocal(mine, true);
    VaelAstronautLook::ResetState();
    EXPECT_EQ(VaelAstronautLook::Local().Encode(), "7;8CEDFF;FF4000");

    Preferences::SetText(VaelAstronautLook::PreferenceKey, "{\"eyes\": 3, \"eyeColor\": ");
    VaelAstronautLook::ResetState();
    EXPECT_TRUE(VaelAstronautLook::Local().Same(VaelAstronautLook()));
}

TEST_F(AstronautAppearance, PaintsOneBodyAndFollowsItsPlayer) {
    auto suit = std::make_shared<Material>("Vael/Suit"), visor = std::make_shared<Material>("Vael/Visor"),
         other = std::make_shared<Material>("Lit");
    SceneObject& body = SceneObject::CreateInactive("astronaut");
    auto part = [&](const std::shared_ptr<Material>& material) {
        return &SceneObject::Create("part", &body).Add<MeshRenderer>(Mesh::Cube(), material);
    };
    MeshRenderer *torso = part(suit), *boots = part(suit), *eyes = part(visor);
    torso->materials.push_back(other);
    auto& appearance = body.Add<VaelAstronautAppearance>();
    appearance.suitParts = {torso, boots};
    appearance.eyes = eyes;
    appearance.OverrideEyes(VaelAstronautLook::KnockedOut);
    body.SetActive(true);

    EXPECT_NE(torso->materials[0], suit);
    EXPECT_EQ(torso->materials[0], boots->materials[0]); // one copy for both
    EXPECT_EQ(torso->materials[1], other);
    EXPECT_EQ(eyes->MaterialOf(0)->GetFloat("_EyeStyle"), 15);
    appearance.OverrideEyes(-1);
    EXPECT_EQ(eyes->MaterialOf(0)->GetFloat("_EyeStyle"), 0);

    VaelAstronautLook::SetLocal({2, {1, 1, 1}, {0, 1, 0}}, false);
    EXPECT_EQ(torso->MaterialOf(0)->GetColour("_SuitColor"), Colour(0, 1, 0));
    EXPECT_EQ(eyes->MaterialOf(0)->GetFloat("_EyeStyle"), 2);

    VaelAstronautLook theirs{5, {1, 0, 0}, {0, 0, 1}};
    appearance.ShowCrewmate(&theirs);
    VaelAstronautLook::SetLocal({}, false);
    EXPECT_EQ(eyes->MaterialOf(0)->GetFloat("_EyeStyle"), 5);
}
