#include "content/models/trials/Trials.h"
#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/trials/TrialParts.h"
#include "play/tools/trials/VaelPrototypeRotor.h"
#include "play/tools/trials/VaelPrototypeStation.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"

namespace {

void DressTool(SceneObject& root) {
    for (auto& disc : NumberedParts(root, "Powered disc")) disc->Add<VaelPrototypeRotor>();
}

/// Registers the models for rows of `VaelPrototypeCatalog`, all of one category. Each row gets a function of
/// its own, because `RegisterModel` takes only plain function pointers.
template <int Category, auto Make, int First, int... Row>
void Register(std::integer_sequence<int, Row...>, void (*dress)(SceneObject&) = nullptr) {
    (RegisterModel(
         VaelPrototypeCatalog::TrialModel(Category, First + Row), "models/trials",
         [](Model& model) {
             Make(model, First + Row);
             for (ModelPart& part : model.parts) {
                 if (part.pieces.size() > 1) OnePaint(part);
             }
         },
         dress),
     ...);
}

} // namespace

void RegisterTrials() {
    Register<0, MakeTrialTool, 5>(std::make_integer_sequence<int, 15>(), DressTool);
    Register<2, MakeTrialGear, 0>(std::make_integer_sequence<int, 20>());
    Register<3, MakeTrialStation, 1>(std::make_integer_sequence<int, VaelPrototypeStation::Crate>());
    RegisterTrialVehicles();
}
