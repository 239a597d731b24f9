#pragma once
#include "engine/core/Ref.h"

#include <functional>
#include <string>

namespace engine {

class SceneObject;

/// A model or screen that can be made again and again: a function that adds parts and components to a root
/// object. A copy is the function called once more, so there is no cloning. Main thread only.
class Template {
public:
    using Builder = std::function<void(SceneObject& root)>;

    Template(std::string name, Builder build) : name(std::move(name)), build(std::move(build)) {}
    ~Template();
    Template(const Template&) = delete;

    /// A new copy under the parent, or at the top of the scene. Its components wake when all of it stands.
    SceneObject& Create(SceneObject* parent = nullptr) const;
    /// A new copy that stays inactive until its maker activates it.
    SceneObject& CreateInactive(SceneObject* parent = nullptr) const;

    /// One instance that never wakes, for those who only read meshes, sizes and node places. Made when first
    /// asked for.
    const SceneObject& Inert() const;

private:
    std::string name;
    Builder build;
    mutable Ref<SceneObject> inert;
};

} // namespace engine
