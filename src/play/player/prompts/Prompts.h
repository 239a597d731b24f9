#pragma once
#include "engine/core/Event.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/scene/SceneObject.h"
#include "play/player/prompts/Interaction.h"
#include "services/input/VaelInput.h"

#include <optional>
#include <string>
#include <vector>

/// What the player can do now, and with which key: asks the interactions in front of them, in order, and
/// keeps what the display shows of them. A key goes to the first interaction that asks for it. On the
/// player's object.
class Prompts final : public Component {
    COMPONENT(Prompts);

public:
    using Key = VaelInput::Binding;

    // For interactions, while they are offered
    VaelWalker& Player() const;
    /// Shows a card; true in the frame in which its key goes down. A card that isn't ready is shown pale, and
    /// its key does nothing.
    bool Pressed(const Key& key, std::string_view title, bool ready = true);
    /// Shows a card that fills up; true as long as its key is held down.
    bool Held(const Key& key, std::string_view title, float progress = 0, bool ready = true);
    /// The same for an action that takes time: true once per press, when the key has been held for that long.
    bool HeldFor(float seconds, const Key& key, std::string_view title);
    /// Shows words without a key; green when they say that something is done.
    void Say(std::string_view text, bool done = false);
    /// The cards lie below this place, so that the player can read what is above it.
    void StayBelow(DVec3 place) { roof = place; }
    /// True if no earlier interaction has asked for the key.
    bool Free(const Key& key) const;
    /// Where the player looks; none when nothing is in reach.
    const RayHit* Target() const { return target.collider ? &target : nullptr; }
    SceneObject* ThingBefore(float reach) const;
    /// The nearest component of a kind at or above what the player looks at, within `reach` metres.
    template <class T> T* Before(float reach) const {
        SceneObject* thing = ThingBefore(reach);
        return thing ? thing->InParents<T>() : nullptr;
    }

    /// Says one sentence to the player, above their tool belt.
    void Notice(std::string_view text, float seconds = 2.5f);
    /// Shows how much dust was delivered, rising from a place; rounded down as in the display.
    void Delivered(DVec3 place, double kilograms);

    // For the display
    Event<std::string_view, float> Noticed;
    /// Words rise from a place in the world; the flag says whether they are money.
    Event<DVec3, std::string_view, bool> Gained;

    struct Card {
        const Key* key = nullptr; ///< none: words alone
        std::string title;
        float progress = 0;
        bool ready = true, done = false;
        bool operator==(const Card&) const = default;
    };
    const std::vector<Card>& Cards() const { return cards; }
    const std::optional<DVec3>& Roof() const { return roof; } ///< the cards lie below it

    void Update();

private:
    void FindTarget();
    void OfferThing();
    void OfferOwn();
    void Offer(Interaction* interaction);
    /// Gives the key to the interaction that asks for it now, and shows its card.
    bool Take(const Key& key, Card card);

    RayHit target; // only while interactions are offered
    std::vector<Card> cards;
    std::optional<DVec3> roof;
    std::vector<Ref<Interaction>> asked; // in this frame
    /// A press that is being held for `HeldFor`.
    struct {
        const Key* key = nullptr;
        uint64_t frame = 0;
        bool done = false;
    } hold;
};
