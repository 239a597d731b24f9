#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/machines/MachineModels.h"
#include "content/models/machines/MachineParts.h"
#include "play/conveyors/machines/VaelPackagerInteraction.h"
#include "play/conveyors/machines/VaelPackagerView.h"

// Players pour dust in at −z; it collects behind glass under the lid and leaves in capsules at +z.

namespace {

constexpr const char* Path = "Vael/Machines/Packager";
constexpr int GaugeSteps = 10;
constexpr Vec2 Size(1.56f, 1.56f);
// `Full` is the height that the dust reaches when the store is full.
constexpr float BodyTop = 1.3f, LidBottom = 1.96f, Full = 1.94f;
constexpr float StoreHeight = 0.94f, GlassRadius = 0.68f;

void AddChute(ModelPart& body) {
    Mat4 wall = Turned(Up, 180) * At(0, 0, Size.y / 2);
    // A funnel with a grille, at the height of a player's hands.
    Contour mouth = Contour::Rectangle({0.72f, 0.34f}, 0.1f);
    body.Add(material::Orange, Worn(Frame(mouth, 0.07f, 0.16f, 0.03f), 0.8f), wall * At(0, 1.02f, -0.02f));
    body.Add(material::Dark, Upright(mouth, 0.02f, 0), wall * At(0, 1.02f, 0));
    for (int i = 0; i < 6; i++)
        body.Add(material::Metal, Box({0.022f, 0.34f, 0.022f}, 0.006f),
                 wall * At(0.1f * (float(i) - 2.5f), 1.02f, 0.06f));
    body.Add(material::Hull, Box({0.84f, 0.08f, 0.22f}, 0.03f),
             wall * At(0, 0.8f, 0.09f) * Turned(Right, 14));
    for (float x : {-0.55f, 0.55f})
        body.Add(material::Metal, Bolt(0.018f), wall * At(x, 0.5f, 0) * Turned(Right, 90));
}

void Make(Model& model) {
    Coarse coarse(0.004f);
    ModelPart& body = model.Root();
    AddFoot(body, Vec2(1.8f));
    AddBody(body, Size, FootHeight - 0.02f, BodyTop);
    AddRing(body, Size, BodyTop - 0.12f);
    AddPort(body, At(0, 0, 0.86f));
    AddChute(body);
    body.Add(material::Foot, Drum(GlassRadius + 0.06f, 0.05f, 0.02f), At(0, BodyTop - 0.01f, 0));
    body.Add(material::Glass,
             Lathe(Contour::Profile({{GlassRadius, BodyTop}, {GlassRadius, LidBottom + 0.02f}})));
    for (float turn : {45.0f, 135.0f, 225.0f, 315.0f})
        body.Add(material::Hull, Box({0.09f, LidBottom - BodyTop + 0.04f, 0.07f}, 0.02f),
                 Turned(Up, turn) * At(0, (LidBottom + BodyTop) / 2, GlassRadius + 0.02f));
    body.Add(material::Orange, Drum(0.8f, 0.06f, 0.015f), At(0, LidBottom - 0.02f, 0));
    body.Add(material::Hull, Lathe(Contour::Profile({{0.86f, LidBottom + 0.02f, 0.02f},
                                                     {0.86f, LidBottom + 0.09f, 0.06f},
                                                     {0.5f, 2.18f, 0.2f},
                                                     {0, 2.2f}})));
    // A ring of light under the lid.
    body.Add(material::Lamp, Ring(0.75f, 0.018f), At(0, LidBottom - 0.035f, 0));
    // An air hose at the side.
    body.Add(
        material::Rubber,
        Hose(Flowing(
                 {{0.72f, 2.02f, 0.1f}, {0.93f, 1.85f, 0.14f}, {0.95f, 1.2f, 0.2f}, {0.76f, 0.85f, 0.24f}}),
             0.055f, 0.035f));
    body.SolidBox({0, 0.65f, 0}, {1.7f, 1.3f, 1.7f});
    body.SolidBox({0, 1.75f, 0}, {1.5f, 0.9f, 1.5f});

    model.Part("Store dust", {0, Full, 0})
        .Add(material::Dust,
             Lathe(Contour::Profile(
                 {{GlassRadius - 0.02f, -StoreHeight}, {GlassRadius - 0.02f, -0.1f, 0.05f}, {0, 0}})));
    for (int level = 0; level <= GaugeSteps; level++) {
        ModelPart& gauge = model.Part(level ? "Store gauge " + std::to_string(level) : "Store gauge",
                                      {0.56f, 0.9f, -Size.y / 2 - 0.005f});
        gauge.spare = level > 0;
        gauge.levels = 5; // coarser levels of detail would merge its lamps
        // The plate and the line below give even a full or an empty gauge both materials. `FinishMachine`
        // would leave a part that is only lamps unmerged, and then one renderer couldn't show all gauges.
        for (int i = 0; i < GaugeSteps; i++)
            gauge.Add(i < level ? material::OrangeLamp : material::Rubber,
                      Box({0.09f, 0.032f, 0.03f}, 0.006f), At(0, 0.045f * (float(i) - 4.5f), 0));
        gauge.Add(material::Rubber, Plain({-0.06f, -0.25f, 0}, {0.06f, 0.25f, 0.01f}));
        gauge.Add(material::OrangeLamp, Plain({-0.05f, 0.235f, -0.008f}, {0.05f, 0.24f, 0}));
    }
    FinishMachine(model);
}

void Dress(SceneObject& root) {
    root.Add<VaelPackagerInteraction>();
    auto& view = root.Add<VaelPackagerView>();
    view.storeDust = &PartOf(root, "Store dust");
    view.storeGauge = &ShownPart(root, "Store gauge");
    view.storeGaugeLevels = {view.storeGauge->mesh};
    for (int level = 1; level <= GaugeSteps; level++)
        view.storeGaugeLevels.push_back(SpareMesh(Path, fmt::format("Store gauge {}", level)));
}

} // namespace

void RegisterPackager() { RegisterModel(Path, "models/machines", Make, Dress); }
