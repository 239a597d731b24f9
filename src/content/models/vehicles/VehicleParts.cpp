#include "content/models/vehicles/VehicleParts.h"
#include "content/models/Dressing.h"
#include "engine/physics/SphereCollider.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"

void AddRunningGear(Model& model, const VehiclePlan& plan) {
    for (const WheelPlan& wheel : plan.wheels) {
        ModelPart& part = model.Part(wheel.name, wheel.centre);
        part.Add(material::Rubber, Drum(plan.wheelRadius, plan.wheelWidth, 0.04f),
                 Turned(Forward, 90) * At(0, -plan.wheelWidth / 2, 0));
        part.Add(material::White, Drum(plan.wheelRadius * 0.5f, plan.wheelWidth + 0.04f, 0.02f),
                 Turned(Forward, 90) * At(0, -plan.wheelWidth / 2 - 0.02f, 0));
    }
    model.Part("Driver anchor", plan.driver);
    if (plan.hopperSize.y == 0) return;
    model.Part("Dust volume", plan.hopper)
        .Add(material::DustFill, Box(plan.hopperSize, 0.02f), At(0, plan.hopperSize.y / 2, 0));
    model.Part("Dust surface", plan.hopper)
        .Add(material::DustFill, Box({plan.hopperSize.x, 0.02f, plan.hopperSize.z}, 0.008f));
}

VaelAuthoredVehicleView& DressVehicle(SceneObject& root, const VehiclePlan& plan) {
    auto& view = root.Add<VaelAuthoredVehicleView>();
    view.driverAnchor = &PartOf(root, "Driver anchor");
    for (const WheelPlan& wheel : plan.wheels) {
        view.wheels.emplace_back(&PartOf(root, wheel.name));
        view.wheelSteer.push_back(wheel.steer);
        SceneObject& contact = SceneObject::Create(std::string(wheel.name) + " contact", &root);
        contact.SetLocalPosition(DVec3(wheel.centre));
        contact.Add<SphereCollider>(Vec3(0), plan.wheelRadius);
    }
    view.brushes = NumberedParts(root, "Brush"), view.rollers = NumberedParts(root, "Roller");
    view.enclosedCab = plan.enclosedCab;
    view.wheelRadius = plan.wheelRadius;
    view.cleaningOffset = plan.cleaningOffset, view.cleaningWidth = plan.cleaningWidth;
    if (plan.hopperSize.y > 0) {
        view.dustVolume = &PartOf(root, "Dust volume"), view.dustSurface = &PartOf(root, "Dust surface");
        view.dustHeight = plan.hopperSize.y;
    }
    view.headlights.assign(plan.headlights.begin(), plan.headlights.end());
    view.taillights.assign(plan.taillights.begin(), plan.taillights.end());
    if (SceneObject* wheel = root.FindDeep("Steering wheel")) view.steeringWheel = wheel;
    return view;
}
