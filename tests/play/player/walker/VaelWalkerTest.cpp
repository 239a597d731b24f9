#include "TestGame.h"
#include "engine/core/Application.h"
#include "engine/core/Finally.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Mesh.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/capsules/stations/VaelCollector.h"
#include "play/capsules/stations/VaelStationView.h"
#include "play/player/spawn/VaelSpawnArea.h"
#include "play/rocks/VaelSurfaceScatter.h"
#include "world/economy/WorldUpgrades.h"
#include "world/ground/WorldChunk.h"
#include "world/player/WorldPlaces.h"

#include <gmock/gmock.h>

using testing::AllOf;
using testing::Ge;
using testing::Le;

namespace {

/// Measures how many metres the player has moved since this object was made.
class Way {
public:
    explicit Way(const TestGame& game)
        : game(game), start(game.Position()), up(game.Player().Up()), ahead(game.Player().Heading()) {}
    float Ahead() const { return Along(ahead); }
    float Aside() const { return Along(Cross(up, ahead)); }
    float Up() const { return Along(up); }

private:
    float Along(Vec3 axis) const { return Dot(Vec3(game.Position() - start), axis); }
    const TestGame& game;
    DVec3 start;
    Vec3 up, ahead;
};

/// A block in the player's way until the end of its scope. Its front is `ahead` metres away, and rises
/// `height` metres above the ground there; `lean` tilts it, in degrees.
class Block {
public:
    Block(const TestGame& game, float ahead, float height, float lean = 0) {
        const VaelWalker& player = game.Player();
        Vec3 up = player.Up(), heading = player.Heading();
        DVec3 face = game.Position() + DVec3(heading * ahead);
        RayHit ground;
        EXPECT_TRUE(RayCast(face, -up, 10, ground, {.layers = 1}));
        Quat turn = AxisTurn(Cross(up, heading), -lean) * Look(heading, up);
        object.SetPose(DVec3(ground.point) + DVec3(up * height + turn * Vec3(0, -2, 3)), turn);
        object.Add<BoxCollider>(Vec3(0), Vec3(6, 4, 6));
    }
    ~Block() { object.DestroyNow(); }

private:
    SceneObject& object = SceneObject::Create("block");
};

/// Turns the player to the right. Tests begin with the player facing the collector, and beside it there is
/// room to walk.
void TurnAside(const TestGame& game, float degrees = 90) {
    VaelWalker& player = game.Player();
    player.Face(AxisTurn(player.Up(), degrees) * player.Heading(), 0);
}

DVec3 Eye(const TestGame& game) { return game.Player().viewCamera->Object().ExactPosition(); }

} // namespace

TEST(VaelWalker, StandsAtTheStationFacingTheCollector) {
    TestGame game;
    game.Player().ReturnToStation();
    game.Land();
    Vec3 up = game.Player().Up();
    EXPECT_NEAR(std::acos(up.y) * 2000, 38, 0.2f);
    EXPECT_GT(Dot(game.Player().Heading(), Up), 0.01f) << "towards the pole";
    EXPECT_NEAR(game.FeetAboveGround(), 0, 0.03f);
    EXPECT_EQ(game.World().Object().Get<VaelSpawnArea>()->OccupiedSlots(), 1);
}

TEST(VaelWalker, ArrivesOnlyWhenTheWorldIsKnownAndFallsNowhere) {
    TestGame game;
    Scenes::LoadNow("VaelPrototype");
    Stopwatch patience;
    while (!game.World().ground.Ready() && patience.Milliseconds() < 60'000) {
        game.Frames(1);
        bool arrived = game.World().Object().Get<VaelSpawnArea>()->OccupiedSlots() == 1;
        ASSERT_LE(arrived, game.World().ground.ProgressLoaded());
        ASSERT_EQ(game.Player().OwnVelocity(), Vec3(0));
    }
    game.Land();
    EXPECT_NEAR(game.FeetAboveGround(), 0, 0.03f);
}

TEST(VaelWalker, LooksRoundWithTheMouseOnceTheLoadingScreenHasGone) {
    TestGame game;
    Cursor::Set({CursorLock::None, true}); // as the main menu leaves it
    Scenes::LoadNow("VaelPrototype");
    auto& loading = game.Player().Object().GetOrAdd<TestScreen>();
    loading.Open();
    ASSERT_TRUE(game.Await([&] { return game.Player().Arrived(); }));
    game.Frames(2);
    loading.Close();
    game.Frames(2);
    Vec3 heading = game.Player().Heading();
    game.MoveMouse({100, 0});
    EXPECT_GT(Angle(heading, game.Player().Heading()), 5);
    // Workers need real time, not game time.
    ASSERT_TRUE(game.Await([&] { return game.World().ground.Ready(); }));
    game.Land();
}

TEST(VaelWalker, WalksWhereTheEyesLookWithKeysAndWithStick) {
    TestGame game;
    TurnAside(game);
    for (bool pad : {false, true}) {
        Way way(game);
        pad ? game.Pad({.leftStick = {0, 1}}) : game.Hold(Key::W);
        game.Seconds(2);
        EXPECT_NEAR(way.Ahead(), 13, 0.4f) << "7 m/s after a short start";
        EXPECT_NEAR(way.Aside(), 0, 0.05f);

        pad ? game.Pad({}) : game.LetGo(Key::W);
        game.Seconds(1);
        EXPECT_LT(Length(game.Player().OwnVelocity()), 0.01f);
        EXPECT_TRUE(game.Player().Grounded());
    }
    Way way(game);
    game.MoveMouse({90 / 0.12f, 0});
    game.Hold(Key::W, 1);
    EXPECT_GT(way.Aside(), 5) << "turned to the right";
    EXPECT_NEAR(way.Ahead(), 0, 0.1f);
}

TEST(VaelWalker, KeepsToTheGroundAndMovesEvenly) {
    for (int direction = 0; direction < 4; direction++) {
        TestGame game;
        auto& rocks = *game.World().Object().Get<VaelSurfaceScatter>();
        rocks.SetEnabled(false); // boulders would be in the player's way
        TurnAside(game, 75 + float(direction) * 70);
        game.Hold(Key::W);
        game.Seconds(1);
        float highest = 0, leastEven = 0;
        DVec3 last = Eye(game);
        for (int frame = 0; frame < 20 * 60; frame++) {
            game.Frames(1);
            EXPECT_TRUE(game.Player().Grounded());
            highest = std::max(highest, game.FeetAboveGround());
            leastEven = std::max(leastEven, std::abs(float(Distance(Eye(game), last)) * 60 - 7));
            last = Eye(game);
        }
        EXPECT_LT(highest, 0.2f);
        EXPECT_LT(leastEven, 0.7f) << "metres a second, as the player sees it";
        rocks.SetEnabled(true);
    }
}

TEST(VaelWalker, JumpsAsHighAsTheWorldAllowsAndGlidesOn) {
    TestGame game;
    TurnAside(game);
    int jumps = 0, landings = 0;
    EventToken jumped = game.Player().Jumped.Add([&] { jumps++; });
    EventToken landed = game.Player().Landed.Add([&] { landings++; });
    for (bool running : {false, true}) {
        Way way(game);
        if (running) {
            game.Hold(Key::W);
            game.Seconds(0.5);
        }
        float highest = 0;
        game.Press(Key::Space);
        game.Press(Key::Space); // does nothing in the air
        EXPECT_TRUE(game.Until([&] {
            highest = std::max(highest, way.Up());
            return game.Player().Grounded();
        }));
        EXPECT_NEAR(highest, 2.5f, running ? 0.2f : 0.05f);
        EXPECT_NEAR(way.Ahead(), running ? 27 : 0, 1.5f);
        game.LetGo(Key::W);
        game.Land();
    }
    EXPECT_EQ(jumps, 2);
    EXPECT_EQ(landings, 2);
    game.Player().Jumped.Remove(jumped);
    game.Player().Landed.Remove(landed);
}

TEST(VaelWalker, RunsOnAfterAJumpUphill) {
    TestGame game;
    game.World().upgrades.SetTreeLevels(PlayerId::Host(), {{"gear.jetpack", 1}});
    TurnAside(game);
    const VaelWalker& player = game.Player();
    Vec3 right = Cross(player.Up(), player.Heading());
    Quat slope = AxisTurn(right, -16) * Look(player.Heading(), player.Up());
    SceneObject& hill = SceneObject::Create("hill");
    Finally end([&] { hill.DestroyNow(); });
    hill.SetPose(game.Position() + DVec3(slope * Vec3(0, -2.1f, 30)), slope);
    hill.Add<BoxCollider>(Vec3(0), Vec3(12, 2, 80));
    game.Hold(Key::W);
    game.Seconds(1);
    game.Press(Key::Space);
    EXPECT_FALSE(player.Grounded());
    game.Seconds(3);
    EXPECT_TRUE(player.Grounded());
    EXPECT_GT(Length(player.OwnVelocity()), 6);

    ASSERT_GT(player.BoostsLeft(), 0);
    game.Press(Key::Space);
    game.Seconds(0.3);
    game.Press(Key::Space);
    game.Seconds(0.2);
    EXPECT_GT(Length(player.OwnVelocity()), 12) << "jets push uphill, too";
    game.LetGo(Key::W);
    game.Land();
    game.World().upgrades.SetTreeLevels(PlayerId::Host(), {});
}

TEST(VaelWalker, JumpsOnOverAnEdgeThatTheirFeetBrush) {
    TestGame game;
    TurnAside(game);
    game.Hold(Key::W);
    game.Seconds(1);
    Block block(game, 3, 1);
    Way way(game);
    float highest = 0;
    game.Press(Key::Space);
    EXPECT_TRUE(game.Until([&] {
        highest = std::max(highest, way.Up());
        return game.Player().Grounded();
    }));
    EXPECT_NEAR(highest, 2.5f, 0.2f);
}

TEST(VaelWalker, RunsOnAtOnceOnALedgeThatHadStoppedTheirJump) {
    TestGame game;
    TurnAside(game);
    game.Hold(Key::W);
    game.Seconds(1);
    Block block(game, 3, 2);
    Way way(game);
    game.Press(Key::Space);
    EXPECT_TRUE(game.Until([&] { return game.Player().Grounded() && way.Up() > 1.9f; }, 1.5));
}

TEST(VaelWalker, BoostsInTheAirAsOftenAsTheJetpackAllows) {
    TestGame game;
    const VaelWalker& player = game.Player();
    game.World().upgrades.SetTreeLevels(PlayerId::Host(), {{"gear.jetpack", 1}});
    EXPECT_TRUE(game.Until([&] { return player.BoostsLeft() == 2; }, 2)) << "they fill up on the ground";

    game.Press(Key::Space);
    game.Seconds(0.5);
    game.Press(Key::Space);
    EXPECT_TRUE(player.Thrusting());
    game.Press(Key::Space); // the jetpack ignores the key while it burns
    EXPECT_EQ(player.BoostsLeft(), 1);
    game.Seconds(0.25);
    EXPECT_NEAR(Dot(player.OwnVelocity(), player.Heading()), 15, 0.3f);
    EXPECT_GT(Dot(player.OwnVelocity(), player.Up()), 2);

    game.Seconds(0.2);
    game.Press(Key::Space);
    game.Seconds(0.5);
    game.Press(Key::Space);
    EXPECT_FALSE(player.Thrusting()) << "it is empty";
    game.Land();
    EXPECT_TRUE(game.Until([&] { return player.BoostsLeft() == 2; }, 2));
    game.World().upgrades.SetTreeLevels(PlayerId::Host(), {});
}

TEST(VaelWalker, WeighsAsOnEarthInGravityBoots) {
    TestGame game;
    VaelWalker& player = game.Player();
    EXPECT_FALSE(player.SetGravityBoots(true)) << "he has none";
    game.World().upgrades.SetTreeLevels(PlayerId::Host(), {{"gear.boots", 1}});
    game.Press(Key::B);
    EXPECT_TRUE(player.GravityBootsOn());

    Way way(game);
    float highest = 0, frames = 0;
    game.Press(Key::Space);
    game.Until([&] {
        highest = std::max(highest, way.Up());
        frames++;
        return player.Grounded();
    });
    EXPECT_NEAR(highest, 2.5f, 0.15f) << "as high as without them …";
    EXPECT_LT(frames, 1.6f * 60) << "… but soon down again";

    game.World().upgrades.SetTreeLevels(PlayerId::Host(), {});
    game.Seconds(0.1);
    EXPECT_FALSE(player.GravityBootsOn());
}

TEST(VaelWalker, ClimbsLowStepsAndNothingElse) {
    struct Case {
        float height, lean;
        bool climbs;
    };
    for (auto [height, lean, climbs] :
         {Case{0.1f, 0, true}, {0.3f, 0, true}, {0.55f, 0, true}, {0.7f, 0, false}, {0.3f, 55, false}}) {
        TestGame game;
        Block block(game, 3, height, lean);
        Way way(game);
        float highest = 0;
        game.Hold(Key::W);
        for (int frame = 0; frame < 70; frame++) {
            game.Frames(1);
            highest = std::max(highest, way.Up());
        }
        game.LetGo(Key::W);
        SCOPED_TRACE(testing::Message() << height << " m, leaning " << lean);
        EXPECT_EQ(way.Ahead() > 4.5f, climbs) << way.Ahead();
        EXPECT_LT(highest, height + 0.1f) << "thrown into the air";
    }
}

// At the highest point of a jump, players are as slow as in a gap.
TEST(VaelWalker, StaysOnOneSpotHoweverOftenTheyJump) {
    TestGame game;
    DVec3 start = game.Position();
    for (int jump = 0; jump < 20; jump++) {
        game.Press(Key::Space);
        ASSERT_TRUE(game.Until([&] { return game.Player().Grounded(); }));
    }
    EXPECT_LT(Distance(game.Position(), start), 1);
}

TEST(VaelWalker, GetsOutOfAGapTooNarrowToStandIn) {
    TestGame game;
    TurnAside(game);
    Block front(game, 1.25f, 3, -20);
    TurnAside(game, 180);
    Block back(game, 1.25f, 3, -20);
    game.Player().Teleport(game.Position() + DVec3(game.Player().Up() * 2.0f));
    game.Seconds(2);
    EXPECT_FALSE(game.Player().Grounded()) << "it holds them above the ground";
    EXPECT_TRUE(game.Until([&] { return game.Player().Grounded(); }));
}

TEST(VaelWalker, GetsOutOfTheHollowWallOfAnyStation) {
    TestGame game;
    size_t count = VaelStationSites::Others.size() + 1;
    ASSERT_TRUE(game.Until([&] { return FindAll<VaelCollector>().size() == count; }));
    for (const VaelCollector* station : FindAll<VaelCollector>()) {
        auto isPutTo = [&](Vec3 place) {
            game.Player().Teleport(DVec3(station->Object().PointToWorld(place)), true);
            game.Seconds(0.5);
            return station->Object().PointToLocal(Vec3(game.Position())).x;
        };
        EXPECT_LT(isPutTo({16.2f, 1.5f, 7}), 15.3f) << "from between the wall's faces into the hall";
        EXPECT_NEAR(isPutTo({0.7f, 1.5f, 13}), 0.7f, 0.1f) << "who stands in the doorway stays there";
    }
    game.Player().StandAtStation(VaelStationSites::North); // home, where other tests begin
}

TEST(VaelWalker, StandsStillForScreensButLooksRoundWhileHeld) {
    TestGame game;
    auto& menu = game.Player().Object().GetOrAdd<TestScreen>();
    for (bool looks : {false, true}) {
        looks ? game.Player().SetHeld(true) : menu.Open();
        EXPECT_TRUE(game.Player().UIBlocked());
        Way way(game);
        Vec3 heading = game.Player().Heading();
        game.Hold(Key::W, 1);
        game.Press(Key::Space);
        game.MoveMouse({100, 0});
        EXPECT_LT(way.Ahead(), 0.01f);
        EXPECT_TRUE(game.Player().Grounded());
        EXPECT_EQ(Angle(heading, game.Player().Heading()) > 5, looks);
        looks ? game.Player().SetHeld(false) : menu.Close();
    }
}

TEST(VaelWalker, HasTheCursorBackAfterAScreen) {
    TestGame game;
    ASSERT_TRUE(Cursor::Locked());
    game.Player().Object().GetOrAdd<TestScreen>().Open();
    game.Frames(2);
    EXPECT_FALSE(Cursor::Locked());
    game.Press(Key::Escape);
    EXPECT_EQ(Screen::Topmost(), nullptr) << "one press, one effect";
    EXPECT_TRUE(Cursor::Locked());
}

TEST(VaelWalker, SeesFromTheEyesFromBehindAndFromTheFront) {
    TestGame game;
    game.Player().Face(game.Player().Heading(), 0);
    game.Frames(1);
    const VaelWalker& player = game.Player();
    auto eye = [&] { return Vec3(Eye(game) - game.Position()); };
    EXPECT_TRUE(player.IsFirstPerson());
    EXPECT_NEAR(Length(eye() - player.Up() * 0.65f), 0, 0.01f);

    game.Press(Key::C);
    EXPECT_EQ(player.View(), VaelWalker::CameraView::ThirdPersonBack);
    EXPECT_NEAR(Length(eye() - player.Up() * 0.5f), 4.5f, 0.01f);
    EXPECT_LT(Dot(eye(), player.Heading()), -4);
    {
        Block wall(game, -2 - 6, 4); // its side towards the player is 2 m behind them
        game.Frames(1);
        EXPECT_THAT(Length(eye() - player.Up() * 0.5f), AllOf(Ge(1.5f), Le(2.1f)));
    }
    game.Frames(1);
    EXPECT_LT(Length(eye() - player.Up() * 0.5f), 2.5f) << "no jump back";
    game.Press(Key::C);
    EXPECT_GT(Dot(eye(), player.Heading()), 4);
    game.Press(Key::C);
    EXPECT_TRUE(player.IsFirstPerson());

    game.MoveMouse({0, -2000});
    EXPECT_FLOAT_EQ(player.LookPitch(), 85);
}

TEST(VaelWalker, TheCameraNeverEntersAHill) {
    TestGame game;
    game.Press(Key::C);
    game.Hold(Key::W);
    // The player runs for a minute and keeps turning to the right, while the mouse lowers the camera.
    for (int second = 0; second < 60; second++) {
        game.MoveMouse({second % 3 * 150.0f, 60});
        game.Seconds(1);
        Vec3 up = Normalize(Vec3(Eye(game)));
        EXPECT_GT(Length(Eye(game)), double(game.World().ground.MeshGround(up)) + 0.1);
    }
}

TEST(VaelWalker, LooksAtTheMoonFromAboveAndComesBack) {
    TestGame game;
    const VaelWalker& player = game.Player();
    Way way(game);
    auto height = [&] { return Dot(Vec3(Eye(game) - game.Position()), player.Up()); };

    game.Press(Key::M);
    EXPECT_TRUE(player.Survey());
    EXPECT_LT(height(), 50) << "on its way";
    game.Hold(Key::W, 0.6);
    EXPECT_NEAR(height(), 100, 1);
    EXPECT_LT(way.Ahead(), 0.01f) << "nobody walks while he looks from above";

    game.Press(Key::M);
    EXPECT_TRUE(player.Overview());
    EXPECT_NEAR(Length(Eye(game)), 6500, 1) << "another flight so soon would make the picture flash";
    game.Seconds(1.5);

    // A tap on the pad's up button does the same as M.
    game.Pad({});
    game.Pad(GamepadState().Press(PadButton::Up));
    game.Frames(2);
    game.Pad({});
    game.Frames(2);
    EXPECT_FALSE(player.IsFirstPerson());
    game.Seconds(0.6);
    EXPECT_TRUE(player.IsFirstPerson() && player.CameraAtEyes());
}

// When the player comes back, coarse triangles would hide the true ground for a moment.
TEST(VaelWalker, TheGroundStaysDetailedWhileThePlayerLooksFromAbove) {
    TestGame game;
    VaelWalker& player = game.Player();
    auto triangles = [&] {
        const WorldChunk& chunk = *game.World().ground.ChunkAt(player.Up());
        return chunk.near ? chunk.shape.detailed->Data().indices.size() / 3 : 0;
    };
    size_t before = triangles();
    game.Press(Key::M);
    game.Press(Key::M);
    game.Seconds(3);
    EXPECT_EQ(triangles(), before);
    game.Press(Key::M);

    // The same while a crewmate drives the player far away.
    SceneObject& seat = SceneObject::Create("seat");
    Finally leave([&] {
        player.LeaveVehicle(seat.ExactPosition());
        seat.Destroy();
    });
    Vec3 from = player.Up(), ahead = player.Heading();
    player.MountPassenger(seat, seat);
    game.Press(Key::M);
    for (float metres = 0; metres <= 700; metres += 5) {
        Vec3 up = Normalize(from + ahead * (metres / 2000));
        seat.SetPosition(DVec3(up) * double(game.World().ground.MeshGround(up) + 1));
        game.Seconds(0.1);
    }
    EXPECT_TRUE(game.Await([&] { return triangles() > 0; }));
    game.Seconds(2);
    size_t fromAbove = triangles();
    game.Press(Key::M);
    game.Press(Key::M);
    game.Seconds(3);
    EXPECT_EQ(fromAbove, triangles());
}

// On the way through a roof, light and dark surfaces would flash past. That can cause epileptic seizures.
TEST(VaelWalker, InARoomTheMapViewsChangeAtOnce) {
    TestGame game;
    game.Restart(true);
    const VaelWalker& player = game.Player();
    game.Press(Key::M);
    EXPECT_NEAR(Dot(Vec3(Eye(game) - game.Position()), player.Up()), 100, 1);
    game.Press(Key::M);
    EXPECT_NEAR(Length(Eye(game)), 6500, 1);
    game.Seconds(1);
    game.Press(Key::M);
    EXPECT_TRUE(player.CameraAtEyes());
    int hidden = 0;
    ForEachRunning<VaelStationView>([&](const VaelStationView& station) { hidden += station.Hidden(); });
    EXPECT_EQ(hidden, 3) << "the station round the player is there at once";
}

TEST(VaelWalker, ClimbsALadderAndLetsGo) {
    TestGame game;
    VaelWalker& player = game.Player();
    LadderLine ladder{game.Position() + DVec3(player.Heading()), player.Up(), -player.Heading(), 3, 0};
    Way way(game);
    player.StartClimb(ladder);
    game.Hold(Key::W, 1);
    EXPECT_NEAR(way.Up(), 1.2f, 0.1f);
    EXPECT_NEAR(way.Ahead(), 1, 0.01f);
    game.Seconds(0.5);
    EXPECT_NEAR(player.ClimbHeight(), 3 * 0.38f, 0.01f) << "he rests on a rung";
    game.Hold(Key::W, 3);
    EXPECT_NEAR(way.Up(), 3, 0.01f);

    game.Press(Key::Space);
    game.Seconds(0.1);
    EXPECT_FALSE(player.Climbing() || player.CanGrabLadder());
    EXPECT_LT(Dot(player.OwnVelocity(), player.Heading()), -1.5f) << "away from it";
    game.Land();

    player.StartClimb(ladder);
    game.Hold(Key::S, 0.2);
    EXPECT_FALSE(player.Climbing()) << "he steps off at its foot";
    EXPECT_NEAR(way.Ahead(), 0.5f, 0.2f);
}

TEST(VaelWalker, RestsAndGetsUpInTheSamePlace) {
    TestGame game;
    VaelWalker& player = game.Player();
    for (bool fromLadder : {false, true}) {
        if (fromLadder) player.StartClimb({game.Position(), player.Up(), -player.Heading(), 3, 0});
        Way way(game);
        player.Rest(game.Position() + DVec3(player.Up() * 2.0f), player.Object().Rotation(),
                    player.Heading());
        game.Press(Key::W);
        game.Seconds(0.6);
        EXPECT_TRUE(player.Resting() && !player.IsFirstPerson());
        EXPECT_NEAR(way.Up(), 2, 0.01f);
        EXPECT_NEAR(Distance(Eye(game), game.Position()), 2.6, 0.01);
        Vec3 look = player.Heading();
        game.MoveMouse({1000, 0});
        game.Frames(1);
        EXPECT_NEAR(Angle(look, player.Heading()), 75, 0.1f);

        player.GetUp();
        game.Seconds(0.6);
        EXPECT_EQ(player.Climbing(), fromLadder);
        EXPECT_NEAR(way.Up(), 0, 0.01f);
    }
    player.Rest(game.Position(), player.Object().Rotation(), player.Heading());
    player.ReturnToStation(); // while the player is still resting
    game.Land();
    EXPECT_FALSE(player.Resting());
}

TEST(VaelWalker, IsPutBackAfterAFallThroughTheGround) {
    TestGame game;
    game.Player().Teleport(game.Position() - DVec3(game.Player().Up() * 30.0f));
    EXPECT_TRUE(game.Until([&] { return game.Player().Grounded(); }, 20));
    game.Land();
    EXPECT_NEAR(game.FeetAboveGround(), 0, 0.05f);
}

TEST(VaelWalker, FliesThroughWallsAndLandsOnThem) {
    TestGame game;
    Block block(game, 3, 2);
    Way way(game);
    game.Player().Face(game.Player().Heading(), 0);
    game.Player().SetFlying(true, true);
    game.Player().flySpeed = 5;
    game.Hold(Key::W);
    game.Until([&] { return way.Ahead() > 6; });
    game.LetGo(Key::W);
    EXPECT_NEAR(way.Up(), 0, 0.1f);
    game.Player().SetFlying(false, true);
    game.Land();
    EXPECT_NEAR(way.Up(), 2, 0.2f);
}

TEST(VaelWalker, ObeysTheKeysOfDevelopersOnlyWhenStartedForThem) {
    TestGame game;
    VaelWalker& player = game.Player();
    DVec3 home = game.Position();
    auto goAway = [&] {
        player.Teleport(home + DVec3(player.Heading() * 60.0f));
        game.Land();
    };
    goAway();
    for (Key key : {Key::F4, Key::R}) game.Press(key);
    EXPECT_FALSE(player.Flying());
    EXPECT_GT(Distance(game.Position(), home), 50);

    auto& arguments = Application::Facts().arguments;
    arguments.push_back("--developer");
    Finally end([&] { arguments.pop_back(); });
    game.Press(Key::F4);
    EXPECT_TRUE(player.Flying());
    game.Press(Key::F4);
    EXPECT_FALSE(player.Flying());
    game.Press(Key::R);
    EXPECT_LT(Distance(game.Position(), home), 30);
    goAway();
    game.Pad(GamepadState().Press(PadButton::LeftStick));
    game.Seconds(0.5);
    EXPECT_GT(Distance(game.Position(), home), 50);
    game.Seconds(0.2);
    EXPECT_LT(Distance(game.Position(), home), 30);
}

TEST(VaelWalker, ComesBackToTheLastPlace) {
    TestGame game;
    game.Player().Teleport(game.Position() + DVec3(game.Player().Heading() * 30.0f), true);
    game.Land();
    DVec3 left = game.Position();
    game.Player().BeginCloseUp(-game.Player().Heading()); // the player leaves while the look editor is open
    game.Frames(5);
    Scenes::LoadNow("VaelPrototype");
    ASSERT_TRUE(game.Await([&] { return game.World().ground.Ready(); }));
    game.Land();
    EXPECT_LT(Distance(game.Position(), left), 0.5);
    EXPECT_TRUE(game.Player().IsFirstPersonView());
}

// Whoever leaves the game in a vehicle comes back beside it, with their feet a little too low. The floor
// pushes them out while the world still starts.
TEST(VaelWalker, StaysOnTheFloorWhileTheWorldStarts) {
    TestGame game;
    game.Restart(true);
    MoonPlace low = game.Player().Where();
    low.position -= DVec3(low.up * 0.05f);
    game.World().places.NotePlayerPlace(PlayerId::Host(), low, 0, 0);
    Scenes::LoadNow("VaelPrototype");
    float highest = -1;
    ASSERT_TRUE(game.Await([&] {
        if (game.Player().Arrived())
            highest = std::max(highest, Dot(Vec3(game.Position() - low.position), low.up));
        return game.World().ground.Ready();
    }));
    EXPECT_LT(highest, 0.07f);
}
