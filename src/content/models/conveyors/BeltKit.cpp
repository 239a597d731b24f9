#include "content/models/conveyors/BeltKit.h"
#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/Dressing.h"
#include "engine/graphics/Material.h"
#include "rules/conveyors/VaelConveyorKit.h"

#include <algorithm>

// Pieces for belts. They are parts of one model that is never shown as a whole. In pieces of the belt itself,
// y = 0 is the height at which capsules stand, and x = 0 the belt's middle; feet and columns begin at y = 0.
// There are thousands of belts, so the pieces have few materials and few triangles.

namespace {

constexpr const char* Path = "Vael/Conveyors/Pieces";
constexpr const char* Tread = "Vael/Materials/BeltTread";       // moved by its shader
constexpr const char* FarTread = "Vael/Materials/FarBeltTread"; // for "Far belt", which is stretched
// The side beams: their middle, outer and inner face across the belt, and the height of their bottom and top.
constexpr float Beam = 0.42f, Outer = 0.47f, Inner = 0.37f, Bottom = -0.2f, Lip = 0.05f;
constexpr float LegLow = 0.14f, LegTop = 0.84f; // the legs stretch between these heights
constexpr float Leg = 0.31f;

ModelPart& Piece(Model& model, const char* name) {
    ModelPart& piece = model.Part(name);
    piece.spare = true;
    // The game bends most pieces and joins them into one mesh, which gets levels of its own.
    piece.levels = 1;
    piece.fewTriangles = true;
    return piece;
}

void MakeSupport(Model& model) {
    ModelPart& saddle = Piece(model, "Saddle");
    saddle.Add(material::Dark, Box({2 * Outer - 0.04f, 0.07f, 0.14f}, 0.012f), At(0, -0.235f, 0));
    for (float x : {-Beam, Beam})
        saddle.Add(material::Dark, Box({0.08f, 0.12f, 0.18f}, 0.015f), At(x, -0.21f, 0));
    ModelPart& feet = Piece(model, "Feet");
    feet.Add(material::Dark, Plain({-0.41f, 0, -0.05f}, {0.41f, 0.045f, 0.05f}));
    for (float x : {-Leg, Leg}) feet.Add(material::Dark, Box({0.2f, 0.06f, 0.22f}, 0.02f), At(x, 0.03f, 0));
    ModelPart& columns = Piece(model, "Columns");
    for (float x : {-Leg, Leg}) {
        for (auto [low, high] : {std::pair(0.0f, LegLow), {LegLow, LegTop}, {LegTop, 1.0f}})
            columns.Add(material::Dark, Plain({x - 0.04f, low, -0.045f}, {x + 0.04f, high, 0.045f}));
    }
    columns.Add(material::Dark, Plain({-Leg, 0.9f, -0.03f}, {Leg, 0.97f, 0.03f}));
    Piece(model, "Brace").Add(material::Dark, Plain({-Leg, -0.03f, -0.02f}, {Leg, 0.03f, 0.02f}));
}

/// For belts that are some distance away: stretched between two places.
void MakeFar(Model& model) {
    ModelPart& belt = Piece(model, "Far belt");
    for (float x : {-Beam, Beam})
        belt.Add(material::White, Plain({x - 0.05f, Bottom, 0}, {x + 0.05f, Lip, 1}));
    belt.Add(FarTread, Plain({-Inner, -0.16f, 0}, {Inner, 0, 1}));
    ModelPart& support = Piece(model, "Far support");
    for (float x : {-Leg, Leg})
        support.Add(material::Dark, Plain({x - 0.04f, 0, -0.045f}, {x + 0.04f, 1, 0.045f}));
}

/// A short, straight belt on its feet, only for the picture in the build menu.
void AddSample(Model& model) {
    constexpr float Height = 0.85f, Half = 1.2f;
    ModelPart& sample = Piece(model, "Sample");
    auto put = [&](std::string_view name, const Mat4& at) {
        for (const ModelPart& part : model.parts) {
            if (part.name != name) continue;
            for (const ModelPart::Piece& piece : part.pieces) sample.Add(piece.material, piece.shape, at);
        }
    };
    Mat4 middle = At(0, Height, 0);
    for (float x : {-Beam, Beam})
        sample.Add(material::White, Box({Outer - Inner, Lip - Bottom, 2 * Half}, 0.02f),
                   middle * At(x, (Lip + Bottom) / 2, 0));
    sample.Add(material::Dark, Plain({-Inner, -0.16f, -Half}, {Inner, -0.032f, Half}), middle);
    for (float z = -Half + 0.08f; z < Half; z += 0.14f) put("Tread", middle * At(0, 0, z));
    put("Lamp", middle);
    put("End cap", middle * At(0, 0, Half));
    put("End cap", middle * At(0, 0, -Half) * Turned(Up, 180));
    for (float z : {-0.9f, 0.9f}) {
        put("Saddle", middle * At(0, 0, z));
        put("Feet", At(0, 0, z));
        put("Columns", At(0, 0, z) * Scaled(1, Height - 0.25f, 1));
    }
}

void Make(Model& model) {
    Coarse coarse(0.006f);
    Piece(model, "Tread").Add(material::Rubber, Box({0.72f, 0.028f, 0.122f}, 0.008f), At(0, -0.014f, 0));
    ModelPart& coupler = Piece(model, "Coupler");
    for (float x : {-Beam, Beam})
        coupler.Add(material::Orange, Box({Outer - Inner + 0.035f, Lip - Bottom + 0.03f, 0.14f}, 0.02f),
                    At(x, (Lip + Bottom) / 2, 0));
    ModelPart& lamp = Piece(model, "Lamp");
    for (float side : {-1.0f, 1.0f})
        lamp.Add(material::Lamp,
                 Plain({side * Outer - 0.005f, -0.085f, -0.14f}, {side * Outer + 0.005f, -0.06f, 0.14f}));
    // The ends of the side beams, and the last roller between them. `side` is an end's outline from the side.
    ModelPart& cap = Piece(model, "End cap");
    Contour side = Contour::Outline(
        {{-0.05f, -0.14f, 0.03f}, {0.1f, -0.14f, 0.1f}, {0.1f, 0.06f, 0.1f}, {-0.05f, 0.06f, 0.03f}});
    for (float x : {-Beam, Beam}) {
        MeshData plate;
        Join(plate, Extrude(side, Outer - Inner + 0.03f, 0.012f),
             Turned(Forward, -90) * At(0, -(Outer - Inner + 0.03f) / 2, 0));
        cap.Add(material::Orange, plate, At(x, 0, 0) * At(0, -0.05f, 0));
    }
    cap.Add(material::Dark, Drum(0.06f, 2 * Inner, 0.01f), At(Inner, -0.075f, 0.02f) * Turned(Forward, 90));
    MakeSupport(model);
    MakeFar(model);
    AddSample(model);
}

using Loop = VaelConveyorKit::Loop;

Loop Rectangle(Vec2 low, Vec2 high) {
    return {{{low.x, low.y}, {high.x, low.y}, {high.x, high.y}, {low.x, high.y}}};
}

/// The outline of the right beam, with soft edges where hands and capsules touch it.
Loop RightBeam() {
    constexpr float Soft = 0.022f;
    return {{{Inner, Bottom},
             {Outer - Soft, Bottom},
             {Outer, Bottom + Soft},
             {Outer, Lip - Soft},
             {Outer - Soft, Lip},
             {Inner + Soft * 0.5f, Lip},
             {Inner, Lip - Soft}}};
}

std::shared_ptr<VaelConveyorKit> MakeKit() {
    auto kit = std::make_shared<VaelConveyorKit>();
    auto pieces = Resources::Load<BakedModel>(Path);
    std::vector<std::string> paths;
    auto materialOf = [&](const std::string& path) {
        auto found = std::find(paths.begin(), paths.end(), path);
        if (found != paths.end()) return int(found - paths.begin());
        paths.push_back(path);
        kit->materials.push_back(Resources::Load<Material>(path));
        return int(paths.size() - 1);
    };
    auto piece = [&](std::string_view name) {
        VaelConveyorKit::Piece made{SpareMesh(Path, name), {}};
        for (const std::string& path : pieces->Find(name)->materials)
            made.materials.push_back(materialOf(path));
        return made;
    };
    kit->tread = piece("Tread");
    kit->beltMaterial = kit->tread.materials[0];
    kit->coupler = piece("Coupler");
    kit->lamp = piece("Lamp");
    kit->endcap = piece("End cap");
    kit->saddle = piece("Saddle");
    kit->feet = piece("Feet");
    kit->columns = piece("Columns");
    kit->brace = piece("Brace");
    kit->farBelt = piece("Far belt");
    kit->farSupport = piece("Far support");
    kit->columnsHeight = 1;
    kit->legLow = LegLow;
    kit->legTop = LegTop;
    kit->braceFrom = 0.5f;
    kit->braceGap = 0.7f;
    kit->hologram = Resources::Load<Material>("Vael/Materials/BuildPreview");

    Loop right = RightBeam(), left = right;
    for (Vec2& point : left.points) point.x = -point.x;
    kit->profiles = {
        {"Beams", materialOf(material::White), 0, {left, right}},
        {"Bed", materialOf(material::Dark), 0.02f, {Rectangle({-Inner, -0.16f}, {Inner, -0.032f})}},
        {"Tread", materialOf(Tread), 0, {Rectangle({-0.36f, -0.03f}, {0.36f, 0})}}};
    return kit;
}

} // namespace

void RegisterBeltKit() {
    for (bool far : {false, true}) {
        Resources::Register<Material>(far ? FarTread : Tread, [=] {
            auto tread = std::make_shared<Material>("Vael/BeltTread");
            tread->Set("_Stretched", far ? 1.0f : 0.0f);
            return tread;
        });
    }
    RegisterModel(Path, "models/conveyors", Make);
    Resources::Register<VaelConveyorKit>("Vael/ConveyorKit", MakeKit);
}
