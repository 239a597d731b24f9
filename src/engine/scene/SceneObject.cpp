#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneRunner.h"

#include <algorithm>

namespace engine {

SceneObject::SceneObject(std::string name, SceneObject* parent, bool active)
    : name(std::move(name)), activeSelf(active) {
    if (parent) {
        Link(parent);
        layer = parent->isRoot ? 0 : parent->layer;
        activeInTree = active && parent->activeInTree;
    }
}

SceneObject& SceneObject::Create(std::string name, SceneObject* parent) {
    return SceneRunner::MakeObject(std::move(name), parent, true);
}

SceneObject& SceneObject::CreateInactive(std::string name, SceneObject* parent) {
    return SceneRunner::MakeObject(std::move(name), parent, false);
}

void SceneObject::SetLayerOfTree(int number) {
    SetLayer(number);
    for (SceneObject* child = firstChild; child; child = child->next) child->SetLayerOfTree(number);
}

// Activity

void SceneObject::SetActive(bool on) {
    if (activeSelf == on) return;
    activeSelf = on;
    Refresh();
}

void SceneObject::Refresh() {
    bool now = activeSelf && (!parent || parent->activeInTree);
    if (now == activeInTree) return;
    SceneRunner::Handling handling;
    MarkActive(now);
    if (now)
        WakeTree();
    else
        SleepTree();
}

void SceneObject::MarkActive(bool on) {
    activeInTree = on;
    for (SceneObject* child = firstChild; child; child = child->next) {
        if (child->activeSelf) child->MarkActive(on);
    }
}

// The components that are woken here may add others and children, or destroy this very object.
void SceneObject::WakeTree() {
    Ref<SceneObject> self = this;
    for (Component* component : Components()) {
        if (!self || !activeInTree) return;
        if (!component->doomed) SceneRunner::Wake(*component);
    }
    if (!self) return;
    std::vector<Ref<SceneObject>> children;
    for (SceneObject* child = firstChild; child; child = child->next) children.push_back(child);
    for (auto& child : children) {
        if (child && child->activeInTree) child->WakeTree();
    }
}

void SceneObject::SleepTree() {
    for (Component* component = components; component; component = component->next)
        SceneRunner::Sleep(*component);
    std::vector<SceneObject*> children;
    for (SceneObject* child = firstChild; child; child = child->next) children.push_back(child);
    for (SceneObject* child : children) {
        if (child->parent == this && !child->activeInTree) child->SleepTree();
    }
}

// Destruction

void SceneObject::Destroy() {
    if (!doomed) SceneRunner::DestroyLater(*this);
}

void SceneObject::DestroyNow() { SceneRunner::End(*this); }

void SceneObject::Doom() {
    doomed = true;
    Pool::Forget(*this);
    for (Component* component = components; component; component = component->next) {
        component->doomed = true;
        Pool::Forget(*component);
    }
    for (SceneObject* child = firstChild; child; child = child->next) child->Doom();
}

void SceneObject::SurviveSceneChanges() { SetParent(&SceneRunner::PersistentRoot(), Keep::WorldPose); }

// Tree

void SceneObject::Link(SceneObject* to) {
    parent = to;
    previous = to->lastChild;
    next = nullptr;
    (previous ? previous->next : to->firstChild) = this;
    to->lastChild = this;
}

void SceneObject::Unlink() {
    if (!parent) return;
    (previous ? previous->next : parent->firstChild) = next;
    (next ? next->previous : parent->lastChild) = previous;
    parent = previous = next = nullptr;
}

void SceneObject::TellTreeChange() {
    for (Component* component = components; component; component = component->next) component->OnTreeChange();
}

void SceneObject::SetParent(SceneObject* to, Keep keep) {
    if (!to) to = SceneRunner::CurrentRoot();
    if (doomed || to == parent || to->IsUnder(*this)) return; // a destroyed object stays under its parent
    SceneRunner::Handling handling;
    WorldPose before = World();
    Vec3 scaleBefore = Scale();
    TellTreeChange();
    Unlink();
    Link(to);
    if (keep == Keep::WorldPose) {
        Vec3 now = to->Scale();
        auto ratio = [](float wanted, float given) { return given == 0 ? 1.0f : wanted / given; };
        SetPose(before.position, before.rotation);
        SetLocalScale(
            {ratio(scaleBefore.x, now.x), ratio(scaleBefore.y, now.y), ratio(scaleBefore.z, now.z)});
    }
    Moved();
    Refresh();
    TellTreeChange();
}

bool SceneObject::IsUnder(const SceneObject& ancestor) const {
    for (const SceneObject* object = this; object; object = object->parent) {
        if (object == &ancestor) return true;
    }
    return false;
}

SceneObject* SceneObject::FirstChild() const {
    SceneObject* child = firstChild;
    while (child && child->doomed) child = child->next;
    return child;
}

SceneObject* SceneObject::NextSibling() const {
    SceneObject* sibling = next;
    while (sibling && sibling->doomed) sibling = sibling->next;
    return sibling;
}

int SceneObject::ChildCount() const {
    int count = 0;
    for (SceneObject* child = FirstChild(); child; child = child->NextSibling()) count++;
    return count;
}

SceneObject* SceneObject::Child(int index) const {
    SceneObject* child = FirstChild();
    while (child && index-- > 0) child = child->NextSibling();
    return child;
}

std::vector<SceneObject*> SceneObject::Children() const {
    std::vector<SceneObject*> children;
    for (SceneObject* child = FirstChild(); child; child = child->NextSibling()) children.push_back(child);
    return children;
}

int SceneObject::SiblingIndex() const {
    int index = 0;
    for (SceneObject* sibling = previous; sibling; sibling = sibling->previous) index += !sibling->doomed;
    return index;
}

void SceneObject::SetSiblingIndex(int index) {
    SceneObject* home = parent;
    int now = SiblingIndex();
    if (!home || index == now || (index > now && !next)) return;
    TellTreeChange();
    Unlink();
    if (SceneObject* before = home->Child(index)) {
        parent = home;
        next = before;
        previous = before->previous;
        (previous ? previous->next : home->firstChild) = this;
        before->previous = this;
    } else {
        Link(home);
    }
    TellTreeChange();
}

SceneObject* SceneObject::Find(std::string_view path) const {
    size_t slash = path.find('/');
    std::string_view first = path.substr(0, slash);
    for (SceneObject* child = FirstChild(); child; child = child->NextSibling()) {
        if (child->name != first) continue;
        SceneObject* found = slash == path.npos ? child : child->Find(path.substr(slash + 1));
        if (found) return found;
    }
    return nullptr;
}

SceneObject* SceneObject::FindDeep(std::string_view wanted) const {
    for (SceneObject* child = FirstChild(); child; child = child->NextSibling()) {
        if (child->name == wanted) return child;
        if (SceneObject* found = child->FindDeep(wanted)) return found;
    }
    return nullptr;
}

// Components

ComponentBirth ComponentBirth::current{};

void SceneObject::AttachComponent(Component& component) {
    Component** end = &components;
    while (*end) end = &(*end)->next;
    *end = &component;
    if (activeInTree) SceneRunner::Wake(component);
}

Component* SceneObject::GetOfType(const ComponentType& type) const {
    for (Component* component = components; component; component = component->next) {
        if (component->type->IsA(type) && !component->doomed) return component;
    }
    return nullptr;
}

Component* SceneObject::InParentsOfType(const ComponentType& type) const {
    for (const SceneObject* object = this; object; object = object->parent) {
        if (Component* found = object->GetOfType(type)) return found;
    }
    return nullptr;
}

std::vector<Component*> SceneObject::AllOfType(const ComponentType& type, bool inactiveToo,
                                               bool firstOnly) const {
    std::vector<Component*> found;
    auto visit = [&](auto& self, const SceneObject& object) -> void {
        if (!inactiveToo && !object.activeInTree) return;
        for (Component* component = object.components; component; component = component->next) {
            if (component->type->IsA(type) && !component->doomed) found.push_back(component);
            if (firstOnly && !found.empty()) return;
        }
        for (SceneObject* child = object.FirstChild(); child; child = child->NextSibling()) {
            self(self, *child);
            if (firstOnly && !found.empty()) return;
        }
    };
    visit(visit, *this);
    return found;
}

std::vector<Component*> SceneObject::Components() const {
    std::vector<Component*> all;
    for (Component* component = components; component; component = component->next) all.push_back(component);
    return all;
}

} // namespace engine
