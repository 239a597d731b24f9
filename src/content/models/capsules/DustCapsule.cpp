#include "content/models/capsules/DustCapsule.h"
#include "content/kit/BakedModel.h"
#include "content/kit/ModelLibrary.h"
#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"
#include "engine/graphics/Material.h"
#include "engine/resources/Resources.h"
#include "play/capsules/hands/CapsuleInteraction.h"
#include "play/capsules/view/VaelDustCanisterView.h"

#include <string_view>

namespace {

constexpr const char *Path = "Vael/DustCapsule", *HotStone = "Vael/DustCapsule/Stone";
constexpr float Floor = 0.075f, Ceiling = 0.475f; // heights between which the dust is
constexpr float Glass = 0.148f, Rim = 0.18f;      // radii
constexpr int Steps = 10;                         // steps of the gauge

void AddBody(ModelPart& body) {
    body.Add(material::Glass, Lathe(Contour::Profile({{Glass, Floor - 0.01f}, {Glass, Ceiling + 0.01f}})));
    // A dark foot, then two white collars that hold the glass: one above the foot, one at the top.
    body.Add(material::Dark, Lathe(Contour::Profile({{0, 0},
                                                     {Rim - 0.012f, 0, 0.008f},
                                                     {Rim, 0.016f, 0.008f},
                                                     {Rim, 0.04f, 0.006f},
                                                     {Glass, 0.04f}})));
    body.Add(material::White, Lathe(Contour::Profile({{Glass, 0.036f},
                                                      {Rim - 0.006f, 0.036f, 0.005f},
                                                      {Rim - 0.006f, 0.066f, 0.012f},
                                                      {Glass + 0.004f, 0.084f, 0.003f},
                                                      {Glass - 0.004f, 0.084f},
                                                      {Glass - 0.004f, Floor},
                                                      {0, Floor}})));
    body.Add(material::White, Lathe(Contour::Profile({{0, Ceiling},
                                                      {Glass - 0.004f, Ceiling},
                                                      {Glass - 0.004f, Ceiling - 0.009f},
                                                      {Glass + 0.004f, Ceiling - 0.009f, 0.003f},
                                                      {Rim - 0.006f, Ceiling + 0.01f, 0.012f},
                                                      {Rim - 0.006f, Ceiling + 0.04f, 0.006f},
                                                      {0.13f, Ceiling + 0.066f, 0.02f},
                                                      {0.06f, Ceiling + 0.07f, 0.006f},
                                                      {0, Ceiling + 0.07f}})));
    body.Add(material::Orange, Lathe(Contour::Profile({{Rim - 0.01f, Ceiling + 0.014f},
                                                       {Rim, Ceiling + 0.014f, 0.003f},
                                                       {Rim, Ceiling + 0.034f, 0.003f},
                                                       {Rim - 0.01f, Ceiling + 0.034f}})));
    body.Add(material::Metal, Drum(0.05f, 0.014f, 0.004f), At(0, Ceiling + 0.068f, 0));
    for (int i = 0; i < 6; i++)
        body.Add(material::Metal, Bolt(0.0065f),
                 Turned(Up, float(i) * 60) * At(0.098f, Ceiling + 0.0655f, 0) * Turned(Forward, -10));

    // Rails protect the glass. The gauge is in the front one.
    for (float turn : {0.0f, 90.0f, 180.0f, 270.0f}) {
        Mat4 side = Turned(Up, turn) * At(0, Floor - 0.015f, Glass + 0.007f);
        body.Add(turn == 0 ? material::Dark : material::White,
                 Extrude(Contour::Rectangle({turn == 0 ? 0.05f : 0.026f, 0.02f}, 0.007f),
                         Ceiling - Floor + 0.03f, 0.004f),
                 side);
    }

    // The handle for a gloved hand runs along x.
    auto bow = Bent({{-0.09f, Ceiling + 0.05f, 0},
                     {-0.082f, 0.597f, 0},
                     {0.082f, 0.597f, 0},
                     {0.09f, Ceiling + 0.05f, 0}},
                    0.03f);
    body.Add(material::Dark, Tube(bow, 0.011f));
    body.Add(material::Rubber, RibbedGrip(0.0145f, 0.104f), At(0.052f, 0.597f, 0) * Turned(Forward, 90));
    body.AddBoth(material::Dark, Drum(0.021f, 0.016f, 0.005f), At(0.09f, Ceiling + 0.05f, 0));
}

/// Thousands of capsules may be in view, so the coarsest form is hardly more than two discs with dust between
/// them.
void AddAfar(ModelPart& body, ModelPart& dust) {
    for (size_t level : {0, 1}) {
        Coarse coarse(level == 0 ? 0.003f : 0.01f);
        ModelPart rough;
        AddBody(rough);
        for (const ModelPart::Piece& piece : rough.pieces) {
            std::string_view paint = piece.material;
            if (level == 0 || (paint != material::Metal && paint != material::Rubber))
                body.AddAfar(level, piece.material, piece.shape);
        }
        dust.AddAfar(level, material::DustFill, Drum(Glass - 0.004f, Ceiling - Floor, 0));
    }
    MeshData disc = Extrude(Contour::Hexagon(1.9f * Rim, 0), Floor, 0);
    body.AddAfar(2, material::White, disc);
    body.AddAfar(2, material::White, disc, At(0, Ceiling, 0));
    body.AddAfar(2, material::Orange, Extrude(Contour::Hexagon(1.95f * Rim, 0), 0.024f, 0),
                 At(0, Ceiling + 0.012f, 0));
    for (float turn : {0.0f, 90.0f, 180.0f, 270.0f})
        body.AddAfar(2, material::White, Plain({-0.015f, Floor, Glass}, {0.015f, Ceiling, Glass + 0.014f}),
                     Turned(Up, turn));
    dust.AddAfar(2, material::DustFill, Extrude(Contour::Hexagon(2 * Glass, 0), Ceiling - Floor, 0));
}

// The gauge's lamps from number `from` up to the one before `to`. The lowest lamp is number 0.
MeshData GaugeLamps(int from, int to) {
    MeshData lamps;
    for (int i = from; i < to; i++) {
        float y = Floor + 0.03f + (Ceiling - Floor - 0.06f) * (float(i) + 0.5f) / Steps;
        Join(lamps, Box({0.026f, 0.022f, 0.008f}, 0.003f), At(0, y, 0));
    }
    return lamps;
}

// The gauge at each level. All have the same two materials, so that one renderer can show any of them.
void AddGauge(Model& model) {
    for (int level = 0; level <= Steps; level++) {
        ModelPart& gauge =
            model.Part(level == 0 ? "Gauge" : "Gauge " + std::to_string(level), {0, 0, Glass + 0.014f});
        gauge.spare = level > 0;
        gauge.levels = 1;
        Join(gauge.pieces.emplace_back(ModelPart::Piece{material::Rubber, GaugeLamps(level, Steps)}).shape,
             Box({0.026f, 0.006f, 0.008f}, 0.002f), At(0, Ceiling - 0.018f, 0));
        Join(gauge.pieces.emplace_back(ModelPart::Piece{material::OrangeLamp, GaugeLamps(0, level)}).shape,
             Box({0.008f, 0.006f, 0.008f}, 0.002f), At(0, Floor + 0.018f, 0));
    }
}

// A block pressed in a mould. Its sides are hollowed for two flat hands.
void AddStone(ModelPart& stone) {
    constexpr Vec3 Size(0.42f, 0.34f, 0.34f);
    Sculpture block;
    block.Add(Block({0, Size.y / 2, 0}, Size, 0.028f));
    for (float side : {-1.0f, 1.0f}) {
        block.Cut(Block({side * Size.x / 2, Size.y / 2, 0}, {0.02f, 0.2f, 0.22f}, 0.009f), 0.02f);
        block.Cut(Block({0, Size.y / 2, side * Size.z / 2}, {0.28f, 0.2f, 0.016f}, 0.007f), 0.015f);
    }
    block.Seam(Block({0, Size.y / 2, 0}, {2, 0.006f, 2}, 0.002f), -0.004f,
               0.012f); // where the mould's halves met
    block.Fold([](Vec3 p) { return 0.0018f * Wave(p.x + p.y, 0.071f) * Wave(p.z - p.y, 0.053f); }, 0.002f);
    MeshData shape = block.Mesh(0.009f);
    Simplify(shape, 3000);
    stone.Add(HotStone, shape);
    Simplify(shape, 300);
    stone.AddAfar(0, HotStone, shape);
    stone.AddAfar(1, HotStone, Plain({-Size.x / 2, 0, -Size.z / 2}, {Size.x / 2, Size.y, Size.z / 2}));
    stone.SolidBox({0, Size.y / 2, 0}, Size);
}

void MakeCapsule(Model& model) {
    AddBody(model.Root());
    model.Root().SolidHull(Extrude(Contour::Outline({{Rim, 0},
                                                     {0.127f, 0.127f},
                                                     {0, Rim},
                                                     {-0.127f, 0.127f},
                                                     {-Rim, 0},
                                                     {-0.127f, -0.127f},
                                                     {0, -Rim},
                                                     {0.127f, -0.127f}}),
                                   Ceiling + 0.07f, 0));
    ModelPart& dust = model.Part("Dust", {0, Floor, 0});
    dust.plain = true; // shade from the rails would draw stripes down its tall faces
    dust.Add(material::DustFill, Drum(Glass - 0.004f, Ceiling - Floor, 0.002f));
    AddAfar(model.Root(), dust);
    AddGauge(model);
    ModelPart& stone = model.Part("Stone");
    AddStone(stone);
    stone.hidden = true;
    model.onFloor = true;
}

void Dress(SceneObject& root) {
    auto& view = root.Add<VaelDustCanisterView>();
    view.stoneGlow = {1.1f, 0.16f, 0.01f, 1};
    view.sandTexture = Resources::Load<Texture>("Vael/Soil/sand");
    auto model = Resources::Load<BakedModel>(Path);
    for (int level = 0; level <= Steps; level++) {
        const BakedModel::Part* gauge = model->Find(level == 0 ? "Gauge" : "Gauge " + std::to_string(level));
        view.gaugeLevels.push_back(gauge->mesh);
    }
    root.Add<CapsuleInteraction>();
}

} // namespace

void RegisterDustCapsule() {
    Resources::Register<Material>(HotStone, [] {
        auto stone = std::make_shared<Material>(*Resources::Load<Material>(material::Stone));
        stone->SetShader("Vael/HotStone");
        return stone;
    });
    RegisterModel(Path, "models/capsules", MakeCapsule, Dress);
}
