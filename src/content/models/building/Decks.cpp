#include "content/kit/ModelLibrary.h"
#include "content/models/building/KitModels.h"
#include "content/models/building/KitParts.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"

using namespace kit_size;
using namespace kit_look;

// Foundations, ramps and wide stairs. Each comes in all five foundation styles.

namespace {

constexpr float Depth = -0.7f; // height of the sides' lower end: they reach into the ground, which is uneven
constexpr float Half = Cell / 2, Inner = Half - Rim;
constexpr int Steps = 5;

enum class Style { Concrete, DiamondPlate, Grating, Lit, Hazard };
using Plan = std::vector<Vec2>;

/// Adds parts that are made flat, and lifts them to the height of the deck's top, which may slope.
class DeckMaker {
public:
    DeckMaker(ModelPart& part, int kind) : part(part), piece(*BuildCatalogue::Find(kind)->module) {
        for (size_t i = 0; i < 4; i++) heights[i] = piece.surface[i].y;
    }

    void Add(const char* paint, MeshData shape, const Mat4& at = Mat4(1)) {
        MeshData placed;
        Join(placed, shape, at);
        Deform(placed, [&](Vec3 p) { return p + Up * piece.SurfaceHeight({p.x, p.z}); });
        part.Add(paint, placed);
    }

    bool Folded() const { return piece.Fold() >= 0; }
    /// The corner that is higher or lower than the other three; the fold runs through it.
    int Odd() const { return piece.Fold(); }

    ModelPart& part;
    const VaelFoundationModule& piece;
    std::array<float, 4> heights;
};

Vec2 CornerOf(int i, float half) {
    i &= 3;
    return {i == 1 || i == 2 ? half : -half, i > 1 ? half : -half};
}

// The outlines of the deck's plates: four squares, or two triangles, one on each side of a fold.
std::vector<Plan> Fields(const DeckMaker& deck) {
    std::vector<Plan> fields;
    float in = Inner - Gap, seam = Gap / 2;
    if (deck.Folded()) {
        for (int side : {1, 3}) {
            Vec2 middle = CornerOf(deck.Odd() + side, in), shift = Normalize(middle) * (seam * 1.5f);
            Plan field = {CornerOf(deck.Odd(), in) + shift, middle, CornerOf(deck.Odd() + 2, in) + shift};
            if (side == 3) std::reverse(field.begin(), field.end());
            fields.push_back(field);
        }
        return fields;
    }
    for (int i = 0; i < 4; i++) {
        Vec2 far = CornerOf(i, in), near = CornerOf(i, seam);
        Vec2 low = glm::min(far, near), high = glm::max(far, near);
        fields.push_back({low, {high.x, low.y}, high, {low.x, high.y}});
    }
    return fields;
}

void AddRim(DeckMaker& deck, Style style) {
    for (int i = 0; i < 4; i++) {
        Plan side = {CornerOf(i, Half + Overhang), CornerOf(i + 1, Half + Overhang), CornerOf(i + 1, Inner),
                     CornerOf(i, Inner)};
        deck.Add(material::Foot, Worn(Plate(side, RimHeight, Bevel, 0.04f), 0.5f), At(0, -RimHeight, 0));
        // The rim's underside shows where a foundation is high above a slope.
        deck.Add(material::Foot, Plate(side, 0, 0, 0), At(0, -RimHeight, 0) * Turned(Right, 180));
        if (style != Style::Hazard) continue;
        // Slanted stripes on the inner half of the rim.
        Vec2 from = CornerOf(i, Half), way = Normalize(CornerOf(i + 1, Half) - from), in(-way.y, way.x);
        constexpr float Stripe = 0.25f, Slant = 0.2f;
        for (float at = 0.5f; at < Cell - 0.7f; at += 2 * Stripe) {
            Vec2 start = from + way * at + in * 0.32f;
            Plan stripe = {start, start + way * Stripe, start + way * (Stripe + Slant) + in * 0.2f,
                           start + way * Slant + in * 0.2f};
            deck.Add(material::Orange, Plate(stripe, 0.004f, 0, 0));
        }
    }
}

void AddStuds(DeckMaker& deck, const Plan& field) {
    constexpr float Pitch = 0.42f;
    for (float x = -Half + Pitch / 2; x < Half; x += Pitch) {
        for (float z = -Half + Pitch / 2; z < Half; z += Pitch) {
            if (!VaelFoundationModule::InsidePolygon(field, {x, z}, 0.16f)) continue;
            int turn = int(std::lround(x / Pitch) + std::lround(z / Pitch)) & 1;
            MeshData diamond;
            const Vec3 tips[] = {
                {-0.12f, 0, 0}, {0, 0, -0.035f}, {0.12f, 0, 0}, {0, 0, 0.035f}, {0, 0.014f, 0}};
            for (int side = 0; side < 4; side++) {
                Vec3 a = tips[side], b = tips[4], c = tips[(side + 1) % 4],
                     out = Normalize(Cross(b - a, c - a));
                for (Vec3 p : {a, b, c}) {
                    diamond.indices.push_back(uint32_t(diamond.positions.size()));
                    diamond.positions.push_back(p);
                    diamond.normals.push_back(out);
                    diamond.colours.push_back({1, 0.4f, 0, 1});
                }
            }
            deck.Add(material::Metal, diamond, At(x, 0, z) * Turned(Up, turn ? 45.0f : -45.0f));
        }
    }
}

void AddBars(DeckMaker& deck, const Plan& field) {
    Bounds box;
    for (Vec2 p : field) box.Add({p.x, 0, p.y});
    constexpr float Pitch = 0.17f;
    for (float z = box.low.z + Pitch / 2; z < box.high.z; z += Pitch) {
        // The field's extent along x at this z.
        float from = 1e9f, to = -1e9f;
        for (size_t i = 0; i < field.size(); i++) {
            Vec2 a = field[i], b = field[(i + 1) % field.size()];
            if ((a.y < z) == (b.y < z)) continue;
            float x = a.x + (b.x - a.x) * (z - a.y) / (b.y - a.y);
            from = std::min(from, x);
            to = std::max(to, x);
        }
        if (to - from > 0.2f)
            deck.Add(material::Dark, Plain({from, -0.05f, z - 0.045f}, {to, 0, z + 0.045f}));
    }
}

void AddTop(DeckMaker& deck, Style style) {
    AddRim(deck, style);
    const char* under = style == Style::Lit ? material::Lamp : material::Rubber;
    for (const Plan& field : Fields(deck)) {
        switch (style) {
        case Style::Concrete:
        case Style::Lit:
        case Style::Hazard:
            deck.Add(material::Deck, Rimmed(Plate(field, 0.06f), 0.3f), At(0, -0.06f, 0));
            break;
        case Style::DiamondPlate:
            deck.Add(material::Metal, Plate(field, 0.06f), At(0, -0.06f, 0));
            AddStuds(deck, field);
            break;
        case Style::Grating:
            AddBars(deck, field);
            break;
        }
    }
    // What shows through the gaps: dark rubber, or light in lit decks.
    if (deck.Folded()) {
        for (int side : {1, 3}) {
            Plan half = {CornerOf(deck.Odd(), Inner), CornerOf(deck.Odd() + side, Inner),
                         CornerOf(deck.Odd() + 2, Inner)};
            if (side == 3) std::reverse(half.begin(), half.end());
            deck.Add(under, Plate(half, 0.01f, 0, 0), At(0, -0.07f, 0));
        }
    } else {
        deck.Add(under, Plate(Vec2(-Inner), Vec2(Inner), 0.01f, 0, 0), At(0, -0.07f, 0));
    }
}

void FinishDeck(ModelPart& part, const std::array<float, 4>& heights) {
    std::array<float, 4> below = heights;
    for (float& height : below) height -= RimHeight - 0.02f;
    part.Add(material::Stone, CellSlab(below, Depth));
    std::array<float, 4> rim = heights;
    for (float& height : rim) height -= 0.012f;
    part.AddAfar(0, material::Foot, CellSlab(rim, Depth));
    part.AddAfar(0, material::Deck, CellSlab(heights, Depth, Inner));
    part.AddAfar(1, material::Deck, CellSlab(heights, Depth));
    part.fewTriangles = true;
    OnePaint(part);
}

/// The piers on which a foundation stands where the ground falls away below it, unless it was placed freely.
void AddPiers(Model& model) {
    ModelPart& piers = model.Part("Legs", {0, PierTop, 0});
    piers.hidden = true;
    for (float x : {-PierMiddle, PierMiddle}) {
        for (float z : {-PierMiddle, PierMiddle}) {
            Vec3 centre(x, -0.5f, z), size(PierWidth, 1, PierWidth);
            piers.Add(material::Stone, Plain(centre - size * 0.5f, centre + size * 0.5f));
            SolidBlock(piers, centre, size);
        }
    }
    OnePaint(piers);
}

template <Style style, int kind> void MakeDeck(Model& model) {
    Coarse coarse(0.006f);
    if (kind == structure::Foundation) AddPiers(model);
    DeckMaker deck(model.Root(), kind);
    AddTop(deck, style);
    FinishDeck(deck.part, deck.heights);
    bool hollow = kind == structure::RampInnerCorner;
    MeshData solid = CellSlab(deck.heights, Depth);
    hollow ? deck.part.SolidSurface(std::move(solid)) : deck.part.SolidHull(std::move(solid));
}

template <Style style> void MakeStairs(Model& model) {
    Coarse coarse(0.006f);
    ModelPart& part = model.Root();
    constexpr float Tread = Cell / Steps, Width = Half + Overhang;
    for (int i = 0; i < Steps; i++) {
        float top = DeckTop * float(i + 1) / Steps, front = -Half + Tread * float(i);
        float last = i == Steps - 1 ? Overhang : 0;
        Mat4 at = At(0, top, front);
        part.Add(material::Stone, Plain({-Half, Depth, front + 0.02f}, {Half, top - 0.08f, front + Tread}));
        part.Add(material::Foot, Worn(Plate({-Width, 0}, {Width, Tread + last}, 0.2f, 0.02f, 0.03f), 0.5f),
                 at * At(0, -0.206f, 0));
        bool metal = style == Style::DiamondPlate || style == Style::Grating;
        for (float side : {-1.0f, 1.0f})
            part.Add(metal ? material::Metal : material::Deck,
                     Plate({side < 0 ? -Inner : Gap / 2, 0.22f}, {side < 0 ? -Gap / 2 : Inner, Tread - 0.06f},
                           0.012f, 0.01f, 0.03f),
                     at * At(0, -0.012f, 0));
        const char* nose = style == Style::Lit      ? material::Lamp
                           : style == Style::Hazard ? material::Orange
                                                    : material::White;
        part.Add(nose, Plate({-Inner, 0.07f}, {Inner, 0.13f}, 0.004f, 0, 0), at * At(0, -0.004f, 0));
    }
    std::array<float, 4> heights = {0, 0, DeckTop, DeckTop};
    for (size_t level = 0; level < 2; level++) part.AddAfar(level, material::Deck, CellSlab(heights, Depth));
    part.fewTriangles = true;
    OnePaint(part);
    part.SolidHull(CellSlab(heights, Depth)); // players walk up the stairs as if they were a ramp
}

template <Style style> void Register(const std::string& name) {
    const std::string folder = "Vael/Building/", sources = "models/building";
    RegisterModel(folder + "Foundation" + name, sources, MakeDeck<style, structure::Foundation>);
    RegisterModel(folder + "Ramp" + name, sources, MakeDeck<style, structure::Ramp>);
    RegisterModel(folder + "RampOuterCorner" + name, sources, MakeDeck<style, structure::RampOuterCorner>);
    RegisterModel(folder + "RampInnerCorner" + name, sources, MakeDeck<style, structure::RampInnerCorner>);
    RegisterModel(folder + "Stairs" + name, sources, MakeStairs<style>);
}

} // namespace

void RegisterDecks() {
    Register<Style::Concrete>("");
    Register<Style::DiamondPlate>("DiamondPlate");
    Register<Style::Grating>("Grating");
    Register<Style::Lit>("Lit");
    Register<Style::Hazard>("Hazard");
}
