#include "content/kit/ModelLibrary.h"
#include "content/kit/BakedModel.h"
#include "content/kit/Bakery.h"
#include "engine/resources/Resources.h"

#include <algorithm>

namespace {

std::vector<std::string>& Paths() {
    static auto& paths = *new std::vector<std::string>;
    return paths;
}

} // namespace

const std::vector<std::string>& AllModels() { return Paths(); }

void RegisterModel(std::string path, std::string sources, void (*make)(Model&), void (*dress)(SceneObject&)) {
    if (std::find(Paths().begin(), Paths().end(), path) == Paths().end()) Paths().push_back(path);
    Bakery::Register(path, std::move(sources), [make] {
        Model model;
        make(model);
        return BakedModel::Finish(model).Write();
    });
    Resources::Register<BakedModel>(
        path, [path] { return std::make_shared<BakedModel>(BakedModel::Read(Bakery::Load(path)->Bytes())); });
    Resources::RegisterTemplate(path, [path, dress](SceneObject& root) {
        Resources::Load<BakedModel>(path)->Build(root);
        if (dress) dress(root);
    });
}
