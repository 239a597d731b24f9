#include "play/culling/VaelInteriorLit.h"
#include "engine/core/Time.h"
#include "engine/graphics/Renderer.h"
#include "engine/maths/Random.h"
#include "play/building/views/VaelDepotConstruction.h"
#include "play/culling/VaelCollectorInteriorGrade.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "rules/numbers/LightBits.h"

namespace {

constexpr double CheckSeconds = 0.2;

} // namespace

void VaelInteriorLit::Track(SceneObject& object) { object.GetOrAdd<VaelInteriorLit>(); }

void VaelInteriorLit::Mark(const SceneObject& root, Room room) {
    constexpr uint32_t Places = light_bit::Outside | light_bit::Indoors | light_bit::GarageHall;
    uint32_t place = room == Room::Hall     ? light_bit::Indoors
                     : room == Room::Garage ? Places // garages are open, so the sun shines in
                                            : light_bit::Outside;
    for (Renderer* renderer : root.AllInChildren<Renderer>()) {
        uint32_t& mask = renderer->options.lightMask;
        if (!(mask & light_bit::OwnBody)) mask = (mask & ~Places) | place;
        renderer->options.roomSides = room == Room::Built ? side::All : 0;
    }
}

VaelInteriorLit::Room VaelInteriorLit::RoomAt(DVec3 point) {
    const auto* base = FindFirst<VaelDepotConstruction>();
    return VaelGarage::InHall(point)                       ? Room::Garage
           : VaelCollectorInteriorGrade::Inside(point) > 0 ? Room::Hall
           : base && base->InRoom(Vec3(point))             ? Room::Built
                                                           : Room::None;
}

void VaelInteriorLit::LateUpdate() {
    if (Time::Unscaled() < nextCheck) return;
    nextCheck = Time::Unscaled() + CheckSeconds;
    Room now = RoomAt(Object().ExactPosition());
    // Repeated while inside, because the object may carry something new by now.
    if (now != Room::None || room != Room::None) Mark(Object(), now);
    room = now;
}

// Begins at a random time, so that many objects don't all check in the same frame.
void VaelInteriorLit::OnEnabled() { nextCheck = Time::Unscaled() + random::Value() * CheckSeconds; }

void VaelInteriorLit::OnDisabled() {
    if (std::exchange(room, Room::None) != Room::None) Mark(Object(), Room::None);
}
