#include "content/astronaut/model/AstronautModel.h"
#include "content/astronaut/model/SuitParts.h"
#include "content/kit/Model.h"
#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"

#include <map>

using namespace astronaut;

namespace {

void AddSkeleton(Model& model) {
    std::map<std::string_view, ModelPart*> parts;
    std::map<std::string_view, Vec3> places;
    for (const Bone& bone : Bones()) {
        Vec3 place = bone.parent ? bone.place - places[bone.parent] : bone.place;
        parts[bone.name] = &model.Part(bone.name, place, Quat(1, 0, 0, 0), bone.parent ? parts[bone.parent] : nullptr);
        places[bone.name] = bone.place;
        model.bones.push_back(bone.name);
    }
}

} // namespace

void MakeAstronaut(Model& model) {
    AddSkeleton(model);
    ModelPart &suit = model.Part("Suit"), &gloves = model.Part("Gloves"); // apart, because these change their form
    auto soft = [&](const char* material, MeshData shape) {
        FollowBody(model, shape);
        suit.Add(material, shape);
    };
    auto hard = [&](const char* material, MeshData shape, const char* bone) {
        FollowBone(model, shape, bone);
        suit.Add(material, shape);
    };
    soft(suit_material::Fabric, SuitFabric());
    soft(suit_material::Fabric, Boots());
    MeshData hands = Gloves();
    FollowBone(model, hands, "Hand.R");
    gloves.Add(suit_material::Fabric, hands);
    hard(material::White, Sculpture().Add(Sphere(Helmet, HelmetRadius)).Mesh(0.01f), "Head");
    hard(material::Screen, Sculpture().Add(Egg(Helmet + Vec3(0, -0.005f, 0.04f), {0.19f, 0.15f, 0.215f})).Mesh(0.01f), "Head");
    hard(material::White, Sculpture().Add(Block({0, 1.27f, -0.25f}, {0.38f, 0.52f, 0.2f}, 0.05f)).Mesh(0.01f), "Chest");
}
