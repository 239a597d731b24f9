#pragma once
#include "Game.h"
#include "rules/settings/VaelSettings.h"
#include "rules/terrain/DustFreeAreas.h"
#include "rules/terrain/RollingGround.h"
#include "rules/terrain/TerrainNoise.h"
#include "rules/terrain/VaelCraterField.h"
#include "rules/terrain/VaelLandforms.h"
#include "rules/terrain/VaelScatterField.h"
#include "rules/terrain/VaelSpawnCrater.h"
#include "rules/terrain/VaelStationFloors.h"
#include <atomic>
#include <memory>

/// The ground of the moon, computed: nothing of it is saved or sent, every start and every crewmate works out
/// the same bits from the world's settings. Asked by direction from the world's centre, of any length but
/// zero; heights are metres above the world's radius, positions relative to the centre. All questions are
/// pure and allocate nothing; any number of threads may ask at once. The world owns the one sampler and
/// shares it with its workers.
class VaelTerrain {
public:
    using NoiseCell = TerrainNoise::Cell;

    explicit VaelTerrain(const VaelSettings& settings);

    float Height(Vec3 direction) const;
    /// The height and what the ground is like there.
    float Sample(Vec3 direction, GroundWeights& weights) const;
    /// The bare ground under the dust.
    Vec3 Point(Vec3 direction) const;
    Vec3 Normal(Vec3 direction) const;

    /// Crater weight, rim weight, dust amount and dust thickness in metres: the colour of the ground's
    /// vertices.
    Vec4 SurfaceData(Vec3 direction) const;
    /// The top of the untouched dust.
    Vec3 SurfacePoint(Vec3 direction) const;
    Vec3 SurfacePoint(Vec3 direction, Vec4& data, Vec3& normal) const;

    /// How much dust the untouched world has here, 0 to 1. Callers with many close places hand in a cell of
    /// their own.
    float Dust(Vec3 direction, NoiseCell* cell = nullptr) const;
    /// The same without regard to boulders, for a place whose crater weight is known.
    float DustAmount(Vec3 direction, float crater, NoiseCell* cell = nullptr) const;
    /// Whether nature left this place without dust, rather than a foundation or a boulder.
    bool BareInLayer(Vec3 direction) const;

    /// Replaces the polygons that never carry dust. Main thread only; others may go on asking meanwhile.
    void SetDustFreeHexes(std::span<const std::vector<Vec3>> polygons);
    bool InDustFreeHex(Vec3 direction) const;

    /// The height before craters at a position on the ball of the world's radius.
    float Foundation(Vec3 position) const;
    /// The height before anything was carved for players.
    float Natural(Vec3 direction) const;

    float StationFloor(int site) const { return stations.StationFloor(site); }
    float StationDistance(Vec3 direction) const { return stations.StationDistance(direction); }
    /// Metres along the ground from the pole within which the spawn valley shapes it.
    float SpawnCraterOuterRadius() const { return landforms.Reserved(); }

    const VaelSettings settings;
    const RollingGround rolling;
    const VaelLandforms landforms;
    const VaelCraterField craters;
    const VaelSpawnCrater spawn;
    const VaelStationFloors stations;
    const VaelScatterField scatter;

private:
    VaelTerrain(const VaelSettings& settings, SeededRandom random);

    // For unit directions
    float SampleUnit(Vec3 d, GroundWeights& weights) const;
    Vec4 SurfaceDataUnit(Vec3 d, const GroundWeights& weights) const;

    /// The last set is in use. Older ones stay, since a reader on another thread may still be in one; a world
    /// sets them once or twice.
    std::vector<std::unique_ptr<const DustFreeAreas>> dustFreeSets;
    std::atomic<const DustFreeAreas*> dustFree{nullptr};
};
