#pragma once
#include "content/kit/Model.h"

namespace engine {
class SceneObject;
}

/// Makes a model known under its resource path: `Load<Template>(path)` gives copies, `Load<BakedModel>(path)` the data.
/// `dress` adds the game's components to each copy, once its parts stand.
void RegisterModel(std::string path, void (*make)(Model&), void (*dress)(SceneObject& root) = nullptr);

/// The paths of all models, in the order in which they were registered.
const std::vector<std::string>& AllModels();
