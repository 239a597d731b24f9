#include "play/building/views/WindowLight.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/MeshTools.h"

std::shared_ptr<const StillLook> LightOfWindows(float wallLength) {
    // The lit space reaches `Reach` metres out from the wall, and from `Lowest` to `Highest` metres above the
    // wall's foot.
    constexpr float Reach = 6, Lowest = -2, Highest = 0.6f;
    constexpr float SeenFrom = 250;
    MeshData space = CubeMesh({wallLength + 2, Highest - Lowest, Reach});
    for (Vec3& corner : space.positions) corner += Vec3(0, (Highest + Lowest) / 2, Reach / 2);
    // The shader takes the normal as the direction outdoors.
    space.normals.assign(space.positions.size(), Vec3(0, 0, 1));
    auto light = std::make_shared<Material>("Vael/WindowLight");
    light->Set("_HalfLength", wallLength / 2);
    auto look = std::make_shared<StillLook>();
    look->Add(std::make_shared<Mesh>("Light of windows", std::move(space)), light, Mat4(1), 0, SeenFrom);
    return look;
}
