#include "play/tools/trials/VaelPrototypeRotor.h"
#include "engine/core/Time.h"
#include "play/tools/trials/VaelPrototypeEquipment.h"

void VaelPrototypeRotor::Update() {
    constexpr float DegreesPerSecond = 420;
    const auto* owner = FindFirst<VaelPrototypeEquipment>();
    if (owner && owner->ActiveTool() >= 0 && owner->Energy() > 0)
        Object().SetLocalRotation(Object().LocalRotation() * AxisTurn(Up, DegreesPerSecond * Time::Delta()));
}
