#pragma once
#include "content/kit/BakedModel.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/resources/Resources.h"
#include "engine/scene/SceneObject.h"

#include <fmt/format.h>

// For `dress` functions, which hand a model's parts to components. A missing part is a mistake in the model:
// all but `NumberedParts` then throw, as soon as the first copy is made.

inline SceneObject& PartOf(SceneObject& root, std::string_view name) {
    if (SceneObject* found = root.FindDeep(name)) return *found;
    throw std::logic_error(fmt::format("{} has no part \"{}\"", root.Name(), name));
}

inline MeshRenderer& ShownPart(SceneObject& root, std::string_view name) {
    if (auto* found = PartOf(root, name).Get<MeshRenderer>()) return *found;
    throw std::logic_error(fmt::format("\"{}\" of {} shows nothing", name, root.Name()));
}

/// All parts named `name` and a number, from "Wheel 1" up.
inline std::vector<Ref<SceneObject>> NumberedParts(SceneObject& root, std::string_view name) {
    std::vector<Ref<SceneObject>> found;
    while (SceneObject* part = root.FindDeep(fmt::format("{} {}", name, found.size() + 1)))
        found.emplace_back(part);
    return found;
}

/// The mesh of a spare part: see `ModelPart::spare`.
inline std::shared_ptr<Mesh> SpareMesh(std::string_view model, std::string_view part) {
    auto baked = Resources::Load<BakedModel>(model);
    const BakedModel::Part* found = baked ? baked->Find(part) : nullptr;
    if (!found) throw std::logic_error(fmt::format("{} has no mesh \"{}\"", model, part));
    return found->mesh;
}
