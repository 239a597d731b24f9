#include "play/robots/sweeper/VaelLaunchCapsule.h"
#include "engine/core/Time.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "world/capsules/WorldCatchers.h"

namespace {

constexpr float FlickerRate = 13, LeastFlame = 0.01f, Glow = 2;

} // namespace

void VaelLaunchCapsule::Show(double kilograms, float flame) {
    auto count = int(leds.size());
    int on = Clamp(int(std::ceil(kilograms / WorldCatchers::ShotKg * count - 0.001)), 0, count);
    for (int i = 0; on != lit && i < count; i++) {
        Vec4 light = i < on ? ledOn.Vector() * Glow : ledOff.Vector();
        if (leds[size_t(i)]) leds[size_t(i)]->values.Set("_EmissionColor", light);
    }
    lit = on;

    bool burning = flame > LeastFlame;
    if (!burning && !burns) return;
    burns = burning;
    if (flameScales.empty()) {
        for (auto& part : flames) flameScales.push_back(part ? part->Object().LocalScale() : Vec3(1));
    }
    for (size_t i = 0; i < flames.size(); i++) {
        if (!flames[i]) continue;
        SceneObject& part = flames[i]->Object();
        part.SetActive(burning);
        float flicker = 0.85f + 0.3f * GradientNoise(float(Time::Now()) * FlickerRate, float(i) * 3.1f);
        if (burning) part.SetLocalScale(flameScales[i] * Vec3(1, flame * flicker, 1));
    }
}
