#pragma once
#include "Game.h"
#include "engine/scene/Component.h"
#include "engine/tasks/Routine.h"
#include "rules/places/MoonPlace.h"

class VaelWorld;

/// Two sweepers beside the first station, for developers to drive at once: nobody has bought them, and no
/// save knows them. On the world's object of a game that was started for developers.
class VaelVehicleTestYard final : public Component {
    COMPONENT(VaelVehicleTestYard);

public:
    /// Where one of its vehicles waits; `side` is −1 or 1. The way ahead leads away from the station.
    static MoonPlace Place(const VaelWorld& world, int side);

protected:
    void OnStart() override { Run(Fill()); }

private:
    Routine Fill();
};
