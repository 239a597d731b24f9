#pragma once
#include "engine/core/Ref.h"

#include <functional>
#include <string>

namespace engine {

class SceneObject;

/// A model or screen of which any number of copies can be made. Its function adds parts and components to a
/// root object, and runs anew for each copy. Main thread only.
class Template {
public:
    using Builder = std::function<void(SceneObject& root)>;

    Template(std::string name, Builder build) : name(std::move(name)), build(std::move(build)) {}
    ~Template();
    Template(const Template&) = delete;

    /// Makes a copy under the parent, or at the top of the scene. It is activated once all its parts are
    /// built.
    SceneObject& Create(SceneObject* parent = nullptr) const;
    /// Makes a copy that stays inactive until the caller activates it.
    SceneObject& CreateInactive(SceneObject* parent = nullptr) const;

    /// The one copy that is never activated, for code that only reads meshes, sizes and the places of parts.
    /// It is made at the first call.
    const SceneObject& Inert() const;

private:
    std::string name;
    Builder build;
    mutable Ref<SceneObject> inert;
};

} // namespace engine
