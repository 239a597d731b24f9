#pragma once
#include "TestGame.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/robots/VaelRobotVacuum.h"
#include "play/robots/VaelRobots.h"
#include "play/robots/cleaning/RobotWork.h"
#include "rules/building/StructureKinds.h"
#include "world/building/WorldStructures.h"
#include "world/conveyors/WorldBelts.h"
#include "world/economy/WorldMoney.h"
#include "world/robots/WorldRobots.h"
#include "world/tools/WorldStorages.h"

#include <gtest/gtest.h>

/// The game with a robot dock that the player has just built on open ground. The player stands `away` metres
/// from where a `TestGame` begins, and 6 m in front of the dock, where the robot comes out.
class RobotGame : public TestGame {
public:
    using State = RobotStatus::State;

    explicit RobotGame(float away, int kind = structure::RobotDock, bool fresh = false) : TestGame(fresh) {
        MoonPlace there(Position(), Forward);
        there = there.MovedTo(there.Offset({0, 0, away}));
        Player().Place(DVec3(GroundAt(there.position)) + DVec3(there.up) * 1.2, there.ahead, 0);
        Land();
        World().money.SetTeamDollars(100'000);
        MoonPlace spot = there.MovedTo(there.Offset({0, 0, 6}));
        spot.Turn(180);
        dock = Build(kind, spot);
        if (!Until([&] { return Robots().Find(dock); })) throw std::runtime_error("The dock has no robot.");
    }
    ~RobotGame() {
        if (World().structures.Find(dock)) Remove(dock);
        World().belts.UndoBelts(PlayerId::Host(), belts);
    }

    StructureId Build(int kind, const MoonPlace& spot) {
        StructureId made;
        StructurePlan plan{
            .kind = kind, .position = GroundAt(spot.position), .rotation = spot.Rotation(), .hint = {}};
        Answer built = World().structures.Build(PlayerId::Host(), plan, plan.position, &made);
        if (!built) throw std::runtime_error(built.Text());
        return made;
    }
    /// Builds a line of belts at their usual height, 84 m long and `ahead` metres in front of the dock.
    void LayBelts(float ahead) {
        constexpr float Piece = 6, Half = 42;
        const VaelDepotSnapshot& from = *World().structures.Find(dock);
        MoonPlace place(DVec3(from.position), World().structures.PoseOf(from).rotation * Forward);
        auto at = [&](float x) {
            Vec3 up = MoonPlace::UpAt(place.Offset({x, 0, ahead}));
            return up * (World().ground.MeshGround(up) + 0.85f);
        };
        for (float x = -Half; x < Half; x += Piece) {
            BeltPlan plan{.start = at(x), .end = at(x + Piece)};
            plan.startDirection = plan.endDirection = Normalize(plan.end - plan.start);
            std::vector<BeltId> made;
            Answer laid = World().belts.Build(PlayerId::Host(), std::array{plan}, plan.start, &made);
            belts.insert(belts.end(), made.begin(), made.end());
            EXPECT_TRUE(laid) << laid.Text();
        }
    }
    void Remove(StructureId structure) {
        Vec3 there = World().structures.Find(structure)->position;
        EXPECT_TRUE(World().structures.Remove(PlayerId::Host(), structure, there));
    }

    Vec3 GroundAt(DVec3 point) const {
        Vec3 normal;
        return World().ground.Bedrock(MoonPlace::UpAt(point), normal);
    }
    VaelRobots& Robots() const { return *FindFirst<VaelRobots>(); }
    VaelRobotVacuum& Robot() const { return *Robots().Find(dock); }
    RobotWork& Work() const { return *Robot().Work(); }
    const RobotStatus& Status() const { return Work().Status(); }
    bool Reaches(State state, double seconds) {
        return Until([&] { return Status().state == state; }, seconds);
    }
    double Held() const {
        return World().storages.Kilograms(StorageId::Robot(dock)) +
               World().storages.Kilograms(StorageId::RobotDock(dock));
    }

    StructureId dock;

private:
    std::vector<BeltId> belts;
};
