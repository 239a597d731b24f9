#pragma once
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// Calls the methods of components, runs their routines, and destroys components and objects. Only used in
/// this folder.
class SceneRunner {
public:
    /// Exists while methods of components or other handlers run. What they destroy gets its last calls and is
    /// no longer found, but its memory is only freed when the last `Handling` ends. So a method may destroy
    /// its own caller, and loops over a tree or a list can go on.
    struct Handling {
        Handling();
        ~Handling();
        Handling(const Handling&) = delete;
    };

    static void Wake(Component& component);
    static void Sleep(Component& component);
    static void End(Component& component); ///< disables and destroys it, and takes it out of the scene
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
    /// The object under which objects without a parent are created.
    static SceneObject*& CurrentRoot();

    static void SetOrder(const FrameOrder& order);

private:
    static void TellDestroyed(SceneObject& object);
    static void TakeOut(Component& component);
    static void TakeOut(SceneObject& object);
    static void FreeEnded();
};

} // namespace engine
