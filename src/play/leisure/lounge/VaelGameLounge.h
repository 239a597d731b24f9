#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/scene/SceneObject.h"
#include "play/leisure/lounge/VaelLoungeSpot.h"

#include <vector>

class VaelWorld;
struct CrewSender;
struct SpotTaken;

/// Seats, a chess table and an air-hockey table, and who is where. On their common root, which lies at the
/// building's origin. Nobody decides between two who sit down in the same moment: both stay.
class VaelGameLounge final : public Component {
    COMPONENT(VaelGameLounge);

public:
    static constexpr const char* Model = "Vael/GameLounge/GameLounge";

    VaelWorld* World() const;
    int Station() const; ///< its building's place in `world.stations`; −1 while that isn't known
    VaelLoungeSpot* SpotOf(VaelLoungeSpot::Kind kind) const; ///< the first of that kind
    /// Offers the nearer of two places at a table, but a free one before one that a crewmate has.
    void OfferNearer(Prompts& prompts, VaelLoungeSpot::Kind first, VaelLoungeSpot::Kind second) const;

    bool Take(VaelLoungeSpot& spot); ///< for the player; false while a crewmate is there
    void Leave(VaelLoungeSpot& spot);
    /// Somebody has come or gone.
    Event<VaelLoungeSpot&> Changed;

    void Update();

private:
    void OnCreated() override;
    void OnStart() override;
    void Hear(const SpotTaken& told, const CrewSender& from);
    void Tell(const VaelLoungeSpot& spot) const;

    std::vector<Ref<VaelLoungeSpot>> spots;
    double nextCheck = 0, nextWord = 0; ///< unscaled times
};
