#include "screens/dev/MegaRoverRun.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "rules/map/WayText.h"
#include "rules/terrain/VaelTerrain.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "rules/vehicles/VaelVehicleUpgrades.h"
#include "screens/dev/BenchmarkReport.h"
#include "screens/dev/FrameTimes.h"
#include "services/crew/Machine.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldStations.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/strokes/WorldCrewStrokes.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/dust/view/WorldDustView.h"
#include "world/ground/WorldGround.h"

#include <algorithm>

namespace {

// Marks strokes as the sweeper's, because only strokes of the same tool are joined.
constexpr int StrokeKey = 0x4D454741;
// The sweeper's head, in metres: its width if the model is missing, its depth along the path, and its soft
// edge.
constexpr float UsualDeck = 3.7f, Depth = 0.8f, Edge = 0.035f;
constexpr float Speed = 6; // m/s
constexpr double StepSeconds = 0.1;
// Metres from the station to the first and to the last lane that is tried, and from one to the next.
constexpr float FirstLane = 300, LastLane = 1500, LaneStep = 50;
// Metres from the crewmate's lane to the player's, from that to the player beside it, and from the ground up
// to where the player is put.
constexpr float OwnLane = 40, Beside = 12, AboveGround = 1.2f;
constexpr float LookDown = 10; // degrees
constexpr double SettleSeconds = 60, RestSeconds = 8;

/// Returns the width that the sweeper cleans at its strongest suction, in metres.
float DeckWidth() {
    auto model = Resources::Load<Template>(
        VaelPrototypeCatalog::AuthoredPrefab(VaelPrototypeCatalog::MegaVacuumRover));
    auto* view = model ? model->Inert().InChildren<VaelAuthoredVehicleView>() : nullptr;
    return (view ? view->cleaningWidth : UsualDeck) * VaelVehicleUpgrades::SuctionWidth.back();
}

} // namespace

MegaRoverRun::MegaRoverRun(BenchmarkReport& report, VaelWorld& world, VaelWalker& player, float seconds,
                           std::string profile)
    : report(report), world(world), player(player), seconds(seconds), profile(std::move(profile)),
      width(DeckWidth()) {}

Routine MegaRoverRun::Run() {
    if (!FindLane()) {
        report.Note("No station to sweep by");
        co_return;
    }
    co_await Sweep({"Nobody cleaning", Whose::Nobody, 0, seconds});
    rover = lane;
    co_await Sweep({"", Whose::Crewmate, 0, 3});
    co_await Sweep({"A crewmate's rover there, straight", Whose::Crewmate, 0, seconds});
    co_await Sweep({"A crewmate's rover there, steering", Whose::Crewmate, 25, seconds});
    report.Note("Its lane cleaned: " + Cleaned(lane));

    MoonPlace own = lane.MovedTo(lane.Offset({OwnLane, 0, 0}));
    co_await ComeNear(own);
    co_await Sweep({"Here, nobody cleaning", Whose::Nobody, 0, seconds});
    rover = own;
    co_await Sweep({"", Whose::Player, 0, 1});
    if (!profile.empty()) Profiler::Start();
    co_await Sweep({"Driving one here, straight", Whose::Player, 0, seconds});
    co_await Sweep({"Driving one here, steering", Whose::Player, 25, seconds});
    if (!profile.empty()) {
        Profiler::Write(profile + "_mega.raw");
        report.Note("(profiled: " + profile + "_mega.raw)");
    }
    report.Note("Its lane cleaned: " + Cleaned(own));
}

// The path

bool MegaRoverRun::FindLane() {
    Vec3 here = player.Up();
    auto nearness = [&](const WorldStations::Station& station) { return Dot(station.site.Axis(), here); };
    auto stations = world.stations.All();
    if (stations.empty()) return false;
    const WorldStations::Station& station = *std::ranges::min_element(stations, {}, nearness);

    // Searches for lanes on one side of the station, at growing distances. The lanes run past the station.
    Vec3 up = station.site.Axis();
    MoonPlace middle(DVec3(up) * double(world.settings.radius),
                     Cross(up, std::abs(up.y) < 0.9f ? Up : Right)); // points from the station to the lanes
    float most = -1;
    for (float away = FirstLane; away <= LastLane && most <= 0.95f; away += LaneStep) {
        MoonPlace next = middle.MovedTo(middle.Offset({0, 0, away}));
        next.Face(-next.Right()); // lanes run at right angles to the direction from the station
        float dust = DustOn(next);
        if (dust <= most + 0.01f) continue;
        most = dust;
        lane = next;
    }
    report.Note(
        Format("A mega vacuum rover at full suction ({:.2f} m deck) by {}, {:.0f} m from this player; "
               "dust on its lanes {:.2f}",
               width, way_text::StationName(station.site.name),
               glm::radians(Angle(here, lane.up)) * world.settings.radius, most));
    return true;
}

/// The average amount of dust on the crewmate's lane and on the player's, 0 to 1.
float MegaRoverRun::DustOn(const MoonPlace& start) const {
    constexpr int Samples = 13;
    float sum = 0;
    for (float aside : {0.0f, OwnLane}) {
        for (int i = 0; i < Samples; i++) {
            Vec3 up = MoonPlace::UpAt(start.Offset({aside, 0, float(i) * 8}));
            sum += world.dust.RemainingAt(up) * world.ground.Terrain()->Dust(up);
        }
    }
    return sum / (2 * Samples);
}

std::string MegaRoverRun::Cleaned(const MoonPlace& start) const {
    int cleaned = 0, points = 0;
    for (int ahead = 1; ahead <= 20; ahead++) {
        for (int aside = -3; aside <= 3; aside++, points++) {
            DVec3 point = start.Offset({width * 0.45f / 3 * float(aside), 0, float(ahead) * 2});
            cleaned += world.dust.RemainingAt(MoonPlace::UpAt(point)) < 0.02f;
        }
    }
    return Format("{} of {} points", cleaned, points);
}

Routine MegaRoverRun::ComeNear(MoonPlace own) {
    Vec3 up = MoonPlace::UpAt(own.Offset({-Beside, 0, 0}));
    player.Teleport(DVec3(world.ground.Terrain()->SurfacePoint(up) + up * AboveGround));
    player.Face(own.ahead, LookDown);
    double began = Time::Real();
    while (Time::Real() - began < SettleSeconds && world.dustView.banks.Pending() > 0) co_await NextFrame{};
    co_await UnscaledSeconds{RestSeconds};
}

// Driving

Routine MegaRoverRun::Sweep(Phase phase) {
    FrameTimes frames, cleaning;
    double due = Time::Real();
    for (double end = due + double(phase.seconds); Time::Real() < end;) {
        if (phase.rover != Whose::Nobody && Time::Real() >= due) {
            due += StepSeconds;
            Drive(phase);
        }
        frames.Next();
        co_await NextFrame{};
        cleaning.Add(double(world.strokes.LastMilliseconds()));
    }
    frames.Next();
    if (*phase.name == 0) co_return;
    report.Note(
        Format("{:<36}{:>4.0f} fps, {:.2f} ms a frame, {}; cleaning {:.2f} ms a frame (slowest {:.1f}), "
               "{} strokes waiting; {} frames",
               phase.name, 1000 / frames.Mean(), frames.Mean(), frames.Slow(), cleaning.Mean(),
               cleaning.Slowest(), world.strokes.Waiting(), frames.Count()));
}

/// Moves the sweeper by one step, and leaves a stroke.
void MegaRoverRun::Drive(const Phase& phase) {
    const VaelTerrain& terrain = *world.ground.Terrain();
    MoonPlace before = rover;
    rover.Turn(phase.turn * float(StepSeconds));
    rover = rover.MovedTo(rover.Offset({0, 0, Speed * float(StepSeconds)}));
    rover.position = DVec3(rover.up) * double(world.settings.radius);
    CrewStroke stroke{.from = terrain.SurfacePoint(before.up),
                      .to = terrain.SurfacePoint(rover.up),
                      .fromRight = before.Right(),
                      .toRight = rover.Right(),
                      .push = rover.ahead,
                      .width = width,
                      .depth = Depth,
                      .dose = 1,
                      .edge = Edge};
    if (phase.rover == Whose::Crewmate) return world.crewStrokes.Apply(Machine{StrokeKey}, stroke, {});
    world.strokes.Queue({.source = StrokeKey + 1, .shape = stroke, .storage = StorageId::CrewSink()});
}
