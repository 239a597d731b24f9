#pragma once
#include "engine/core/Event.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/scene/SceneObject.h"
#include "play/player/prompts/Interaction.h"
#include "services/input/VaelInput.h"

#include <optional>
#include <string>
#include <vector>

/// Finds out what the player can do now, and with which keys: calls the interactions one after another and
/// collects the cards that the display shows for them. The first interaction that uses a key in a frame gets
/// it. On the player's object.
class Prompts final : public Component {
    COMPONENT(Prompts);

public:
    using Key = VaelInput::Binding;

    // For interactions, to be called from their `Offer`
    VaelWalker& Player() const;
    /// Shows a card; true in the frame in which its key goes down. If it isn't `ready`, its key is drawn
    /// dimmed and only plays an error sound.
    bool Pressed(const Key& key, std::string_view title, bool ready = true);
    /// Shows a card that fills up with `progress`, 0 to 1; true as long as its key is held down.
    bool Held(const Key& key, std::string_view title, float progress = 0, bool ready = true);
    /// Like `Held`, for an action that takes time: true once per press, when the key has been held for
    /// `seconds`.
    bool HeldFor(float seconds, const Key& key, std::string_view title);
    /// Shows a card without a key, in green if it says that something is `done`.
    void Say(std::string_view text, bool done = false);
    /// Keeps this frame's cards below a point in the world, so that the player can read what is above it.
    void StayBelow(DVec3 place) { roof = place; }
    /// True if no card of this frame uses the key yet.
    bool Free(const Key& key) const;
    /// What the player looks at; null if nothing is in reach.
    const RayHit* Target() const { return target.collider ? &target : nullptr; }
    SceneObject* ThingBefore(float reach) const;
    /// Searches the object that the player looks at, and then its parents, for a component. Null if there is
    /// none, or if the player looks at something farther away than `reach` metres.
    template <class T> T* Before(float reach) const {
        SceneObject* thing = ThingBefore(reach);
        return thing ? thing->InParents<T>() : nullptr;
    }

    /// Shows the player one sentence, above their tool belt.
    void Notice(std::string_view text, float seconds = 2.5f);
    /// Shows how much dust was delivered, in a text that rises from `place`. Rounded down, as in the display.
    void Delivered(DVec3 place, double kilograms);

    // For the display
    /// The text of a notice, and for how many seconds it is shown.
    Event<std::string_view, float> Noticed;
    /// A text that rises from a place in the world. The flag says whether it is an amount of money.
    Event<DVec3, std::string_view, bool> Gained;

    struct Card {
        const Key* key = nullptr; ///< null for a card without a key
        std::string title;
        float progress = 0;
        bool ready = true, done = false;
        bool operator==(const Card&) const = default;
    };
    const std::vector<Card>& Cards() const { return cards; }
    const std::optional<DVec3>& Roof() const { return roof; } ///< see `StayBelow`

    void Update();

private:
    void FindTarget();
    void OfferThing();
    void OfferOwn();
    void Offer(Interaction* interaction);
    /// Adds a card and reserves its key for this frame. False if the key is taken, or if pressing it must do
    /// nothing.
    bool Take(const Key& key, Card card);

    RayHit target; // what the player looks at; empty except while interactions are called
    std::vector<Card> cards;
    std::optional<DVec3> roof;
    std::vector<Ref<Interaction>> asked; // interactions already called in this frame
    bool rides = false;                  // whether the player was in a vehicle in the last frame
    /// The press that `HeldFor` measures.
    struct {
        const Key* key = nullptr;
        uint64_t frame = 0;
        bool done = false;
    } hold;
};
