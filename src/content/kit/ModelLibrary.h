#pragma once
#include "content/kit/Model.h"

namespace engine {
class SceneObject;
}

/// Registers a model under its resource path. `Load<Template>(path)->Create()` then makes a copy, and
/// `Load<BakedModel>(path)` returns the data. `sources` lists the folders with its code, see
/// `Bakery::Register`. `dress` adds the game's components to each copy, once its parts exist.
void RegisterModel(std::string path, std::string sources, void (*make)(Model&),
                   void (*dress)(SceneObject& root) = nullptr);

/// The paths of all models, in the order in which they were registered.
const std::vector<std::string>& AllModels();
