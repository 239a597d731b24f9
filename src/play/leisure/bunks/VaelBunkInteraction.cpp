#include "play/leisure/bunks/VaelBunkInteraction.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/leisure/bunks/VaelBunkVolume.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "services/crew/VaelOnline.h"
#include "services/text/VaelLoc.h"

void VaelBunkInteraction::Offer(Prompts& prompts) {
    VaelWalker& player = prompts.Player();
    if (player.Resting()) {
        if (prompts.Pressed(VaelInput::Interact, VaelLoc::T("Get up")) || VaelInput::Jump.Pressed())
            player.GetUp();
    } else if (player.Climbing() && player.viewCamera) { // no hand is free for anything else
        const SceneObject& eyes = player.viewCamera->Object();
        auto counts = [](const Collider& collider) {
            return !collider.Trigger() || collider.Object().Get<VaelBunkVolume>();
        };
        RayHit hit;
        bool met = RayCast(eyes.ExactPosition(), eyes.ForwardAxis(), VaelBunkVolume::BedReach, hit,
                           {.triggers = true}, counts);
        auto* volume = met ? hit.collider->Object().Get<VaelBunkVolume>() : nullptr;
        if (volume) volume->Offer(prompts);
    }
}

void VaelBunkInteraction::Update() {
    auto& player = *Object().Get<VaelWalker>();
    ShareNoPlace(player);
    constexpr float LeastPush = 0.3f;
    Vec3 push = ProjectOnPlane(player.MoveDirection(), player.Up());
    if (Length(push) < LeastPush || !player.CanGrabLadder() || player.UIBlocked() || player.Building())
        return;
    if (auto line = VaelBunks::LadderBefore(player.Object().ExactPosition(), Normalize(push)))
        player.StartClimb(*line);
}

/// Of two who lay down in the same moment one gets up, the same one on both machines.
void VaelBunkInteraction::ShareNoPlace(VaelWalker& player) {
    constexpr double SamePlace = 0.5; // metres
    constexpr float Lag = 1;          // seconds: a crewmate who has just got up is still seen there
    std::string other;
    if (player.Resting())
        ForEachRunning<VaelRemotePlayer>([&](const VaelRemotePlayer& crewmate) {
            if (crewmate.Resting() && crewmate.NetId() < VaelOnline::NetId() &&
                Distance(crewmate.Object().ExactPosition(), player.Object().ExactPosition()) < SamePlace)
                other = crewmate.DisplayName();
        });
    shared = other.empty() ? 0 : shared + Time::Delta();
    if (shared < Lag) return;
    player.GetUp();
    if (auto* prompts = Object().Get<Prompts>()) prompts->Notice(VaelLoc::F("{0} is here", other));
}
