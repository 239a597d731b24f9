// A crew of sixteen in a world with as many structures and belts as it can hold: what a frame costs the main
// thread, and how long the world takes to load.
#include "GameParts.h"
#include "building/Rooms.h"
#include "engine/Engine.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"
#include "play/dev/FakeCrewmate.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "rules/audio/VaelRadioCommand.h"
#include "rules/map/VaelLandmarks.h"
#include "rules/terrain/VaelTerrain.h"
#include "rules/vehicles/GarageOffers.h"
#include "screens/onboarding/VaelFirstShift.h"
#include "services/crew/VaelCrew.h"
#include "services/session/VaelSession.h"
#include "world/VaelWorld.h"
#include "world/audio/WorldRadio.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/WorldBelts.h"
#include "world/conveyors/WorldMachines.h"
#include "world/crew/WorldCrew.h"
#include "world/ground/WorldGround.h"
#include "world/save/WorldProgress.h"
#include "world/vehicles/WorldVehicles.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <malloc.h>
#include <map>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;

namespace {

constexpr int Belts = 20'000, Riders = 5000, Lying = 10'000, MachinePlaces = 330, Crewmates = 15,
              Garages = 10, Robots = 50, Mugs = 300;
constexpr int Structures = WorldStructures::Most - 3 * MachinePlaces - Garages - Robots - 2;
constexpr float Speed = 12; // m/s at which the convoy drives

/// A road with belts along its left side, and machines and rooms along its right one.
class BigWorld {
public:
    BigWorld() : world(*FindFirst<VaelWorld>()), road(DVec3(world.stations.All()[0].place)) {
        road = road.MovedTo(road.Offset({0, 0, 100}));
    }

    /// Returns a point on or beside the road. `right` and `ahead` are metres from where the road begins,
    /// `height` is metres above the ground.
    Vec3 At(float right, float height, float ahead) const {
        Vec3 up(Normalize(road.Offset({right, 0, ahead})));
        return up * (Length(world.ground.Terrain()->Point(up)) + height);
    }
    // The road's direction at a place
    Vec3 AheadAt(Vec3 place) const { return Normalize(ProjectOnPlane(road.ahead, Normalize(place))); }
    Quat Facing(Vec3 place) const { return Look(AheadAt(place), Normalize(place)); }
    /// Returns how far to turn the wheel, −1 to 1, so that the vehicle returns to its lane.
    float Steering(const SceneObject& vehicle, float lane) const {
        Vec3 there = vehicle.Position() - Vec3(road.position);
        Vec3 way = At(lane, 0, Dot(there, road.ahead) + 12) - vehicle.Position();
        return Clamp(Dot(Normalize(way), vehicle.RightAxis()) * 3, -1.0f, 1.0f);
    }

    void Build() {
        save.structures = Rooms(world, road.MovedTo(DVec3(At(160, 0, 420))), 36, 56, Structures);
        BuildMachines();
        LayBelts();
        Scatter();
        BuyVehicles();
        BuildRobots();
        LeaveMugs();
        for (const VaelLandmark& landmark : VaelLandmarks::All())
            save.raisedLandmarks.emplace_back(landmark.id);
        save.nextStructureId = int(save.structures.size()) + 1;
        save.nextBeltId = Belts + 1;
        save.nextCapsuleId = int(save.capsules.size()) + 1;
        world.Restore(save);
    }

    VaelWorld& world;
    MoonPlace road;

private:
    StructureId Stand(int kind, Vec3 place) {
        VaelDepotSnapshot& it = save.structures.emplace_back();
        it.id = StructureId(int(save.structures.size()));
        it.kind = kind;
        it.owner = PlayerId::Host();
        it.position = place;
        it.rotation = Facing(place);
        it.placedPose = true;
        return it.id;
    }
    void Lay(Vec3 from, Vec3 way, Vec3 to, Vec3 endWay) {
        save.belts.push_back({BeltId(int(save.belts.size()) + 1), PlayerId::Host(), from, way, to, endWay});
    }

    /// Packagers send their dust into pressure chambers, and those send their sand onto belts that fill up.
    void BuildMachines() {
        auto port = [&](StructureId id, bool output) {
            for (auto& port : world.structures.PortsOf(save.structures[size_t(id.value) - 1]))
                if (port.output == output) return port;
            throw std::runtime_error("A machine has no port.");
        };
        for (int i = 0; i < MachinePlaces; i++) {
            float right = 18 + float(i % 22) * 6, ahead = float(i / 22) * 13;
            StructureId packager = Stand(structure::Packager, At(right, 0, ahead)),
                        chamber = Stand(structure::PressureChamber, At(right, 0, ahead + 6));
            Stand(structure::SolarTracker, At(right + 3, 0, ahead));
            auto out = port(packager, true), in = port(chamber, false), sand = port(chamber, true);
            Lay(out.position, out.direction, in.position, in.direction);
            Lay(sand.position, sand.direction, sand.position + sand.direction * 3.5f, sand.direction);
            save.vehicles.push_back({StorageId::Packager(packager, PlayerId::Host()), 100, 100});
        }
    }

    void LayBelts() {
        for (int i = 0; int(save.belts.size()) < Belts; i++) {
            float right = -16 - float(i / 100) * 1.5f, ahead = float(i % 100) * 5;
            Vec3 from = At(right, 1, ahead), to = At(right, 1, ahead + 5);
            if (i / 100 % 3 == 0) // every third row is curved
                Lay(from, AheadAt(from), to, AheadAt(to));
            else
                Lay(from, Normalize(to - from), to, Normalize(to - from));
        }
    }

    void Scatter() {
        auto put = [&](Vec3 place) {
            save.capsules.push_back({.id = CapsuleId(int(save.capsules.size()) + 1),
                                     .owner = PlayerId::Host(),
                                     .kilograms = 1,
                                     .capacity = 1,
                                     .position = place,
                                     .up = Normalize(place)});
        };
        for (int i = 0; i < Riders; i++) {
            const VaelConveyorSnapshot& belt = save.belts[size_t(2 * MachinePlaces + i * 3)];
            put((belt.start + belt.end) * 0.5f);
        }
        // The other capsules lie between the belts.
        for (int i = 0; i < Lying; i++) put(At(-15.25f - float(i % 100) * 1.5f, 0, float(i / 100) * 5 + 1));
    }

    /// Half of the vehicles belong to the player, half to crewmates. They are parked along the road.
    void BuyVehicles() {
        for (int i = 0; i < Garages * int(GarageOffer::All().size()); i++) {
            if (i % 5 == 0) Stand(structure::Garage, At(float(i) * 8 - 200, 0, 560));
            VaelOwnedVehicle vehicle;
            vehicle.garage = save.structures.back().id;
            vehicle.vehicle = uint8_t(GarageOffer::All()[size_t(i % 5)].vehicle);
            vehicle.owner = i % 2 ? VaelCrew::PlayerId(Mate(i % Crewmates)) : PlayerId::Host();
            vehicle.inWorld = true;
            vehicle.position = At(i % 2 ? 12 : -12, 0.3f, float(i) * 9);
            vehicle.rotation = Facing(vehicle.position);
            save.ownedVehicles.push_back(vehicle);
        }
    }

    /// Adds robot docks on dusty ground to the left of the road, half of them for robots with a larger area,
    /// and a big sweeper with its capsule catcher.
    void BuildRobots() {
        for (int i = 0; i < Robots; i++)
            Stand(i % 2 ? structure::RobotDock : structure::RobotDockMk2,
                  At(-220 - float(i % 5) * 45, 0, float(i / 5) * 40));
        Stand(structure::BigSweeperDock, At(-480, 0, 200));
        Stand(structure::CapsuleCatcher, At(-480, 0, 160));
    }

    /// Leaves mugs next to the road, where everybody passes.
    void LeaveMugs() {
        for (int i = 0; i < Mugs; i++) {
            Vec3 place = At(8 + float(i % 5) * 0.6f, 0.05f, 100 + float(i / 5) * 5);
            save.mugs.push_back({uint64_t(i) + 1, place, Facing(place)});
        }
    }

    VaelLooseDustSnapshot save;

public:
    static uint64_t Mate(int number) { return 1001 + uint64_t(number); }
};

/// The crewmates keep up with the player. A third of them drive, the others walk, and all of them sweep.
class Crew {
public:
    explicit Crew(BigWorld& base) : base(base) {
        for (int i = 0; i < Crewmates; i++) {
            base.world.crew.Connect({BigWorld::Mate(i)}, [](std::span<const uint8_t>, bool) {});
            mates.emplace_back(base.world, BigWorld::Mate(i), Format("Crewmate {}", i));
        }
        size_t driver = 0;
        for (auto& [id, vehicle] : base.world.vehicles.All()) {
            if (vehicle.owner == PlayerId::Host() || driver >= mates.size()) continue;
            mates[driver].pose.vehicle = id;
            driver += 3;
        }
    }

    /// Must be called in each frame; `ahead` is how many metres the player has come along the road.
    void Play(float ahead) {
        for (int i = 0; i < Crewmates; i++) {
            FakeCrewmate& mate = mates[size_t(i)];
            bool drives = i % 3 == 0;
            float way = float(std::sin(Time::Unscaled() * 0.2 + i)) * 20;
            Vec3 there = drives ? base.At(float(i % 4) * 2 - 4, 0, ahead + 30 + way + float(i) * 6)
                                : base.At(float(i) * 0.8f - 6, 0, ahead + 8 + way + float(i % 5) * 15);
            MoonPlace place(DVec3(there), base.AheadAt(there));
            if (Time::Frame() % 4 == 0) {
                mate.pose.flags = CrewPose::Grounded | (drives ? CrewPose::Mounted : CrewPose::Cleaning);
                mate.pose.tool = "extra_wide_broom";
                mate.pose.driven.flags = VehicleState::Grounded | VehicleState::Cleaning;
                mate.Stand(place, place.ahead * 3.0f);
                mate.Drive(place, place.ahead * 3.0f);
                mate.Tell();
            }
            mate.Sweep(place.position, place.Right(), {drives ? 2.8f : 2, 0.3f},
                       VaelCrew::PlayerId(BigWorld::Mate(i)));
        }
    }

private:
    BigWorld& base;
    std::vector<FakeCrewmate> mates;
};

/// The costs of a frame in milliseconds.
struct Costs {
    double belts = 0, vehicles = 0, rest = 0, gathering = 0, painting = 0;
    double Own() const { return belts + vehicles + rest; }
    double Both() const { return Own() + gathering; }
    std::map<std::string_view, double> parts;
    std::string_view unusual; ///< the part, except painting, that exceeded its mean time by most
    double unusualTime = 0;
};

/// Returns the field of `costs` to which a stretch of the recording belongs: `rest` if its name isn't listed
/// here.
double& Part(Costs& costs, std::string_view name) {
    auto in = [&](std::initializer_list<std::string_view> names) {
        return std::ranges::find(names, name) != names.end();
    };
    if (in({"WorldBelts", "WorldMachines", "VaelConveyorNetwork", "VaelBeltRiders", "VaelMachineLamps",
            "VaelPackagerView", "VaelPressureChamberView", "VaelStonePressView", "VaelSolarPanelView",
            "VaelMachineBelt", "VaelPowerLinks"}))
        return costs.belts;
    if (in({"WorldVehicles", "VaelPrototypeVehicle", "VaelRemoteVehicle", "VaelVehicleRunOver",
            "VaelVehicleTricks", "VaelFleet", "VaelAuthoredVehicleView", "VaelVehiclePassenger",
            "VaelVehicleTracks", "VaelVehicleAudio", "Physics"}))
        return costs.vehicles;
    // Without a graphics card, the processor paints textures and the window. Most players have one, so this
    // doesn't count.
    if (in({"Painting", "Present"})) return costs.painting;
    return in({"Draw", "Gather", "Prepare"}) ? costs.gathering : costs.rest;
}

/// Whether a stretch is one of `VaelMarkers`. Those within a topic's stretch would take away the topic's
/// time, so all of them are ignored.
bool IsMarker(std::string_view name) {
    return name.starts_with("VaelWorld.") || name.starts_with("VaelRobot.");
}

/// Returns the costs of each frame in a recording. Each stretch counts with its own time, without those
/// inside it.
std::vector<Costs> Frames(std::span<const Profiler::Stretch> stretches, std::map<std::string, double>& all) {
    std::vector<Costs> frames;
    std::vector<Profiler::Stretch> inner; // stretches that have ended inside one that hasn't ended yet
    Costs costs;
    // Recordings end right after a frame, so the last stretch should be that frame, on the main thread.
    int thread = stretches.empty() ? 0 : stretches.back().thread;
    for (const auto& stretch : stretches) {
        if (stretch.thread != thread || IsMarker(stretch.name)) continue;
        int64_t own = stretch.worked;
        for (; !inner.empty() && inner.back().begin >= stretch.begin; inner.pop_back())
            own -= inner.back().worked;
        inner.push_back(stretch);
        Part(costs, stretch.name) += double(own) / 1e6;
        costs.parts[stretch.name] += double(own) / 1e6;
        if (std::string_view(stretch.name) == "Frame") frames.push_back(std::exchange(costs, {}));
    }
    std::map<std::string_view, double> sums;
    for (const Costs& frame : frames)
        for (auto& [part, time] : frame.parts) sums[part] += time;
    for (auto& [part, time] : sums) all[std::string(part)] += time;
    for (Costs& frame : frames) {
        for (auto& [part, time] : frame.parts) {
            double more = time - sums[part] / double(frames.size());
            if (more > frame.unusualTime && &Part(frame, part) != &frame.painting) {
                frame.unusual = part;
                frame.unusualTime = more;
            }
        }
    }
    return frames;
}

void PrintLong(const Costs& frame) {
    std::printf("%5.1f ms: %s took %.1f ms more than usual\n", frame.Both(),
                std::string(frame.unusual).c_str(), frame.unusualTime);
}

double Gigabytes() {
    malloc_trim(0); // gives the freed memory of recordings back to the system
    long pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return double(resident) * double(sysconf(_SC_PAGESIZE)) / 1e9;
}

void Run(int frames) {
    for (int i = 0; i < frames; i++) {
        Frame::Run(1.0 / 60);
        AfterFirstScene();
    }
}

void LoadGame() {
    Scenes::LoadNow("VaelPrototype");
    WorldGround& ground = FindFirst<VaelWorld>()->ground;
    for (; !ground.Ready(); usleep(1000)) Run(1);
    while (!FindFirst<VaelWalker>()->Arrived()) Run(1);
    VaelFirstShift::Skip(*FindFirst<VaelWalker>());
}

/// The folder with the big world, which is built when it is first needed. VAEL_BENCH_DATA names a folder in
/// which it is kept, for the next run and for `picture VaelPrototype --data`.
class SavedWorld {
public:
    static const SavedWorld& Get() {
        static SavedWorld world;
        return world;
    }
    ~SavedWorld() {
        if (!std::getenv("VAEL_BENCH_DATA")) std::filesystem::remove_all(folder);
        std::filesystem::remove_all(Played());
    }
    /// Starts the game with a copy of the world, so that playing and saving don't change it for the next run.
    static void Play() {
        std::filesystem::path played = Get().Played();
        std::filesystem::remove_all(played);
        std::filesystem::copy(Get().folder, played, std::filesystem::copy_options::recursive);
        Start(played);
    }

private:
    std::filesystem::path folder;
    std::filesystem::path Played() const { return folder.string() + "-played"; }
    SavedWorld() {
        const char* kept = std::getenv("VAEL_BENCH_DATA");
        folder = kept ? std::filesystem::path(kept)
                      : std::filesystem::temp_directory_path() / Format("vael-bench-{}", getpid());
        if (std::filesystem::exists(folder)) return;
        if (std::getenv("VAEL_BENCH_BUILDS"))
            Build();
        else
            BuildElsewhere();
    }

    [[noreturn]] void Build() const {
        Start(folder);
        LoadGame();
        BigWorld base;
        base.Build();
        Run(60);
        auto saved = base.world.progress.Save(true);
        while (!saved.Done()) Run(1);
        saved.Result();
        StopEngine();
        std::exit(0);
    }

    /// Builds the world in another process of this program: otherwise, memory that building leaves behind
    /// would count as the game's.
    void BuildElsewhere() const {
        pid_t builder = fork();
        if (builder == 0) {
            setenv("VAEL_BENCH_DATA", folder.c_str(), true);
            setenv("VAEL_BENCH_BUILDS", "1", true);
            execl("/proc/self/exe", "vael-bench", "--benchmark_filter=BigWorldLoading", nullptr);
            _exit(1);
        }
        int ended = 0;
        if (builder < 0 || waitpid(builder, &ended, 0) != builder || ended != 0)
            throw std::runtime_error("The largest world could not be built.");
    }

    static void Start(const std::filesystem::path& folder) {
        Graphics::Stop(); // other benchmarks may have left a window
        Window::Close();
        static char name[] = "vael-bench";
        static char* arguments[] = {name, nullptr};
        Platform::FillFacts(1, arguments);
        Application::Facts().dataFolder = folder;
        StartEngine(::GameParts(), {.sound = false, .offscreen = true, .width = 1280, .height = 720});
        Graphics::SkipDrawCalls(true);
    }
};

/// Measures loading, from the click in the menu until the player can act: the seconds that it takes, the
/// milliseconds of the main thread's own work in the longest frame, and the gigabytes of memory in use
/// afterwards. VAEL_BENCH_PARTS=1 lists all frames with more than 25 ms of such work.
void BigWorldLoading(benchmark::State& state) {
    SavedWorld::Play();
    Application::Facts().graphicsName = "a graphics card"; // without one, the game draws less while it loads
    SetGraphicsSettings({});
    Graphics::WarmUp();
    Scenes::LoadNow(VaelSession::MenuScene);
    Run(60);
    for (auto _ : state) {
        Profiler::Start();
        Stopwatch whole;
        VaelSession::StartShift();
        for (double seconds = 1 / 60.0; VaelSession::Loading() || VaelSession::Covered();) {
            Stopwatch frame;
            Frame::Run(seconds);
            if (double left = 1000 / 60.0 - frame.Milliseconds(); left > 0) usleep(useconds_t(left * 1000));
            seconds = frame.Milliseconds() / 1000;
        }
        state.counters["1 seconds"] = whole.Milliseconds() / 1000;
        Run(60);
        double longest = 0;
        std::map<std::string, double> parts;
        for (const Costs& frame : Frames(Profiler::Take(), parts)) {
            longest = std::max(longest, frame.Both());
            if (std::getenv("VAEL_BENCH_PARTS") && frame.Both() > 25) PrintLong(frame);
        }
        state.counters["2 longest"] = longest;
        state.counters["3 GB"] = Gigabytes();
    }
    StopEngine();
}
BENCHMARK(BigWorldLoading)->Unit(benchmark::kMillisecond)->Iterations(1);

/// Measures frames of play. Apart from the longest frame and the memory, figures are milliseconds of the main
/// thread's own work in a median frame, the best of four runs for each. VAEL_BENCH_PARTS=1 lists what they
/// consist of.
void BigWorldFrame(benchmark::State& state) {
    SavedWorld::Play();
    LoadGame();
    SetGraphicsSettings({});
    bool list = std::getenv("VAEL_BENCH_PARTS");
    std::map<std::string, double> parts;

    BigWorld base;
    base.world.radio.Command({VaelRadioOp::Play});
    Crew crew(base);
    Run(300); // until all vehicles are there
    auto& fleet = *base.world.Object().Get<VaelFleet>();
    auto& player = *FindFirst<VaelWalker>();
    std::vector<VaelPrototypeVehicle*> convoy;
    for (auto& [id, vehicle] : base.world.vehicles.All()) {
        auto* own = fleet.Own(id);
        if (own && VaelVehicleUpgrades::Sweeper(own->Row()) && convoy.size() < 5) convoy.push_back(own);
    }
    if (convoy.size() < 5) throw std::runtime_error("There are no vehicles.");
    player.Teleport(DVec3(base.At(0, 1.5f, 100)), true);
    Run(120);
    Vec3 beside = player.Object().Position() + base.road.Right() * 1.5f;
    convoy[0]->PutAt(DVec3(beside), base.Facing(beside));
    for (int tries = 0; !convoy[0]->Enter(player); Run(1))
        if (tries++ > 300) throw std::runtime_error("The player can't drive.");

    Costs best{1e9, 1e9, 1e9, 1e9};
    double longest = 1e9, own = 1e9, both = 1e9;
    for (auto _ : state) {
        for (size_t i = 0; i < convoy.size(); i++) {
            Vec3 place = base.At(float(i) * 3 - 6, 0.4f, 120 + float(i) * 9);
            convoy[i]->PutAt(DVec3(place), base.Facing(place));
        }
        float ahead = 120;
        auto frame = [&] {
            for (size_t i = 0; i < convoy.size(); i++) {
                auto& vehicle = *convoy[i];
                vehicle.Steer(VehicleControls{.throttle = vehicle.Speed() < Speed ? 1.0f : 0.0f,
                                              .steer = base.Steering(vehicle.Object(), float(i) * 3 - 6),
                                              .work = true});
            }
            ahead += Speed / 60;
            crew.Play(ahead);
            Run(1);
        };
        for (int i = 0; i < 60; i++) frame();
        Profiler::Start();
        for (int i = 0; i < 400; i++) frame();
        std::vector<Costs> frames = Frames(Profiler::Take(), parts);
        auto middle = [&](auto what) {
            std::ranges::sort(frames, {}, what);
            return what(frames[frames.size() / 2]);
        };
        best.belts = std::min(best.belts, middle([](const Costs& c) { return c.belts; }));
        best.vehicles = std::min(best.vehicles, middle([](const Costs& c) { return c.vehicles; }));
        best.rest = std::min(best.rest, middle([](const Costs& c) { return c.rest; }));
        best.gathering = std::min(best.gathering, middle([](const Costs& c) { return c.gathering; }));
        own = std::min(own, middle([](const Costs& c) { return c.Own(); }));
        both = std::min(both, middle([](const Costs& c) { return c.Both(); }));
        longest = std::min(longest, frames.back().Both());
        for (size_t i = frames.size() - 8; list && i < frames.size(); i++) PrintLong(frames[i]);
    }
    state.counters["1 own"] = own;
    state.counters["2 belts and machines"] = best.belts;
    state.counters["3 vehicles"] = best.vehicles;
    state.counters["4 all else"] = best.rest;
    state.counters["5 gathering"] = best.gathering;
    state.counters["6 longest"] = longest;
    state.counters["7 GB"] = Gigabytes();
    if (list) {
        const Graphics::Counts& drawn = Graphics::LastFrame();
        std::printf("%d things in %d calls\n", drawn.instances, drawn.draws);
        std::vector<std::pair<double, std::string>> sorted;
        for (auto& [part, time] : parts) sorted.push_back({time / 1600, part});
        std::ranges::sort(sorted, std::greater());
        for (auto& [time, part] : sorted)
            if (time > 0.005) std::printf("%7.3f  %s\n", time, part.c_str());
    }
    StopEngine();
}
BENCHMARK(BigWorldFrame)->Unit(benchmark::kMillisecond)->Iterations(4);

} // namespace
