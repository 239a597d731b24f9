#include "rules/places/CubeSphere.h"
#include "rules/terrain/SphereSteps.h"
#include "rules/terrain/VaelTerrain.h"

#include <gtest/gtest.h>

namespace {

using Field = VaelScatterField;

const VaelTerrain& Moon() {
    static const VaelTerrain terrain{VaelSettings()};
    return terrain;
}

/// Returns the rocks of a layer in the cells round a direction, up to about `metres` away.
std::vector<Field::Rock> RocksAround(int layer, Vec3 centre, float metres) {
    std::vector<Field::Rock> rocks;
    int face = CubeFaceOf(centre), count = Moon().scatter.CellsPerFace(layer);
    Vec2 cell = (CubePlace(centre, face) + 1.0f) / 2.0f * float(count);
    int reach = int(metres / Moon().scatter.CellMetresAtCentre(layer)) + 1;
    for (int y = int(cell.y) - reach; y <= int(cell.y) + reach; y++)
        for (int x = int(cell.x) - reach; x <= int(cell.x) + reach; x++)
            if (auto rock = Moon().scatter.TryRock(layer, face, x, y)) rocks.push_back(*rock);
    return rocks;
}

} // namespace

TEST(VaelScatterField, StrewsRocksButLeavesTheBaseFree) {
    for (int layer = 0; layer < Field::Layers; layer++) {
        EXPECT_GT(RocksAround(layer, Normalize(Vec3(0.3f, 1, 0.2f)), 100).size(), 5u);
        for (Vec3 centre : {Up, VaelStationSites::Others[0].Axis(), VaelStationSites::Others[1].Axis()}) {
            for (auto& rock : RocksAround(layer, centre, 60)) {
                float away = Distance(rock.direction, centre) * 2000;
                EXPECT_GT(away, layer == Field::Boulder ? 56 : 11.99f);
            }
        }
    }
}

TEST(VaelScatterField, KeepsTheGroundUnderBouldersFreeOfDust) {
    int covered = 0;
    for (auto& boulder : RocksAround(Field::Boulder, Normalize(Vec3(0.3f, 1, 0.2f)), 300)) {
        Vec3 side = sphere::Tangent(boulder.direction) * (boulder.width / 2000);
        EXPECT_TRUE(Moon().scatter.UnderBoulder(boulder.direction + side * 0.4f));
        EXPECT_FALSE(Moon().scatter.UnderBoulder(boulder.direction + side * 0.45f));
        EXPECT_EQ(Moon().Dust(boulder.direction), 0);
        EXPECT_FALSE(Moon().BareInLayer(boulder.direction));
        covered += Moon().DustAmount(boulder.direction, 0) > 0;
    }
    EXPECT_GT(covered, 10);
}
