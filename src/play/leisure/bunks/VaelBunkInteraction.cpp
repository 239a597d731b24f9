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
    } else if (player.Climbing() && player.viewCamera) { // a player on a ladder can't use anything but beds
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

/// If two players take the same bed or chair at the same moment, one of them gets up again: the same one on
/// both computers.
void VaelBunkInteraction::ShareNoPlace(VaelWalker& player) {
    constexpr double SamePlace = 0.5; // metres; players who are this near to each other share a place
    constexpr float Lag = 1;          // seconds; until then, a crewmate who has got up may still appear there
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
