#include "TestGame.h"
#include "engine/audio/AudioMixer.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/FrameGatherer.h"
#include "engine/maths/Scalar.h"
#include "play/building/views/VaelDepotConstruction.h"
#include "play/conveyors/machines/VaelMachineBelt.h"
#include "play/conveyors/machines/VaelProductionView.h"
#include "play/player/prompts/Prompts.h"
#include "play/sky/VaelSolarSystem.h"
#include "rules/building/StructureKinds.h"
#include "rules/regions/VaelRegions.h"
#include "screens/conveyors/VaelProductionPanel.h"
#include "ui/kit/UiKit.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/WorldMachines.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/player/WorldPlaces.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

namespace {

/// Builds a machine this many metres in front of the player, above ground that it first marks as clean.
StructureId PutBefore(TestGame& game, int kind, float metres) {
    VaelWalker& player = game.Player();
    Vec3 up = player.Up(), ahead = Normalize(ProjectOnPlane(player.Object().ForwardAxis(), up));
    Vec3 place = player.Object().Position() + ahead * metres + up * 1.2f;
    game.World().money.SetTeamDollars(10'000);
    WorldSections& sections = game.World().sections;
    for (float x = -4; x <= 4; x += 2) {
        for (float z = -4; z <= 4; z += 2)
            sections.Commit(sections.Regions()->Find(Normalize(place + ahead * x + Cross(up, ahead) * z)),
                            true);
    }
    StructurePlan plan{.kind = kind, .position = place, .rotation = Look(-ahead, up), .hint = {}};
    StructureId made;
    Answer built = game.World().structures.Build(PlayerId::Host(), plan, place, &made);
    EXPECT_TRUE(built) << built.Text();
    game.Frames(3);
    Vec3 eyes = player.viewCamera->Object().Position(), way = place + up * 1.0f - eyes;
    player.Face(ahead, -std::asin(Dot(Normalize(way), up)) * RadiansToDegrees);
    game.Frames(3);
    return made;
}

bool Offers(TestGame& game, std::string_view title) {
    auto& cards = game.Player().Object().Get<Prompts>()->Cards();
    return std::ranges::any_of(cards,
                               [&](const Prompts::Card& card) { return card.title == title && card.ready; });
}

} // namespace

TEST(MachinesInPlay, NobodyIsShutInByACrewmatesCatcher) {
    TestGame game(true);
    game.Player().Teleport(DVec3(game.World().stations.All()[0].ToWorld({0, 2, 60})));
    game.Land();
    MoonPlace stood = game.Player().Where();
    game.World().money.SetTeamDollars(10'000);
    auto plan =
        game.World().structures.Plan({.kind = structure::CapsuleCatcher, .aim = Vec3(stood.position)});
    game.World().sections.Commit(game.World().sections.Regions()->Find(Normalize(plan->position)), true);
    StructureId made;
    Answer built = game.World().structures.Build("crew-7", *plan, plan->position, &made);
    ASSERT_TRUE(built) << built.Text();
    auto isBeside = [&] {
        Vec3 at = game.World().structures.Base().Find(made)->Placed().ToLocal(Vec3(game.Position()));
        EXPECT_TRUE(std::abs(at.x) > 1.5f || std::abs(at.z) > 2.1f) << at.x << " " << at.z;
        EXPECT_LT(Length(at), 5);
    };
    game.Frames(5);
    isBeside();

    // The catcher was built while the player was away, and they come back to where they stood.
    game.World().places.NotePlayerPlace(PlayerId::Host(), stood, 0, 0);
    Scenes::LoadNow("VaelPrototype");
    ASSERT_TRUE(game.Await([&] { return game.World().ground.Ready(); }));
    game.Seconds(3);
    isBeside();
    EXPECT_TRUE(game.World().structures.Remove("crew-7", made, plan->position));
}

TEST(MachinesInPlay, APlayerFeedsAChamberAndSeesItWork) {
    TestGame game(true);
    WorldMachines& machines = game.World().machines;
    game.Equip("household_broom");
    game.Player().Teleport(DVec3(game.World().stations.All()[0].ToWorld({0, 2, 60})));
    game.Land();
    StructureId id = PutBefore(game, structure::PressureChamber, 4);
    ASSERT_TRUE(id);
    EXPECT_TRUE(game.Player().Object().Get<VaelProductionPanel>());
    EXPECT_FALSE(Offers(game, "Load dust")); // the player has no dust
    int refusals = 0;
    EventToken listening =
        UiKit::Sounds().Add([&](VaelSound sound, float) { refusals += sound == VaelSound::UiError; });
    game.Press(Key::E);
    EXPECT_EQ(refusals, 1);
    UiKit::Sounds().Remove(listening);
    game.World().inventories.Add(PlayerId::Host(), 7);
    game.Frames(2);
    ASSERT_TRUE(Offers(game, "Load dust"));
    game.Press(Key::E);
    EXPECT_NEAR(machines.ProductionOf(id)->Stored(chamber::DustIn) +
                    machines.ProductionOf(id)->Stored(chamber::Batch),
                7, 1e-6);

    WorldCapsules& capsules = game.World().capsules;
    Vec3 here = game.Player().Object().Position();
    CapsuleId capsule = capsules.MakeCapsule({.owner = PlayerId("crew-7"),
                                              .kilograms = 1,
                                              .capacity = 1,
                                              .position = here,
                                              .up = Normalize(here)});
    ASSERT_TRUE(capsules.CarryCapsule(PlayerId::Host(), capsule, here));
    game.Frames(3);
    ASSERT_TRUE(Offers(game, "Feed the pressure chamber"));
    game.Press(Key::E);
    EXPECT_FALSE(capsules.Find(capsule));

    // The machine's parts only move while it is in the picture.
    SceneObject* view = game.World().Object().Get<VaelDepotConstruction>()->ViewOf(id);
    ASSERT_TRUE(view);
    const SceneObject& lever = *view->FindDeep("Valve lever");
    FindFirst<VaelSolarSystem>()->SetLunarTime(0.8f); // by day, so that the solar tracker gives power
    ASSERT_TRUE(PutBefore(game, structure::SolarTracker, 12));
    ASSERT_TRUE(game.Until([&] { return machines.ProductionOf(id)->progress > 0.2f; }, 20));
    Quat rest = lever.LocalRotation();
    FrameGatherer gatherer;
    FrameGatherer::Volume volume;
    for (Vec4 plane : game.Player().viewCamera->Planes()) volume.planes[size_t(volume.count++)] = plane;
    gatherer.Gather(*game.Player().viewCamera, {&volume, 1});
    game.Frames(1);
    EXPECT_GT(Angle(rest, lever.LocalRotation()), 60);
}

// Players spend hours in their factories, and want to hear the radio and each other there.
TEST(MachinesInPlay, ManyMachinesAreHardlyLouderThanOne) {
    TestGame game(true);
    game.Equip("household_broom");
    game.Player().Teleport(DVec3(game.World().stations.All()[0].ToWorld({0, 2, 60})));
    game.Land();
    FindFirst<VaelSolarSystem>()->SetLunarTime(0.8f); // by day
    constexpr int Chambers = 6, Trackers = 4;
    auto ring = [&](int kind, int count, float metres) {
        std::vector<StructureId> made;
        for (int i = 0; i < count; i++) {
            made.push_back(PutBefore(game, kind, metres));
            game.Player().Face(AxisTurn(game.Player().Up(), 360.0f / float(count)) * game.Player().Heading(),
                               0);
            game.Frames(3);
        }
        return made;
    };
    std::vector<StructureId> chambers = ring(structure::PressureChamber, Chambers, 5);
    ring(structure::SolarTracker, Trackers, 14);
    auto loudness = [&] { // the power of all that is heard in three seconds
        game.Seconds(2);
        double power = 0;
        for (int i = 0; i < 180; i++) {
            game.Frames(1);
            for (float sample : AudioMixer::LastFrame()) power += double(sample * sample);
        }
        return power;
    };
    auto fill = [&](StructureId chamber) {
        game.World().inventories.Add(PlayerId::Host(), 20);
        EXPECT_TRUE(game.World().machines.LoadProcessor(PlayerId::Host(), chamber));
    };
    fill(chambers[0]);
    double one = loudness();
    for (int i = 1; i < Chambers; i++) fill(chambers[size_t(i)]);
    double all = loudness();
    for (StructureId chamber : chambers) EXPECT_EQ(game.World().machines.ProductionOf(chamber)->power, 1);
    EXPECT_GT(all, one * 0.7);
    EXPECT_LT(all, one * 3);
}

TEST(MachinesInPlay, CyclesRiseHoldAndFall) {
    EXPECT_EQ(VaelProductionView::Ramp(0.7f, 0.5f, 0.5f), 0);
    for (auto [progress, level] :
         {std::pair(0.1f, 0.0f), {0.15f, 0.5f}, {0.4f, 1.0f}, {0.7f, 0.5f}, {0.95f, 0.0f}})
        EXPECT_NEAR(VaelProductionView::Pulse(progress, 0.1f, 0.2f, 0.5f, 0.9f), level, 1e-5f) << progress;
}

TEST(MachinesInPlay, TheSelectorServesWhoComesFirst) {
    SceneObject& arm = SceneObject::CreateInactive("Selector");
    arm.SetLocalPosition({-0.42, 0.9, 0.42});
    VaelMachineBelt& belt = SceneObject::CreateInactive("Splitter").Add<VaelMachineBelt>();
    belt.selector = &arm;
    belt.selectorTip = {0.6f, -0.55f};
    belt.selectorSwing = 130;
    constexpr float Left = -0.9f, Right = 0.9f;
    struct Case {
        std::vector<VaelMachineBelt::Crossing> capsules;
        float now, wanted;
    };
    const Case cases[] = {
        {{}, 130, 130},
        {{{0, -0.6f, Right}}, 0, 130},
        {{{0, -0.6f, Left}}, 130, 0},
        {{{0, -0.8f, Right}, {0, -0.4f, Left}}, 130, 0},    // the capsule that is further along decides
        {{{0, -0.6f, Right}, {-0.3f, 0.4f, Left}}, 0, 0},   // the second capsule is still in the arm's way
        {{{0, -0.6f, Right}, {-0.3f, 0.6f, Left}}, 0, 130}, // the second capsule has passed the arm
    };
    for (auto& one : cases) EXPECT_EQ(belt.Steer(one.capsules, one.now), one.wanted) << &one - cases;
    arm.DestroyNow();
    belt.Object().DestroyNow();
}
