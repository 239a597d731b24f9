#include "play/culling/VaelCollectorInteriorGrade.h"
#include "engine/maths/Scalar.h"

#include <algorithm>

namespace {

std::vector<VaelCollectorInteriorGrade*>& Rooms() {
    static std::vector<VaelCollectorInteriorGrade*> rooms;
    return rooms;
}

} // namespace

float VaelCollectorInteriorGrade::Weight(DVec3 point) const {
    if (outline.size() < 3) return 0;
    const auto& pose = Object().World();
    Vec3 p = glm::inverse(pose.basis) * Vec3(point - pose.position);
    Vec2 at(p.x, p.z);
    bool inside = false;
    float edge = 1e9f;
    for (size_t i = 0, j = outline.size() - 1; i < outline.size(); j = i++) {
        Vec2 a = outline[i], way = outline[j] - a;
        if ((at.y < a.y) != (at.y < outline[j].y) && at.x < a.x + (at.y - a.y) * way.x / way.y)
            inside = !inside;
        float along = Clamp01(Dot(at - a, way) / std::max(1e-6f, Dot(way, way)));
        edge = std::min(edge, Length(at - a - way * along));
    }
    if (!inside) return 0;
    float top = Length(at) < wellRadius ? wellTopY : ceilingY;
    return Clamp01((edge - (wallInset - fade)) / fade) * Clamp01(top - p.y + 1);
}

float VaelCollectorInteriorGrade::Inside(DVec3 point) {
    float most = 0;
    for (const auto* room : Rooms()) most = std::max(most, room->Weight(point));
    return most;
}

const std::vector<VaelCollectorInteriorGrade*>& VaelCollectorInteriorGrade::All() { return Rooms(); }

void VaelCollectorInteriorGrade::OnEnabled() { Rooms().push_back(this); }
void VaelCollectorInteriorGrade::OnDisabled() { std::erase(Rooms(), this); }
