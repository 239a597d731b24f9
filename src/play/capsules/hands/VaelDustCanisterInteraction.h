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

/// What this computer's player does with capsules: takes them, packs dust into them, sets them down, throws
/// them, pours them out, and hands them to stations and machines. The world keeps what the player holds; this
/// only asks for changes, and shows the result. On the player's object.
class VaelDustCanisterInteraction final : public Interaction {
    COMPONENT(VaelDustCanisterInteraction, Interaction);

public:
    /// The capsule in the player's hands; none if they are empty. Valid until the next change.
    const VaelDroppedCanister* Carried() const;
    bool IsCarrying() const { return Carried() != nullptr; }
    static bool Carries(const VaelWalker& player);
    float ThrowCharge() const; ///< how strong a throw the player has wound up for, 0 to 1
    bool HasTarget() const;    ///< the player looks at a capsule that they could take

    /// Sets down what the player carries, or packs dust into a capsule on the ground in front of them. With
    /// an upgrade, a full container is packed automatically in this way.
    Answer TryDrop();
    /// Takes a capsule within the player's reach into their hands.
    Answer TryCarry(VaelDustCanisterView& view);

    /// "1.5 kg", "250 g", "3 mg", in the player's language.
    static std::string Mass(double kilograms);
    static std::string_view CargoName(VaelCargo cargo);

    void Offer(Prompts& prompts) override; ///< for a capsule in the player's hands, or empty hands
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

    bool HoldsOther() const; ///< whether the hands hold something else than a capsule, such as a mug

    Vec3 Here() const;
    PlayerId Player() const;

    Ref<VaelWalker> walker;
    Ref<VaelDustInventory> inventory;
    Ref<VaelDustCanisterView> target, carried; ///< what the player looks at; what they carry
    Ref<SceneObject> hands;                    ///< at the camera; what the player carries is its child
    std::vector<Ref<Renderer>> carriedParts;
    std::optional<double> windingUp; ///< game time since which the player has wound up to throw
    /// The last frame in which the player could use their hands, and the last in which they looked at a
    /// capsule.
    uint64_t offered = 0, aimed = 0;
};
