#include "content/astronaut/model/AstronautModel.h"
#include "content/astronaut/model/SuitParts.h"

#include <map>

using namespace astronaut;

namespace {

void AddSkeleton(Model& model) {
    std::map<std::string_view, ModelPart*> parts;
    std::map<std::string_view, Vec3> places;
    for (const Bone& bone : Bones()) {
        Vec3 place = bone.parent ? bone.place - places[bone.parent] : bone.place;
        parts[bone.name] =
            &model.Part(bone.name, place, Quat(1, 0, 0, 0), bone.parent ? parts[bone.parent] : nullptr);
        places[bone.name] = bone.place;
        model.bones.push_back(bone.name);
    }
}

} // namespace

void MakeAstronaut(Model& model) {
    AddSkeleton(model);
    Outfit outfit(model);
    AddSuit(outfit);
    AddBoots(outfit);
    AddGloves(outfit);
    AddHelmet(outfit);
    AddBackpack(outfit);
    AddChestGear(outfit);
    model.onFloor = true;
}
