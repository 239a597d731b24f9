#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/audio/VaelRadioCommand.h"
#include "rules/records/VaelRadioState.h"
#include "world/Topic.h"

#include <optional>

class VaelWorld;

/// What the crew's radio plays. On a player's own computer their commands take effect at once; the host's
/// state then replaces the result. Owned by the world; main thread only.
class WorldRadio : public Topic {
public:
    explicit WorldRadio(VaelWorld& world) : world(world) {}

    /// The radio's state. If nobody has chosen any music, it plays calm tracks.
    const VaelRadioState& State();
    /// What the radio plays now.
    VaelRadioState::Moment Now();
    /// False while a guest's computer doesn't know yet what the others hear.
    bool Heard() const;

    /// Carries out a command of this computer's player; false if it changes nothing.
    bool Command(const VaelRadioCommand& command);
    Event<> Changed;

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;
    void Step() override;

private:
    void Note();

    VaelWorld& world;
    std::optional<VaelRadioState> state; ///< while `ready` is false, still as in the save
    bool ready = false, fromHost = false;
    bool untold = false;    ///< whether the host has to send the state
    double nextTelling = 0; ///< unscaled time
};
