#include "content/kit/ModelLibrary.h"
#include "content/models/building/KitModels.h"
#include "content/models/building/KitParts.h"
#include "engine/maths/Scalar.h"

using namespace kit_size;
using namespace kit_look;

// Raised walkways: gratings between white beams. The deck's top is at y = 0. On low supports that stand on a
// foundation, it is level with the first upper floor there.

namespace {

constexpr float Side = CatwalkWidth / 2, RailLine = Side - 0.06f, Beam = 0.1f;

// Bars across the walkway, over a dark tray.
void AddGrating(ModelPart& deck, float from, float to) {
    constexpr float Pitch = 0.1f;
    for (float z = from + Pitch / 2; z < to; z += Pitch)
        deck.Add(material::Deck,
                 Plain({-Side + Beam, -0.04f, z - 0.028f}, {Side - Beam, -0.004f, z + 0.028f}));
    deck.Add(material::Rubber, Plain({-Side + Beam, -0.1f, from}, {Side - Beam, -0.06f, to}));
}

void AddDeck(ModelPart& deck, float length) {
    AddGrating(deck, -length / 2, length / 2);
    for (float x : {-1.0f, 1.0f}) {
        deck.Add(material::Hull, Box({Beam, FloorThickness, length}, 0.02f),
                 At(x * (Side - Beam / 2), -FloorThickness / 2, 0));
        deck.Add(material::Orange,
                 Plain({x * Side - 0.006f, -0.1f, -length / 2}, {x * Side + 0.006f, -0.05f, length / 2}));
    }
    SolidBlock(deck, {0, -FloorThickness / 2, 0}, {CatwalkWidth, FloorThickness, length});
}

void AddRail(ModelPart& deck, Vec3 from, Vec3 to) {
    const Vec3 line[] = {from, to};
    AddRailBars(deck, line);
    Vec3 way = to - from, in = Normalize(Vec3(0) - (from + to) * 0.5f);
    int bays = std::max(1, int(std::lround(Length(way) / 1.9f)));
    for (int i = 0; i <= bays; i++) {
        bool lamp = bays > 1 && i > 0 && i < bays;
        AddRailPost(deck, from + way * (float(i) / float(bays)), lamp ? in : Vec3(0));
    }
    SolidRail(deck, from, to);
}

void Finish(ModelPart& deck) {
    deck.fewTriangles = true;
    deck.levels = 4;
    OnePaint(deck);
}

void MakeStraight(Model& model) {
    Coarse coarse(0.006f);
    AddDeck(model.Root(), CatwalkLength);
    float end = CatwalkLength / 2 - 0.06f;
    for (float x : {-RailLine, RailLine}) AddRail(model.Root(), {x, 0, -end}, {x, 0, end});
    Finish(model.Root());
}

void MakeCorner(Model& model) { // open to −z and +x
    Coarse coarse(0.006f);
    AddDeck(model.Root(), CatwalkWidth);
    AddRail(model.Root(), {-RailLine, 0, -RailLine}, {-RailLine, 0, RailLine});
    AddRail(model.Root(), {-RailLine, 0, RailLine}, {RailLine, 0, RailLine});
    Finish(model.Root());
}

void MakeTee(Model& model) { // closed to −x
    Coarse coarse(0.006f);
    AddDeck(model.Root(), CatwalkWidth);
    AddRail(model.Root(), {-RailLine, 0, -RailLine}, {-RailLine, 0, RailLine});
    Finish(model.Root());
}

void MakeStairs(Model& model) {
    constexpr int Steps = 18;
    constexpr float Tread = CatwalkStairsRun / Steps, From = -CatwalkStairsRun / 2;
    Coarse coarse(0.006f);
    ModelPart& stairs = model.Root();
    for (int i = 0; i < Steps; i++)
        AddStep(stairs, CatwalkWidth - 2 * Beam, Tread + 0.02f,
                At(0, Storey * float(i + 1) / Steps, From + Tread * float(i)));
    float length = std::hypot(CatwalkStairsRun, Storey),
          angle = std::atan2(Storey, CatwalkStairsRun) * RadiansToDegrees;
    Mat4 slope = At(0, Storey / 2, 0) * Turned(Right, -angle);
    auto solid = [&](Vec3 low, Vec3 high) {
        MeshData block;
        Join(block, Plain(low, high), slope);
        stairs.SolidHull(std::move(block));
    };
    // Players walk up the stairs as if they were a ramp: the hull round three bars. It ends level with the
    // decks, since players who run down would take an edge at the top for a step, and fly off.
    MeshData ramp;
    Join(ramp, Plain({-Side, -0.15f, From}, {Side, 0, From + 0.02f}));
    Join(ramp, Plain({-Side, 0.6f, From + 0.98f}, {Side, 0.7f, From + 1}));
    Join(ramp, Plain({-Side, Storey - 0.15f, -From - 0.13f}, {Side, Storey, -From}));
    stairs.SolidHull(std::move(ramp));
    for (float x : {-1.0f, 1.0f}) {
        stairs.Add(material::Hull, Box({Beam, 0.3f, length - 0.1f}, 0.02f),
                   slope * At(x * (Side - Beam / 2), -0.04f, 0));
        stairs.Add(material::Orange,
                   Plain({x * Side - 0.006f, -0.02f, -length / 2 + 0.1f},
                         {x * Side + 0.006f, 0.03f, length / 2 - 0.1f}),
                   slope);
        Vec3 low(x * RailLine, 0, From + 0.06f), high(x * RailLine, Storey, -From - 0.06f);
        const Vec3 line[] = {low, high};
        AddRailBars(stairs, line);
        for (float t : {0.0f, 1 / 3.0f, 2 / 3.0f, 1.0f}) AddRailPost(stairs, low + (high - low) * t);
        solid({x * RailLine - 0.04f, 0, -length / 2}, {x * RailLine + 0.04f, RailHeight, length / 2});
    }
    Finish(stairs);
    stairs.levels = 2; // coarser treads would lie in one plane with what carries them, and flicker
}

void AddSupport(Model& model, float level) {
    Coarse coarse(0.006f);
    constexpr float Leg = Side - 0.1f, Half = CatwalkSupportDepth / 2;
    ModelPart& legs = model.Part("Legs"); // down to ground that lies lower than the support's foot
    legs.hidden = true;
    for (float x : {-Leg, Leg})
        legs.Add(material::Hull, Plain({x - 0.075f, -1, -Half}, {x + 0.075f, 0, Half}));
    SolidBlock(legs, {0, -0.5f, 0}, {CatwalkWidth, 1, CatwalkSupportDepth});
    OnePaint(legs);
    ModelPart& support = model.Root();
    float top = level - FloorThickness;
    // The feet reach below the support's origin. Supports at the top of stairs that begin on a catwalk stand
    // higher than the foundation below it, by the thickness of a floor.
    constexpr float Foot = -FloorThickness + 0.01f, Ankle = 0.3f;
    for (float x : {-Leg, Leg}) {
        support.Add(material::Hull, Box({0.15f, top, CatwalkSupportDepth}, 0.03f), At(x, top / 2, 0));
        support.Add(material::Foot, Box({0.2f, Ankle - Foot, CatwalkSupportDepth + 0.02f}, 0.02f),
                    At(x, (Ankle + Foot) / 2, 0));
        support.Add(material::Orange,
                    Plain({x - 0.08f, top - 0.22f, -Half - 0.005f}, {x + 0.08f, top - 0.15f, Half + 0.005f}));
    }
    support.Add(material::Hull, Box({CatwalkWidth, 0.14f, CatwalkSupportDepth}, 0.03f),
                At(0, top - 0.07f, 0));
    // Crossed braces, one pair for each storey.
    float bay = 2.4f;
    for (float low = 0.4f; low + bay < top; low += bay + 0.3f) {
        support.Add(material::Dark,
                    Tube(std::array{Vec3(-Leg, low, 0.02f), Vec3(Leg, low + bay, 0.02f)}, 0.022f));
        support.Add(material::Dark,
                    Tube(std::array{Vec3(Leg, low, -0.02f), Vec3(-Leg, low + bay, -0.02f)}, 0.022f));
    }
    SolidBlock(support, {0, top / 2, 0}, {CatwalkWidth, top, CatwalkSupportDepth});
    Finish(support);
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
