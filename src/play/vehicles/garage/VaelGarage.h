#pragma once
#include "Game.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/Collider.h"
#include "play/vehicles/garage/GarageHood.h"
#include "rules/records/StorageId.h"
#include "services/text/Answer.h"

class Ride;
class VaelWorld;

/// A garage: its hall, where vehicles stand and are delivered, and the hood and silo that take their dust. On
/// its model; metres. Vehicles with dust in them are emptied automatically while they stand on its pad.
class VaelGarage final : public Component {
    COMPONENT(VaelGarage);

public:
    // The model sets these
    std::vector<Ref<SceneObject>> bays; ///< one for each vehicle on offer, in that order
    Ref<Collider> orderDesk;
    Ref<SceneObject> unloadPoint; ///< the middle of the pad
    Ref<SceneObject> collectorHood, collectorBellows;
    Ref<Renderer> hoodRenderer;
    int hoodLightSlot = -1;   ///< the material of its ring of light
    float hoodHeight = 0.32f; ///< from its rim up to its origin
    float bellowsLength = 0.435f, hoodTravel = 1.6f;
    Ref<SceneObject> siloDust;
    Vec2 siloDustTravel{-3.11f, 1.11f}; ///< of an empty and a full silo, from its place in the model
    Ref<Renderer> halo;                 ///< round the place of delivery
    int haloLightSlot = -1;

    VaelWorld* World() const;
    StructureId Id() const { return id; }
    /// The garage of a structure; none while nobody is near.
    static VaelGarage* Find(StructureId id);

    /// The room between its walls, in the garage's own frame.
    struct Room {
        Vec3 centre{4.85f, 3.25f, 0.725f}, half{4.4f, 2.85f, 4.775f};
        bool Has(Vec3 point, float below = 0) const;
    };
    const Room& Hall() const { return hall; }
    static bool InHall(DVec3 point);

    struct Place {
        DVec3 position;
        Quat rotation;
    };
    Place Spot() const; ///< where vehicles are delivered
    /// The name of the vehicle that stands there; empty if there is room for another one.
    std::string Taken() const;

    // For the player at this machine. Each brings one vehicle into the hall, which must be free.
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
