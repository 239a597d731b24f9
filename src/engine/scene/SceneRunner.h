#pragma once
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// The engine's side of objects and components: their calls, routines and ends. Used by this folder only.
class SceneRunner {
public:
    /// Lives while handlers run. What they end at once is told so and no longer found, but its memory stays
    /// until the last of them has returned: they may end their own caller, and loops over a tree or list can
    /// go on.
    struct Handling {
        Handling();
        ~Handling();
        Handling(const Handling&) = delete;
    };

    static void Wake(Component& component);
    static void Sleep(Component& component);
    static void End(Component& component); ///< disabled, destroyed, and no part of the scene any more
    static void End(SceneObject& object);
    static void DestroyLater(Component& component);
    static void DestroyLater(SceneObject& object);
    static void DestroyDoomed();
    static void CloseGaps();

    static void RunStarts();
    enum class Call { PhysicsStep, Update, LateUpdate };
    static void RunCalls(Call call);
    static void RunRoutines();
    static void StopRoutines(Component& component);
    static void StopRoutine(Component* owner, uint64_t id);

    static SceneObject& MakeObject(std::string name, SceneObject* parent, bool active);
    static SceneObject& MakeRoot(std::string name, bool active);
    static SceneObject& PersistentRoot();
    /// Where objects without a parent go.
    static SceneObject*& CurrentRoot();

    static void SetOrder(const FrameOrder& order);

private:
    static void TellDestroyed(SceneObject& object);
    static void TakeOut(Component& component);
    static void TakeOut(SceneObject& object);
    static void FreeEnded();
};

} // namespace engine
