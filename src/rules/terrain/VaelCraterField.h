#pragma once
#include "Game.h"
#include "engine/maths/Random.h"
#include "engine/tasks/Parallel.h"
#include "rules/terrain/CellIndex.h"
#include "rules/terrain/GroundWeights.h"

class VaelLandforms;
struct VaelSettings;

/// Every crater of the world. Placed once from the settings; the order in which numbers are drawn is part of
/// the world. Afterwards only read, from any thread. Positions are metres from the world's centre, on the
/// ball of its radius.
class VaelCraterField {
public:
    enum class Kind : uint8_t { Simple, Fresh, Complex };

    struct Crater {
        Vec3 center;
        float radius;
        float phase; ///< tells the noises of the outlines apart
        Kind kind;
        float depthScale = 1; ///< shallower on steep ground
        float depth = 0;      ///< metres below the ground around, `depthScale` included
    };

    /// `foundation` is the height of the ground before craters. Without landforms, craters lie anywhere.
    VaelCraterField(const VaelSettings& settings, FunctionRef<float(Vec3)> foundation,
                    const VaelLandforms* landforms);

    /// How far the craters raise or lower a position; raises the `crater` and `rim` weights.
    float Sample(Vec3 p, GroundWeights& weights) const;
    /// How much the craters strew a position with rocks, 0 to 1.
    float RockBoost(Vec3 p) const;

    std::span<const Crater> Craters() const { return craters; }
    int SmallStart() const { return smallStart; } ///< from this number on they are the small, fresh ones
    int FreshCount() const { return Count(Kind::Fresh); }
    int ComplexCount() const { return Count(Kind::Complex); }

    /// The flat floor of the spawn valley, metres along the ground from the pole.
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
    const float scale;     ///< of the designed craters, in small worlds
    const float worldSize; ///< against a world of ordinary size, within limits
    int smallStart = INT32_MAX;
    std::vector<Crater> craters; ///< in the order of acceptance; the numbers in the index
    CellIndex index{96};
};
