#include "engine/graphics/ReflectionProbe.h"
#include "engine/maths/Rotation.h"

namespace engine {

Camera& ReflectionProbe::LookTo(int side) {
    if (!eye) {
        Camera& made = SceneObject::Create("Eye", &Object()).Add<Camera>();
        made.SetEnabled(false); // it draws only when the back end calls for it
        made.use = CameraUse::Preview;
        made.fieldOfView = 90;
        made.layers = layers;
        made.target = std::make_shared<RenderTexture>(
            "reflections",
            RenderTextureInfo{.width = Pixels, .height = Pixels, .format = TextureFormat::RGBA16F});
        eye = made;
    }
    Vec3 forward(0);
    forward[side / 2] = side % 2 == 0 ? 1 : -1;
    eye->Object().SetRotation(Look(forward, side / 2 != 1 ? Up : side % 2 == 0 ? -Forward : Forward));
    return *eye;
}

} // namespace engine
