#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/audio/VaelRadioCommand.h"
#include "rules/records/VaelRadioState.h"
#include "world/Topic.h"

#include <optional>

class VaelWorld;

/// What the crew's radio plays. Everybody hears their own commands at once; the host's word about them
/// follows. Owned by the world; main thread only.
class WorldRadio : public Topic {
public:
    explicit WorldRadio(VaelWorld& world) : world(world) {}

    /// Filled with calm music when nobody has chosen any.
    const VaelRadioState& State();
    /// What the crew hears now.
    VaelRadioState::Moment Now();
    /// False while a guest doesn't know yet what the others hear.
    bool Heard() const;

    /// Does what the player at this machine wants; false when there is nothing to do.
    bool Command(const VaelRadioCommand& command);
    Event<> Changed;

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;
    void Step() override;

private:
    void Note();

    VaelWorld& world;
    std::optional<VaelRadioState> state; ///< as it was saved, until somebody asks for it
    bool ready = false, fromHost = false;
    bool untold = false;    ///< the host's guests don't know yet
    double nextTelling = 0; ///< unscaled time
};
