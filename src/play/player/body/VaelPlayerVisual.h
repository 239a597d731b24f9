#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/player/body/AstronautMotions.h"
#include "play/player/body/AstronautState.h"
#include "play/player/body/BodyBlend.h"
#include "play/player/body/HeldItems.h"
#include "play/player/body/VaelPushPose.h"
#include "play/tools/pose/VaelToolHoldPose.h"

#include <optional>
#include <vector>

class VaelAirHockey;
class VaelWalker;
class VaelWorld;
namespace engine {
class Animator;
class Renderer;
} // namespace engine

/// Moves an astronaut's model as they move: blends their movements, puts their boots on the dust and their
/// gloves on what they hold. On the astronaut's object, below which the model hangs.
class VaelPlayerVisual final : public Component {
    COMPONENT(VaelPlayerVisual);

public:
    // Set by the code that makes the astronaut
    Ref<VaelWalker> walker; ///< the player at this computer; null for other astronauts
    Ref<VaelWorld> world;   ///< for the player at this computer, taken from `walker`
    Ref<Animator> animator; ///< on the model's root
    Ref<Renderer> trim;     ///< parts of the model that cast no shadow in first person; may be null
    AstronautMotions motions;

    /// What the astronaut does. For crewmates, the code that receives their messages writes it.
    AstronautState state;

    bool hiddenForView = false; ///< this body would block the camera's view, for example of a whiteboard
    bool ragdoll = false;       ///< physics moves the astronaut's bones
    int footfalls = 0;          ///< how often a boot has come down so far

    /// The model's usual position on this object, before it is moved to stand in the dust or to follow a
    /// mallet.
    Vec3 ModelRest() const;
    /// The direction away from the moon's centre; without a world, this object's own up direction.
    Vec3 UpHere() const;
    /// False while the player looks out of the astronaut's eyes.
    bool SeenFromOutside() const;

    /// Makes the model of a tool for the astronaut's hand, so that taking the tool later costs no time.
    void WarmHeldTool(const ToolPtr& tool) { items.Warm(tool); }

    /// How far the cleaning movement has taken over, 0 to 1.
    float CleaningShare() const { return blend ? blend->Cleaning() : 0; }
    /// Where the cleaning movement, which repeats, is now: 0 at its start, 2π at its end.
    float CleaningPhase() const { return blend ? blend->CleaningPhase() : 0; }

    void Update();
    void LateUpdate();

protected:
    void OnDisabled() override;

private:
    bool SetUp(); ///< false while the model, or a clip that every astronaut needs, is missing
    void ReadWalker();
    void ReadVehicle();
    bool InVehicle() const;
    void FitToGround();
    void FollowMallet();
    float LiftOntoDust(Vec3 up);
    bool StandsOnThings(DVec3 soles, Vec3 up) const;
    std::optional<VaelToolHoldPose::Surface> WorkSurface(DVec3 near) const;
    void WatchFeet();
    void ShowBody(bool visible);
    void ShadeFloor() const;

    std::optional<BodyBlend> blend;
    std::optional<VaelToolHoldPose> hold;
    std::optional<VaelPushPose> push;
    float pushWeight = 0; ///< how far the pose at a vehicle, chair or table has taken over, 0 to 1
    HeldItems items{*this};

    Ref<VaelAirHockey> hockey; ///< the table at which the astronaut plays
    int hockeySide = 0;
    float aside = 0; ///< metres that the astronaut has stepped to the right, following their mallet

    std::optional<Vec3> modelRest;
    float groundLift = 0;   ///< metres by which the model is moved up to stand in the dust
    bool onTerrain = false; ///< the astronaut stands on the moon itself

    struct Foot {
        Ref<SceneObject> ankle, toes;
        bool raised = true;
    } feet[2]; ///< left, right
    void StampPrint(const Foot& foot, Vec3 up);
    float ankleRest = -1; ///< the ankles' height over the ground in the idle pose, metres

    std::vector<Ref<Renderer>> renderers;
    bool visible = true;
};
