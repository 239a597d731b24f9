#include "engine/graphics/gallery/Gallery.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/MeshTools.h"
#include "engine/scene/Scenes.h"

namespace engine {
namespace {

std::shared_ptr<Material> Paint(Colour colour, float smoothness = 0.2f, float metallic = 0) {
    auto material = std::make_shared<Material>("Lit");
    material->Set("_BaseColor", colour);
    material->Set("_Smoothness", smoothness);
    material->Set("_Metallic", metallic);
    return material;
}

SceneObject& Put(const char* name, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, DVec3 at, Vec3 scale = Vec3(1)) {
    SceneObject& object = SceneObject::Create(name);
    object.SetLocalPose(at, Quat(1, 0, 0, 0), scale);
    object.Add<MeshRenderer>(std::move(mesh), std::move(material));
    return object;
}

void PutCamera(DVec3 at, DVec3 target, float fieldOfView = 45) {
    SceneObject& object = SceneObject::Create("camera");
    object.SetPose(at, Look(Vec3(target - at)));
    Camera& camera = object.Add<Camera>();
    camera.main = true;
    camera.fieldOfView = fieldOfView;
    camera.nearPlane = 0.03f;
}

void PutSun(float height, float turn) {
    SceneObject& object = SceneObject::Create("sun");
    object.SetRotation(Euler({height, turn, 0}));
    Light& sun = object.Add<Light>();
    sun.kind = Light::Kind::Sun;
    sun.colour = Colour::Bytes(255, 250, 240);
    sun.intensity = 1.6f;
    sun.shadows = LightShadows::Soft;
    Environment& around = Environment::Current();
    around = {};
    around.ambientSky = Colour::Bytes(44, 50, 62);
    around.ambientEquator = Colour::Bytes(46, 46, 52);
    around.ambientGround = Colour::Bytes(62, 58, 54);
}

/// Plain bodies on a plain under a low sun, 2 km from the world's centre.
Routine Bodies(SceneLoad&) {
    DVec3 ground(0, 2000, 0);
    Put("ground", std::make_shared<Mesh>("ground", GridMesh(Vec2(200), 40, 40)), Paint(Colour::Bytes(128, 126, 124), 0.05f), ground);
    Put("cube", Mesh::Cube(), Paint(Colour::Bytes(214, 120, 34)), ground + DVec3(-1.6, 0.5, 0.4));
    Put("ball", Mesh::Sphere(), Paint(Colour::Bytes(200, 204, 210), 0.75f, 1), ground + DVec3(0, 0.5, 0));
    Put("capsule", Mesh::Capsule(), Paint(Colour::Bytes(232, 234, 238), 0.6f), ground + DVec3(1.5, 1, 0.8));
    Put("post", Mesh::Cylinder(), Paint(Colour::Bytes(60, 110, 190), 0.4f), ground + DVec3(3, 1.5, 4), {0.2f, 1.5f, 0.2f});
    for (int i = 0; i < 12; i++) {
        Put("far cube", Mesh::Cube(), Paint(Colour::Bytes(150, 150, 156)), ground + DVec3(-14 + i * 3, 0.5 + i % 3 * 0.5, 12 + i * 4), Vec3(1, 1 + i % 3, 1));
    }
    PutSun(24, 70);
    PutCamera(ground + DVec3(0.6, 1.7, -5.5), ground + DVec3(0.3, 0.9, 0));
    co_return;
}

} // namespace

void RegisterGraphicsGallery() { Scenes::Register("Gallery/Bodies", Bodies); }

} // namespace engine
