#include "content/astronaut/model/SuitParts.h"
#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"
#include "engine/maths/Scalar.h"

using namespace astronaut;

namespace {

constexpr float Sole = 0.045f;

Sculpture PlainBoot() {
    Sculpture foot;
    foot.Add(Limb({0, 0.3f, 0.006f}, 0.104f, {0, 0.17f, 0.006f}, 0.093f));
    foot.Add(Limb({0, 0.1f, -0.022f}, 0.08f, {0, 0.086f, 0.12f}, 0.069f), 0.06f);
    foot.Add(Egg({0.001f, 0.075f, 0.15f}, {0.077f, 0.066f, 0.082f}), 0.02f);
    return foot;
}

} // namespace

Mat4 BootPose() { return Compose({Foot.x + 0.004f, 0, Foot.z}, AxisTurn(Up, 7)); }

Contour SoleOutline(float grow) {
    Contour sole = Contour::Outline({{-0.06f, -0.108f, 0.045f},
                                     {0.06f, -0.108f, 0.045f},
                                     {0.064f, 0.03f, 0.2f},
                                     {0.091f, 0.135f, 0.1f},
                                     {0.06f, 0.244f, 0.062f},
                                     {-0.05f, 0.244f, 0.062f},
                                     {-0.083f, 0.135f, 0.1f},
                                     {-0.062f, 0.03f, 0.2f}});
    for (Contour::Point& point : sole.points) point.at += point.out * grow;
    return sole;
}

void AddBoots(Outfit& outfit) {
    Sculpture boot = PlainBoot();
    boot.Fold(
        [](Vec3 p) { // puffed rings round the ankle
            float off = p.y - 0.205f + 0.22f * p.z, strength = 1 - Smoothstep(0.6f, 1, std::abs(off) / 0.08f),
                  wave = Wave(off + 0.02f, 0.084f);
            return 0.012f * strength * (std::sqrt(wave * wave + 0.07f) - 0.62f) +
                   0.002f * Wave(p.y * 0.4f + p.z + 2 * p.x, 0.09f);
        },
        0.013f);
    boot.Keep(Behind({0, 0.316f, 0}, Up), 0.014f);
    boot.Keep(Behind({0, Sole - 0.01f, 0}, -Up), 0.006f);

    Sculpture cap = PlainBoot(); // rubber round the toes and along the sole
    cap.Fold([](Vec3) { return 0.009f; }, 0.009f);
    cap.Keep(
        {[](Vec3 p) { return p.y - 0.068f - 0.075f * Smoothstep(0.1f, 0.2f, p.z); }, {Vec3(-1), Vec3(1)}},
        0.008f);
    cap.Keep(Behind({0, Sole - 0.01f, 0}, -Up), 0.004f);

    Sculpture heel = PlainBoot(); // a stiff heel cap in the suit's colour
    heel.Fold([](Vec3) { return 0.012f; }, 0.012f);
    heel.Keep(Behind({0, 0, -0.045f}, Normalize(Vec3(0, 0.25f, 1))), 0.01f);
    heel.Keep(Behind({0, 0.14f, 0}, Up), 0.01f);
    heel.Keep(Behind({0, Sole + 0.012f, 0}, -Up), 0.006f);

    auto soft = [&](const char* material, const MeshData& shape, const Mat4& at = Mat4(1)) {
        outfit.Soft(material, WithMirrored(Placed(shape, BootPose() * at)));
    };
    soft(suit_material::Fabric, Painted(boot.Mesh(0.0065f), Nowhere));
    soft(suit_material::Fabric, Painted(heel.Mesh(0.0065f), Everywhere));
    soft(material::Rubber, cap.Mesh(0.0065f));

    soft(suit_material::Fabric,
         Painted(Lathe(Contour::Profile({{0.08f, -0.004f},
                                         {0.111f, -0.004f, 0.01f},
                                         {0.112f, 0.03f, 0.014f},
                                         {0.097f, 0.048f, 0.006f},
                                         {0.08f, 0.048f}})),
                 Everywhere),
         At(0, 0.279f, 0.006f));

    // A thick sole with deep cleats
    soft(material::Rubber, Extrude(SoleOutline(0), 0.027f, 0.009f), At(0, Sole - 0.028f, 0));
    for (float z : {-0.078f, -0.035f, 0.075f, 0.12f, 0.165f, 0.208f}) {
        float width = z < 0 ? 0.088f : 0.15f - 3 * std::max(0.0f, z - 0.15f) * 0.3f;
        MeshData cleat = Placed(Box({width, 0.024f, 0.024f}, 0.004f), BootPose() * At(0.003f, 0.012f, z));
        outfit.Soft(material::Rubber, WithMirrored(std::move(cleat)), true);
    }
}
