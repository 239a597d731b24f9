#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/tools/ToolModels.h"

namespace {

void HouseholdBroom(Model& model) {
    ModelPart& head = model.Root();
    head.Add(material::Orange, Box({0.40f, 0.05f, 0.12f}, 0.014f), At(0, 0.11f, 0));
    head.AddBoth(material::Dark, Box({0.03f, 0.06f, 0.13f}, 0.01f), At(0.2f, 0.11f, 0));
    head.AddBoth(material::Metal, Bolt(0.008f), At(0.12f, 0.134f, 0.03f));
    head.Add(material::Bristle, Box({0.38f, 0.09f, 0.1f}, 0.01f), At(0, 0.045f, 0));
    ModelPart& handle = model.Part("Broom_Handle", {0, 0.14f, 0});
    handle.Add(material::White, Drum(0.016f, 1.2f, 0.004f));
    handle.Add(material::Rubber, Drum(0.021f, 0.2f, 0.006f), At(0, 0.9f, 0));
    handle.Add(material::Metal, Drum(0.03f, 0.06f, 0.008f), At(0, -0.02f, 0));
    model.onFloor = true;
}

} // namespace

void RegisterToolModels() { RegisterModel("Vael/Tools/HouseholdBroom", HouseholdBroom); }
