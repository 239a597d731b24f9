#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/scene/SceneObject.h"
#include "play/leisure/lounge/VaelLoungeSpot.h"
#include "services/crew/Machine.h"

#include <vector>

class VaelWorld;
struct CrewSender;
struct SpotTaken;

/// The seats, chess table and air-hockey table of a lounge, and who has which place. On the root object of
/// the lounge's model, which lies at the building's origin. If two players take the same place at the same
/// moment, both have it until `VaelBunkInteraction` makes one of them get up.
class VaelGameLounge final : public Component {
    COMPONENT(VaelGameLounge);

public:
    static constexpr const char* Model = "Vael/GameLounge/GameLounge";

    VaelWorld* World() const;
    int Station() const; ///< the building's index in `world.stations`; −1 while it has none
    VaelLoungeSpot* SpotOf(VaelLoungeSpot::Kind kind) const; ///< the first of that kind
    /// Offers the nearer of two places at a table, but a free one before one that a crewmate has.
    void OfferNearer(Prompts& prompts, VaelLoungeSpot::Kind first, VaelLoungeSpot::Kind second) const;

    bool Take(VaelLoungeSpot& spot); ///< takes it for the player; returns false if a crewmate has it
    void Leave(VaelLoungeSpot& spot);
    /// Raised when the player or a crewmate has taken or left a place.
    Event<VaelLoungeSpot&> Changed;
    /// A crewmate's computer is connected, and has been told which place the player has.
    Event<Machine> Greeted;

    void Update();

private:
    void OnCreated() override;
    void OnStart() override;
    void Hear(const SpotTaken& told, const CrewSender& from);
    void Greet(Machine machine);
    SpotTaken State(const VaelLoungeSpot& spot) const;
    void Tell(const VaelLoungeSpot& spot) const;

    std::vector<Ref<VaelLoungeSpot>> spots;
    /// Unscaled times from which `Update` checks again whether crewmates who have a place are still there,
    /// and tells the crew again which place the player has.
    double nextCheck = 0, nextWord = 0;
};
