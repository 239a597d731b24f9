#include "TestGame.h"
#include "engine/core/Log.h"
#include "engine/maths/Scalar.h"
#include "play/robots/VaelRobotVacuum.h"
#include "play/robots/VaelRobots.h"
#include "play/robots/cleaning/RobotWork.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "rules/building/KitSizes.h"
#include "rules/building/StructureKinds.h"
#include "rules/regions/VaelRegions.h"
#include "world/building/WorldStructures.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldMoney.h"
#include "world/robots/RobotSite.h"
#include "world/robots/WorldRobots.h"
#include "world/tools/WorldStorages.h"

#include <gtest/gtest.h>
#include <random>

namespace {

using kit_size::Cell, kit_size::DeckTop;

/// A player's first base, at a random place. The game's planner decides where each piece goes: round a
/// terrace stand a house, a ramp, a robot's dock and a railing, and a garage is near.
class Homestead {
public:
    Homestead(TestGame& game, const MoonPlace& place) : game(game), place(place) {}

    /// Returns the slope in degrees, along the steepest of eight directions.
    float Slope() const {
        float rise = 0;
        for (int turn = 0; turn < 8; turn++)
            rise = std::max(rise, Rise(Way(45 * turn) * -12.0f, Way(45 * turn) * 12.0f));
        return std::atan(rise / 24) * RadiansToDegrees;
    }

    /// Builds everything except what `Furnish` adds, and looks for a slope to run up. Returns false if the
    /// place has no room for all that.
    bool Settle() {
        game.Player().Place(Ground({0, 0, -6}) + DVec3(place.up) * 1.5, place.ahead, 0);
        game.Land();
        if (Free(Vec3(place.position), Cell / 2))
            terrace = Build(Plan(structure::Foundation, Vec3(place.position)));
        return terrace && BuildHouseAndRamp() && BuildDock() && BuildGarage() && FindHill();
    }
    /// Builds the house's walls and roof, and a railing. On floors that exist, none of them may be refused.
    void Furnish() {
        for (Vec3 side : Sides()) {
            bool door = Dot(side, toHouse) < -0.5f;
            Expect(door ? structure::DoorWall : structure::Wall, At(toHouse * Cell + side * 3.7f), house);
        }
        Expect(structure::Roof, At(toHouse * (Cell - 3.7f) + Up * 2.7f), house);
        Expect(structure::EdgeRailing, At((toHouse + toRamp + toDock) * -3.8f), terrace);
        game.Seconds(1.5); // until the new pieces have appeared
    }

    /// The player walks up the ramp, over the terrace and through the door.
    void WalkIn() {
        Vec3 in = Normalize(At(Vec3(0)) - foot);
        game.Player().Place(OnGround(foot - in * 3.0f) + DVec3(place.up) * 1.1, in, 0);
        game.Land();
        for (Vec3 spot : {Vec3(0), toHouse * Cell}) {
            EXPECT_TRUE(game.WalkTo(At(spot)));
            EXPECT_LT(Distance(game.Player().Object().Position(), At(spot + Up)), 0.5f) << "on the floor";
        }
    }
    /// Players who jump uphill must keep running when they land.
    void JumpUphill() {
        const VaelWalker& player = game.Player();
        game.Player().Place(Ground(hill[0]) + DVec3(place.up) * 1.1, place.Rotation() * (hill[1] - hill[0]),
                            0);
        game.Land();
        game.Hold(Key::W);
        game.Seconds(1);
        game.Press(Key::Space);
        EXPECT_FALSE(player.Grounded());
        EXPECT_TRUE(game.Until([&] { return player.Grounded(); }, 5));
        game.Seconds(0.5);
        EXPECT_GT(Length(player.OwnVelocity()), 5);
        game.LetGo(Key::W);
        game.Land();
    }
    /// Drives a push sweeper with dust in it onto the garage's pad, where it must be emptied.
    void EmptySweeper() {
        WorldStorages& storages = game.World().storages;
        game.Player().Teleport(DVec3(game.World().structures.Find(garage)->position + place.up * 10.0f));
        ASSERT_TRUE(game.Until([&] { return VaelGarage::Find(garage); }));
        game.Frames(5);
        ASSERT_TRUE(VaelGarage::Find(garage)->Buy(VaelPrototypeCatalog::PushSweeper));
        StorageId id = StorageId::Vehicle(garage, VaelPrototypeCatalog::PushSweeper, PlayerId::Host());
        storages.Add(id, 20);
        game.Seconds(0.5);
        VaelPrototypeVehicle& sweeper = *game.World().Object().Get<VaelFleet>()->Own(id);

        const SceneObject& pad = *VaelGarage::Find(garage)->unloadPoint;
        sweeper.PutAt(OnGround(pad.PointToWorld({0, 0, from * 7.5f})) + DVec3(place.up) * 0.3,
                      pad.Rotation() * AxisTurn(Up, from > 0 ? 180.0f : 0.0f));
        game.Seconds(1);
        game.Player().Teleport(DVec3(sweeper.Object().PointToWorld({0, 1.2f, -1.6f})));
        game.Land();
        game.Player().LookAt(DVec3(sweeper.Object().PointToWorld({0, 0.8f, 0})));
        game.Frames(4);
        game.Press(Key::F);
        ASSERT_TRUE(sweeper.IsDriven());
        auto where = [&] { return pad.PointToLocal(sweeper.Object().Position()) * from; };
        // Steers the sweeper below the garage's hood and stops it there. Returns whether it is empty.
        auto emptied = [&] {
            Vec3 left = where(), ahead = Inverse(pad.Rotation()) * sweeper.Object().ForwardAxis() * from;
            float speed = Clamp(left.z, -1.0f, 2.0f) - sweeper.ForwardSpeed();
            sweeper.Steer(VehicleControls{.throttle = Clamp(speed, -1.0f, 1.0f),
                                          .steer = Clamp(left.x + 2 * ahead.x, -1.0f, 1.0f)});
            return storages.Kilograms(id) == 0;
        };
        EXPECT_TRUE(game.Until(emptied, 20)) << "stopped " << where().z << " m before the hood";
        sweeper.Steer({});
        game.Press(Key::F);
    }
    void LetRobotSweep() {
        const RobotWork& work = *FindFirst<VaelRobots>()->Find(dock)->Work();
        const WorldStorages& storages = game.World().storages;
        auto brings = [&] {
            return storages.Kilograms(StorageId::Robot(dock)) +
                   storages.Kilograms(StorageId::RobotDock(dock));
        };
        EXPECT_TRUE(game.Until([&] { return brings() > 0.3; }, 900)) << work.Status().Text();
        EXPECT_TRUE(game.World().robots.SetRobotOn(PlayerId::Host(), dock, false));
        EXPECT_TRUE(game.Until([&] { return work.Status().Home(); }, 200)) << work.Status().Text();
    }

private:
    static Vec3 Way(int degrees) { return AxisTurn(Up, float(degrees)) * Forward; }
    static std::array<Vec3, 4> Sides() { return {Way(0), Way(90), Way(180), Way(270)}; }

    // The ground
    DVec3 OnGround(Vec3 point) const {
        Vec3 up = Normalize(point);
        return DVec3(up) * double(game.World().ground.MeshGround(up));
    }
    DVec3 Ground(Vec3 offset) const { return OnGround(Vec3(place.Offset(offset))); }
    float Rise(Vec3 from, Vec3 to) const { return float(Length(Ground(to)) - Length(Ground(from))); }
    /// Returns whether nothing stands at this place.
    bool Free(Vec3 point, float radius) const {
        GroundPlane plane(place, Length(place.position));
        RobotSite site(game.World(), 1, radius);
        site.Cover(plane, Length(plane.Flat(point)) + radius);
        return !site.Taken(plane.Flat(point), radius);
    }
    /// Finds the steepest free path that the player can run up.
    bool FindHill() {
        constexpr float Near = 20, Far = 52, Steepest = 9;
        float best = -1;
        for (int turn = 0; turn < 360; turn += 15) {
            std::array ends{Way(turn) * Near, Way(turn) * Far};
            float rise = Rise(ends[0], ends[1]);
            if (rise < 0) std::swap(ends[0], ends[1]);
            if (std::abs(rise) <= best || std::abs(rise) > Steepest) continue;
            bool free = true;
            for (float away = Near; away <= Far && free; away += 2)
                free = Free(Vec3(place.Offset(Way(turn) * away)), 1.5f);
            if (free) {
                best = std::abs(rise);
                hill = ends;
            }
        }
        return best >= 0;
    }

    // The base. `At` takes coordinates in the terrace's frame, from the middle of its floor.
    Vec3 At(Vec3 local) const {
        return game.World().structures.Base().Find(terrace)->Placed().ToWorld(local + Up * DeckTop);
    }
    std::optional<StructurePlan> Plan(int kind, Vec3 aim, StructureId target = {}) const {
        const WorldStructures& structures = game.World().structures;
        auto plan = structures.Plan({.kind = kind, .aim = aim, .target = target});
        return plan && !structures.GroundInside(*plan) ? plan : std::nullopt;
    }
    std::optional<StructurePlan> PlanBeside(int kind, Vec3 side) const {
        return Free(At(side * Cell), Cell / 2) ? Plan(kind, At(side * Cell)) : std::nullopt;
    }
    StructureId Build(const std::optional<StructurePlan>& plan) {
        if (!plan) return {};
        WorldSections& sections = game.World().sections;
        for (float x : {-4.0f, 0.0f, 4.0f}) { // all sections under a grid square must be finished
            for (float z : {-4.0f, 0.0f, 4.0f})
                if (plan->cell != -1)
                    sections.Commit(sections.Regions()->Find(Normalize(plan->Placed().ToWorld({x, 0, z}))),
                                    true);
        }
        StructureId made;
        Answer built = game.World().structures.Build(PlayerId::Host(), *plan, plan->position, &made);
        refusal = built.Text();
        return made;
    }
    void Expect(int kind, Vec3 aim, StructureId target) {
        EXPECT_TRUE(Build(Plan(kind, aim, target))) << "kind " << kind << ": " << refusal;
    }
    /// Builds the house's floor level with the terrace, and a ramp up to the terrace.
    bool BuildHouseAndRamp() {
        for (Vec3 side : Sides()) {
            auto floor = PlanBeside(structure::Foundation, side);
            if (!floor || Distance(floor->position, At(side * Cell - Up * DeckTop)) > 0.1f) continue;
            for (Vec3 other : Sides()) {
                if (Dot(other, side) > 0.5f) continue;
                auto up = PlanBeside(structure::Ramp, other);
                if (!up || !FindFoot(*up)) continue;
                toHouse = side;
                toRamp = other;
                house = Build(floor);
                return house && Build(up);
            }
        }
        return false;
    }
    /// Finds where the player can step onto the ramp: on a hillside, perhaps only at one side.
    bool FindFoot(const StructurePlan& ramp) {
        if (Dot(ramp.rotation * Forward, At(Vec3(0)) - ramp.position) < Cell / 2) return false;
        for (float x : {0.0f, -2.5f, 2.5f}) {
            foot = ramp.Placed().ToWorld({x, 0, -Cell / 2});
            if (std::abs(Length(foot) - float(Length(OnGround(foot)))) < 0.35f &&
                Free(ramp.Placed().ToWorld({x, 0, -Cell / 2 - 3}), 2))
                return true;
        }
        return false;
    }
    /// Builds a robot's dock, of the kind whose robot also reaches the dust beyond the finished ground.
    bool BuildDock() {
        for (Vec3 side : Sides()) {
            if (Dot(side, toHouse) > 0.5f || Dot(side, toRamp) > 0.5f) continue;
            StructureId floor = Build(PlanBeside(structure::Foundation, side));
            if (!floor) continue;
            toDock = side;
            const BuiltPiece& deck = *game.World().structures.Base().Find(floor);
            dock = Build(Plan(structure::RobotDockMk2, deck.position + deck.Placed().Up() * DeckTop, floor));
            return bool(dock);
        }
        return false;
    }
    /// Builds the garage where the ground is level enough for its floor, and for a ramp up to its pad.
    bool BuildGarage() {
        for (int turn = 0; turn < 360 && !garage; turn += 15) {
            Vec3 there(Ground(Way(turn) * 38.0f));
            auto plan = Free(there, 15) ? Plan(structure::Garage, there) : std::nullopt;
            if (!plan || !FindPadsEnd(plan->Placed())) continue;
            for (float x = -10; x <= 10; x += 2.5f) {
                for (float z = -6; z <= 6; z += 3)
                    game.World().strokes.CleanAt(plan->Placed().ToWorld({x, 0, z}), 5, 1);
            }
            garage = Build(plan);
        }
        return bool(garage);
    }
    /// Finds an end of the pad whose ramp reaches the ground.
    bool FindPadsEnd(const PlacedPiece& hall) {
        for (float end : {-1.0f, 1.0f}) {
            from = end;
            if (hall.ToLocal(Vec3(OnGround(hall.ToWorld({-4.8f, 0, end * 5.9f})))).y > -0.5f) return true;
        }
        return false;
    }

    TestGame& game;
    MoonPlace place;
    StructureId terrace, house, dock, garage;
    Vec3 toHouse{0}, toRamp{0}, toDock{0}; ///< directions from the terrace, in its frame
    Vec3 foot{0};                          ///< where the player steps onto the ramp
    std::array<Vec3, 2> hill{};            ///< its foot and its top, relative to the place
    float from = 0;                        ///< the garage pad's end whose ramp reaches the ground: -1 or 1
    std::string refusal;
};

} // namespace

// Builds a dozen bases, at least three of them on hillsides. VAEL_PLAY_SEED chooses other places.
TEST(Anywhere, AFirstBaseWorksWhereverItStands) {
    constexpr size_t Bases = 12;
    // Bases are at least `Apart` metres from each other. A slope of `Hilly` degrees makes a hillside; above
    // `Steep` degrees, a place is too steep for a base.
    constexpr float Apart = 70, Hilly = 5, Steep = 25;
    LogCapture log;
    const char* seed = std::getenv("VAEL_PLAY_SEED");
    std::mt19937 random(seed ? unsigned(std::atoi(seed)) : 1);
    auto within = [&](float low, float high) { return std::uniform_real_distribution(low, high)(random); };
    TestGame game(true);
    game.World().money.SetTeamDollars(100'000);
    const MoonPlace home = game.Player().Where();
    std::vector<DVec3> places;
    for (int tries = 0; places.size() < Bases; tries++) {
        ASSERT_LT(tries, 400) << "the planner refuses nearly every place";
        MoonPlace there = home;
        there.Turn(within(0, 360));
        there = there.MovedTo(there.Offset({0, 0, within(60, 330)}));
        there.position = DVec3(there.up) * double(game.World().ground.MeshGround(there.up));
        auto near = [&](DVec3 other) { return Distance(other, there.position) < Apart; };
        if (std::ranges::any_of(places, near)) continue;
        Homestead base(game, there);
        float slope = base.Slope();
        if (slope > Steep || (places.size() % 4 == 3 && slope < Hilly) || !base.Settle()) continue;
        SCOPED_TRACE(Format("try {}, at {:.0f} {:.0f} {:.0f}, slope {:.0f}", tries, there.position.x,
                            there.position.y, there.position.z, slope));
        places.push_back(there.position);
        base.Furnish();
        base.WalkIn();
        base.JumpUphill();
        base.EmptySweeper();
        base.LetRobotSweep();
    }
    for (const auto& line : log.Lines()) EXPECT_NE(line.level, LogLevel::Error) << line.text;
}
