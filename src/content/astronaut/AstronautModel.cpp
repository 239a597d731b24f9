#include "content/astronaut/AstronautModel.h"

#include "content/astronaut/AstronautBody.h"
#include "content/kit/ModelLibrary.h"
#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Skeleton.h"
#include "engine/resources/Resources.h"
#include "player/body/VaelPlayerVisual.h"
#include "world/Layers.h"

#include <algorithm>
#include <map>

using namespace astronaut;

namespace {

/// The bones that carry the suit, as lines through the limbs.
struct Flesh {
    const char* bone;
    Vec3 from, to;
    float radius;
};
constexpr Flesh Trunk[] = {
    {"Hips", Hips + Vec3(0, -0.06f, 0), Hips, 0.16f},
    {"Spine", Spine, Chest, 0.16f},
    {"Chest", Chest, Neck, 0.17f},
    {"Head", Helmet, Helmet, 0.2f},
};
constexpr Flesh RightSide[] = {
    {"UpperArm.R", UpperArm, LowerArm, 0.08f}, {"LowerArm.R", LowerArm, Hand, 0.07f}, {"Hand.R", Hand, Knuckle, 0.04f},
    {"UpperLeg.R", UpperLeg, LowerLeg, 0.11f}, {"LowerLeg.R", LowerLeg, Foot, 0.09f}, {"Foot.R", Foot, Toes, 0.06f},
    {"Toes.R", Toes, Toes + Vec3(0, 0, 0.08f), 0.05f},
};

std::string MirrorName(std::string name) {
    if (name.ends_with(".R")) name.back() = 'L';
    return name;
}

/// Lets a shape follow the bones on its own side of the body.
void SkinSuit(Model& model, MeshData& shape) {
    std::vector<BoneLine> right, left;
    std::vector<uint16_t> rightBones, leftBones;
    auto number = [&](const std::string& name) {
        return uint16_t(std::find(model.bones.begin(), model.bones.end(), name) - model.bones.begin());
    };
    auto add = [&](const Flesh& flesh) {
        right.push_back({flesh.from, flesh.to, flesh.radius});
        left.push_back({Left(flesh.from), Left(flesh.to), flesh.radius});
        rightBones.push_back(number(flesh.bone));
        leftBones.push_back(number(MirrorName(flesh.bone)));
    };
    for (const Flesh& flesh : Trunk) add(flesh);
    for (const Flesh& flesh : RightSide) add(flesh);

    constexpr float Softness = 0.045f;
    MeshData other;
    other.positions = shape.positions;
    Skin(shape, right, Softness);
    Skin(other, left, Softness);
    for (size_t i = 0; i < shape.positions.size(); i++) {
        bool isLeft = shape.positions[i].x < 0;
        if (isLeft) shape.bones[i] = other.bones[i], shape.weights[i] = other.weights[i];
        for (int k = 0; k < 4; k++) shape.bones[i][k] = (isLeft ? leftBones : rightBones)[shape.bones[i][k]];
    }
}

MeshData Fabric() {
    Sculpture suit;
    suit.Add(Egg({0, 1.28f, 0}, {0.205f, 0.2f, 0.155f}));
    suit.Add(Egg({0, 1.08f, 0.005f}, {0.185f, 0.17f, 0.15f}), 0.05f);
    suit.Add(Egg({0, 0.93f, 0}, {0.19f, 0.13f, 0.155f}), 0.05f);
    for (float side : {1.0f, -1.0f}) {
        Vec3 mirror(side, 1, 1);
        suit.Add(Limb(UpperArm * mirror, 0.09f, LowerArm * mirror, 0.078f), 0.05f);
        suit.Add(Limb(LowerArm * mirror, 0.078f, Hand * mirror, 0.062f), 0.02f);
        suit.Add(Limb(UpperLeg * mirror, 0.12f, LowerLeg * mirror, 0.098f), 0.04f);
        suit.Add(Limb(LowerLeg * mirror, 0.098f, Foot * mirror + Vec3(0, 0.1f, 0), 0.085f), 0.02f);
    }
    return suit.Mesh(0.01f);
}

MeshData Boots() {
    Sculpture boots;
    for (float side : {1.0f, -1.0f}) {
        Vec3 mirror(side, 1, 1), foot = Foot * mirror;
        boots.Add(Limb(foot + Vec3(0, 0.12f, 0), 0.095f, foot, 0.08f), 0);
        boots.Add(Limb(foot + Vec3(0, -0.07f, -0.02f), 0.075f, Vec3(0.165f, 0.07f, 0.15f) * mirror, 0.07f), 0.04f);
    }
    boots.Keep(Behind({0, 0, 0}, {0, -1, 0}), 0.01f);
    return boots.Mesh(0.008f);
}

MeshData Gloves() {
    Sculpture gloves;
    for (float side : {1.0f, -1.0f}) {
        Vec3 mirror(side, 1, 1);
        gloves.Add(Limb(Hand * mirror, 0.045f, (Knuckle + (Knuckle - Hand) * 0.6f) * mirror, 0.035f));
    }
    return gloves.Mesh(0.006f);
}

void Make(Model& model) {
    std::map<std::string_view, ModelPart*> parts;
    std::map<std::string_view, Vec3> places;
    for (const Bone& bone : Bones()) {
        Vec3 place = bone.parent ? bone.place - places[bone.parent] : bone.place;
        parts[bone.name] = &model.Part(bone.name, place, Quat(1, 0, 0, 0), bone.parent ? parts[bone.parent] : nullptr);
        places[bone.name] = bone.place;
        model.bones.push_back(bone.name);
    }

    ModelPart& suit = model.Part("Suit");
    auto dress = [&](const char* material, MeshData shape) {
        SkinSuit(model, shape);
        suit.Add(material, shape);
    };
    dress(material::Cloth, Fabric());
    dress(material::Orange, Boots());
    dress(material::Dark, Gloves());
    dress(material::White, Sculpture().Add(Sphere(Helmet, HelmetRadius)).Mesh(0.01f));
    dress(material::Screen, Sculpture().Add(Egg(Helmet + Vec3(0, -0.005f, 0.04f), {0.19f, 0.15f, 0.215f})).Mesh(0.01f));
    dress(material::White, Sculpture().Add(Block({0, 1.27f, -0.25f}, {0.38f, 0.52f, 0.2f}, 0.05f)).Mesh(0.01f));
}

void Dress(SceneObject& root) {
    root.Add<Skeleton>().MapByName();
    root.Add<Animator>();
}

} // namespace

void RegisterAstronaut() { RegisterModel("Vael/Astronaut", "astronaut", Make, Dress); }

VaelPlayerVisual& AddAstronaut(SceneObject& body) {
    constexpr float FeetBelowMiddle = 1.01f; // metres
    SceneObject& model = Resources::Load<Template>("Vael/Astronaut")->Create(&body);
    model.SetLocalPosition({0, -FeetBelowMiddle, 0});
    model.SetLayerOfTree(layer::NeverHit);
    VaelPlayerVisual& visual = body.Add<VaelPlayerVisual>();
    visual.animator = model.Get<Animator>();
    visual.motions = *Resources::Load<AstronautMotions>("Vael/Astronaut");
    return visual;
}
