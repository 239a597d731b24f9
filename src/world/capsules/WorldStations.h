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
/// takes. There are none until the ground starts. Points are relative to the world's centre, directions have
/// length 1. Owned by the world; main thread only.
class WorldStations : public Topic {
public:
    /// Stands for a station's intakes where a structure's id is expected; unused now.
    static constexpr int StructureId = -100;

    struct Station {
        VaelStationSites::Site site;
        Vec3 place; ///< of the building's origin
        Quat rotation;
        float scale = 1;        ///< of the building: nearly 1, so that it fits its ground
        std::vector<int> cells; ///< the regions that it stands on

        Vec3 ToWorld(Vec3 local) const { return place + rotation * (local * scale); }
        Vec3 ToLocal(Vec3 point) const { return Inverse(rotation) * (point - place) / scale; }
        /// Whether a belt that ends at a point feeds this building. The tolerance is in metres.
        bool IntakeAt(Vec3 point, float tolerance) const;
    };

    explicit WorldStations(VaelWorld& world) : world(world) {}

    /// Home first, then south, east and west. Messages refer to a station by its index here.
    std::span<const Station> All() const { return stations; }
    /// Returns the nearest station, by the angle at the world's centre, or null if there are none.
    const Station* Nearest(Vec3 point) const;
    /// Returns the station whose building stands on a region, or null.
    const Station* On(int region) const;
    /// Returns the station that a belt feeds if it ends at a point, or null.
    const Station* IntakeAt(Vec3 point, float tolerance) const;

    // Players can travel to the stations that the crew has found. Home always counts as found.
    bool IsFound(int station) const;
    void Find(int station);
    Event<int> Found;                        ///< raised when any player finds a station
    static constexpr int TeleportPrice = 50; ///< dollars
    Answer PayTeleport(PlayerId player);
    /// Pays the price back, once, to a player who couldn't go after all.
    void RefundTeleport(PlayerId player);

    // What may stand where. `margin` widens the footprint, in metres.
    bool InFootprint(const Station& station, Vec3 point, float margin) const;
    bool InFootprint(Vec3 point, float margin) const; ///< of any station
    /// Whether a straight belt would cross a station's footprint, or come too close to it.
    bool BeltCrosses(Vec3 start, Vec3 end) const;

    /// Whether a direction points to the dust-free ground in front of a station's door, its apron.
    bool InApron(Vec3 direction) const;
    /// Adds the outlines of the ground that stations keep free of dust, as directions.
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
    /// The version of the stations' ground plan for which older buildings were last removed from their
    /// ground.
    int layout = 0;
    std::vector<Station> stations;
    /// When a player paid for a teleport that may still be refunded, in unscaled time.
    std::map<PlayerId, double> paid;
};
