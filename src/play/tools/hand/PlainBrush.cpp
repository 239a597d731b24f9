#include "play/tools/hand/PlainBrush.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"

namespace {

constexpr int Bristles = 10;
constexpr float BristleLength = 0.08f, Thickness = 0.08f, HandleLength = 0.6f, HandleWidth = 0.036f; // metres
const Colour HeadColour{1, 0.36f, 0.045f}, BristleColour{0.075f, 0.09f, 0.13f},
    HandleColour{0.88f, 0.9f, 0.92f};

std::shared_ptr<Material> Painted(Colour colour) {
    auto material = std::make_shared<Material>("Lit");
    material->Set("_BaseColor", colour);
    material->Set("_Smoothness", 0.15f);
    return material;
}

SceneObject& AddShape(SceneObject& parent, std::shared_ptr<Mesh> shape, std::shared_ptr<Material> material,
                      Vec3 centre, Vec3 size) {
    SceneObject& object = SceneObject::Create("shape", &parent);
    object.SetLocalPose(DVec3(centre), Quat(1, 0, 0, 0), size);
    object.Add<MeshRenderer>(std::move(shape), std::move(material)).options.castShadows = CastShadows::Off;
    return object;
}

} // namespace

SceneObject& MakePlainBrush(SceneObject& parent, Vec2 head) {
    SceneObject& brush = SceneObject::Create("Plain brush", &parent);
    float top = BristleLength + Thickness;
    AddShape(brush, Mesh::Cube(), Painted(HeadColour), {0, BristleLength + Thickness / 2, 0},
             {head.x, Thickness, head.y});
    auto dark = Painted(BristleColour);
    for (int i = 0; i < Bristles; i++) {
        float x = (float(i) - (Bristles - 1) / 2.0f) * head.x / Bristles;
        AddShape(brush, Mesh::Cube(), dark, {x, BristleLength / 2, 0},
                 {head.x * 0.08f, BristleLength, head.y});
    }
    SceneObject& handle = SceneObject::Create("Broom_Handle", &brush);
    handle.SetLocalPosition({0, top, 0});
    AddShape(handle, Mesh::Cylinder(), Painted(HandleColour), {0, HandleLength / 2, 0},
             {HandleWidth, HandleLength / 2, HandleWidth}); // the mesh is 2 m high
    return brush;
}
