#include "content/kit/ModelLibrary.h"
#include "content/models/building/KitModels.h"
#include "content/models/building/KitParts.h"

using namespace kit_size;

// Raised ways. The deck's top is at y 0, so that it lies level with an upper floor on supports of a storey's
// height.

namespace {

constexpr float Side = CatwalkWidth / 2, RailLine = Side - 0.06f;

void AddDeck(ModelPart& deck, float length) {
    deck.Add(material::Dark, Box({CatwalkWidth, FloorThickness, length}, 0.02f),
             At(0, -FloorThickness / 2, 0));
    SolidBlock(deck, {0, -FloorThickness / 2, 0}, {CatwalkWidth, FloorThickness, length});
}

void AddRail(ModelPart& deck, Vec3 from, Vec3 to) {
    const Vec3 line[] = {from, to};
    AddRailBars(deck, line);
    AddRailPost(deck, from), AddRailPost(deck, to);
    SolidRail(deck, from, to);
}

void MakeStraight(Model& model) {
    AddDeck(model.Root(), CatwalkLength);
    float end = CatwalkLength / 2 - 0.06f;
    for (float x : {-RailLine, RailLine}) AddRail(model.Root(), {x, 0, -end}, {x, 0, end});
}

void MakeCorner(Model& model) { // open to −z and +x
    AddDeck(model.Root(), CatwalkWidth);
    AddRail(model.Root(), {-RailLine, 0, -RailLine}, {-RailLine, 0, RailLine});
    AddRail(model.Root(), {-RailLine, 0, RailLine}, {RailLine, 0, RailLine});
}

void MakeTee(Model& model) { // closed to −x
    AddDeck(model.Root(), CatwalkWidth);
    AddRail(model.Root(), {-RailLine, 0, -RailLine}, {-RailLine, 0, RailLine});
}

void MakeStairs(Model& model) {
    constexpr int Steps = 18;
    constexpr float Tread = CatwalkStairsRun / Steps;
    ModelPart& stairs = model.Root();
    for (int i = 0; i < Steps; i++)
        stairs.Add(
            material::Dark, Box({CatwalkWidth, 0.06f, Tread}, 0.01f),
            At(0, Storey * float(i + 1) / Steps - 0.03f, Tread * (float(i) + 0.5f) - CatwalkStairsRun / 2));
    float length = std::sqrt(CatwalkStairsRun * CatwalkStairsRun + Storey * Storey);
    Mat4 slope = At(0, Storey / 2, 0) * Turned(Right, -57.29578f * std::atan2(Storey, CatwalkStairsRun));
    auto solid = [&](Vec3 centre, Vec3 size) {
        MeshData block = Box(size, 0);
        for (Vec3& point : block.positions) point = TransformPoint(slope * At(centre), point);
        stairs.SolidHull(std::move(block));
    };
    solid({0, -0.1f, 0}, {CatwalkWidth, 0.2f, length});
    for (float x : {-RailLine, RailLine}) {
        const Vec3 line[] = {{x, 0, -CatwalkStairsRun / 2}, {x, Storey, CatwalkStairsRun / 2}};
        AddRailBars(stairs, line);
        AddRailPost(stairs, line[0]), AddRailPost(stairs, line[1]);
        solid({x, RailHeight / 2, 0}, {0.08f, RailHeight, length});
    }
}

void AddSupport(Model& model, float level) {
    float height = level - FloorThickness;
    for (float x : {-Side + 0.08f, Side - 0.08f})
        model.Root().Add(material::White, Box({0.13f, height, CatwalkSupportDepth}, 0.02f),
                         At(x, height / 2, 0));
    model.Root().Add(material::White, Box({CatwalkWidth, 0.13f, CatwalkSupportDepth}, 0.02f),
                     At(0, height - 0.065f, 0));
    SolidBlock(model.Root(), {0, height / 2, 0}, {CatwalkWidth, height, CatwalkSupportDepth});
}
void MakeLowSupport(Model& model) { AddSupport(model, Storey); }
void MakeHighSupport(Model& model) { AddSupport(model, 2 * Storey); }

} // namespace

void RegisterCatwalks() {
    const std::string folder = "Vael/Building/", sources = "models/building";
    RegisterModel(folder + "Catwalk", sources, MakeStraight);
    RegisterModel(folder + "CatwalkCorner", sources, MakeCorner);
    RegisterModel(folder + "CatwalkTee", sources, MakeTee);
    RegisterModel(folder + "CatwalkStairs", sources, MakeStairs);
    RegisterModel(folder + "LowCatwalkSupport", sources, MakeLowSupport);
    RegisterModel(folder + "HighCatwalkSupport", sources, MakeHighSupport);
}
