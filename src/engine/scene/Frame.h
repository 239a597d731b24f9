#pragma once
#include <span>
#include <string_view>

namespace engine {

/// For each frame call, the names of the components that have it, in the order in which they are called. A
/// component that declares a frame call must be in that call's list.
struct FrameOrder {
    std::span<const std::string_view> physicsStep, update, lateUpdate;
};

/// The moments in a frame at which other parts of the engine are called.
enum class FrameStep {
    Events,      ///< the window, the devices and the network report what has happened
    Input,       ///< the state of keys, mouse, pads and touch screen is updated, once per frame
    StepPoses,   ///< before the components' physics steps: puts objects where the last step left them
    Physics,     ///< one step of the simulation, after the components' physics steps
    Interpolate, ///< after all physics steps of the frame: puts objects between their last two poses
    Animation,   ///< between updates and late updates
    Sound,       ///< after the late updates, when everything is in place
    Canvases,    ///< lays out the interface and builds its meshes
    Draw,
    Present,
    Count
};

/// Runs the frames of the game. The steps of a frame are: events, calls queued for it, input, starts, physics
/// steps, updates, routines and scene loads, animation, late updates, destruction, sound, canvases, drawing,
/// present.
class Frame {
public:
    static void SetOrder(const FrameOrder& order);
    static void Hook(FrameStep step, void (*call)());

    static void Run(double seconds);
    /// Runs one physics step of 0.02 s. Tests may call it directly.
    static void StepPhysics();
    /// Where between the last two physics steps this frame shows bodies: 0 at the earlier, 1 at the later.
    static float PhysicsFraction();

    static void Reset();
};

/// A static service of the game: how it returns to its first state, and what it does before and after the
/// first scene begins. All services stand in one table. They are reset when the process starts, and between
/// tests.
struct Service {
    std::string_view name;
    void (*reset)();
    void (*beforeFirstScene)() = nullptr;
    void (*afterFirstScene)() = nullptr;
};

} // namespace engine
