#include "content/kit/ModelLibrary.h"
#include "content/kit/BakedModel.h"
#include "engine/resources/Resources.h"

#include <algorithm>

namespace {

std::vector<std::string>& Paths() {
    static auto& paths = *new std::vector<std::string>;
    return paths;
}

} // namespace

const std::vector<std::string>& AllModels() { return Paths(); }

void RegisterModel(std::string path, void (*make)(Model&), void (*dress)(SceneObject&)) {
    if (std::find(Paths().begin(), Paths().end(), path) == Paths().end()) Paths().push_back(path);
    Resources::Register<BakedModel>(path, [make] {
        Model model;
        make(model);
        return std::make_shared<BakedModel>(BakedModel::Finish(model));
    });
    Resources::RegisterTemplate(path, [path, dress](SceneObject& root) {
        Resources::Load<BakedModel>(path)->Build(root);
        if (dress) dress(root);
    });
}
