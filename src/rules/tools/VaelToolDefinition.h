#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <memory>
#include <string>
#include <vector>

/// What defines one hand tool: what it is called, how it cleans and how it is held. Points and directions of
/// grips are in the model's own space. Lengths are in metres, angles in degrees.
struct VaelToolDefinition {
    std::string toolId;      ///< in saves and messages; names the tool's dust container too
    std::string displayName; ///< English; translated where it is shown
    std::string summary;     ///< a short text for the supply wall's screen; English, too
    std::string prefab;      ///< path of the model's template; empty if it has none
    std::string icon;        ///< path of its sprite; may be empty
    float iconRotation = 0;  ///< degrees by which the icon is turned

    /// Where a copy of the tool hangs on the supply wall.
    struct Hook {
        std::string part; ///< the copy's name in the wall's model
        Vec2 place;       ///< of its middle: metres from the middle of the wall's foot
        Vec3 euler{0};
    };
    std::vector<Hook> hooks; ///< of two copies, one still hangs there while the other is on the player's belt

    // In first person, as seen from the view camera. `visualScale` applies in third person as well.
    Vec3 heldPosition{0.28f, -0.42f, 0.9f};
    Vec3 heldEuler{0};
    Vec3 heldHandleEuler{0}; ///< turns only the part `Broom_Handle`, relative to the head
    float visualScale = 1;
    Vec3 contactAxis{1, 0, 0}; ///< direction of the head's width, in the model's space

    bool buildTool = false; ///< never cleans and has no container
    float containerKg = 1;  ///< capacity before tiers and upgrades; 0 or less for no container

    // One stroke
    float strokeDuration = 0.75f;    ///< not used
    Vec2 strokeTravel{0.12f, 0.09f}; ///< not used
    float cleaningWidth = 0.44f;     ///< of the head, across the stroke
    float cleaningDepth = 0.1f;      ///< of the head, along it
    /// Width of the soft edge, which cleaning widens to at least 0.06. If negative, the world's usual one.
    float edgeWidth = 0.035f;
    bool clearInOnePass = true; ///< one stroke takes all dust under the head
    float removalRate = 2.5f;   ///< otherwise, how fast it cleans: 1 takes all dust in a second
    float reach = 5.5f;         ///< from the view camera

    // In the hands of the astronaut, as crewmates and the third-person view show it
    /// Where the right hand holds the tool while the body stands still, measured from between the feet. This
    /// point follows the chest.
    Vec3 carryGrip{0.46f, 0.84f, 0.36f};
    Vec3 carryEuler{0};
    /// Where the right hand grips the tool, the axis of the handle there, and the direction of the palm.
    Vec3 rightGrip{0}, rightGripAxis{0}, rightGripPalm{0};
    /// Where the right hand grips the tool while carrying it, if not at `rightGrip`; the hand may roll about
    /// the axis. Not used if the axis is 0.
    Vec3 carryHold{0}, carryHoldAxis{0};
    bool twoHanded = false;
    Vec3 leftGrip{0}, leftGripAxis{0}, leftGripPalm{0};

    enum class CleaningStyle : int32_t { Sweep, Push, Scrub }; ///< for `Scrub`, the player kneels
    CleaningStyle cleaningStyle = CleaningStyle::Sweep;
    Vec3 cleaningContact{0}; ///< the point of the head that touches the ground

    bool HeldInThirdPerson() const { return !prefab.empty() && Dot(rightGripAxis, rightGripAxis) > 1e-4f; }
};

/// A tool, as shared by the catalogue and the players who hold it; null for empty hands.
using ToolPtr = std::shared_ptr<const VaelToolDefinition>;
