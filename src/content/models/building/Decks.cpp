#include "content/kit/ModelLibrary.h"
#include "content/models/building/KitModels.h"
#include "content/models/building/KitParts.h"

using namespace kit_size;

// Foundations, ramps and wide stairs, each in the five foundation styles.

namespace {

constexpr float Depth = -0.7f; // how far the sides reach below the origin, since the ground is uneven
constexpr int Steps = 5;

enum class Style { Concrete, DiamondPlate, Grating, Lit, Hazard };

void AddTop(Model& model, Style, const std::array<float, 4>& heights) {
    model.Root().Add(material::Stone, CellSlab(heights, Depth));
}

template <Style style> void MakeFoundation(Model& model) {
    AddTop(model, style, {DeckTop, DeckTop, DeckTop, DeckTop});
    model.Root().SolidHull(CellSlab({DeckTop, DeckTop, DeckTop, DeckTop}, Depth));
}
template <Style style> void MakeRamp(Model& model) {
    AddTop(model, style, {0, 0, DeckTop, DeckTop});
    model.Root().SolidHull(CellSlab({0, 0, DeckTop, DeckTop}, Depth));
}
template <Style style> void MakeOuterCorner(Model& model) {
    AddTop(model, style, {0, 0, DeckTop, 0});
    model.Root().SolidHull(CellSlab({0, 0, DeckTop, 0}, Depth));
}
template <Style style> void MakeInnerCorner(Model& model) {
    AddTop(model, style, {0, DeckTop, DeckTop, DeckTop});
    model.Root().SolidSurface(CellSlab({0, DeckTop, DeckTop, DeckTop}, Depth));
}
template <Style style> void MakeStairs(Model& model) {
    for (int i = 0; i < Steps; i++) {
        float top = DeckTop * float(i + 1) / Steps, depth = Cell / Steps;
        model.Root().Add(material::Stone, Box({Cell, top - Depth, depth}, 0.02f),
                         At(0, (top + Depth) / 2, -Cell / 2 + depth * (float(i) + 0.5f)));
    }
    model.Root().SolidHull(CellSlab({0, 0, DeckTop, DeckTop}, Depth)); // one walks up it as on a ramp
}

template <Style style> void Register(const std::string& name) {
    const std::string folder = "Vael/Building/", sources = "models/building";
    RegisterModel(folder + "Foundation" + name, sources, MakeFoundation<style>);
    RegisterModel(folder + "Ramp" + name, sources, MakeRamp<style>);
    RegisterModel(folder + "RampOuterCorner" + name, sources, MakeOuterCorner<style>);
    RegisterModel(folder + "RampInnerCorner" + name, sources, MakeInnerCorner<style>);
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
