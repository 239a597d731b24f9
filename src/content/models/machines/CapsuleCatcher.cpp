#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/machines/MachineModels.h"
#include "content/models/machines/MachineParts.h"
#include "play/capsules/catcher/VaelCapsuleCatcher.h"

namespace {

constexpr float Top = 4.45f; // where the hatches lie
constexpr Vec3 LiftRest(0, 0.95f, 0);

void Make(Model& model) {
    ModelPart& body = model.Root();
    body.Add(material::Dark, Box({2.8f, 0.8f, 4}, 0.04f), At(0, 0.4f, 0));
    for (float x : {-1.15f, 1.15f}) {
        for (float z : {-1.15f, 1.15f})
            body.Add(material::White, Box({0.3f, Top - 0.8f, 0.3f}, 0.05f), At(x, (Top + 0.8f) / 2, z));
        body.SolidBox({x, 2.4f, 0}, {0.3f, 4, 2.6f});
    }
    body.SolidBox({0, 0.42f, 0}, {2.8f, 0.84f, 4});
    body.SolidBox({0, 2.4f, 1.25f}, {2.6f, 4, 0.3f});
    body.Add(material::Rubber, Box({1.3f, 1.4f, 0.04f}, 0.01f), At(0, 1.65f, -1.8f));
    for (float side : {-1.0f, 1.0f})
        model.Part(side < 0 ? "Hatch left" : "Hatch right", {side * 0.36f, Top, 0})
            .Add(material::Orange, Box({0.72f, 0.08f, 1.4f}, 0.02f));
    model.Part("Lift", LiftRest).Add(material::Metal, Drum(0.62f, 0.06f, 0.02f), At(0, -0.06f, 0));
    model.onFloor = true;
}

void Dress(SceneObject& root) {
    auto& view = root.Add<VaelCapsuleCatcher>();
    view.hatchLeft = &PartOf(root, "Hatch left");
    view.hatchRight = &PartOf(root, "Hatch right");
    view.lift = &PartOf(root, "Lift");
    view.liftRest = LiftRest;
}

} // namespace

void RegisterCapsuleCatcher() {
    RegisterModel("Vael/Machines/CapsuleCatcher", "models/machines", Make, Dress);
}
