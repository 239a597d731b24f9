#include "screens/dev/VaelBenchmarkRun.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/NumberText.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/maths/Scalar.h"
#include "engine/platform/Window.h"
#include "engine/scene/SceneObject.h"
#include "play/player/walker/VaelWalker.h"
#include "play/sky/VaelSolarSystem.h"
#include "rules/places/MoonPlace.h"
#include "rules/terrain/VaelTerrain.h"
#include "screens/dev/BenchmarkWorld.h"
#include "screens/dev/FrameTimes.h"
#include "screens/dev/MegaRoverRun.h"
#include "screens/dev/VaelToolSwitchBench.h"
#include "screens/menus/VaelStudioIntro.h"
#include "screens/onboarding/VaelFirstShift.h"
#include "services/session/VaelBuildInfo.h"
#include "services/session/VaelSession.h"
#include "services/settings/VaelGameSettings.h"
#include "services/settings/VaelGraphicsQuality.h"
#include "services/settings/VaelUserSettings.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/conveyors/WorldBelts.h"
#include "world/dust/view/WorldDustView.h"
#include "world/ground/WorldGround.h"

#include <ctime>
#include <fstream>
#include <unistd.h>

namespace {

using Quality = VaelGraphicsQuality;

constexpr int Own = -1; // a preset number for the player's own settings
// In metres: how high above the ground the player is put, and the radius around a structure in which others
// count as its neighbours. The structure with the most neighbours is taken for the base.
constexpr float AboveGround = 1.2f, BaseRadius = 60;
constexpr float NearestBase = 45; // metres; from farther away, the player needs high ground to see the base
constexpr double LoadSeconds = 600, SettleSeconds = 60, RestSeconds = 8, PresetSeconds = 3;

std::string PresetName(int preset) {
    constexpr std::array Names{"Low", "Medium", "High", "Ultra"};
    return preset >= 0 && preset < int(Names.size()) ? Names[size_t(preset)] : "Custom";
}

float NumberAfter(std::string_view option, float otherwise, float low, float high) {
    const std::string* text = Application::Argument(option);
    auto number = text ? ParseNumber(*text) : std::nullopt;
    return Clamp(number ? float(*number) : otherwise, low, high);
}

/// Reads a point such as "1,2,3" behind a command-line option.
std::optional<Vec3> PointAfter(std::string_view option) {
    const std::string* text = Application::Argument(option);
    if (!text || std::ranges::count(*text, ',') != 2) return {};
    Vec3 point(0);
    size_t begin = 0;
    for (int i = 0; i < 3; i++) {
        size_t end = text->find(',', begin);
        auto number = ParseNumber(text->substr(begin, end - begin));
        if (!number) return {};
        point[i] = float(*number);
        begin = end + 1;
    }
    return point;
}

/// Returns this thread's processor time in seconds. Other work of the computer doesn't count.
double Worked() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

/// Returns this process's private memory in megabytes: how much is in use, and how much is reserved.
std::pair<long, long> Memory() {
    long size = 0, resident = 0, shared = 0, text = 0, library = 0, data = 0;
    std::ifstream("/proc/self/statm") >> size >> resident >> shared >> text >> library >> data;
    long page = sysconf(_SC_PAGESIZE);
    return {(resident - shared) * page >> 20, data * page >> 20};
}

} // namespace

// Starting

std::optional<VaelBenchmarkRun::Options> VaelBenchmarkRun::Options::FromCommandLine() {
    const std::string* folder = Application::Argument("-vaelbench");
    if (!folder) return {};
    Options options{.folder = *folder, .quits = true};
    if (const std::string* file = Application::Argument("-vaelbench-out")) options.output = *file;
    const std::string* profile = Application::Argument("-vaelbench-profile");
    if (profile && !VaelBuildInfo::Production()) options.profile = *profile;
    options.seconds = NumberAfter("-vaelbench-seconds", options.seconds, 2, 120);
    options.distance = NumberAfter("-vaelbench-distance", options.distance, 10, 2000);
    options.overview = Application::HasArgument("-vaelbench-overview");
    options.megaRover = Application::HasArgument("-vaelbench-crewmega");
    auto from = PointAfter("-vaelbench-at"), to = PointAfter("-vaelbench-look");
    if (from && to) options.view = {*from, *to};
    return options;
}

bool VaelBenchmarkRun::Requested() {
    return Application::Argument("-vaelbench") || VaelToolSwitchBench::Requested();
}

void VaelBenchmarkRun::Boot() {
    if (auto options = Options::FromCommandLine())
        Begin(*options);
    else
        VaelToolSwitchBench::Boot();
}

VaelBenchmarkRun& VaelBenchmarkRun::Begin(const Options& options) {
    SceneObject& object = SceneObject::Create("Vael benchmark");
    object.SurviveSceneChanges();
    auto& run = object.Add<VaelBenchmarkRun>();
    run.options = options;
    VaelSession::LoadingStarted().Add(&run, &VaelBenchmarkRun::Interrupt);
    run.report.emplace("Vael benchmark",
                       options.output.empty() ? options.folder + "/vaelbench.txt" : options.output);
    return run;
}

VaelWorld& VaelBenchmarkRun::World() const { return *FindFirst<VaelWorld>(); }
VaelWalker& VaelBenchmarkRun::Player() const { return *FindFirst<VaelWalker>(); }

// The run

Routine VaelBenchmarkRun::Measure() {
    constexpr std::array Modes{"windowed", "borderless", "full screen"};
    const ApplicationFacts& facts = Application::Facts();
    report->Note(Format("{}; {}, {} ({} threads), {}x{} {}, {}{}", report->Title(), facts.graphicsName,
                        facts.processorName, facts.processorCount, Window::Size().x, Window::Size().y,
                        Modes[size_t(Window::Current().mode)], facts.graphicsInterface,
                        Graphics::Software() ? "; no graphics card: all presets are drawn plainly" : ""));
    co_await Until{
        [] { return VaelSession::InMenu() && !VaelSession::Loading() && !VaelStudioIntro::Active(); }};
    co_await UnscaledSeconds{1};
    if (!files::Exists(options.folder + "/session.vael")) {
        report->Note("No Vael saved at " + options.folder);
    } else {
        co_await Load();
        if (loaded) {
            Stand();
            co_await Settle();
            VaelUserSettings kept = VaelUserSettings::Current();
            if (options.megaRover) {
                Uncap(kept, Quality::High);
                MegaRoverRun rover(*report, World(), Player(), options.seconds, options.profile);
                co_await rover.Run();
            } else {
                co_await MeasurePresets(kept);
            }
        }
    }
    co_await Finish();
}

Routine VaelBenchmarkRun::Load() {
    try {
        BenchmarkWorld::Play(options.folder);
    } catch (const std::exception& error) {
        report->Note(Format("The Vael can't be copied: {}", error.what()));
        co_return;
    }
    auto arrived = [] {
        if (!VaelSession::InGame() || VaelSession::Loading() || VaelSession::Covered()) return false;
        auto* player = FindFirst<VaelWalker>();
        return player && player->world && player->world->ground.Ready() && player->Arrived();
    };
    double began = Time::Real();
    while (!arrived()) {
        if (Time::Real() - began > LoadSeconds) {
            report->Note("Still loading after 10 minutes");
            co_return;
        }
        co_await NextFrame{};
    }
    report->Note(Format("In the game after {:.1f} s", Time::Real() - began));
    VaelFirstShift::Skip(Player());
    loaded = true;
}

/// Puts the player where the base is in view, or where the options say, and makes it noon there.
void VaelBenchmarkRun::Stand() {
    VaelWalker& player = Player();
    Vec3 up = player.Up();
    StandAtBase(up);
    if (options.view) {
        up = Normalize(options.view->from);
        Vec3 ahead = Normalize(options.view->to - options.view->from);
        player.Teleport(DVec3(options.view->from));
        player.Face(ahead, glm::degrees(std::asin(Clamp(-Dot(up, ahead), -1.0f, 1.0f))));
    }
    SetNoon(up);
    if (options.overview) {
        player.CycleMapView();
        player.CycleMapView();
    }
}

/// Puts the player where the base is in view, and sets `up` for that place. In a world without structures,
/// the player stays where they are.
void VaelBenchmarkRun::StandAtBase(Vec3& up) {
    constexpr float LookDown = 4; // degrees
    std::vector<Vec3> places;
    for (const VaelDepotSnapshot& structure : World().structures.All())
        if (Length(structure.position) > 1) places.push_back(structure.position);
    structures = int(places.size());
    if (places.empty()) return;

    // The structure with the most others around it counts as the base.
    auto company = [&](Vec3 place) {
        return std::ranges::count_if(
            places, [&](Vec3 other) { return LengthSquared(place - other) < BaseRadius * BaseRadius; });
    };
    Vec3 base = *std::ranges::max_element(places, {}, company);

    const VaelTerrain& terrain = *World().ground.Terrain();
    MoonPlace from{DVec3(base)};
    auto standing = [&](float bearing) {
        MoonPlace way = from;
        way.Turn(bearing);
        float angle = options.distance / World().settings.radius;
        return terrain.SurfacePoint(way.up * std::cos(angle) + way.ahead * std::sin(angle));
    };
    Vec3 best = standing(0);
    for (float bearing = 10; bearing < 360 && options.distance > NearestBase; bearing += 10)
        if (Vec3 there = standing(bearing); Length(there) > Length(best)) best = there;
    up = Normalize(best);
    Player().Teleport(DVec3(best + up * AboveGround));
    Player().Face(terrain.SurfacePoint(from.up) - best, LookDown);
}

void VaelBenchmarkRun::SetNoon(Vec3 up) const {
    auto* sky = FindFirst<VaelSolarSystem>();
    if (!sky) return;
    auto height = [&](int i) { return Dot(VaelSolarSystem::SunDirectionAt(float(i) / 360), up); };
    int noon = 0;
    for (int i = 1; i < 360; i++)
        if (height(i) > height(noon)) noon = i;
    sky->SetLunarTime(float(noon) / 360);
}

Routine VaelBenchmarkRun::Settle() {
    double began = Time::Real();
    while (Time::Real() - began < SettleSeconds && World().dustView.banks.Pending() > 0) co_await NextFrame{};
    co_await UnscaledSeconds{RestSeconds};
    auto [used, all] = Memory();
    report->Note(
        Format("Settled after {:.0f} s; managed heap {} MB used of {} MB", Time::Real() - began, used, all));
    Describe();
}

void VaelBenchmarkRun::Describe() {
    Vec3 at = options.view ? options.view->from : Vec3(0);
    std::string where = options.view ? Format("standing at ({:.1f}, {:.1f}, {:.1f})", at.x, at.y, at.z)
                                     : Format("seen from {:.0f} m", options.distance);
    if (options.overview) where += ", then the whole Vael (M's overview)";
    report->Note(Format("{} structures, {} belts, {} capsules riding, {}; this PC's preset: {}", structures,
                        World().belts.Count(), World().belts.Traffic().Riders(), where,
                        PresetName(Quality::Detect())));
    const VaelUserSettings& own = VaelUserSettings::Current();
    report->Note(Format("The player's settings: {}{}{} (measured uncapped)", PresetName(own.graphicsPreset),
                        own.vSync ? ", v-sync" : "",
                        own.frameLimit > 0 ? Format(", limit {} fps", own.frameLimit) : ""));
}

// Measuring

void VaelBenchmarkRun::Uncap(const VaelUserSettings& kept, int preset) const {
    VaelUserSettings& settings = VaelUserSettings::Current();
    settings = kept;
    Quality::ApplyPreset(settings, preset);
    settings.vSync = false;
    settings.frameLimit = 0;
    VaelGameSettings::Apply();
}

Routine VaelBenchmarkRun::MeasurePresets(VaelUserSettings kept) {
    for (int preset : {Quality::High, Quality::Ultra, Quality::Medium, Quality::Low, Own}) {
        Uncap(kept, preset);
        co_await UnscaledSeconds{PresetSeconds};
        co_await MeasurePreset(preset);
    }
}

Routine VaelBenchmarkRun::MeasurePreset(int preset) {
    bool profiled = preset == Quality::High && !options.profile.empty();
    if (profiled) Profiler::Start();
    FrameTimes frames;
    double card = 0, worked = Worked();
    for (double end = Time::Real() + double(options.seconds); Time::Real() < end;) {
        frames.Next();
        co_await NextFrame{};
        card += Graphics::LastFrame().gpuMilliseconds;
    }
    frames.Next();
    worked = Worked() - worked;
    if (profiled) {
        Profiler::Write(options.profile + ".raw");
        report->Note("(profiled: " + options.profile + ".raw)");
    }
    int count = std::max(frames.Count(), 1);
    report->Note(
        Format("{:<7}{:>4.0f} fps, {:.2f} ms a frame (median {:.2f}; without hitches {:.0f} fps), {}, "
               "0 collections, main thread {:.2f} ms{}; {} frames",
               preset == Own ? "Own" : PresetName(preset), 1000 / frames.Mean(), frames.Mean(),
               frames.At(0.5), 1000 / frames.MeanWithoutHitches(), frames.Slow(), worked * 1000 / count,
               card > 0 ? Format(", GPU {:.2f} ms", card / count) : "", frames.Count()));
}

/// Ends the measurement when the player leaves the world.
void VaelBenchmarkRun::Interrupt(std::string_view) {
    if (!loaded) return;
    StopAllRoutines();
    report->Note("(interrupted)");
    Run(Finish());
}

Routine VaelBenchmarkRun::Finish() {
    if (std::exchange(loaded, false)) {
        VaelUserSettings::ResetCache(); // restores what the player has saved
        VaelGameSettings::Apply();
    }
    co_await BenchmarkWorld::Leave();
    report->Note("(done)");
    done = true;
    if (options.quits) VaelSession::QuitGame();
}
