#include "engine/scene/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneRunner.h"
#include "engine/scene/Scenes.h"
#include "engine/tasks/Task.h"

#include <algorithm>

namespace engine {
namespace {

// If a frame would need more steps, physics skips the time that they would cover. Otherwise the next frame
// would take even longer.
constexpr int MostStepsInAFrame = 5;

constinit void (*hooks[int(FrameStep::Count)][4])() = {};
double unspent = 0; // game seconds that no physics step has covered yet

constexpr const char* StepNames[] = {"Events",    "Input", "Step poses", "Physics", "Interpolate",
                                     "Animation", "Sound", "Canvases",   "Draw",    "Present"};
static_assert(std::size(StepNames) == size_t(FrameStep::Count));

void RunHooks(FrameStep step) {
    ProfileScope scope(StepNames[int(step)]);
    SceneRunner::Handling handling;
    for (auto* hook : hooks[int(step)]) {
        if (!hook) return;
        try {
            hook();
        } catch (const std::exception& error) {
            LogErrorOnce(Format("A step of the frame failed: {}", error.what()));
        }
    }
}

} // namespace

void Frame::SetOrder(const FrameOrder& order) { SceneRunner::SetOrder(order); }

void Frame::Hook(FrameStep step, void (*call)()) {
    for (auto*& hook : hooks[int(step)]) {
        if (hook == call) return;
        if (!hook) {
            hook = call;
            return;
        }
    }
    LogError("Too many hooks in one step of the frame.");
}

void Frame::StepPhysics() {
    Time::BeginPhysicsStep();
    RunHooks(FrameStep::StepPoses);
    SceneRunner::RunCalls(SceneRunner::Call::PhysicsStep);
    RunHooks(FrameStep::Physics);
    Time::EndPhysicsStep();
}

void Frame::Run(double seconds) {
    ProfileScope scope("Frame");
    Time::BeginFrame(seconds);
    RunHooks(FrameStep::Events);
    RunCallsOfThisFrame();
    RunHooks(FrameStep::Input);
    SceneRunner::RunStarts();

    unspent = std::min(unspent + Time::Delta(), double(MostStepsInAFrame) * Time::PhysicsDelta());
    Time::SetPhysicsTime(Time::Now() - unspent); // skips the time of the steps that a long frame leaves out
    while (unspent >= Time::PhysicsDelta() - 1e-6) {
        unspent = std::max(0.0, unspent - Time::PhysicsDelta());
        StepPhysics();
    }
    RunHooks(FrameStep::Interpolate);

    SceneRunner::RunCalls(SceneRunner::Call::Update);
    SceneRunner::RunRoutines();
    Scenes::Step();
    RunHooks(FrameStep::Animation);
    SceneRunner::RunCalls(SceneRunner::Call::LateUpdate);
    SceneRunner::DestroyDoomed();

    for (FrameStep step : {FrameStep::Sound, FrameStep::Canvases, FrameStep::Draw, FrameStep::Present})
        RunHooks(step);
}

float Frame::PhysicsFraction() { return float(unspent / Time::PhysicsDelta()); }

void Frame::Reset() { unspent = 0; }

} // namespace engine
