#include "content/models/collector/Collector.h"
#include "content/prompts/Drawing.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"

namespace {

constexpr int Width = 1024, Height = 512;
constexpr const char* Logo = "Vael/Hologram/upgrade_hologram_logo";

float Hexagon(Vec2 p, Vec2 middle, float radius) {
    Vec2 away = glm::abs(p - middle);
    return std::max(away.x * 0.8660254f + away.y * 0.5f, away.y) - radius;
}

// Two rows of hexagons, above and below the title, like the nodes of the upgrade matrix. Some are filled,
// like upgrades that have been bought.
Picture Draw() {
    Drawing drawing(Width, Height);
    const Colour light(1, 1, 1, 1), faint(1, 1, 1, 0.45f);
    constexpr float Radius = 20, Step = 118;
    constexpr int Nodes = 7;
    for (float side : {-1.0f, 1.0f}) {
        auto node = [&](int i) {
            return Vec2(Width / 2 + Step * float(i - Nodes / 2),
                        Height / 2 + side * (150 + (i % 2 ? 46.0f : 0.0f)));
        };
        for (int i = 0; i < Nodes; i++) {
            Vec2 at = node(i), margin(Radius + 12);
            if (i + 1 < Nodes) {
                Vec2 next = node(i + 1), along = Normalize(next - at) * (Radius + 10);
                Vec2 from = at + along, to = next - along;
                drawing.Fill([=](Vec2 p) { return Line(p, from, to, 5); }, faint, glm::min(from, to) - 6.0f,
                             glm::max(from, to) + 6.0f);
            }
            bool reached = (i * 5 + (side > 0 ? 1 : 3)) % 7 < 4;
            drawing.Fill([=](Vec2 p) { return std::abs(Hexagon(p, at, Radius)) - 3; }, light, at - margin,
                         at + margin);
            if (reached)
                drawing.Fill([=](Vec2 p) { return Hexagon(p, at, Radius - 9); }, light, at - margin,
                             at + margin);
        }
    }
    return std::move(drawing.picture);
}

} // namespace

void RegisterUpgradeHologram() {
    Resources::Register<Texture>(Logo, [] { return std::make_shared<Texture>(Logo, Draw()); });
    Resources::Register<Material>(UpgradeHologram, [] {
        auto screen = std::make_shared<Material>("Vael/UpgradeHologram");
        screen->Set("_Logo", Resources::Load<Texture>(Logo));
        screen->Set("_Aspect", 2.0f);
        return screen;
    });
    Resources::Register<Material>(HologramEmitter, [] {
        auto lamp = std::make_shared<Material>("Lit");
        lamp->Set("_BaseColor", Colour(0.25f, 0.6f, 1));
        lamp->Set("_EmissionColor", Vec4(1.1f, 2.8f, 7, 1));
        return lamp;
    });
}
