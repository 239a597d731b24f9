#include "screens/hud/overlay/VaelOverlayCanvas.h"
#include "engine/ui/Canvas.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/hud/overlay/VaelCircularCrosshair.h"
#include "services/text/VaelFonts.h"
#include "ui/key/VaelUiKey.h"

#include <vector>

namespace {

constexpr float RingSize = 14, ReferenceRows = 1080;

struct Source {
    Ref<Component> owner;
    VaelOverlayCanvas::CrosshairSource wanted;
};
struct State {
    Ref<VaelOverlayCanvas> instance;
    std::vector<Source> sources;
};
State& Now() {
    static State state;
    return state;
}

} // namespace

VaelOverlayCanvas& VaelOverlayCanvas::Ensure() {
    if (VaelOverlayCanvas* there = Now().instance) return *there;
    SceneObject& object = SceneObject::Create("Overlay canvas");
    object.SurviveSceneChanges();
    object.Add<Canvas>().SetOrder(canvasOrder::Overlay);
    auto& overlay = object.Add<VaelOverlayCanvas>();
    Now().instance = overlay;
    overlay.Build();
    return overlay;
}

Element& VaelOverlayCanvas::Root() { return *Ensure().Object().Get<Element>(); }

void VaelOverlayCanvas::Build() {
    ring = VaelUiKey::Child<Image>(Object(), "Aim ring");
    ring->GetElement().SetSize(Vec2(RingSize));
    ring->SetSprite(VaelCircularCrosshair::Ring());
    ring->SetTakesPointer(false);
    ring->SetEnabled(false);
    FitScreen();
}

void VaelOverlayCanvas::FitScreen() {
    Vec2 pixels = Canvas::ScreenSize();
    Object().Get<Canvas>()->SetReference(pixels / std::max(pixels.y / ReferenceRows, 1.0f));
}

void VaelOverlayCanvas::AddCrosshair(Component& owner, CrosshairSource source) {
    RemoveCrosshair(owner);
    Now().sources.push_back({owner, std::move(source)});
    Ensure();
}

void VaelOverlayCanvas::RemoveCrosshair(const Component& owner) {
    std::erase_if(Now().sources,
                  [&](const Source& source) { return !source.owner || source.owner == &owner; });
}

void VaelOverlayCanvas::LateUpdate() {
    FitScreen();
    std::optional<Colour> colour;
    const auto& sources = Now().sources;
    for (auto source = sources.rbegin(); source != sources.rend() && !colour; ++source) {
        if (source->owner) colour = source->wanted();
    }
    ring->SetEnabled(colour.has_value());
    if (colour) ring->SetColour(*colour);
}

Text& VaelOverlayCanvas::Label(std::string_view name, Vec2 anchor, Vec2 pivot, Vec2 size, float fontSize,
                               const Colour& colour) {
    Element& element = Element::Create(std::string(name), &Root().Object());
    element.SetPlace({.lowAnchor = anchor, .highAnchor = anchor, .pivot = pivot, .size = size});
    element.Object().SetActive(false);
    Text& label = element.Object().Add<Text>();
    label.SetStyle({.font = VaelFonts::Bold(),
                    .size = fontSize,
                    .alignX = AlignX::Centre,
                    .alignY = AlignY::Middle,
                    .wrap = false});
    label.SetColour(colour);
    label.SetTakesPointer(false);
    return label;
}

void VaelOverlayCanvas::ResetState() { Now() = {}; }
