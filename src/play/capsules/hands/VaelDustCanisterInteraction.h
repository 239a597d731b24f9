#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/scene/SceneObject.h"
#include "play/player/prompts/Interaction.h"
#include "rules/records/VaelDroppedCanister.h"
#include "services/audio/VaelSound.h"
#include "services/text/Answer.h"

#include <optional>
#include <vector>

class CapsuleReceiver;
class VaelDustCanisterView;
class VaelDustInventory;
class VaelWalker;
namespace engine {
class Renderer;
}

/// The hands of the player at this machine, as far as capsules are concerned: they take them, pack their dust
/// into them, set them down, throw them, pour them out, and hand them to stations and machines. The world
/// decides what they hold; this only asks and shows it. On the player's object.
class VaelDustCanisterInteraction final : public Interaction {
    COMPONENT(VaelDustCanisterInteraction, Interaction);

public:
    /// The capsule in the player's hands; none if they are empty. Valid until the next change.
    const VaelDroppedCanister* Carried() const;
    bool IsCarrying() const { return Carried() != nullptr; }
    static bool Carries(const VaelWalker& player);
    float ThrowCharge() const; ///< 0 to 1, while the player winds up
    bool HasTarget() const;    ///< the player looks at a capsule

    /// Sets down what the player carries, or packs dust into a capsule on the ground in front of them. A full
    /// container also packs itself this way.
    Answer TryDrop();
    /// Takes a capsule within the player's reach into their hands.
    Answer TryCarry(VaelDustCanisterView& view);

    /// "1.5 kg", "250 g", "3 mg", in the player's language.
    static std::string Mass(double kilograms);
    static std::string_view CargoName(VaelCargo cargo);

    void Offer(Prompts& prompts) override; ///< with a capsule in the player's hands, or none
    void OfferAimed(Prompts& prompts, VaelDustCanisterView& view);
    void LateUpdate();

protected:
    void OnCreated() override;
    void OnDisabled() override;

private:
    struct GroundSpot {
        Vec3 point, normal;
    };
    std::optional<GroundSpot> FindDropPoint() const;
    std::optional<GroundSpot> OnBelt() const;
    std::optional<GroundSpot> GroundAt(DVec3 place, Vec3 up) const;

    void OfferCarried(Prompts& prompts, const VaelDroppedCanister& capsule);
    bool OfferPour(Prompts& prompts, const VaelDroppedCanister& capsule);
    Answer TryPackToHands();
    Answer TryPlaceCarried();
    Answer TryThrowCarried(float charge);
    void Collected(Prompts& prompts, double kilograms);
    void HandOver(Prompts& prompts, CapsuleReceiver& receiver);
    void PlayEffect(VaelSound sound, float gain);
    void ShowCarried(const VaelDroppedCanister* capsule);

    bool HoldsOther() const; ///< a mug, say

    Vec3 Here() const;
    PlayerId Player() const;

    Ref<VaelWalker> walker;
    Ref<VaelDustInventory> inventory;
    Ref<VaelDustCanisterView> target, carried; ///< that the player looks at; in their hands
    Ref<SceneObject> hands;                    ///< where the eyes are: what hangs below it is in them
    std::vector<Ref<Renderer>> carriedParts;
    std::optional<double> windingUp; ///< since then, in game time
    uint64_t offered = 0, aimed = 0; ///< the last frames in which they could use their hands; looked at one
};
