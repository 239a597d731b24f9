#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "engine/maths/Vector.h"
#include "rules/records/VaelCargo.h"
#include "rules/tools/VaelToolDefinition.h"

class VaelAuthoredVehicleView;
namespace engine {
class SceneObject;
}

/// What an astronaut does and wears, as others see it. For the player at this computer, it is read from their
/// walker; for a crewmate, it comes from their messages.
struct AstronautState {
    Vec3 velocity{0}; ///< m/s, relative to what carries the astronaut
    bool grounded = false;
    bool mounted = false;                 ///< sits in a vehicle, or pushes one
    Ref<VaelAuthoredVehicleView> vehicle; ///< the one they drive or push; null for a passenger
    Ref<SceneObject> seat;                ///< a passenger's seat; null for others
    float pushSpeed = 0;                  ///< m/s of `vehicle`; negative backwards
    bool inCab = false;                   ///< sits in a closed cab, which hides the astronaut
    bool resting = false;                 ///< lies in a bunk, sits in a chair or plays air hockey
    /// Whether the astronaut sits in a chair or plays air hockey. Crewmates receive it as a number.
    enum class Lounge : uint8_t { Nowhere, Seated, AtHockey } lounge = Lounge::Nowhere;
    bool climbing = false;
    float climbHeight = 0; ///< metres up the ladder
    bool OnFoot() const { return !mounted && !resting && !climbing; }

    ToolPtr tool; ///< in the astronaut's hand
    float toolFill = 0;
    bool cleaning = false;
    bool carrying = false; ///< carries a capsule, which hides the tool
    VaelCargo cargo = VaelCargo::Dust;
    float capsuleFill = 0; ///< 0 to 1
    uint8_t mug = 0;       ///< the mug in the astronaut's hand, which hides the tool; a `VaelCoffee::Code`

    bool jetpackWorn = false, thrusting = false;
    int boostsLeft = 0;
    bool bootsWorn = false, bootsOn = false; ///< gravity boots
};
