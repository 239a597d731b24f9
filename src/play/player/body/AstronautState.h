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

/// What an astronaut does and wears, as others see it. The body of the player at this machine reads it from
/// their walker; whoever receives a crewmate's messages writes it for them.
struct AstronautState {
    Vec3 velocity{0}; ///< the astronaut's own, without that of what carries them; m/s
    bool grounded = false;
    bool mounted = false;                 ///< sits in a vehicle, or pushes one
    Ref<VaelAuthoredVehicleView> vehicle; ///< whose seat or grips they use; none for a passenger
    Ref<SceneObject> seat;                ///< of a passenger
    float pushSpeed = 0;                  ///< of the vehicle, m/s; negative backwards
    bool inCab = false;                   ///< nobody sees them
    bool resting = false;                 ///< lies in a bunk, or is in a lounge
    /// What they do in a lounge. Crewmates are sent the number.
    enum class Lounge : uint8_t { Nowhere, Seated, AtHockey } lounge = Lounge::Nowhere;
    bool climbing = false;
    float climbHeight = 0; ///< metres up the ladder
    bool OnFoot() const { return !mounted && !resting && !climbing; }

    ToolPtr tool; ///< in the astronaut's hand
    float toolFill = 0;
    bool cleaning = false;
    bool carrying = false; ///< a dust capsule, which hides the tool
    VaelCargo cargo = VaelCargo::Dust;
    float capsuleFill = 0; ///< 0 to 1
    uint8_t mug = 0;       ///< in the astronaut's hand, which hides the tool; a `VaelCoffee::Code`

    bool jetpackWorn = false, thrusting = false;
    int boostsLeft = 0;
    bool bootsWorn = false, bootsOn = false; ///< gravity boots
};
