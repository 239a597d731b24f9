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

/// The ground of the moon. Nothing of it is saved or sent: every start of the game, on every crewmate's
/// computer, works out the same bits from the world's settings. Unless they say otherwise, functions take a
/// direction from the world's centre, of any length but zero; heights are metres above the world's radius,
/// positions relative to the centre. Apart from `SetDustFreeHexes`, functions leave the terrain as it is and
/// allocate nothing, so any number of threads may call them at once. The world owns this object and shares it
/// with its workers.
class VaelTerrain {
public:
    using NoiseCell = TerrainNoise::Cell;

    explicit VaelTerrain(const VaelSettings& settings);

    float Height(Vec3 direction) const;
    /// Returns the height, and in `weights` what the ground is like there.
    float Sample(Vec3 direction, GroundWeights& weights) const;
    /// A point on the bare ground, under the dust.
    Vec3 Point(Vec3 direction) const;
    Vec3 Normal(Vec3 direction) const;

    /// Crater weight, rim weight, dust amount and dust thickness in metres. The ground's vertices carry these
    /// as their colour.
    Vec4 SurfaceData(Vec3 direction) const;
    /// A point on top of the untouched dust.
    Vec3 SurfacePoint(Vec3 direction) const;
    Vec3 SurfacePoint(Vec3 direction, Vec4& data, Vec3& normal) const;

    /// How much dust the untouched world has here, 0 to 1. Callers that ask for many places close together
    /// save time by passing a cell of their own.
    float Dust(Vec3 direction, NoiseCell* cell = nullptr) const;
    /// The same without regard to boulders, for a place whose crater weight is known.
    float DustAmount(Vec3 direction, float crater, NoiseCell* cell = nullptr) const;
    /// Whether the dust layer itself has no dust here, as if there were no craters. Always false under
    /// boulders and in the polygons of `SetDustFreeHexes`.
    bool BareInLayer(Vec3 direction) const;

    /// Replaces the polygons that never have dust. Main thread only; other threads may read the ground
    /// meanwhile.
    void SetDustFreeHexes(std::span<const std::vector<Vec3>> polygons);
    /// Whether a unit direction points into one of these polygons.
    bool InDustFreeHex(Vec3 direction) const;

    /// The height before craters, and before ground is carved for the spawn valley and the stations.
    /// `position` lies at the world's radius from its centre.
    float Foundation(Vec3 position) const;
    /// The height of a unit direction before ground is carved for the spawn valley and the stations.
    float Natural(Vec3 direction) const;

    float StationFloor(int site) const { return stations.StationFloor(site); }
    float StationDistance(Vec3 direction) const { return stations.StationDistance(direction); }
    /// How far from the pole the spawn valley may change the ground, in metres along it.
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

    /// The last set is in use. Older ones are kept, since another thread may still be reading one. There are
    /// only a few, since worlds replace them only while they load.
    std::vector<std::unique_ptr<const DustFreeAreas>> dustFreeSets;
    std::atomic<const DustFreeAreas*> dustFree{nullptr};
};
