#include "engine/animation/Skeleton.h"

namespace engine {

void Skeleton::MapByName() {
    for (int role = 0; role < int(BoneRole::Count); role++)
        bones[role] = Object().FindDeep(BoneName(BoneRole(role)));
}

} // namespace engine
