#include "engine/scene/SceneRunner.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"

#include <algorithm>
#include <stdexcept>

namespace engine {
namespace {

struct RunningRoutine {
    uint64_t id;
    Component* owner;
    Routine routine;
    bool stepping = false, stopped = false;
};

struct State {
    std::vector<ComponentType*> types;
    std::vector<std::string_view> order[3];
    std::vector<ComponentType*> calls[3]; // for each `Call`: the types that have it, in `FrameOrder`'s order
    std::vector<Ref<Component>> toStart;
    std::vector<SceneObject*> doomedObjects;
    std::vector<Component*> doomedComponents;
    std::vector<std::unique_ptr<RunningRoutine>> routines;
    uint64_t lastRoutine = 0;
    bool gaps = false; // whether any type's list of running components has gaps
    // How many `Handling`s exist now. Until it is 0, no list of components is compacted, and no component or
    // object is freed.
    int handling = 0;
    std::vector<Component*> endedComponents; // freed once no handler runs
    std::vector<SceneObject*> endedObjects;
    SceneObject* persistent = nullptr;
    SceneObject* current = nullptr;
};

State& Get() {
    static auto* state = new State;
    return *state;
}

Pool& ObjectPool() {
    static auto* pool = new Pool(sizeof(SceneObject), alignof(SceneObject));
    return *pool;
}

template <class F> void Guard(const Component& component, const char* call, F&& body) {
    try {
        body();
    } catch (const std::exception& error) {
        LogErrorOnce(Format("{} failed in {}: {}", component.Type().name, call, error.what()));
    }
}

void (*CallOf(const ComponentType& type, int call))(Component&) {
    return call == 0 ? type.physicsStep : call == 1 ? type.update : type.lateUpdate;
}

size_t PlaceInOrder(const ComponentType& type, int call) {
    auto& order = Get().order[call];
    return size_t(std::find(order.begin(), order.end(), type.name) - order.begin());
}

void PutIntoOrder(ComponentType& type) {
    type.ordered = true;
    for (int call = 0; call < 3; call++) {
        if (!CallOf(type, call)) continue;
        size_t place = PlaceInOrder(type, call);
        if (place == Get().order[call].size()) {
            type.ordered = false;
            continue;
        }
        auto& calls = Get().calls[call];
        calls.insert(
            std::upper_bound(calls.begin(), calls.end(), place,
                             [&](size_t p, ComponentType* other) { return p < PlaceInOrder(*other, call); }),
            &type);
    }
}

} // namespace

ComponentType& RegisterComponentType(std::string_view name, ComponentType* base, size_t size,
                                     size_t alignment, void (*update)(Component&),
                                     void (*lateUpdate)(Component&), void (*physicsStep)(Component&)) {
    auto* type =
        new ComponentType{name, base, update, lateUpdate, physicsStep, Pool(size, alignment), {}, {}, false};
    PutIntoOrder(*type);
    Get().types.push_back(type);
    if (base) base->derived.push_back(type);
    return *type;
}

void SceneRunner::SetOrder(const FrameOrder& order) {
    Get().order[0].assign(order.physicsStep.begin(), order.physicsStep.end());
    Get().order[1].assign(order.update.begin(), order.update.end());
    Get().order[2].assign(order.lateUpdate.begin(), order.lateUpdate.end());
    for (auto& calls : Get().calls) calls.clear();
    for (ComponentType* type : Get().types) PutIntoOrder(*type);
}

// Components

Component::Component() : object(ComponentBirth::current.object), type(ComponentBirth::current.type) {
    if (!type->ordered)
        throw std::logic_error(Format("{} has a frame call but no place in the frame order", type->name));
}

void Component::SetEnabled(bool on) {
    if (enabled == on) return;
    enabled = on;
    if (on && object->activeInTree) SceneRunner::Wake(*this);
    if (!on) SceneRunner::Sleep(*this);
}

void Component::Destroy() {
    if (!doomed) SceneRunner::DestroyLater(*this);
}

void Component::DestroyNow() { SceneRunner::End(*this); }

void SceneRunner::Wake(Component& c) {
    if (c.awake || c.doomed || !c.object->activeInTree) return;
    Handling handling;
    if (!c.created) {
        c.created = true;
        Guard(c, "OnCreated", [&] { c.OnCreated(); });
    }
    if (!c.enabled || c.doomed || c.awake || !c.object->activeInTree) return;
    c.awake = true;
    c.place = uint32_t(c.type->running.size());
    c.type->running.push_back(&c);
    Guard(c, "OnEnabled", [&] { c.OnEnabled(); });
    if (!c.started) Get().toStart.push_back(&c);
}

void SceneRunner::Sleep(Component& c) {
    Handling handling;
    if (c.hasRoutines && !c.object->activeInTree) StopRoutines(c);
    if (!c.awake) return;
    c.awake = false;
    c.type->running[c.place] = nullptr;
    c.type->gaps = Get().gaps = true;
    Guard(c, "OnDisabled", [&] { c.OnDisabled(); });
}

void SceneRunner::End(Component& c) {
    if (c.ended) return;
    Handling handling;
    c.doomed = true;
    Pool::Forget(c);
    Sleep(c);
    StopRoutines(c);
    if (std::exchange(c.created, false)) Guard(c, "OnDestroyed", [&] { c.OnDestroyed(); });
    Component** link = &c.object->components;
    while (*link && *link != &c) link = &(*link)->next;
    if (*link) *link = c.next;
    TakeOut(c);
}

void SceneRunner::DestroyLater(Component& component) {
    component.doomed = true;
    Pool::Forget(component);
    Get().doomedComponents.push_back(&component);
}

// Objects

SceneObject& SceneRunner::MakeObject(std::string name, SceneObject* parent, bool active) {
    if (!parent) parent = CurrentRoot();
    return *new (ObjectPool().Take()) SceneObject(std::move(name), parent, active);
}

SceneObject& SceneRunner::MakeRoot(std::string name, bool active) {
    auto* root = new (ObjectPool().Take()) SceneObject(std::move(name), nullptr, active);
    root->isRoot = true;
    root->activeInTree = active;
    return *root;
}

SceneObject& SceneRunner::PersistentRoot() {
    if (!Get().persistent) Get().persistent = &MakeRoot("persistent", true);
    return *Get().persistent;
}

SceneObject*& SceneRunner::CurrentRoot() {
    if (!Get().current) Get().current = &PersistentRoot();
    return Get().current;
}

void SceneRunner::DestroyLater(SceneObject& object) {
    object.Doom();
    Get().doomedObjects.push_back(&object);
}

// In a tree, all OnDisabled calls come before the first OnDestroyed.
void SceneRunner::End(SceneObject& object) {
    if (object.ended) return;
    Handling handling;
    object.Doom();
    object.activeSelf = false;
    object.MarkActive(false);
    object.SleepTree();
    TellDestroyed(object);
    TakeOut(object);
}

void SceneRunner::TellDestroyed(SceneObject& object) {
    for (Component* c : object.Components()) {
        StopRoutines(*c);
        if (std::exchange(c->created, false)) Guard(*c, "OnDestroyed", [&] { c->OnDestroyed(); });
    }
    std::vector<SceneObject*> children;
    for (SceneObject* child = object.firstChild; child; child = child->next) children.push_back(child);
    for (SceneObject* child : children) TellDestroyed(*child);
}

void SceneRunner::TakeOut(Component& component) {
    if (component.ended) return;
    component.ended = true;
    StopRoutines(component); // OnDestroyed may have started one
    Get().endedComponents.push_back(&component);
}

void SceneRunner::TakeOut(SceneObject& object) {
    while (object.firstChild) TakeOut(*object.firstChild);
    while (Component* c = object.components) {
        object.components = c->next;
        TakeOut(*c);
    }
    object.Unlink();
    if (object.ended) return;
    object.ended = true;
    Get().endedObjects.push_back(&object);
}

SceneRunner::Handling::Handling() { Get().handling++; }
SceneRunner::Handling::~Handling() {
    if (--Get().handling == 0 && !(Get().endedComponents.empty() && Get().endedObjects.empty())) FreeEnded();
}

void SceneRunner::FreeEnded() {
    auto hasEnded = [](auto* thing) { return thing->ended; };
    std::erase_if(Get().doomedComponents, hasEnded);
    std::erase_if(Get().doomedObjects, hasEnded);
    SceneObject::DropEndedFromMoved();
    auto components = std::exchange(Get().endedComponents, {});
    auto objects = std::exchange(Get().endedObjects, {});
    for (Component* component : components) component->type->pool.Release(*component);
    for (SceneObject* object : objects) ObjectPool().Release(*object);
}

void SceneRunner::DestroyDoomed() {
    {
        Handling handling;
        // Both lists may grow meanwhile. They lose what has ended when `handling` is destroyed.
        for (size_t i = 0; i < Get().doomedComponents.size(); i++) End(*Get().doomedComponents[i]);
        for (size_t i = 0; i < Get().doomedObjects.size(); i++) End(*Get().doomedObjects[i]);
    }
    CloseGaps();
}

void SceneRunner::CloseGaps() {
    if (Get().handling > 0 || !std::exchange(Get().gaps, false)) return;
    for (ComponentType* type : Get().types) {
        if (!type->gaps) continue;
        type->gaps = false;
        std::erase(type->running, nullptr);
        for (size_t i = 0; i < type->running.size(); i++) type->running[i]->place = uint32_t(i);
    }
}

// Frame calls

void SceneRunner::RunStarts() {
    auto& waiting = Get().toStart;
    Handling handling;
    for (size_t i = 0; i < waiting.size(); i++) { // a start may add components, which start at once too
        Component* c = waiting[i];
        if (!c || c->started || !c->awake) continue;
        c->started = true;
        Guard(*c, "OnStart", [&] { c->OnStart(); });
    }
    waiting.clear();
}

void SceneRunner::RunCalls(Call call) {
    static const char* names[] = {"PhysicsStep", "Update", "LateUpdate"};
    RunStarts();
    CloseGaps();
    Handling handling;
    ProfileScope scope(names[int(call)]);
    for (size_t t = 0; t < Get().calls[int(call)].size(); t++) {
        ComponentType& type = *Get().calls[int(call)][t];
        if (type.running.empty()) continue;
        auto function = CallOf(type, int(call));
        scope.Next(type.name.data());
        // Components of this type that wake up meanwhile are first called the next time.
        size_t count = type.running.size();
        for (size_t i = 0; i < count; i++) {
            Component* c = type.running[i];
            if (!c || !c->started || c->doomed) continue;
            try {
                function(*c);
            } catch (const std::exception& error) {
                LogErrorOnce(Format("{} failed in {}: {}", type.name, names[int(call)], error.what()));
            }
        }
    }
}

// Routines

namespace {
// A routine may stop itself, or destroy its owner, while it runs. The caller holds a `Handling`, so that the
// owner's memory outlives the stopped routines, whose clean-ups may need it.
void StepRoutine(RunningRoutine& running) {
    if (running.stepping || running.stopped) return;
    running.stepping = true;
    try {
        if (!running.routine.Step()) running.stopped = true;
    } catch (const std::exception& error) {
        LogErrorOnce(Format("A routine failed: {}", error.what()));
        running.stopped = true;
    }
    running.stepping = false;
}
void DropStopped() {
    // Stopped routines are destroyed at the end of this function: their clean-ups may start or stop others.
    std::vector<std::unique_ptr<RunningRoutine>> dropped;
    auto& routines = Get().routines;
    for (auto& routine : routines) {
        if (routine->stopped && !routine->stepping) dropped.push_back(std::move(routine));
    }
    std::erase(routines, nullptr);
}
} // namespace

RoutineHandle Component::Run(Routine routine) {
    if (ended) return {};
    SceneRunner::Handling handling;
    hasRoutines = true;
    uint64_t id = ++Get().lastRoutine;
    Get().routines.push_back(std::make_unique<RunningRoutine>(RunningRoutine{id, this, std::move(routine)}));
    StepRoutine(*Get().routines.back());
    DropStopped();
    return {id};
}

void Component::Stop(RoutineHandle handle) {
    if (handle.id != 0) SceneRunner::StopRoutine(this, handle.id);
}
void Component::StopAllRoutines() { SceneRunner::StopRoutines(*this); }

bool Component::IsRunning(RoutineHandle handle) {
    auto& routines = Get().routines;
    return std::any_of(routines.begin(), routines.end(),
                       [&](auto& r) { return r->id == handle.id && !r->stopped; });
}

void SceneRunner::StopRoutine(Component* owner, uint64_t id) {
    for (auto& routine : Get().routines) {
        if (routine->owner == owner && (id == 0 || routine->id == id)) routine->stopped = true;
    }
    DropStopped();
}

void SceneRunner::StopRoutines(Component& component) {
    if (!component.hasRoutines) return;
    component.hasRoutines = false;
    StopRoutine(&component, 0);
}

void SceneRunner::RunRoutines() {
    Handling handling;
    std::vector<uint64_t> ids;
    for (auto& routine : Get().routines) ids.push_back(routine->id);
    size_t i = 0;
    for (uint64_t id : ids) { // the list may change meanwhile, but stays sorted by id
        auto& routines = Get().routines;
        i = size_t(std::lower_bound(routines.begin(), routines.end(), id,
                                    [](auto& r, uint64_t wanted) { return r->id < wanted; }) -
                   routines.begin());
        if (i < routines.size() && routines[i]->id == id) StepRoutine(*routines[i]);
    }
    DropStopped();
}

// Look-ups

std::vector<Component*> FindAllOfType(const ComponentType& type, bool firstOnly) {
    std::vector<Component*> found;
    auto visit = [&](auto& self, const ComponentType& of) -> void {
        for (Component* component : of.running) {
            if (!component || component->Destroyed()) continue;
            found.push_back(component);
            if (firstOnly) return;
        }
        for (ComponentType* derived : of.derived) {
            if (firstOnly && !found.empty()) return;
            self(self, *derived);
        }
    };
    visit(visit, type);
    return found;
}

SceneObject* FindObject(std::string_view name) {
    for (SceneObject* root : {SceneRunner::CurrentRoot(), &SceneRunner::PersistentRoot()}) {
        auto visit = [&](auto& self, SceneObject& object) -> SceneObject* {
            for (SceneObject* child = object.FirstChild(); child; child = child->NextSibling()) {
                if (!child->Active()) continue;
                if (child->Name() == name) return child;
                if (SceneObject* found = self(self, *child)) return found;
            }
            return nullptr;
        };
        if (SceneObject* found = visit(visit, *root)) return found;
    }
    return nullptr;
}

} // namespace engine
