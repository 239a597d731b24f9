#include "screens/dev/VaelToolSwitchBench.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/NumberText.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "screens/dev/BenchmarkWorld.h"
#include "screens/dev/FrameTimes.h"
#include "screens/menus/VaelStudioIntro.h"
#include "services/session/VaelSession.h"
#include "world/save/VaelSaveSlots.h"

namespace {

constexpr double LoadSeconds = 300, SettleSeconds = 3;
constexpr int QuietFrames = 120, Rounds = 3;
// Frames that are measured after each change of the tool, and frames of rest after those.
constexpr int WatchedFrames = 15, RestFrames = 30;

std::optional<int> SlotAsked() {
    const std::string* slot = Application::Argument("-vaelswitchbench");
    return slot ? ParseInt(*slot) : std::nullopt;
}

} // namespace

bool VaelToolSwitchBench::Requested() { return SlotAsked().has_value(); }

void VaelToolSwitchBench::Boot() {
    if (!Requested()) return;
    SceneObject& object = SceneObject::Create("Vael tool switch bench");
    object.SurviveSceneChanges();
    auto& bench = object.Add<VaelToolSwitchBench>();
    bench.slot = *SlotAsked();
    const std::string* file = Application::Argument("-vaelswitchbench-out");
    bench.report.emplace("Tool switch bench",
                         file ? *file : Application::Facts().dataFolder + "/vaelswitchbench.txt");
}

VaelToolbelt* VaelToolSwitchBench::Belt() const { return FindFirst<VaelToolbelt>(); }

Routine VaelToolSwitchBench::Measure() {
    const ApplicationFacts& facts = Application::Facts();
    bool cold = Application::HasArgument("-vaelswitchbench-cold"); // `VaelToolbelt` then skips its warm-up
    report->Note(Format("{}; {}, {}; slot {}; {}", report->Title(), facts.graphicsName,
                        facts.graphicsInterface, slot, cold ? "no warm-up" : "warm-up on"));
    co_await Until{
        [] { return VaelSession::InMenu() && !VaelSession::Loading() && !VaelStudioIntro::Active(); }};
    co_await UnscaledSeconds{1};
    co_await Load();
    if (VaelSession::InGame() && !VaelSession::Covered() && Belt()) {
        co_await UnscaledSeconds{SettleSeconds};
        co_await Rest();
        for (int round = 1; round <= Rounds; round++) co_await Round(round);
    }
    co_await BenchmarkWorld::Leave();
    report->Note("(done)");
    VaelSession::QuitGame();
}

Routine VaelToolSwitchBench::Load() {
    std::string world = VaelSaveSlots::SlotFolder(slot);
    const auto worlds = files::ListFolders(world);
    try {
        BenchmarkWorld::Play(worlds.empty() ? world : world + "/" + worlds[0]);
    } catch (const std::exception& error) {
        report->Note(Format("The Vael can't be copied: {}", error.what()));
        co_return;
    }
    double began = Time::Real();
    while (!VaelSession::InGame() || VaelSession::Loading() || VaelSession::Covered() || !Belt()) {
        if (Time::Real() - began > LoadSeconds) {
            report->Note("Still loading after 5 minutes");
            co_return;
        }
        co_await NextFrame{};
    }
    report->Note(
        Format("In the game after {:.1f} s; {} quick slots", Time::Real() - began, Belt()->Unlocked()));
}

/// Measures frames while nothing changes.
Routine VaelToolSwitchBench::Rest() {
    FrameTimes quiet;
    for (int i = 0; i <= QuietFrames; i++) {
        quiet.Next();
        co_await NextFrame{};
    }
    report->Note(Format("Quiet: median {:.1f} ms, slowest {:.1f} ms", quiet.At(0.5), quiet.Slowest()));
}

Routine VaelToolSwitchBench::Round(int number) {
    std::string line = Format("Round {}:", number);
    for (int i = 0; i < Belt()->Unlocked(); i++) {
        int next = (Belt()->SelectedIndex() + 1) % Belt()->Unlocked();
        ToolPtr tool = Belt()->ToolAtSlot(next);
        FrameTimes after;
        after.Next();
        Belt()->SelectSlot(next);
        for (int frame = 0; frame < WatchedFrames; frame++) {
            co_await NextFrame{};
            after.Next();
        }
        line += Format("  {} {:.0f} ms", tool ? tool->displayName : "empty", after.Slowest());
        for (int frame = 0; frame < RestFrames; frame++) co_await NextFrame{};
    }
    report->Note(line);
}
