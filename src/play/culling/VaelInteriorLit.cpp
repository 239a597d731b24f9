#include "play/culling/VaelInteriorLit.h"

#include "engine/core/Time.h"
#include "engine/graphics/Renderer.h"
#include "engine/maths/Random.h"
#include "play/culling/VaelCollectorInteriorGrade.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "rules/numbers/LightBits.h"

namespace {

constexpr double CheckSeconds = 0.2;

} // namespace

void VaelInteriorLit::Track(SceneObject& object) { object.GetOrAdd<VaelInteriorLit>(); }

void VaelInteriorLit::Mark(const SceneObject& root, bool indoors, bool inGarage) {
    for (Renderer* renderer : root.AllInChildren<Renderer>()) {
        uint32_t& mask = renderer->options.lightMask;
        if (mask & light_bit::OwnBody) continue;
        mask &= ~(light_bit::Indoors | light_bit::GarageHall);
        mask |= (indoors ? light_bit::Indoors : 0) | (inGarage ? light_bit::GarageHall : 0);
    }
}

bool VaelInteriorLit::InLobby(DVec3 point) {
    return VaelCollectorInteriorGrade::Inside(point) > 0 || VaelGarage::InHall(point);
}

void VaelInteriorLit::LateUpdate() {
    if (Time::Unscaled() < nextCheck) return;
    nextCheck = Time::Unscaled() + CheckSeconds;
    DVec3 place = Object().ExactPosition();
    bool inHall = VaelGarage::InHall(place), now = inHall || VaelCollectorInteriorGrade::Inside(place) > 0;
    // Again while inside: it may carry something new.
    if (now || inside) Mark(Object(), now, inHall);
    inside = now;
}

// Many objects look at different times.
void VaelInteriorLit::OnEnabled() { nextCheck = Time::Unscaled() + random::Value() * CheckSeconds; }

void VaelInteriorLit::OnDisabled() {
    if (std::exchange(inside, false)) Mark(Object(), false);
}
