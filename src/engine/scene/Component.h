#pragma once
#include "engine/core/Pool.h"
#include "engine/core/Ref.h"
#include "engine/tasks/Routine.h"

#include <string_view>
#include <vector>

namespace engine {

class SceneObject;
class Component;

/// What the engine stores about a type of component, from the type's first use on.
struct ComponentType {
    std::string_view name;
    ComponentType* base = nullptr;
    void (*update)(Component&) = nullptr;
    void (*lateUpdate)(Component&) = nullptr;
    void (*physicsStep)(Component&) = nullptr;
    Pool pool;

    std::vector<ComponentType*> derived;
    /// The enabled components on active objects, in the order in which they were activated. Those that stop
    /// running leave a null behind for a while, and set `gaps`.
    std::vector<Component*> running;
    bool gaps = false;
    bool ordered = false; ///< whether each of its calls has a place in the frame order

    bool IsA(const ComponentType& other) const {
        for (const ComponentType* type = this; type; type = type->base) {
            if (type == &other) return true;
        }
        return false;
    }
};

template <class B = Component> using ComponentBase = B;

/// Must stand first in the class of every component. Takes the name of the class, and the name of its base
/// class, unless the base is `Component` itself.
#define COMPONENT(Type, ...)                                                                                 \
public:                                                                                                      \
    using Self = Type;                                                                                       \
    using Base = ::engine::ComponentBase<__VA_ARGS__>;                                                       \
    static constexpr std::string_view TypeName = #Type

struct RoutineHandle {
    uint64_t id = 0;
};

/// A part of a scene object that does something. The engine calls OnCreated when the object first becomes
/// active (within `Add` if it already is), OnEnabled and OnDisabled whenever the component starts and stops
/// running, OnStart before its first frame call, and OnDestroyed at the end, if OnCreated was called. The
/// frame calls are `PhysicsStep()`, `Update()` and `LateUpdate()`. A class declares those that it needs,
/// public and not virtual, and must then have a place in the frame order. Ordinary methods work even before
/// the component is first active.
class Component : public Pooled {
public:
    using Base = void;

    SceneObject& Object() const { return *object; }
    const ComponentType& Type() const { return *type; }

    bool Enabled() const { return enabled; }
    void SetEnabled(bool on);
    /// Whether the component is enabled and its object is active.
    bool Running() const { return awake; }
    bool Destroyed() const { return doomed; }

    void Destroy(); ///< takes effect after the late updates, but look-ups and `Ref`s no longer find it
    void DestroyNow();

    /// Starts a routine. Its first step runs at once, then one step per frame, between updates and animation.
    /// The routine is stopped when the object becomes inactive or the component is destroyed.
    RoutineHandle Run(Routine routine);
    void Stop(RoutineHandle handle);
    void StopAllRoutines();
    static bool IsRunning(RoutineHandle handle);

protected:
    Component();

    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStart() {}
    virtual void OnDisabled() {}
    /// Called both before and after its own object gets another parent or another place among its siblings.
    virtual void OnTreeChange() {}
    virtual void OnDestroyed() {}

private:
    friend class SceneObject;
    friend class SceneRunner;

    SceneObject* object;
    ComponentType* type;
    Component* next = nullptr; // the next component of the same object
    uint32_t place = 0;        // its index in the `running` list of its type
    bool enabled = true, created = false, awake = false, started = false, doomed = false, ended = false,
         hasRoutines = false;
};

/// Registers a type of component. If it has frame calls, it must be in the frame order.
ComponentType& RegisterComponentType(std::string_view name, ComponentType* base, size_t size,
                                     size_t alignment, void (*update)(Component&),
                                     void (*lateUpdate)(Component&), void (*physicsStep)(Component&));

template <class T> ComponentType& TypeOf() {
    if constexpr (std::is_same_v<T, Component>) {
        static ComponentType& type = RegisterComponentType("Component", nullptr, sizeof(Component),
                                                           alignof(Component), nullptr, nullptr, nullptr);
        return type;
    } else {
        static_assert(std::is_same_v<typename T::Self, T>, "the class needs its own COMPONENT(...) line");
        static ComponentType& type = [&]() -> ComponentType& {
            void (*update)(Component&) = nullptr;
            void (*late)(Component&) = nullptr;
            void (*step)(Component&) = nullptr;
            if constexpr (requires(T & t) { t.Update(); })
                update = [](Component& c) { static_cast<T&>(c).Update(); };
            if constexpr (requires(T & t) { t.LateUpdate(); })
                late = [](Component& c) { static_cast<T&>(c).LateUpdate(); };
            if constexpr (requires(T & t) { t.PhysicsStep(); })
                step = [](Component& c) { static_cast<T&>(c).PhysicsStep(); };
            return RegisterComponentType(T::TypeName, &TypeOf<typename T::Base>(), sizeof(T), alignof(T),
                                         update, late, step);
        }();
        return type;
    }
}

} // namespace engine
