#include "content/scenes/SceneSky.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/resources/Resources.h"
#include "play/sky/VaelSolarSystem.h"

namespace {

Light& AddShine(const char* name, const SceneSky::Shine& shine, uint32_t mask) {
    SceneObject& object = SceneObject::Create(name);
    object.SetRotation(Look(-Normalize(shine.towards)));
    Light& light = object.Add<Light>();
    light.kind = Light::Kind::Sun;
    light.colour = shine.colour;
    light.intensity = shine.intensity;
    light.mask = mask;
    return light;
}

} // namespace

VaelSolarSystem& AddSky(const SceneSky& sky) {
    Light& sun = AddShine("Sun", sky.sun, sky.mask);
    sun.shadows = LightShadows::Soft;
    AddShine("Earthshine", sky.earth, sky.mask);

    Environment& light = Environment::Current();
    light = {};
    light.ambientSky = sky.above;
    light.ambientEquator = sky.around;
    light.ambientGround = sky.below;

    auto& system = SceneObject::CreateInactive("Sky").Add<VaelSolarSystem>();
    system.skyMaterial = Resources::Load<Material>("Vael/Sky");
    system.sunlight = sun;
    return system;
}
