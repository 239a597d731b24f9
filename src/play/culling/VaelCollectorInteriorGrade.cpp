#include "play/culling/VaelCollectorInteriorGrade.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Graphics.h"
#include "engine/maths/Scalar.h"
#include "play/culling/VaelInteriorLit.h"
#include "rules/numbers/LightBits.h"

#include <algorithm>

namespace {

/// Height in the building's space, in metres. Lower points don't count as inside, or the moon's far side
/// would.
constexpr float LowestFloor = -2;

std::vector<VaelCollectorInteriorGrade*>& Rooms() {
    static std::vector<VaelCollectorInteriorGrade*> rooms;
    return rooms;
}

} // namespace

Vec3 VaelCollectorInteriorGrade::Local(DVec3 point) const {
    const auto& pose = Object().World();
    return glm::inverse(pose.basis) * Vec3(point - pose.position);
}

float VaelCollectorInteriorGrade::Within(Vec2 at) const {
    bool inside = false;
    float edge = 1e9f;
    for (size_t i = 0, j = outline.size() - 1; i < outline.size(); j = i++) {
        Vec2 a = outline[i], way = outline[j] - a;
        if ((at.y < a.y) != (at.y < outline[j].y) && at.x < a.x + (at.y - a.y) * way.x / way.y)
            inside = !inside;
        float along = Clamp01(Dot(at - a, way) / std::max(1e-6f, Dot(way, way)));
        edge = std::min(edge, Length(at - a - way * along));
    }
    return inside ? edge : -edge;
}

bool VaelCollectorInteriorGrade::Covers(DVec3 point, float margin) const {
    Vec3 p = Local(point);
    return outline.size() > 2 && p.y > LowestFloor && Within({p.x, p.z}) >= -margin;
}

float VaelCollectorInteriorGrade::Weight(DVec3 point) const {
    if (outline.size() < 3) return 0;
    Vec3 p = Local(point);
    Vec2 at(p.x, p.z);
    float edge = Within(at);
    if (edge < 0 || p.y < LowestFloor) return 0;
    float top = Length(at) < wellRadius ? wellTopY : ceilingY;
    return Clamp01((edge - (wallInset - fade)) / fade) * Clamp01(top - p.y + 1);
}

float VaelCollectorInteriorGrade::Inside(DVec3 point) {
    float most = 0;
    for (const auto* room : Rooms()) most = std::max(most, room->Weight(point));
    return most;
}

const std::vector<VaelCollectorInteriorGrade*>& VaelCollectorInteriorGrade::All() { return Rooms(); }

// Before a game camera draws: sets whether corners are darkened, whether the eye is well inside one of these
// rooms, and which walls hide things. The first room does this for all of them.
void VaelCollectorInteriorGrade::ShadeCorners(Camera& camera) {
    constexpr float Reach = 0.7f; // metres within which things indoors darken each other
    if (Rooms().front() != this || camera.use != CameraUse::Game) return;
    DVec3 eye = camera.Object().ExactPosition();
    bool inside = std::ranges::any_of(
        Rooms(), [&](const auto* room) { return room->contactShading && room->Weight(eye) > 0; });
    VaelInteriorLit::Room other = VaelInteriorLit::RoomAt(eye);
    inside |= other == VaelInteriorLit::Room::Built || other == VaelInteriorLit::Room::Garage;
    Environment::Current().contactShade = inside ? Reach : 0;
    Environment::Current().inRoom = Inside(eye) == 1;
    Environment::Current().room = {};
    for (const auto* room : Rooms()) room->HideBehindWalls(eye);
}

// Tells the renderer that this room's walls hide what is behind them, if the eye is near the building.
// Nothing is hidden from an eye in a doorway, near a wall or above the roof.
void VaelCollectorInteriorGrade::HideBehindWalls(DVec3 eye) const {
    constexpr double Reach = 200; // metres from the building within which one can see into its windows
    constexpr float WallMargin = 1.5f, Around = 0.5f, Foot = 1;
    Environment::Room& room = Environment::Current().room;
    if (openings.empty() || Distance(eye, Object().ExactPosition()) > Reach) return;
    room.lightMask = light_bit::Building | light_bit::Indoors;
    bool inside = Weight(eye) == 1;
    if (!inside && Covers(eye, WallMargin)) return;
    room.hides = true;
    Bounds box;
    for (Vec2 corner : outline) {
        box.Add({corner.x, -Foot, corner.y});
        box.Add({corner.x, wellTopY, corner.y});
    }
    const auto& pose = Object().World();
    room.aroundEye = inside;
    room.middle = pose.position + DVec3(pose.basis * box.Centre());
    for (int i = 0; i < 3; i++) room.halfAxes[i] = pose.basis[i] * (box.Extents()[i] + Around);
    for (const std::array<Vec3, 4>& opening : openings) {
        std::array<DVec3, 4>& corners = room.openings.emplace_back();
        for (size_t i = 0; i < 4; i++) corners[i] = pose.position + DVec3(pose.basis * opening[i]);
    }
}

void VaelCollectorInteriorGrade::OnCreated() {
    Graphics::BeforeCamera().Add(this, &VaelCollectorInteriorGrade::ShadeCorners);
}
void VaelCollectorInteriorGrade::OnEnabled() { Rooms().push_back(this); }
void VaelCollectorInteriorGrade::OnDisabled() {
    std::erase(Rooms(), this);
    if (!Rooms().empty()) return;
    Environment::Current().contactShade = 0;
    Environment::Current().inRoom = false;
    Environment::Current().room = {};
}
