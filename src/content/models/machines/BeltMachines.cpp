#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/machines/MachineMaterials.h"
#include "content/models/machines/MachineModels.h"
#include "content/models/machines/MachineParts.h"
#include "engine/maths/Scalar.h"
#include "play/conveyors/machines/VaelMachineBelt.h"

// Splitter and merger: a short belt between four pillars, with an inlet or outlet on each side.

namespace {

constexpr float Pitch = 0.082f, Strip = 1.6f; // metres from slat to slat; length of the whole strip of slats
constexpr float Half = 0.9f, Lane = 0.47f, Deck = PortHeight - 0.02f, Top = 1.3f;
constexpr Vec3 Hinge(-0.42f, 0.9f, 0.42f); // of the splitter's arm, between the outlets at −x and +z
constexpr Vec2 ArmTip(0.6f, -0.55f);       // x and z of the arm's tip at rest, from the hinge

void AddHousing(ModelPart& body, float bottom) {
    if (bottom <= 0) {
        AddFoot(body, Vec2(2 * Half));
        bottom = FootHeight;
    }
    body.Add(material::Hull,
             Rimmed(Extrude(Contour::Rectangle(Vec2(1.72f), 0.3f), Deck - bottom - 0.06f, 0.03f), 0.3f),
             At(0, bottom - 0.01f, 0));
    body.Add(material::Foot, Extrude(Contour::Rectangle(Vec2(2 * Half - 0.04f), 0.1f), 0.1f, 0.02f),
             At(0, Deck - 0.11f, 0));
    for (float x : {-1.0f, 1.0f}) {
        for (float z : {-1.0f, 1.0f}) {
            // A pillar in each corner, with round edges.
            float width = Half - Lane - 0.03f;
            Mat4 at = At(x * (Half - 0.03f - width / 2), 0, z * (Half - 0.03f - width / 2));
            Contour plan = Contour::Rectangle(Vec2(width), 0.13f);
            body.Add(material::Hull, Extrude(plan, Top - 0.22f - Deck, 0.01f), at * At(0, Deck - 0.01f, 0));
            body.Add(material::Orange, Extrude(plan.Grown(0.012f), 0.06f, 0.01f), at * At(0, Top - 0.23f, 0));
            body.Add(material::Hull, Extrude(plan.Grown(0.03f), 0.17f, 0.09f), at * At(0, Top - 0.17f, 0));
            body.Add(material::Lamp, Drum(0.035f, 0.02f, 0.006f), at * At(0, Top - 0.006f, 0));
        }
    }
}

// An arrow on the deck's edge that points out of an outlet or into an inlet. With `turn` 0 it is on the +z
// side.
void AddArrow(ModelPart& body, float turn, bool out) {
    Contour arrow = Contour::Outline({{-0.12f, -0.06f}, {0.12f, -0.06f}, {0, 0.08f}});
    MeshData flat;
    Join(flat, Upright(arrow, 0.006f, 0), Turned(Right, -90));
    body.Add(out ? material::Orange : material::White, flat,
             Turned(Up, turn) * At(0, Deck - 0.015f, Half - 0.06f) * Turned(Up, out ? 180.0f : 0.0f));
}

void AddMachine(Model& model, std::initializer_list<float> ins, std::initializer_list<float> outs) {
    Coarse coarse(0.004f);
    for (bool raised : {false, true}) {
        ModelPart& body = model.Part(raised ? "Model raised" : "Model");
        body.hidden = raised;
        AddHousing(body, raised ? 0.45f : 0.0f);
        for (float turn : ins) AddArrow(body, turn, false);
        for (float turn : outs) AddArrow(body, turn, true);
    }
    AddLegs(model, Vec2(2 * Half));
    model.Part("Slats", {0, Deck, 0})
        .Add(material::Slats, Plain({-0.36f, -0.03f, -Strip / 2}, {0.36f, 0.01f, Strip / 2}));
    ModelPart& root = model.Root();
    root.SolidBox({0, Deck / 2, 0}, {2 * Half, Deck, 2 * Half});
    for (float x : {-1.0f, 1.0f}) {
        for (float z : {-1.0f, 1.0f})
            root.SolidBox({x * (Half + Lane) / 2, (Top + Deck) / 2, z * (Half + Lane) / 2},
                          {Half - Lane, Top - Deck, Half - Lane});
    }
}

void MakeMerger(Model& model) {
    AddMachine(model, {-90, 180, 90}, {0});
    FinishMachine(model);
}

void MakeSplitter(Model& model) {
    AddMachine(model, {180}, {-90, 0, 90});
    ModelPart& arm = model.Part("Selector", Hinge);
    float turn = std::atan2(ArmTip.x, ArmTip.y) * RadiansToDegrees, length = Length(ArmTip);
    arm.Add(material::Orange, Box({0.05f, 0.13f, length}, 0.02f),
            Turned(Up, turn) * At(0, 0.075f, length / 2));
    arm.Add(material::Rubber, Box({0.07f, 0.05f, length - 0.1f}, 0.02f),
            Turned(Up, turn) * At(0, 0.07f, length / 2));
    arm.Add(material::Metal, Drum(0.05f, 0.2f, 0.01f), At(0, -0.03f, 0));
    FinishMachine(model);
}

void DressMerger(SceneObject& root) {
    auto& belt = root.Add<VaelMachineBelt>();
    belt.slats = &ShownPart(root, "Slats");
    belt.pitch = Pitch;
    belt.end = Strip;
}

void DressSplitter(SceneObject& root) {
    DressMerger(root);
    auto& belt = *root.Get<VaelMachineBelt>();
    belt.selector = &PartOf(root, "Selector");
    belt.selectorTip = ArmTip;
    // Once the arm has swung this far, it lies along the belt.
    belt.selectorSwing = 180 - std::atan2(ArmTip.x, ArmTip.y) * RadiansToDegrees;
}

} // namespace

void RegisterBeltMachines() {
    RegisterModel("Vael/Machines/Splitter", "models/machines", MakeSplitter, DressSplitter);
    RegisterModel("Vael/Machines/Merger", "models/machines", MakeMerger, DressMerger);
}
