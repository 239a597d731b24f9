#include "TestGame.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/StillThings.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/BoxCollider.h"
#include "play/capsules/flight/CapsuleFlight.h"
#include "play/capsules/flight/VaelDustCanisterFlight.h"
#include "play/capsules/view/VaelCanisterStreaming.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/crew/VaelCrew.h"
#include "services/settings/VaelGameSettings.h"
#include "services/settings/VaelUserSettings.h"
#include "world/capsules/WorldCapsules.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/tools/WorldInventories.h"

#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>

namespace {

const PlayerId Player("local");

struct CapsulesInPlay : testing::Test {
    TestGame game{true};
    WorldCapsules& capsules = game.World().capsules;
    VaelCanisterStreaming& streaming = *game.World().Object().Get<VaelCanisterStreaming>();

    /// A place on the ground, in metres to the right and ahead of the player.
    Vec3 Ground(float right, float ahead) {
        Vec3 way(game.Player().Where().Offset({right, 0, ahead}));
        return Normalize(way) * game.World().ground.MeshGround(Normalize(way));
    }
    CapsuleId Lay(float right, float ahead) {
        Vec3 point = Ground(right, ahead);
        return capsules.MakeCapsule(
            {.owner = Player, .kilograms = 0.6, .capacity = 1, .position = point, .up = Normalize(point)});
    }
    /// Puts the player on deep dust, with 40 capsules around.
    void LayOnDust() {
        Vec3 dusty = Normalize(Vec3(0, 1, 0.286f));
        game.Player().Teleport(DVec3(dusty * (game.World().ground.MeshGround(dusty) + 1.3f)));
        for (int i = 0; i < 40; i++) Lay(float(i % 8) * 0.5f - 2, 2 + float(i / 8) * 0.5f);
        game.Frames(30);
    }
    CapsuleId Throw(float speed) {
        CapsuleId id = Lay(0, 1);
        EXPECT_TRUE(capsules.CarryCapsule(Player, id, Vec3(game.Position())));
        VaelDustCanisterView* view = VaelCanisterStreaming::NewView(game.World(), id, "thrown");
        MoonPlace from = game.Player().Where();
        view->Object().SetPose(from.Offset({0.3f, 0.6f, 1}), from.Rotation());
        Vec3 velocity = (from.ahead + from.up * 0.3f) * speed;
        EXPECT_TRUE(view->Object().Add<VaelDustCanisterFlight>().Launch(game.World(), Player, id, velocity,
                                                                        Vec3(5, 1, 0)));
        return id;
    }
};

} // namespace

TEST_F(CapsulesInPlay, TheNearestAreObjects) {
    for (int i = 0; i < 40; i++) Lay(float(i % 8) - 4, 3 + float(i / 8));
    CapsuleId far = Lay(0, 100);
    game.Frames(2);
    EXPECT_EQ(streaming.ActiveViews(), 24);
    EXPECT_EQ(streaming.FarCapsules().size(), 17);
    EXPECT_FALSE(streaming.Find(far));

    CapsuleId near = Lay(0, 1);
    game.Frames(1);
    VaelDustCanisterView* view = streaming.Find(near);
    ASSERT_TRUE(view);
    float dropping = Length(view->Object().Position());
    game.Seconds(1);
    EXPECT_NEAR(dropping - Length(view->Object().Position()), 0.28, 0.06);

    ASSERT_TRUE(capsules.CarryCapsule(Player, near, Vec3(game.Position())));
    EXPECT_FALSE(streaming.Find(near));
    EXPECT_FALSE(view->Object().Active());
    for (const VaelDroppedCanister& capsule : std::vector(capsules.All().begin(), capsules.All().end()))
        capsules.RemoveCapsule(capsule.id);
    game.Frames(1);
    EXPECT_EQ(streaming.ActiveViews(), 0);
    EXPECT_TRUE(streaming.FarCapsules().empty());
}

TEST_F(CapsulesInPlay, ThoseThatAreOnlyDrawnSinkWithTheDustToo) {
    LayOnDust();
    auto above = [&] { // how high the highest one begins
        float highest = 0;
        for (auto& [id, place] : streaming.FarCapsules()) {
            float ground = game.World().ground.MeshGround(Normalize(Vec3(place)));
            highest = std::max(highest, Length(Vec3(place)) - ground);
        }
        return highest;
    };
    EXPECT_GT(above(), 0.06f);
    WorldSections& sections = game.World().sections;
    for (float ahead : {0.0f, 3.0f, 6.0f}) sections.Commit(sections.Regions()->Find(Ground(0, ahead)), false);
    game.Seconds(2);
    EXPECT_EQ(streaming.FarCapsules().size(), 16);
    EXPECT_LT(above(), 0.03f);
}

// Otherwise players who come back would see them in the air or in the dust at first.
TEST_F(CapsulesInPlay, KeepTheirHeightWhileTheDustIsOnlyRoughlyKnown) {
    LayOnDust();
    for (auto& [id, place] : streaming.FarCapsules()) {
        if (id.value % 2) game.World().strokes.CleanAt(Vec3(place), 0.5f, 1);
    }
    game.Seconds(1);
    auto before = streaming.FarCapsules();
    EXPECT_EQ(before.size(), 16);
    const WorldChunk& chunk = *game.World().ground.ChunkAt(Ground(0, 3));
    game.Player().Teleport(-game.Position());
    ASSERT_TRUE(game.Await([&] { return !game.World().dust.Cleanable(chunk); }));
    game.Frames(20);
    for (auto& [id, place] : before) EXPECT_EQ(Distance(streaming.FarCapsules().at(id), place), 0);
}

TEST_F(CapsulesInPlay, AreSeenAsFarAsThePicturesSettingsSay) {
    int& detail = VaelUserSettings::Current().objectDetail;
    int before = detail;
    for (auto [level, metres] : {std::pair(0, 160.0f), {2, 320.0f}, {3, 400.0f}}) {
        detail = level;
        VaelGameSettings::Apply();
        EXPECT_EQ(streaming.LooksOf(VaelCargo::Dust).shell->pieces[0].to, metres);
        EXPECT_EQ(streaming.LooksOf(VaelCargo::Stone).filling->pieces[0].to, metres);
    }
    detail = before;
    VaelGameSettings::Apply();
}

TEST_F(CapsulesInPlay, AShortPressPutsOneDownThoughFramesAreLong) {
    game.Player().Face(Cross(game.Player().Up(), game.Player().Heading()), 30);
    CapsuleId id = Lay(0, 1);
    ASSERT_TRUE(capsules.CarryCapsule(Player, id, Vec3(game.Position())));
    auto slow = [] { Frame::Run(0.3); };
    slow();
    Input::SetAge(0.05);
    Input::SetKey(Key::Q, true);
    slow();
    Input::SetAge(0.25);
    Input::SetKey(Key::Q, false);
    slow();
    EXPECT_FALSE(capsules.InHand(Player));
    EXPECT_FALSE(capsules.IsCapsuleFlying(id));
}

TEST_F(CapsulesInPlay, WhatIsThrownComesToRestOnTheGround) {
    VaelWalker& player = game.Player();
    player.Face(Cross(player.Up(), player.Heading()), 0); // to the side, past the collector
    for (float speed : {4.0f, 9.0f, 14.0f}) {
        MoonPlace from = player.Where();
        CapsuleId id = Throw(speed);
        ASSERT_TRUE(game.Until([&] { return !capsules.IsCapsuleFlying(id); }, 25)) << speed;
        const VaelDroppedCanister& capsule = *capsules.Find(id);
        EXPECT_TRUE(capsule.physicalPose) << speed;
        // The lower limit is small because a wall may stop the capsule.
        EXPECT_GT(Distance(capsule.position, Vec3(from.position)), 0.8f * speed) << speed;
        // The origin is in the middle of the capsule's bottom, which may face in any direction after a throw.
        float height = Length(capsule.position) - game.World().ground.MeshGround(Normalize(capsule.position));
        EXPECT_GT(height, -0.1) << speed;
        EXPECT_LT(height, 0.6) << speed;
    }
}

TEST_F(CapsulesInPlay, WhatIsThrownStaysOnTheSteepestSlope) {
    const WorldGround& ground = game.World().ground;
    MoonPlace home = game.Player().Where();
    Vec3 steepest = home.up;
    auto slope = [&](Vec3 up) { return Angle(ground.Terrain()->Normal(up), up); };
    for (int step = 0; step < 720; step++) {
        float angle = float(step) * DegreesToRadians, far = 150 + float(step % 16) * 10;
        Vec3 up = MoonPlace::UpAt(home.Offset({std::sin(angle) * far, 0, std::cos(angle) * far}));
        if (slope(up) > slope(steepest)) steepest = up;
    }
    game.Player().Teleport(DVec3(steepest) * double(ground.MeshGround(steepest) + 1.5f));
    game.Land();
    for (float speed : {1.0f, 3.0f, 5.0f}) {
        CapsuleId id = Throw(speed);
        ASSERT_TRUE(game.Until([&] { return !capsules.IsCapsuleFlying(id); }, 32)) << speed;
        EXPECT_TRUE(capsules.Find(id)->physicalPose) << speed; // it hasn't returned to the player's feet
    }
}

TEST_F(CapsulesInPlay, FallWhenAThrownOneBelowThemIsTaken) {
    Vec3 place = Ground(0, 1.5f), up = Normalize(place), right = Cross(up, game.Player().Heading());
    CapsuleId lying = Lay(0, 1), lower = Lay(0, 1), upper = Lay(0, 1);
    capsules.MoveCapsuleRecord(lying, place + up * 0.18f - right * 0.27f, up, FromTo(Up, right));
    float dust = game.World().dust.VisibleHeight(place); // upright ones are shown this much higher
    capsules.MoveCapsuleRecord(lower, place + up * (0.36f - dust), up);
    capsules.MoveCapsuleRecord(upper, place + up * (0.92f - dust), up);
    game.Frames(20);
    ASSERT_TRUE(capsules.CarryCapsule(Player, lying, place));
    game.Seconds(8);
    for (CapsuleId id : {lower, upper}) EXPECT_TRUE(capsules.Find(id)->physicalPose) << "it never fell";
    Vec3 lies = capsules.Find(lower)->position;
    EXPECT_LT(Length(lies) - game.World().ground.MeshGround(Normalize(lies)), 0.3f);
}

TEST_F(CapsulesInPlay, ComeDownWithTheStackOntoWhichTheyWereThrown) {
    Vec3 place = Ground(0, 1.5f), up = Normalize(place), right = Cross(up, game.Player().Heading());
    CapsuleId lower = Lay(0, 1), upper = Lay(0, 1), thrown = Lay(0, 1);
    capsules.MoveCapsuleRecord(lower, place, up);
    capsules.MoveCapsuleRecord(upper, place + up * 0.557f, up);
    capsules.MoveCapsuleRecord(thrown, place + up * 1.3f - right * 0.27f, up, FromTo(Up, right));
    game.Frames(20);
    ASSERT_TRUE(capsules.CarryCapsule(Player, lower, place));
    game.Seconds(4);
    EXPECT_LT(Length(capsules.Find(thrown)->position) - Length(place), 0.9f);
}

TEST_F(CapsulesInPlay, StayUprightWhenTheLowestOfAStackOnASlopeIsTaken) {
    Vec3 place = Ground(0, 1.5f), lean = Normalize(Normalize(place) + game.Player().Heading() * 0.6f);
    CapsuleId lower = Lay(0, 1), upper = Lay(0, 1);
    capsules.MoveCapsuleRecord(lower, place, lean);
    capsules.MoveCapsuleRecord(upper, place + lean * 0.557f, lean);
    game.Frames(20);
    ASSERT_TRUE(capsules.CarryCapsule(Player, lower, place));
    game.Frames(20);
    EXPECT_FALSE(capsules.IsCapsuleFlying(upper));
    EXPECT_LT(Distance(capsules.Find(upper)->position, place), 0.01f);
}

// If a crewmate's game is broken, it may send any place and any time.
TEST_F(CapsulesInPlay, WhatACrewmateThrowsIsShownWhereItCanBe) {
    Time::UseTestClock(100);
    const Machine thrower{77};
    PlayerId player = VaelCrew::PlayerId(thrower.netId);
    WorldCrew& crew = game.World().crew;
    std::vector<uint8_t> said;
    crew.Connect(thrower, [&](auto bytes, bool) { said.assign(bytes.begin(), bytes.end()); });
    auto spoil = [&](const auto& right, auto wrong) {
        std::span bytes(reinterpret_cast<const uint8_t*>(&right), sizeof right);
        auto at = std::ranges::search(said, bytes);
        ASSERT_EQ(at.size(), sizeof wrong);
        std::memcpy(&at.front(), &wrong, sizeof wrong);
    };

    CapsuleId id = Lay(0, 1);
    ASSERT_TRUE(capsules.CarryCapsule(player, id, Ground(0, 1)));
    ASSERT_TRUE(capsules.BeginCapsuleFlight(player, id));
    for (int i = 0; i < 30; i++) {
        CapsuleFlight flight{.id = id, .sent = Time::Real(), .position = Ground(0, 1)};
        crew.Send(flight);
        if (i == 1) spoil(flight.sent, -1e306);
        if (i == 15) spoil(flight.position.x, -2e38f);
        crew.Receive(thrower, said);
        game.Frames(1);
        SceneObject* shown = FindObject("Crewmate's thrown capsule");
        ASSERT_TRUE(shown);
        EXPECT_LT(Distance(shown->Position(), flight.position), 1) << i;
    }
    crew.Forget(thrower);
}

// Frames fall between the physics steps. If a message held the capsule's place at the last step but the time
// of the frame, crewmates would see the capsule stagger.
TEST_F(CapsulesInPlay, CrewmatesHearOfAThrownOneWhereItIs) {
    Time::UseTestClock();
    const Machine crewmate{77};
    WorldCrew& crew = game.World().crew;
    std::vector<CapsuleFlight> told;
    crew.Connect(crewmate, [&](auto bytes, bool) {
        if (CrewMessage(bytes[0]) != CrewMessage::CapsuleFlight) return;
        Reader reader(bytes.subspan(2)); // skips the message's kind and version
        reader(told.emplace_back());
    });
    game.Player().Teleport(game.Player().Where().Offset({0, 3, 60}));
    game.Land();
    ASSERT_TRUE(capsules.CarryCapsule(Player, Lay(0, 1), Vec3(game.Position())));
    game.Player().Face(game.Player().Heading(), -30);
    game.Hold(Key::Q, 1);
    game.Seconds(0.1); // until a physics step has set the capsule in motion
    told.clear();
    game.Seconds(1);
    EXPECT_GT(told.size(), 15u);
    for (size_t i = 1; i < told.size(); i++) {
        const CapsuleFlight &from = told[i - 1], &to = told[i];
        Vec3 way = (from.velocity + to.velocity) * float(to.sent - from.sent) / 2.0f;
        EXPECT_LT(Distance(to.position - from.position, way), 0.02f) << i;
    }
    crew.Forget(crewmate);
}

TEST_F(CapsulesInPlay, AreCarriedBeforeAWallNotInIt) {
    ASSERT_TRUE(capsules.CarryCapsule(Player, Lay(0, 1), Vec3(game.Position())));
    const SceneObject& eyes = game.Player().viewCamera->Object();
    SceneObject& wall = SceneObject::Create("wall", &game.World().Object());
    constexpr float Away = 0.5f;
    wall.SetPose(DVec3(eyes.Position() + eyes.ForwardAxis() * (Away + 0.1f)), eyes.Rotation());
    wall.Add<BoxCollider>(Vec3(0), Vec3(20, 20, 0.2f));
    game.Frames(2);
    for (const Renderer* part : FindObject("Carried dust capsule")->AllInChildren<Renderer>()) {
        Mat4 toEyes = Inverse(eyes.WorldMatrix()) * part->Object().WorldMatrix();
        EXPECT_LT(part->LocalBounds().Transformed(toEyes).high.z, Away) << part->Object().Name();
    }
    wall.DestroyNow();
}

// A throw begins at the camera, which may be a hundred metres above the player.
TEST_F(CapsulesInPlay, NobodyThrowsOneWhoLooksAtThemselves) {
    game.World().inventories.Add(Player, 1);
    game.Press(Key::M);
    game.Seconds(1);
    game.Hold(Key::Q, 1);
    game.Press(Key::C);
    game.Press(Key::C);
    game.Hold(Key::Q, 1);
    EXPECT_EQ(capsules.Count(), 0);
    while (!game.Player().IsFirstPersonView()) game.Player().CycleView();
    game.Hold(Key::Q, 1);
    EXPECT_EQ(capsules.Count(), 1);
}

TEST_F(CapsulesInPlay, ArePackedBeforeASlopeToo) {
    VaelWalker& player = game.Player();
    MoonPlace start = player.Where();
    int slopes = 0;
    for (float turn = 0; turn < 360 && slopes < 5; turn += 20) {
        MoonPlace way = start;
        way.Turn(turn);
        for (float ahead = 80; ahead < 200; ahead += 10) {
            auto height = [&](float more) {
                return game.World().ground.MeshGround(Normalize(Vec3(way.Offset({0, 0, ahead + more}))));
            };
            float rise = height(1.35f) - height(0), before = height(0) - height(-0.7f);
            if (rise < 0.8f || rise > 1.2f || before < 0.3f || before > 0.7f) continue;
            player.Teleport(way.Offset({0, height(0) - float(Length(start.position)) + 1, ahead}));
            game.Land();
            player.Face(Vec3(way.Offset({0, 0, ahead + 5}) - way.Offset({0, 0, ahead})), 20);
            game.World().inventories.Add(Player, 1);
            size_t had = capsules.All().size();
            game.Press(Key::Q);
            EXPECT_EQ(capsules.All().size(), had + 1) << turn << " degrees, " << ahead << " m";
            slopes++;
            break;
        }
    }
    EXPECT_GE(slopes, 3);
}

TEST_F(CapsulesInPlay, ThoseOnTopOfATakenOneComeDown) {
    VaelWalker& player = game.Player();
    player.Teleport(player.Where().Offset({0, 3, 60}));
    game.Land();
    player.Face(player.Heading(), 20);
    std::vector<CapsuleId> stack;
    for (int i = 0; i < 3; i++) {
        game.World().inventories.Add(Player, 1);
        game.Press(Key::Q);
        game.Seconds(0.6);
        stack.push_back(capsules.All().back().id);
    }
    auto height = [&](int i) {
        Vec3 place = capsules.Find(stack[size_t(i)])->position;
        return Length(place) - game.World().ground.MeshGround(Normalize(place));
    };
    auto gap = [&] { return height(2) - height(1); };
    EXPECT_NEAR(height(1), 0.57, 0.03);
    EXPECT_NEAR(gap(), 0.57, 0.03);
    ASSERT_TRUE(capsules.CarryCapsule(Player, stack[0], Vec3(game.Position())));
    EXPECT_NEAR(height(1), 0, 0.01);
    EXPECT_NEAR(gap(), 0.57, 0.03);
}
