#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <memory>
#include <string>
#include <vector>

/// Everything about one hand tool that is data: what it is called, how it cleans, how it is held. Points and
/// directions of grips are in the model's own space. Lengths are in metres, angles in degrees.
struct VaelToolDefinition {
    std::string toolId;      ///< in saves and messages; names the tool's dust container too
    std::string displayName; ///< English; translated where it is shown
    std::string summary;     ///< one sentence for those who may buy it; English, too
    std::string prefab;      ///< path of the model's template; empty: it has none
    std::string icon;        ///< path of its sprite; may be empty
    float iconRotation = 0;  ///< wherever the icon is shown

    /// Where a copy of it hangs on the supply wall.
    struct Hook {
        std::string part; ///< the copy's name in the wall's model
        Vec2 place;       ///< of its middle: metres from the middle of the wall's foot
        Vec3 euler{0};
    };
    std::vector<Hook> hooks; ///< a second copy stays there while the first is on the belt

    // In first person, as seen from the view camera
    Vec3 heldPosition{0.28f, -0.42f, 0.9f};
    Vec3 heldEuler{0};
    Vec3 heldHandleEuler{0}; ///< turns the model's handle besides
    float visualScale = 1;
    Vec3 contactAxis{1, 0, 0}; ///< along which the head's width runs, in the model

    bool buildTool = false; ///< never cleans and has no container
    float containerKg = 1;  ///< before tiers and upgrades; 0 and less: no container

    // One stroke
    float strokeDuration = 0.75f;    ///< seconds; of tools on trial
    Vec2 strokeTravel{0.12f, 0.09f}; ///< of tools on trial
    float cleaningWidth = 0.44f;     ///< of the head, across the stroke
    float cleaningDepth = 0.1f;      ///< of the head, along it
    float edgeWidth = 0.035f;        ///< the soft edge; negative: the world's usual one
    bool clearInOnePass = true;      ///< one stroke takes all dust under the head
    float removalRate = 2.5f;        ///< doses a second otherwise
    float reach = 5.5f;              ///< from the view camera

    // In the hands of the body that others see
    Vec3 carryGrip{0.46f, 0.84f, 0.36f}; ///< the point that is held before the chest
    Vec3 carryEuler{0};
    Vec3 rightGrip{0}, rightGripAxis{0}, rightGripPalm{0}; ///< where, along what, and the palm's direction
    Vec3 carryHold{0}, carryHoldAxis{0}; ///< a hold that may roll; without axis there is none
    bool twoHanded = false;
    Vec3 leftGrip{0}, leftGripAxis{0}, leftGripPalm{0};

    enum class CleaningStyle : int32_t { Sweep, Push, Scrub }; ///< whoever scrubs kneels
    CleaningStyle cleaningStyle = CleaningStyle::Sweep;
    Vec3 cleaningContact{0}; ///< the point of the head that touches the ground

    bool HeldInThirdPerson() const { return !prefab.empty() && Dot(rightGripAxis, rightGripAxis) > 1e-4f; }
};

/// A tool as the catalogue and whoever holds it share it; none for empty hands. Never changes.
using ToolPtr = std::shared_ptr<const VaelToolDefinition>;
