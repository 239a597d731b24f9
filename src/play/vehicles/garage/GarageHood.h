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

/// A garage's collector: its hood comes down over a vehicle that stands on the pad with dust in it, and
/// empties it into the silo. For vehicles that this computer doesn't run, it only shows this: the dust is
/// moved by the computer that runs the vehicle. Owned by the garage.
class GarageHood {
public:
    explicit GarageHood(VaelGarage& garage) : garage(garage) {}

    void SetUp();
    void Update();

    /// Returns how many metres the hood can come down over a vehicle; none if the vehicle isn't on the pad.
    std::optional<float> DropOver(const Ride& ride) const;

    /// Makes one material of a renderer glow with `glow` times its own light. `shown` keeps that factor, so
    /// that tiny changes are skipped.
    static void Glow(Renderer* renderer, int slot, float glow, float& shown);

private:
    void LookAtPad();
    Ride* Standing() const;
    void Empty(VaelPrototypeVehicle& vehicle);
    void EndVisit();
    void MoveHood();
    void ShowSilo();

    VaelGarage& garage;
    Ref<VaelPrototypeVehicle> visitor;  ///< this computer's vehicle that stands on the pad to be emptied
    double moved = 0;                   ///< kilograms emptied in this visit
    std::string said;                   ///< the last reason that was shown for why no dust flows
    double nextLook = 0, flowUntil = 0; ///< game time
    float target = 0, drop = 0; ///< metres that the hood should hang below its rest position, and does
    Vec3 hoodRest{0}, dustRest{0}, bellowsScale{1};
    float ringGlow = -1, fill = -1;
};
