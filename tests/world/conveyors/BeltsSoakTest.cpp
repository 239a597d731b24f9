#include "TestWorld.h"
#include "engine/core/Log.h"
#include "engine/maths/Rotation.h"
#include "engine/resources/Resources.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/conveyors/WorldBelts.h"
#include "world/conveyors/WorldMachines.h"
#include "world/economy/WorldMoney.h"
#include "world/tools/WorldStorages.h"

#include <gtest/gtest.h>
#include <random>

namespace {

const PlayerId Anna("local");

/// A base with several production lines. In each, belts lead from a packager through a splitter, a merger and
/// a pressure chamber, which has a solar panel.
struct Base {
    static constexpr int Lines = 5;
    TestWorld world;
    std::vector<StructureId> packagers;
    std::vector<BeltId> last; ///< the last belt of each line, where sand leaves the base
    double supplied = 0, taken = 0;

    Base() {
        Resources::Register<VaelConveyorKit>("Vael/ConveyorKit",
                                             [] { return std::make_shared<VaelConveyorKit>(); });
        world->money.SetTeamDollars(1'000'000);
        world->machines.sun = Up;
        for (int line = 0; line < Lines; line++) {
            float x = float(line) * 14 - 28;
            StructureId packager = Place(structure::Packager, x, -20),
                        splitter = Place(structure::Splitter, x, -12),
                        merger = Place(structure::Merger, x, -4),
                        chamber = Place(structure::PressureChamber, x, 5);
            Place(structure::SolarTracker, x + 6, 8);
            Connect(packager, 0, splitter, 0);
            for (int side = 0; side < 3; side++) Connect(splitter, side + 1, merger, side);
            Connect(merger, 3, chamber, 0);
            auto out = Ports(chamber)[1];
            last.push_back(Lay({.start = out.position,
                                .startDirection = out.direction,
                                .end = out.position + out.direction * 6.0f,
                                .endDirection = out.direction}));
            packagers.push_back(packager);
        }
    }
    std::vector<WorldStructures::Port> Ports(StructureId id) {
        return world->structures.PortsOf(*world->structures.Find(id));
    }
    StructureId Place(int kind, float x, float z) {
        Vec3 place = Normalize(Vec3(x, 2000, z)) * 2000.0f;
        StructureId made;
        StructurePlan plan{.kind = kind, .position = place, .rotation = Look(Forward, place), .hint = {}};
        Answer built = world->structures.Build(Anna, plan, place, &made);
        EXPECT_TRUE(built) << built.Text();
        return made;
    }
    BeltId Lay(const BeltPlan& plan) {
        std::vector<BeltId> made;
        Answer built = world->belts.Build(Anna, std::array{plan}, plan.start, &made);
        EXPECT_TRUE(built) << built.Text();
        return made.empty() ? BeltId() : made[0];
    }
    void Connect(StructureId from, int output, StructureId to, int input) {
        auto out = Ports(from)[size_t(output)], in = Ports(to)[size_t(input)];
        Lay({.start = out.position,
             .startDirection = out.direction,
             .end = in.position,
             .endDirection = in.direction});
    }

    void Play(double seconds) {
        for (int frames = int(seconds * 30 + 0.5); frames > 0; frames--) {
            Frame::Run(1 / 30.0);
            world->Step();
        }
    }
    /// Puts dust into the packagers, and takes sand off the last belts.
    void Serve() {
        for (StructureId packager : packagers) {
            StorageId share = StorageId::Packager(packager, Anna);
            world->storages.Register(share, WorldMachines::PackagerKg);
            supplied += world->storages.Add(share, 7.3);
        }
        for (BeltId belt : last) {
            const BeltTraffic::Lane* lane = world->belts.Traffic().Find(BeltWay(belt));
            if (!lane || lane->riders.empty()) continue;
            CapsuleId capsule = lane->riders.front().capsule;
            taken += world->capsules.Find(capsule)->kilograms;
            world->capsules.RemoveCapsule(capsule);
        }
    }
    /// Cuts a random belt in two, or removes it and lays it anew. Capsules that have fallen down are put
    /// back. The last belt of each line stays as it is.
    void Change(std::mt19937& random) {
        auto belts = world->belts.All();
        VaelConveyorSnapshot belt = belts[random() % belts.size()];
        BeltPlan plan{.start = belt.start,
                      .startDirection = belt.startDirection,
                      .end = belt.end,
                      .endDirection = belt.endDirection};
        bool isLast = std::ranges::find(last, belt.id) != last.end();
        if (random() % 2 && !isLast) {
            auto middle =
                world->belts.Path(BeltWay(belt.id))->Frame(world->belts.Path(BeltWay(belt.id))->Length() / 2);
            BeltPlan first = plan, second = plan;
            first.end = second.start = middle.position;
            first.endDirection = second.startDirection = middle.forward;
            std::ignore =
                world->belts.Replace(Anna, belt.id, std::array{first, second}); // fails for too short a belt
        } else if (!isLast) {
            EXPECT_TRUE(world->belts.Remove(Anna, belt.id, belt.start));
            if (random() % 2) Play(0.5); // its capsules fall down
            Lay(plan);
        }
        // Puts all fallen capsules back onto the belt.
        std::vector<CapsuleId> fallen;
        for (auto& capsule : world->capsules.All()) {
            if (!world->belts.Traffic().WayOf(capsule.id)) fallen.push_back(capsule.id);
        }
        for (CapsuleId id : fallen)
            world->capsules.MoveCapsuleRecord(id, belt.start + Normalize(belt.start) * 0.03f,
                                              Normalize(belt.start));
    }
    double Kilograms() {
        VaelLooseDustSnapshot saved;
        world->Snapshot(saved);
        double sum = 0;
        for (auto& capsule : saved.capsules) sum += capsule.kilograms;
        for (auto& storage : saved.vehicles) sum += storage.kilograms;
        for (auto& machine : saved.production) {
            for (auto& store : machine.stores) {
                for (auto& share : store) sum += share.kilograms;
            }
        }
        return sum;
    }
};

} // namespace

// Plays for VAEL_SOAK_MINUTES of game time, 4 by default.
TEST(BeltsSoak, ABusyBaseNeitherLosesNorDoublesAGram) {
    const char* wanted = std::getenv("VAEL_SOAK_MINUTES");
    int minutes = wanted ? std::atoi(wanted) : 4;
    LogCapture log;
    Base base;
    std::mt19937 random(3);
    for (int turn = 0; turn < minutes * 6 && !testing::Test::HasFailure(); turn++) {
        base.Play(10);
        base.Serve();
        ASSERT_NEAR(base.Kilograms() + base.taken, base.supplied, 1e-3) << "after " << turn * 10 << " s";
        if (turn % 3 == 2) base.Change(random);
        if (turn % 20 == 19) { // saves and loads the base
            VaelLooseDustSnapshot saved;
            base.world->Snapshot(saved);
            base.world->Restore(saved);
        }
    }
    EXPECT_GT(base.taken, minutes * 2); // sand comes out all the time
    for (const auto& line : log.Lines()) EXPECT_NE(line.level, LogLevel::Error) << line.text;
}
