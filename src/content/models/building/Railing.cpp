#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/building/KitModels.h"
#include "content/models/building/KitParts.h"
#include "play/building/VaelEdgeRailing.h"

using namespace kit_size;

// Only the parts of a railing: the game assembles each railing to fit its edge.

namespace {

constexpr const char* Path = "Vael/Building/EdgeRailing";
constexpr float From = 0.24f, To = 2.26f; // the game stretches the bay between these z

void Make(Model& model) {
    Coarse coarse(0.006f);
    ModelPart& bay = model.Part("Bay");
    const Vec3 line[] = {{0, 0, From}, {0, 0, To}};
    AddRailBars(bay, line);
    ModelPart& post = model.Part("Post");
    AddRailPost(post, Vec3(0), Right);
    bay.spare = post.spare = true;
    bay.levels = 1;  // the game makes the levels of detail for each railing
    post.levels = 5; // the post is thin: coarser levels would lose it
}

std::vector<std::shared_ptr<Material>> MaterialsOf(std::string_view part) {
    std::vector<std::shared_ptr<Material>> materials;
    for (const std::string& path : Resources::Load<BakedModel>(Path)->Find(part)->materials)
        materials.push_back(Resources::Load<Material>(path));
    return materials;
}

void Dress(SceneObject& root) {
    auto& railing = root.Add<VaelEdgeRailing>();
    railing.railMesh = SpareMesh(Path, "Bay");
    railing.postMesh = SpareMesh(Path, "Post");
    railing.railMaterials = MaterialsOf("Bay");
    railing.postMaterials = MaterialsOf("Post");
    railing.kitStart = From;
    railing.kitEnd = To;
}

} // namespace

void RegisterRailing() { RegisterModel(Path, "models/building", Make, Dress); }
