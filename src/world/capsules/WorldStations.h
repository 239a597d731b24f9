#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Rotation.h"
#include "rules/capsules/VaelStationSites.h"
#include "services/crew/PlayerId.h"
#include "services/text/Answer.h"
#include "world/Topic.h"

#include <map>
#include <span>
#include <string>
#include <vector>

class VaelWorld;
struct VaelLooseDustSnapshot;

/// The collector in the spawn crater and its copies round the moon: where each stands and what ground it
/// takes. There are none before the ground's start. Points are relative to the world's centre, directions
/// have length 1. Owned by the world; main thread only.
class WorldStations : public Topic {
public:
    static constexpr int StructureId = -100; ///< by which belts know the intakes

    struct Station {
        VaelStationSites::Site site;
        Vec3 place; ///< of its origin
        Quat rotation;
        float scale = 1;        ///< of the building: nearly 1, so that it fits its ground
        std::vector<int> cells; ///< the regions that it stands on

        Vec3 ToWorld(Vec3 local) const { return place + rotation * (local * scale); }
        Vec3 ToLocal(Vec3 point) const { return Inverse(rotation) * (point - place) / scale; }
        /// Whether a belt that ends at a point, give or take some metres, feeds this building.
        bool IntakeAt(Vec3 point, float tolerance) const;
    };

    explicit WorldStations(VaelWorld& world) : world(world) {}

    /// Home first, then south, east and west: crewmates name a station by its place here.
    std::span<const Station> All() const { return stations; }
    /// By the angle about the world's centre; none before the start.
    const Station* Nearest(Vec3 point) const;
    /// The station whose building stands on a region; none for other regions.
    const Station* On(int region) const;
    /// The first whose intake a belt reaches; none when there is none.
    const Station* IntakeAt(Vec3 point, float tolerance) const;

    // Those that the crew has found can be travelled to. Home always is.
    bool IsFound(int station) const;
    void Find(int station);
    Event<int> Found;                        ///< by anybody
    static constexpr int TeleportPrice = 50; ///< dollars
    Answer PayTeleport(PlayerId player);
    /// Gives the player the price back, once: they couldn't go after all.
    void RefundTeleport(PlayerId player);

    // What may stand where. With a margin in metres, a place beside the footprint counts, too.
    bool InFootprint(const Station& station, Vec3 point, float margin) const;
    bool InFootprint(Vec3 point, float margin) const; ///< of any station
    /// Whether a straight belt would run through a building.
    bool BeltCrosses(Vec3 start, Vec3 end) const;

    /// Whether a direction lies on the dust apron of a station, where nothing is swept.
    bool InApron(Vec3 direction) const;
    /// Adds the outlines on which stations keep the ground free of dust, as directions.
    void AddDustFootprint(std::vector<std::vector<Vec3>>& outlines) const;

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void SetUp() override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct Teleport;
    static std::string Landmark(const Station& station) { return "station/" + std::string(station.site.key); }
    void AddCopies(const Station& home);
    std::vector<int> TurnedCells(std::span<const int> cells, const VaelStationSites::Site& site) const;
    void ClearGround();

    VaelWorld& world;
    int layout = 0; ///< of the ground that stations take, for which the world is built
    std::vector<Station> stations;
    std::map<PlayerId, double> paid; ///< when they paid for a teleport that may still be refunded
};
