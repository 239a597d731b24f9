#include "rules/regions/VaelRegionGrid.h"

#include "engine/core/InvalidData.h"
#include "engine/resources/Resources.h"
#include "rules/regions/RegionGridGenerator.h"
#include <algorithm>
#include <cstring>
#include <functional>
#include <gtest/gtest.h>

namespace {

using namespace VaelRegionGrid;

std::vector<uint8_t> Table(int level) { return Write(Subdivision(level).vertices, level, 0); }

TEST(VaelRegionGrid, ReadsWhatItWrote) {
    auto centres = Subdivision(2).vertices;
    auto read = Read(Write(centres, 2, 30), 2);
    ASSERT_EQ(read.size(), 162u);
    for (size_t i = 0; i < read.size(); i++) EXPECT_LT(Distance(read[i], centres[i]), 1e-6f);
}

TEST(VaelRegionGrid, RefusesDamagedTables) {
    using Damage = std::function<void(std::vector<uint8_t>&)>;
    auto number = [](int offset, int value) {
        return Damage([=](std::vector<uint8_t>& table) { std::memcpy(&table[offset], &value, 4); });
    };
    std::pair<const char*, Damage> cases[] = {
        {"empty", [](auto& table) { table.clear(); }},
        {"only a head", [](auto& table) { table.resize(16); }},
        {"cut short", [](auto& table) { table.pop_back(); }},
        {"too long", [](auto& table) { table.push_back(0); }},
        {"another kind of file", number(0, 0x474e5089)},
        {"another level", number(4, 2)},
        {"a count beyond the file", number(8, 0x7fffffff)},
        {"a negative count", number(8, -1)},
        {"a centre that isn't a number", number(16, 0x7fc00000)},
        {"a centre without direction", [](auto& table) { std::fill_n(&table[16], 12, 0); }},
    };
    for (auto& [name, damage] : cases) {
        auto table = Table(1);
        damage(table);
        EXPECT_THROW(Read(table, 1), InvalidData) << name;
    }
}

// Saves refer to regions by their place in the shipped tables: the generator must still make the same tables.
TEST(VaelRegionGrid, ShipsTheTablesOfItsGenerator) {
    for (int level = 0; level <= 2; level++) {
        auto table = Write(Generate(Build(level), 3000, 0.2f, 0.8f), level, 3000);
        auto shipped = Resources::File("Vael/RegionGrid_L" + std::to_string(level));
        ASSERT_TRUE(shipped);
        EXPECT_TRUE(std::ranges::equal(table, shipped->Bytes())) << level;
    }
}

TEST(VaelRegionGrid, PlacesVerticesByEqualAreas) {
    auto topology = Build(3);
    auto centres = Generate(topology, 0, 0, 0);
    for (int corner = 0; corner < 12; corner++)
        EXPECT_EQ(centres[corner], Normalize(topology.midpoint[corner]));

    for (size_t v = 0; v < centres.size(); v++) {
        auto corner = [&](int i) { return DVec3(topology.midpoint[Ico[topology.face[v]][i]]); };
        DVec3 a = corner(0), b = corner(1), c = corner(2), p(centres[v]);
        double whole = SphericalArea(a, b, c);
        EXPECT_NEAR(SphericalArea(p, b, c) / whole, topology.wa[v], 1e-6);
        EXPECT_NEAR(SphericalArea(a, p, c) / whole, topology.wb[v], 1e-6);
    }
}

} // namespace
