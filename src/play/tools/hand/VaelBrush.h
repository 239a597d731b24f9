#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"
#include "engine/maths/Vector.h"
#include "engine/scene/Component.h"
#include "play/tools/hand/BrushReticle.h"
#include "play/tools/hand/CrewmateBrush.h"
#include "play/tools/hand/GroundHit.h"
#include "play/tools/hand/HeldToolModel.h"
#include "play/tools/hand/HeldToolPose.h"
#include "play/tools/hand/SweepDirection.h"
#include "rules/tools/VaelToolDefinition.h"

#include <optional>
#include <string_view>

class VaelBrushDust;
class VaelDustInventory;
class VaelWalker;
class VaelWorld;

/// The tool in the hands of the player at this computer. It is shown and works only while they see out of
/// their own eyes. It aims where they look, sweeps while they use it, and hands the strokes of its head to
/// the world, which cleans the ground under them. On the player's object, beside the walker and the tool
/// belt.
class VaelBrush final : public Component {
    COMPONENT(VaelBrush);

public:
    // The tool in hand, and what the player does with it
    const ToolPtr& EquippedDefinition() const { return tool; } ///< null for empty hands
    bool HoldingBuildTool() const { return tool && tool->buildTool; }
    bool HasTarget() const { return target.has_value(); } ///< the player looks at something in reach
    Vec3 TargetPoint() const { return target ? Vec3(target->point) : Vec3(0); }
    bool Sweeping() const { return sweeping; }                                 ///< the player is cleaning
    bool BrushInContact() const { return contact.has_value() && pose.Down(); } ///< the head is on the ground
    bool PressedWhileFull() const { return pressedWhileFull; }     ///< would clean, but the container is full
    bool ToolRotationLocked() const { return direction.Locked(); } ///< the head keeps its angle to the view

    bool testSweep = false;     ///< acts as if the player held the button; for scripted runs
    bool ownActionOnly = false; ///< the tool on trial can't clean: it has another use or too little energy

    /// Takes a tool in hand, or none. `refresh` also sets up a tool again that is already held.
    void Equip(ToolPtr tool, bool refresh = false);
    /// Makes the build tool recoil after it has built something.
    void BuildToolKick() {
        if (HoldingBuildTool()) pose.Kick();
    }
    /// Forgets the model of a tool that was on trial.
    void ReleaseModel(std::string_view prefab) { model.Forget(prefab); }

    /// Where the tool's handle is held, in the scene, and in which direction the handle points there. `use`
    /// grows to 1 while the tool is taken to the ground.
    struct Grips {
        Vec3 right, rightAxis;
        Vec3 left, leftAxis;
        float use;
    };
    /// None while no tool is shown in first person.
    std::optional<Grips> ViewModelGrips() const;

    /// Makes a tool's model while the game loads; false when it has none. `EndWarm` then takes the tool in
    /// hand that the player really holds.
    bool Warm(ToolPtr tool);
    void EndWarm(ToolPtr inHand);
    bool Warming() const { return warming; }

    void LateUpdate();

    /// The colour of the display's plain aim ring; none while it is hidden, as when the head's outline is
    /// drawn.
    std::optional<Colour> Crosshair() const;

protected:
    void OnCreated() override;
    void OnDisabled() override;

private:
    /// The head's size and reach with the player's upgrades.
    struct Head {
        float width = 0, depth = 0, reach = 0; // metres
        int treeVersion = -1;                  // version of the upgrades from which this was computed
    };

    void Rest();
    bool InUse() const;
    bool LooksAtCapsule() const;
    void FollowUpgrades();
    void Aim();
    void Decide();
    void AimAtCrewmate();
    void PackByItself();
    void MoveHead(float seconds);
    HeldToolPose::Contact TouchGround(float seconds);
    HeldToolPose::Contact TouchCrewmate(float seconds);
    void ShowWay() const;
    void Clean(float seconds);
    void Sweep(float seconds);
    Vec3 Side(Vec3 normal) const;
    float DustHeight(DVec3 point) const;
    float DustAround(DVec3 point, Vec3 normal) const;
    float HudOpacity() const;
    void DrawReticle();
    Colour OutlineColour() const;

    Ref<VaelWalker> walker;
    Ref<VaelDustInventory> inventory;
    Ref<VaelBrushDust> dust;

    ToolPtr tool;
    Head head;
    HeldToolModel model;
    HeldToolPose pose;
    SweepDirection direction;
    BrushReticle reticle;

    std::optional<GroundHit> target, contact; ///< where the player looks; where the head touches the ground
    Ref<VaelRemotePlayer> brushed;            ///< the crewmate whom the head touches instead
    CrewmateBrush crewmates;
    bool sweeping = false, pressedWhileFull = false, warming = false;
    double nextPacking = 0; ///< game time from which a full container may be packed automatically
    float dustLift = 0;     ///< metres of dust that the toothbrush rides on

    struct Stroke {
        Vec3 point, right;
    };
    std::optional<Stroke> lastStroke; ///< where the next stroke continues from
    Vec3 sweptFrom{0};                ///< where the last stroke began
    float sinceStroke = 0;            ///< seconds on the ground since the last stroke
};
