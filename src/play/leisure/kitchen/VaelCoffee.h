#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/player/prompts/Interaction.h"
#include "services/audio/VaelSound.h"

class VaelKitchen;
class VaelWalker;

/// The player's coffee mug, from which they can sip, and which they can drop or throw away. It fills their
/// hands. On the player's object.
class VaelCoffee final : public Interaction {
    COMPONENT(VaelCoffee, Interaction);

public:
    static constexpr int Sips = 4; ///< in a fresh coffee

    bool Holding() const { return holding; }
    int Left() const { return left; } ///< sips left in the mug
    /// What crewmates are sent: 0 without a mug, otherwise the sips left in it plus 1.
    uint8_t Code() const { return holding ? uint8_t(left + 1) : 0; }
    /// How full a mug with such a code is, 0 to 1.
    static float LevelOf(uint8_t code);
    bool HandsFull() const; ///< the player carries something else

    bool MakeCoffee(VaelKitchen& kitchen);
    bool TakeCoffee(VaelKitchen& kitchen);
    bool ThrowAway(VaelKitchen& kitchen);
    bool PickUp(uint64_t floorMug);
    bool Sip();
    bool Drop();

    /// Creates an inactive mug without colliders; none if its model is missing.
    static SceneObject* MakeMug(SceneObject& parent, std::string name);
    /// Sets how full a mug looks, 0 to 1.
    static void SetLevel(const SceneObject& mug, float level);

    void Update();
    void LateUpdate();

private:
    void OnCreated() override;
    void OnDisabled() override;
    void Hold(int sips);
    void Clear();
    void ReadKeys();
    void PlayEffect(VaelSound sound, float gain) const;
    void LetFly() const;
    float Raised() const; ///< how far the mug is lifted to the visor, 0 to 1

    Ref<VaelWalker> walker;
    Ref<SceneObject> view; ///< the mug in front of the player's eyes
    bool holding = false, sipTaken = false;
    int left = 0;
    double sipStarted = -1; ///< game time; negative while the player doesn't drink
};
