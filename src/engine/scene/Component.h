#pragma once
#include "engine/core/Pool.h"
#include "engine/core/Ref.h"
#include "engine/tasks/Routine.h"

#include <string_view>
#include <vector>

namespace engine {

class SceneObject;
class Component;

/// What the engine knows of a component's type, worked out at its first use.
struct ComponentType {
    std::string_view name;
    ComponentType* base = nullptr;
    void (*update)(Component&) = nullptr;
    void (*lateUpdate)(Component&) = nullptr;
    void (*physicsStep)(Component&) = nullptr;
    Pool pool;

    std::vector<ComponentType*> derived;
    std::vector<Component*>
        running; ///< enabled ones on active objects, in order of activation; gaps are null
    bool gaps = false;
    bool ordered = false; ///< each of its calls has a place in the frame order

    bool IsA(const ComponentType& other) const {
        for (const ComponentType* type = this; type; type = type->base) {
            if (type == &other) return true;
        }
        return false;
    }
};

template <class B = Component> using ComponentBase = B;

/// Stands first in every component's class: states its name once, and its base when that is a component of
/// its own.
#define COMPONENT(Type, ...)                                                                                 \
public:                                                                                                      \
    using Self = Type;                                                                                       \
    using Base = ::engine::ComponentBase<__VA_ARGS__>;                                                       \
    static constexpr std::string_view TypeName = #Type

struct RoutineHandle {
    uint64_t id = 0;
};

/// A part of a scene object that does something. The engine calls, in this order: OnCreated and OnEnabled
/// when it is first active (inside `Add` on an active object), OnStart before its first frame step, then
/// every frame those of `PhysicsStep()`, `Update()` and `LateUpdate()` that the class declares (public, not
/// virtual; the type must then stand in the frame order), at last OnDisabled and OnDestroyed. Ordinary
/// methods also work before it was ever active.
class Component : public Pooled {
public:
    using Base = void;

    SceneObject& Object() const { return *object; }
    const ComponentType& Type() const { return *type; }

    bool Enabled() const { return enabled; }
    void SetEnabled(bool on);
    /// Enabled, on an object that is active.
    bool Running() const { return awake; }
    bool Destroyed() const { return doomed; }

    void Destroy(); ///< at the end of the frame; look-ups and references miss it at once
    void DestroyNow();

    /// Runs a routine, its first step at once, then a step each frame between updates and animation. It ends
    /// when the object becomes inactive or is destroyed.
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
    /// Before and after its object itself gets another parent or place among its siblings.
    virtual void OnTreeChange() {}
    virtual void OnDestroyed() {}

private:
    friend class SceneObject;
    friend class SceneRunner;

    SceneObject* object;
    ComponentType* type;
    Component* next = nullptr; // on the same object
    uint32_t place = 0;        // in the type's list of running ones
    bool enabled = true, created = false, awake = false, started = false, doomed = false, ended = false,
         hasRoutines = false;
};

/// Registers a type; a type with frame calls must stand in the frame order.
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
