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
/// gloves on what they hold. On the object of the player or of a crewmate, whose model hangs below it.
class VaelPlayerVisual final : public Component {
    COMPONENT(VaelPlayerVisual);

public:
    // Given by whoever makes the astronaut
    Ref<VaelWalker> walker; ///< the player at this machine; none for a crewmate
    Ref<VaelWorld> world;
    Ref<Animator> animator; ///< on the model's root
    Ref<Renderer> trim;     ///< parts of the model that don't show in its shadow; may be none
    AstronautMotions motions;

    /// What the astronaut does. For crewmates, it is written by whoever receives their messages.
    AstronautState state;

    bool hiddenForView = false; ///< the player looks from where this body is, or past it at a whiteboard
    bool ragdoll = false;       ///< physics moves the astronaut's bones
    int footfalls = 0;          ///< how often a boot came down

    /// Where the model's root is on this object while the astronaut stands.
    Vec3 ModelRest() const;
    /// The direction away from the ground.
    Vec3 UpHere() const;
    /// False while the player looks out of the astronaut's eyes.
    bool SeenFromOutside() const;

    /// Makes the copy of a tool that others see in the astronaut's hand, so that taking it costs nothing.
    void WarmHeldTool(const ToolPtr& tool) { items.Warm(tool); }

    float CleaningShare() const { return blend ? blend->Cleaning() : 0; } ///< how much of them cleans, 0 to 1
    float CleaningPhase() const { return blend ? blend->CleaningPhase() : 0; } ///< 0 to 2π, to and fro

    void Update();
    void LateUpdate();

protected:
    void OnDisabled() override;

private:
    bool SetUp(); ///< false while something is missing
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
    float pushWeight = 0; ///< how far the pose on the seat or at the grips has taken over, 0 to 1
    HeldItems items{*this};

    Ref<VaelAirHockey> hockey; ///< at which the astronaut stands
    int hockeySide = 0;
    float aside = 0; ///< metres that the astronaut has stepped to the right, following their mallet

    std::optional<Vec3> modelRest;
    float groundLift = 0;   ///< metres by which the model stands higher than at rest
    bool onTerrain = false; ///< the astronaut stands on the moon itself

    struct Foot {
        Ref<SceneObject> ankle, toes;
        bool raised = true;
    } feet[2]; ///< left, right
    void StampPrint(const Foot& foot, Vec3 up);
    float ankleRest = -1; ///< metres over the ground

    std::vector<Ref<Renderer>> renderers;
    bool visible = true;
};
