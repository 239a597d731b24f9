#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/machines/MachineModels.h"
#include "content/models/machines/MachineParts.h"
#include "play/conveyors/machines/VaelPackagerView.h"

namespace {

constexpr const char* Path = "Vael/Machines/Packager";
constexpr int GaugeSteps = 10;

void Make(Model& model) {
    ModelPart& body = model.Root();
    body.Add(material::Dark, Box({1.8f, 0.3f, 1.8f}, 0.03f), At(0, 0.15f, 0));
    body.Add(material::White, Box({1.6f, 0.9f, 1.6f}, 0.1f), At(0, 0.75f, 0));
    body.Add(material::White, Box({1.6f, 0.16f, 1.6f}, 0.06f), At(0, 2.12f, 0));
    AddPort(body, At(0, 0, 0.84f));
    body.SolidBox({0, 1.1f, 0}, {1.7f, 2.2f, 1.7f});
    model.Part("Store dust", {0, 1.08f, 0}).Add(material::Dust, Drum(0.6f, 0.94f, 0.02f));
    for (int level = 0; level <= GaugeSteps; level++) {
        ModelPart& gauge =
            model.Part(level ? "Store gauge " + std::to_string(level) : "Store gauge", {0, 0.6f, -0.81f});
        gauge.spare = level > 0;
        gauge.Add(material::OrangeLamp, Box({0.1f, 0.05f + 0.05f * float(level), 0.02f}, 0.004f));
        gauge.levels = 1;
    }
    model.onFloor = true;
}

void Dress(SceneObject& root) {
    auto& view = root.Add<VaelPackagerView>();
    view.storeDust = &PartOf(root, "Store dust");
    view.storeGauge = &ShownPart(root, "Store gauge");
    view.storeGaugeLevels = {view.storeGauge->mesh};
    for (int level = 1; level <= GaugeSteps; level++)
        view.storeGaugeLevels.push_back(SpareMesh(Path, fmt::format("Store gauge {}", level)));
}

} // namespace

void RegisterPackager() { RegisterModel(Path, "models/machines", Make, Dress); }
