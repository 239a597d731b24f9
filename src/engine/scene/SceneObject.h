#pragma once
#include "engine/maths/Rotation.h"
#include "engine/scene/Component.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// What stays the same when an object gets another parent.
enum class Keep { WorldPose, LocalPose };

/// The parts of the engine that can ask which objects have moved.
enum class Watch : uint8_t { Physics = 1, Graphics = 2 };

/// A node of the scene tree: a name, a pose, a layer, an active flag, components and children. The engine
/// owns it; others hold a `Ref<SceneObject>`. Main thread only.
class SceneObject final : public Pooled {
public:
    /// Creates an active object under the parent, at the parent's own place. Without a parent, it goes to the
    /// top of the active scene, or of the one that is being built.
    static SceneObject& Create(std::string name, SceneObject* parent = nullptr);
    /// The same, but inactive: `OnCreated` of its components waits until the object becomes active.
    static SceneObject& CreateInactive(std::string name, SceneObject* parent = nullptr);

    // Identity
    const std::string& Name() const { return name; }
    void SetName(std::string text) { name = std::move(text); }
    /// 0 to 31. Ordinary ray casts ignore layer 2.
    int Layer() const { return layer; }
    void SetLayer(int number) { layer = uint8_t(number); }
    void SetLayerOfTree(int number);

    // Activity
    void SetActive(bool on);
    bool ActiveSelf() const { return activeSelf; }
    bool Active() const { return activeInTree; } ///< whether it and all its ancestors are active

    // Destruction
    /// Destroys the object after the next late updates. From now on, look-ups and `Ref`s find neither the
    /// object nor its components and children.
    void Destroy();
    void DestroyNow();
    bool Destroyed() const { return doomed; }
    void SurviveSceneChanges();

    // Tree
    SceneObject* Parent() const { return parent && parent->isRoot ? nullptr : parent; }
    void SetParent(SceneObject* newParent, Keep keep);
    bool IsUnder(const SceneObject& ancestor) const; ///< also true for the object itself
    int ChildCount() const;
    SceneObject* Child(int index) const;
    /// Returns the children in order, without destroyed ones. It is a copy of the list, so a loop over it may
    /// change the tree.
    std::vector<SceneObject*> Children() const;
    SceneObject* FirstChild() const;
    SceneObject* NextSibling() const;
    int SiblingIndex() const;
    void SetSiblingIndex(int index); ///< an index beyond the last means the last place
    void MoveToFront() { SetSiblingIndex(0); }
    void MoveToBack() { SetSiblingIndex(1 << 30); }
    /// Returns a child by its name, or a descendant by a path such as "a/b". Returns null if there is none.
    SceneObject* Find(std::string_view path) const;
    /// Returns the first descendant with that name, depth first.
    SceneObject* FindDeep(std::string_view name) const;

    // Components
    template <class T, class... A> T& Add(A&&... arguments);
    template <class T> T* Get() const { return static_cast<T*>(GetOfType(TypeOf<T>())); }
    template <class T, class... A> T& GetOrAdd(A&&... arguments) {
        T* found = Get<T>();
        return found ? *found : Add<T>(std::forward<A>(arguments)...);
    }
    /// Returns the nearest component of this type, on this object or an ancestor.
    template <class T> T* InParents() const { return static_cast<T*>(InParentsOfType(TypeOf<T>())); }
    /// Returns the first component of this type, on this object or a descendant, depth first. Inactive
    /// objects count, too, unless `inactiveToo` is false.
    template <class T> T* InChildren(bool inactiveToo = true) const {
        auto all = AllOfType(TypeOf<T>(), inactiveToo, true);
        return all.empty() ? nullptr : static_cast<T*>(all[0]);
    }
    /// Returns all components of this type, on this object and its descendants, depth first.
    template <class T> std::vector<T*> AllInChildren(bool inactiveToo = true) const {
        return Cast<T>(AllOfType(TypeOf<T>(), inactiveToo, false));
    }
    std::vector<Component*> Components() const;
    /// Calls a function for each component of a type on this object. The function must not add or remove any.
    template <class T, class F> void ForEach(F&& call) const {
        const ComponentType& type = TypeOf<T>();
        for (Component* component = components; component; component = component->next) {
            if (component->type->IsA(type) && !component->doomed) call(static_cast<T&>(*component));
        }
    }

    // Pose within the parent
    Vec3 LocalPosition() const { return Vec3(localPosition); }
    Quat LocalRotation() const { return localRotation; }
    Vec3 LocalScale() const { return localScale; }
    void SetLocalPosition(DVec3 position);
    void SetLocalRotation(Quat rotation);
    void SetLocalScale(Vec3 scale);
    void SetLocalPose(DVec3 position, Quat rotation);
    void SetLocalPose(DVec3 position, Quat rotation, Vec3 scale);

    // Pose in the world
    Vec3 Position() const { return Vec3(World().position); }
    DVec3 ExactPosition() const { return World().position; }
    Quat Rotation() const { return World().rotation; }
    void SetPosition(DVec3 position);
    void SetRotation(Quat rotation);
    void SetPose(DVec3 position, Quat rotation);
    /// The scale in the world, along the object's own axes.
    Vec3 Scale() const;
    Vec3 RightAxis() const { return Rotation() * Right; }
    Vec3 UpAxis() const { return Rotation() * Up; }
    Vec3 ForwardAxis() const { return Rotation() * Forward; }

    Vec3 PointToWorld(Vec3 point) const;
    Vec3 PointToLocal(Vec3 point) const;
    Vec3 VectorToWorld(Vec3 vector) const; ///< turns and scales the vector
    Vec3 VectorToLocal(Vec3 vector) const;
    Vec3 DirectionToWorld(Vec3 direction) const { return Rotation() * direction; } ///< only turns it
    Vec3 DirectionToLocal(Vec3 direction) const { return Inverse(Rotation()) * direction; }

    /// The world pose. Its position is in double precision: floats would make a held tool shake 2,000 m from
    /// the moon's centre.
    struct WorldPose {
        DVec3 position;
        Mat3 basis; ///< rotation and scale
        Quat rotation;
    };
    const WorldPose& World() const {
        if (!posed) ComputeWorld();
        return world;
    }
    Mat4 WorldMatrix() const { return MatrixFrom(DVec3(0)); }
    /// The world matrix, with the eye as its origin.
    Mat4 MatrixFrom(DVec3 eye) const;

    // For other parts of the engine
    /// Sets whether `TakeMoved` returns the object when its world pose has changed.
    void WatchPose(Watch by, bool on);
    /// The watched objects that moved since the last call. Some may be inactive; none is destroyed.
    static std::vector<SceneObject*> TakeMoved(Watch by);
    /// Sets a pose that the physics simulation has computed, so physics isn't told that this object has
    /// moved.
    void SetSimulatedPose(DVec3 position, Quat rotation);

private:
    friend class Component;
    friend class SceneRunner;
    friend class Scenes;

    SceneObject(std::string name, SceneObject* parent, bool active);

    Component* GetOfType(const ComponentType& type) const;
    Component* InParentsOfType(const ComponentType& type) const;
    std::vector<Component*> AllOfType(const ComponentType& type, bool inactiveToo, bool firstOnly) const;
    template <class T> static std::vector<T*> Cast(const std::vector<Component*>& found) {
        std::vector<T*> result(found.size());
        for (size_t i = 0; i < found.size(); i++) result[i] = static_cast<T*>(found[i]);
        return result;
    }
    void AttachComponent(Component& component);
    void Link(SceneObject* to);
    void Unlink();
    void TellTreeChange();
    void Refresh(); // calls the components whose activity has changed
    void MarkActive(bool on);
    void WakeTree();
    void SleepTree();
    void Doom();
    void Moved(uint8_t except = 0);
    void ComputeWorld() const;
    static void DropEndedFromMoved();

    std::string name;
    SceneObject* parent = nullptr;
    SceneObject* firstChild = nullptr;
    SceneObject* lastChild = nullptr;
    SceneObject* next = nullptr;
    SceneObject* previous = nullptr;
    Component* components = nullptr;

    DVec3 localPosition{0};
    Quat localRotation{1, 0, 0, 0};
    Vec3 localScale{1};
    mutable WorldPose world;
    mutable bool posed = false;
    uint8_t watched = 0, queued = 0;
    uint8_t layer = 0;
    bool activeSelf = true, activeInTree = false, doomed = false, ended = false, isRoot = false;
};

/// Through this, `Add` passes an object and a type to the constructor of `Component`.
struct ComponentBirth {
    SceneObject* object;
    ComponentType* type;
    static ComponentBirth current;
};

template <class T, class... A> T& SceneObject::Add(A&&... arguments) {
    ComponentType& type = TypeOf<T>();
    void* slot = type.pool.Take();
    ComponentBirth::current = {this, &type};
    T* component;
    try {
        component = new (slot) T(std::forward<A>(arguments)...);
    } catch (...) {
        type.pool.Return(slot);
        throw;
    }
    AttachComponent(*component);
    return *component;
}

// Look-ups in the active scene and among the objects that survive scene changes. They find only what is
// active and enabled.

std::vector<Component*> FindAllOfType(const ComponentType& type, bool firstOnly);

/// Returns the first component of a type, or null. This takes only nanoseconds.
template <class T> T* FindFirst() {
    ComponentType& type = TypeOf<T>();
    if (type.derived.empty()) {
        for (Component* component : type.running) {
            if (component && !component->Destroyed()) return static_cast<T*>(component);
        }
        return nullptr;
    }
    auto all = FindAllOfType(type, true);
    return all.empty() ? nullptr : static_cast<T*>(all[0]);
}

template <class T> std::vector<T*> FindAll() {
    std::vector<T*> result;
    for (Component* component : FindAllOfType(TypeOf<T>(), false))
        result.push_back(static_cast<T*>(component));
    return result;
}

/// Calls a function for each running component of exactly this type, in the order in which they were
/// activated. The function may add and remove some.
template <class T, class F> void ForEachRunning(F&& call) {
    const std::vector<Component*>& running = TypeOf<T>().running;
    for (size_t i = 0; i < running.size(); i++) {
        if (running[i] && !running[i]->Destroyed()) call(static_cast<T&>(*running[i]));
    }
}

/// Returns an active object with this name, or null.
SceneObject* FindObject(std::string_view name);

} // namespace engine
