#include "rules/records/VaelDroppedCanister.h"

#include <cmath>

namespace {

constexpr double HighestSquared = 1e16; // square metres; no capsule can get that far from the centre

/// Also false for NaN.
bool Near1(float squared) { return squared > 0.9f && squared < 1.1f; }

} // namespace

bool VaelDroppedCanister::Sound() const {
    double height = Dot(DVec3(position), DVec3(position));
    return id && owner && kilograms > 0 && capacity >= kilograms && std::isfinite(capacity) && height >= 1 &&
           height <= HighestSquared && Near1(LengthSquared(up)) && Near1(glm::dot(rotation, rotation)) &&
           ::Sound(cargo);
}

void VaelDroppedCanister::Straighten() {
    if (LengthSquared(up) > 0.5f) up = Normalize(up);
    if (!physicalPose) rotation = Quat();
    if (glm::dot(rotation, rotation) > 0.5f) rotation = glm::normalize(rotation);
}
