#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "engine/graphics/Renderer.h"
#include "engine/maths/Colour.h"
#include "engine/maths/Vector.h"

#include <optional>

class Ride;
class VaelGarage;
class VaelPrototypeVehicle;

/// The collector of a garage: its hood comes down over a vehicle that stands on the pad with dust in it, and
/// the silo fills. The same is seen for crewmates' vehicles, whose own machines move the dust. Owned by the
/// garage.
class GarageHood {
public:
    explicit GarageHood(VaelGarage& garage) : garage(garage) {}

    void SetUp();
    void Update();

    /// How far it may come down over a vehicle; none when that doesn't stand below it.
    std::optional<float> DropOver(const Ride& ride) const;

    /// Makes one material of a renderer glow, by a share of its own light.
    static void Glow(Renderer* renderer, int slot, float glow, float& shown);

private:
    void LookAtPad();
    Ride* Standing() const;
    void Empty(VaelPrototypeVehicle& vehicle);
    void EndVisit();
    void MoveHood();
    void ShowSilo();

    VaelGarage& garage;
    Ref<VaelPrototypeVehicle> visitor;  ///< this machine's vehicle that is being emptied
    double moved = 0;                   ///< kilograms in this visit
    std::string said;                   ///< the last reason why nothing flows
    double nextLook = 0, flowUntil = 0; ///< game time
    float target = 0, drop = 0;         ///< metres that the hood hangs below its rest
    Vec3 hoodRest{0}, dustRest{0}, bellowsScale{1};
    float ringGlow = -1, fill = -1;
};
