#pragma once
#include "Game.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/Collider.h"
#include "play/vehicles/garage/GarageHood.h"
#include "rules/records/StorageId.h"
#include "rules/vehicles/GaragePlan.h"
#include "services/text/Answer.h"

class Ride;
class VaelWorld;

/// A garage: its hall, where vehicles stand and are delivered, and the hood and silo that take their dust.
/// Vehicles that stand on its pad are emptied automatically. On the garage's model; lengths are in metres.
class VaelGarage final : public Component {
    COMPONENT(VaelGarage);

public:
    // The model sets these, except the lengths, whose defaults fit it
    std::vector<Ref<SceneObject>> bays; ///< one for each vehicle on offer; all are delivered to the fourth
    Ref<Collider> orderDesk;
    Ref<SceneObject> unloadPoint; ///< the middle of the pad
    Ref<SceneObject> collectorHood, collectorBellows;
    Ref<Renderer> hoodRenderer;
    int hoodLightSlot = -1;   ///< which of the hood's materials is its ring of light
    float hoodHeight = 0.32f; ///< from its rim up to its origin
    float bellowsLength = 0.435f, hoodTravel = 1.6f;
    Ref<SceneObject> siloDust;
    /// How far to move the dust up from its place in the model when the silo is empty, and when it is full.
    Vec2 siloDustTravel{-3.11f, 1.11f};
    Ref<Renderer> halo; ///< the light round the place of delivery
    int haloLightSlot = -1;

    VaelWorld* World() const;
    StructureId Id() const { return id; }
    /// Returns the garage of a structure; null while it is far from everybody and only drawn.
    static VaelGarage* Find(StructureId id);

    /// The room between its walls, in the garage's space.
    struct Room {
        Vec3 centre = garage_plan::Hall.Centre(), half = garage_plan::Hall.Extents();
        bool Has(Vec3 point, float below = 0) const;
    };
    const Room& Hall() const { return hall; }
    static bool InHall(DVec3 point);

    struct Place {
        DVec3 position;
        Quat rotation;
    };
    Place Spot() const; ///< where vehicles are delivered
    /// The name of the vehicle that blocks that place; empty if another one can be delivered.
    std::string Taken() const;
    bool Occupies(StorageId vehicle) const; ///< whether this vehicle stands there

    // For this computer's player. Each brings one vehicle into the hall, where there must be room for it.
    Answer Buy(int vehicle);
    Answer CallBack(int vehicle);

    void Update();

protected:
    void OnStart() override;

private:
    std::vector<Ride*> Standing() const;
    std::string MakeRoom(StorageId coming) const;
    std::string Describe(const Ride& ride) const;
    void Deliver(StorageId vehicle);
    void MeasureHall();
    void ShowHalo();

    Ref<VaelWorld> world;
    StructureId id;
    Room hall;
    GarageHood hood{*this};
    double deliveredAt = -100; ///< game time
    float haloGlow = -1;
};
