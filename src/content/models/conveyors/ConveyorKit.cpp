#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/Dressing.h"
#include "content/models/conveyors/Conveyors.h"
#include "rules/conveyors/VaelConveyorKit.h"

#include <algorithm>

// The pieces lie in one model that is never shown itself. A belt's centre line is where capsules stand: y 0.

namespace {

constexpr const char* Path = "Vael/Conveyors/Pieces";
constexpr float Beam = 0.42f, BeamWidth = 0.1f; // middle of the side beams
constexpr float LegLow = 0.12f, LegTop = 0.88f; // between them the legs stretch

ModelPart& Piece(Model& model, const char* name) {
    ModelPart& piece = model.Part(name);
    piece.spare = true;
    piece.levels = 1; // they are cut and bent into one mesh
    piece.fewTriangles = true;
    return piece;
}

void Make(Model& model) {
    Piece(model, "Tread").Add(material::Rubber, Box({0.72f, 0.025f, 0.125f}, 0), At(0, -0.0125f, 0));
    ModelPart& coupler = Piece(model, "Coupler");
    for (float x : {-Beam, Beam})
        coupler.Add(material::Orange, Box({BeamWidth + 0.03f, 0.27f, 0.16f}, 0.012f), At(x, -0.075f, 0));
    ModelPart& lamp = Piece(model, "Lamp");
    for (float x : {-1.0f, 1.0f})
        lamp.Add(material::Lamp, Box({0.012f, 0.03f, 0.3f}, 0.004f),
                 At(x * (Beam + BeamWidth / 2), -0.05f, 0));
    ModelPart& cap = Piece(model, "End cap");
    cap.Add(material::Orange, Box({2 * Beam + BeamWidth, 0.22f, 0.06f}, 0.02f), At(0, -0.1f, 0));
    Piece(model, "Saddle").Add(material::Dark, Box({0.9f, 0.08f, 0.16f}, 0.01f), At(0, -0.22f, 0));
    Piece(model, "Feet").Add(material::Dark, Box({0.82f, 0.06f, 0.22f}, 0.015f), At(0, 0.03f, 0));
    ModelPart& columns = Piece(model, "Columns");
    for (float x : {-0.32f, 0.32f}) {
        for (auto [low, high] : {std::pair(0.0f, LegLow), {LegLow, LegTop}, {LegTop, 1.0f}})
            columns.Add(material::Dark, Box({0.08f, high - low, 0.1f}, 0), At(x, (low + high) / 2, 0));
    }
    Piece(model, "Brace").Add(material::Dark, Box({0.6f, 0.05f, 0.05f}, 0));
}

VaelConveyorKit::Loop Rectangle(Vec2 low, Vec2 high) {
    return {{{low.x, low.y}, {high.x, low.y}, {high.x, high.y}, {low.x, high.y}}};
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
    kit->coupler = piece("Coupler"), kit->lamp = piece("Lamp"), kit->endcap = piece("End cap");
    kit->saddle = piece("Saddle"), kit->feet = piece("Feet");
    kit->columns = piece("Columns"), kit->brace = piece("Brace");
    kit->columnsHeight = 1, kit->legLow = LegLow, kit->legTop = LegTop;
    kit->braceFrom = 0.5f, kit->braceGap = 0.7f;
    kit->hologram = Resources::Load<Material>("Vael/Materials/BuildPreview");

    VaelConveyorKit::Profile beams{"Beams", materialOf(material::White), 0, {}};
    for (float x : {-Beam, Beam})
        beams.loops.push_back(Rectangle({x - BeamWidth / 2, -0.2f}, {x + BeamWidth / 2, 0.05f}));
    VaelConveyorKit::Profile pan{"Pan", materialOf(material::Dark), 0.02f, {}};
    pan.loops.push_back(Rectangle({-Beam, -0.17f}, {Beam, -0.06f}));
    kit->profiles = {beams, pan};
    return kit;
}

} // namespace

void RegisterConveyorKit() {
    RegisterModel(Path, "models/conveyors", Make);
    Resources::Register<VaelConveyorKit>("Vael/ConveyorKit", MakeKit);
}
