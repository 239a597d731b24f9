#pragma once
#include <span>
#include <string_view>

namespace engine {

/// Component names in the order in which they update. A component with a frame call must stand in its list.
struct FrameOrder {
    std::span<const std::string_view> physicsStep, update, lateUpdate;
};

/// The places in a frame where other engine folders do their part.
enum class FrameStep {
    Events,      ///< window and device notices
    Input,       ///< devices are read, once
    StepPoses,   ///< before the components' physics steps: objects stand where the last step left them
    Physics,     ///< one step of the simulation, after the components' physics steps
    Interpolate, ///< after the physics steps of a frame: poses between the last two steps
    Animation,   ///< between updates and late updates
    Sound,       ///< after the late updates, when everything is in place
    Canvases,    ///< the notice, layout and meshes of the interface
    Draw,
    Present,
    Count
};

/// One frame: events, calls queued for it, input, starts, physics steps, updates, routines and scene loads,
/// animation, late updates, destruction, sound, canvases, drawing, present.
class Frame {
public:
    static void SetOrder(const FrameOrder& order);
    static void Hook(FrameStep step, void (*call)());

    static void Run(double seconds);
    /// One fixed step of physics by hand.
    static void StepPhysics();
    /// How far the picture is between the last two physics steps, 0 to 1.
    static float PhysicsFraction();

    static void Reset();
};

/// A static service of the game: how it gets back to its first state, and what it does at start. One table of
/// them runs at process start and between tests.
struct Service {
    std::string_view name;
    void (*reset)();
    void (*beforeFirstScene)() = nullptr;
    void (*afterFirstScene)() = nullptr;
};

} // namespace engine
