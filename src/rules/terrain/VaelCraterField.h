#pragma once
#include "Game.h"
#include "engine/maths/Random.h"
#include "engine/tasks/Parallel.h"
#include "rules/terrain/CellIndex.h"
#include "rules/terrain/GroundWeights.h"

class VaelLandforms;
struct VaelSettings;

/// The natural craters of the world. The constructor places them with random numbers, whose order must never
/// change, or the moon would be a different one. Afterwards any thread may read them. Positions are in metres
/// from the world's centre, at a distance of the world's radius.
class VaelCraterField {
public:
    enum class Kind : uint8_t { Simple, Fresh, Complex };

    struct Crater {
        Vec3 center;
        float radius;
        float phase; ///< gives each crater an outline of its own
        Kind kind;
        float depthScale = 1; ///< 0.3 to 1; on steep ground craters are shallower
        float depth = 0;      ///< metres below the ground around, `depthScale` included
    };

    /// `foundation` is the height of the ground before craters. `landforms` may be null.
    VaelCraterField(const VaelSettings& settings, FunctionRef<float(Vec3)> foundation,
                    const VaelLandforms* landforms);

    /// How far the craters raise or lower a position; raises the `crater` and `rim` weights.
    float Sample(Vec3 p, GroundWeights& weights) const;
    /// How strongly the craters raise the number of rocks at a place, 0 to 1.
    float RockBoost(Vec3 p) const;

    std::span<const Crater> Craters() const { return craters; }
    /// From this index on, all craters are small and fresh.
    int SmallStart() const { return smallStart; }
    int FreshCount() const { return Count(Kind::Fresh); }
    int ComplexCount() const { return Count(Kind::Complex); }

    /// Natural craters on the spawn valley's floor lie between these distances from the pole, in metres along
    /// the ground.
    float ValleyFloorInner() const;
    float ValleyFloorOuter() const;

private:
    /// Which tests a new crater has to pass.
    enum class Class { Global, Landmark, Small };

    void PlaceComplex(SeededRandom& random);
    void PlaceInSpawnValley(SeededRandom& random);
    void PlaceSetPieces(SeededRandom& random);
    void PlaceSpawnRing(SeededRandom& random);
    void PlaceGlobally(SeededRandom& random);
    void PlaceSatellites(SeededRandom& random);
    void PlaceSmall(SeededRandom& random);

    bool Add(Vec3 center, float radius, float phase, Kind kind, Class place);
    bool KeepsOffSpawn(const Crater& crater, Class place) const;
    bool KeepsOffLandforms(const Crater& crater, Class place) const;
    bool KeepsOffOthers(const Crater& crater, Class place) const;
    void SetDepth(Crater& crater, FunctionRef<float(Vec3)> foundation) const;

    float BowlProfile(const Crater& crater, float reach, GroundWeights& weights) const;
    float ComplexProfile(const Crater& crater, float reach, GroundWeights& weights) const;
    int Count(Kind kind) const;
    Vec3 OnBall(Vec3 direction) const;

    const VaelSettings& settings;
    const VaelLandforms* landforms;
    const float scale;     ///< for the size and distance of most craters; below 1 on small moons
    const float worldSize; ///< the world's radius as a share of 2,000 m, within limits
    int smallStart = INT32_MAX;
    std::vector<Crater> craters; ///< in the order of placing; `index` holds their positions in this list
    CellIndex index{96};
};
