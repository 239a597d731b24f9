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

/// The tool in the hands of the player of this machine. Each frame it aims where they look, sweeps while they
/// use it, and hands the strokes of its head to the world, which cleans the ground under them. In first
/// person it also shows the tool. On the player's object, beside the walker and the tool belt.
class VaelBrush final : public Component {
    COMPONENT(VaelBrush);

public:
    // What it does in this frame
    const ToolPtr& EquippedDefinition() const { return tool; } ///< none for empty hands
    bool HoldingBuildTool() const { return tool && tool->buildTool; }
    bool HasTarget() const { return target.has_value(); } ///< there is ground in reach where the player looks
    Vec3 TargetPoint() const { return target ? Vec3(target->point) : Vec3(0); }
    bool Sweeping() const { return sweeping; }                                 ///< the player cleans
    bool BrushInContact() const { return contact.has_value() && pose.Down(); } ///< the head is on the ground
    bool PressedWhileFull() const { return pressedWhileFull; }     ///< would clean, but the container is full
    bool ToolRotationLocked() const { return direction.Locked(); } ///< the head keeps its angle to the view

    bool testSweep = false;     ///< acts as if the player held the button; for scripted runs
    bool ownActionOnly = false; ///< the tool has an action of its own and never cleans

    /// Takes a tool in hand, or none. `refresh` does so again for the tool that is already held.
    void Equip(ToolPtr tool, bool refresh = false);
    /// The build tool recoils, after it has built something.
    void BuildToolKick() {
        if (HoldingBuildTool()) pose.Kick();
    }
    /// Forgets the model of a tool that was on trial.
    void ReleaseModel(std::string_view prefab) { model.Forget(prefab); }

    /// Where the tool's handle is held, in the scene, and which way the handle runs there. `use` grows to 1
    /// while the tool is taken to the ground.
    struct Grips {
        Vec3 right, rightAxis;
        Vec3 left, leftAxis;
        float use;
    };
    /// None while no tool is shown in first person.
    std::optional<Grips> ViewModelGrips() const;

    /// Makes a tool's model while the game loads: false when it has none. `EndWarm` takes the right tool in
    /// hand.
    bool Warm(ToolPtr tool);
    void EndWarm(ToolPtr inHand);
    bool Warming() const { return warming; }

    void LateUpdate();

    /// The display's plain ring at the point of aim, whenever the outline isn't drawn.
    std::optional<Colour> Crosshair() const;

protected:
    void OnCreated() override;
    void OnDisabled() override;

private:
    /// The head's size and reach with the player's upgrades.
    struct Head {
        float width = 0, depth = 0, reach = 0; // metres
        int treeVersion = -1;                  // of the upgrades that it was made for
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
    Ref<VaelRemotePlayer> brushed;            ///< whom it touches instead
    CrewmateBrush crewmates;
    bool sweeping = false, pressedWhileFull = false, warming = false;
    double nextPacking = 0; ///< game time
    float dustLift = 0;     ///< metres of dust that a small head rides on

    struct Stroke {
        Vec3 point, right;
    };
    std::optional<Stroke> lastStroke; ///< where the next stroke continues from
    Vec3 sweptFrom{0};                ///< where the last stroke began
    float sinceStroke = 0;            ///< seconds on the ground
};
