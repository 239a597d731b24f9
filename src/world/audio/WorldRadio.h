#pragma once
#include "Game.h"
#include "rules/records/VaelRadioState.h"
#include "world/Topic.h"

#include <optional>

class VaelWorld;

/// What the crew's radio plays. Owned by the world; main thread only.
class WorldRadio : public Topic {
public:
    explicit WorldRadio(VaelWorld& world) : world(world) {}

    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    VaelWorld& world;
    std::optional<VaelRadioState> state; ///< none before anybody has used it
};
