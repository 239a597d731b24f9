#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/machines/MachineModels.h"
#include "content/models/machines/MachineParts.h"
#include "engine/maths/Scalar.h"
#include "play/conveyors/machines/VaelMachineBelt.h"

// Splitter and merger: a short belt in a housing with four ways in or out.

namespace {

constexpr float Pitch = 0.082f, Strip = 1.6f; // of the slats
constexpr Vec3 Hinge(-0.42f, 0.9f, 0.42f);    // beside the way to the left
constexpr Vec2 ArmTip(0.6f, -0.55f);          // at rest it leads there

void AddHousing(Model& model) {
    for (bool raised : {false, true}) {
        ModelPart& body = model.Part(raised ? "Model raised" : "Model");
        body.spare = raised;
        float bottom = raised ? 0.45f : 0.0f;
        body.Add(material::Dark, Box({1.8f, 0.8f - bottom, 1.8f}, 0.04f), At(0, (0.8f + bottom) / 2, 0));
        for (float x : {-0.78f, 0.78f}) {
            for (float z : {-0.78f, 0.78f})
                body.Add(material::White, Box({0.24f, 0.5f, 0.24f}, 0.05f), At(x, 1.05f, z));
        }
    }
    ModelPart& slats = model.Part("Slats", {0, PortHeight - 0.02f, 0});
    for (float z = -Strip / 2 + Pitch / 2; z < Strip / 2; z += Pitch)
        slats.Add(material::Rubber, Box({0.7f, 0.02f, Pitch - 0.012f}, 0.004f), At(0, 0, z));
    model.Root().SolidBox({0, 0.41f, 0}, {1.8f, 0.82f, 1.8f});
    model.onFloor = true;
}

void MakeMerger(Model& model) { AddHousing(model); }

void MakeSplitter(Model& model) {
    AddHousing(model);
    ModelPart& arm = model.Part("Selector", Hinge);
    float turn = std::atan2(ArmTip.x, ArmTip.y) * RadiansToDegrees;
    arm.Add(material::Orange, Box({0.05f, 0.12f, Length(ArmTip)}, 0.02f),
            Turned(Up, turn) * At(0, 0.06f, Length(ArmTip) / 2));
}

void DressMerger(SceneObject& root) {
    auto& belt = root.Add<VaelMachineBelt>();
    belt.slats = &ShownPart(root, "Slats");
    belt.pitch = Pitch, belt.end = Strip;
}

void DressSplitter(SceneObject& root) {
    DressMerger(root);
    auto& belt = *root.Get<VaelMachineBelt>();
    belt.selector = &PartOf(root, "Selector");
    belt.selectorTip = ArmTip;
    belt.selectorSwing = 180 - std::atan2(ArmTip.x, ArmTip.y) * RadiansToDegrees; // along the belt
}

} // namespace

void RegisterBeltMachines() {
    RegisterModel("Vael/Machines/Splitter", "models/machines", MakeSplitter, DressSplitter);
    RegisterModel("Vael/Machines/Merger", "models/machines", MakeMerger, DressMerger);
}
