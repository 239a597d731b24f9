#include "rules/records/VaelDepotSnapshot.h"

PlayerId VaelDepotSnapshot::Base() {
    static const PlayerId base("vael-base");
    return base;
}

bool VaelDepotSnapshot::Sound() const {
    double height = Dot(DVec3(position), DVec3(position));
    return id && kind >= 0 && kind <= structure::Most && owner && height >= 1 && height <= 1e16 &&
           std::isfinite(yaw) && std::abs(glm::dot(rotation, rotation) - 1) <= 0.01f && support.value >= 0 &&
           support != id && style >= 0 && stored >= 0 && std::isfinite(stored) && (kind == 0 || stored == 0);
}
