#pragma once
#include "Game.h"
#include "engine/scene/Component.h"
#include "engine/tasks/Routine.h"
#include "rules/places/MoonPlace.h"

class VaelWorld;

/// Two sweepers beside the home station, which developers can drive without buying them. They are never
/// saved. On the world's object, if the developers' tools are enabled.
class VaelVehicleTestYard final : public Component {
    COMPONENT(VaelVehicleTestYard);

public:
    /// Where one of the vehicles stands; `side` is −1 or 1. It faces towards −z.
    static MoonPlace Place(const VaelWorld& world, int side);

protected:
    void OnStart() override { Run(Fill()); }

private:
    Routine Fill();
};
