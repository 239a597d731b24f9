#include "world/dust/banks/VaelDustBankGeometry.h"

#include "world/dust/banks/DustContour.h"
#include <algorithm>
#include <functional>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <map>

namespace {

using namespace VaelDustBankGeometry;

constexpr float ChunkSize = 400, Cell = ChunkSize / 16384, Thickness = 0.1f;

/// A flat chunk under 10 cm of dust.
struct FlatGround {
    std::vector<Vec3> positions, normals;
    std::vector<Vec4> colours;

    Ground Get(float thickness = Thickness) {
        positions.clear();
        for (int row = 0; row <= 4; row++) {
            for (int column = 0; column <= 4; column++)
                positions.push_back(Vec3(float(column), 0, float(row)) * (ChunkSize / 4));
        }
        normals.assign(25, Up);
        colours.assign(25, {1, 1, 1, thickness});
        return {positions, normals, colours, 4, {2, 4, 4}, {8}};
    }
};

/// A page of a chunk's mask. `dust` returns what is left in each cell, 0 to 255.
VaelPageSnapshot Page(int px, int py, const std::function<float(float x, float y)>& dust) {
    auto page = std::make_shared<DustPage>();
    for (int y = 0; y < 257; y++) {
        for (int x = 0; x < 257; x++)
            (*page)[y * 257 + x] =
                uint8_t(Clamp(dust(float(px * 256 + x), float(py * 256 + y)), 0.0f, 255.0f));
    }
    return {DustPageKey(px, py), page};
}

/// A cleaned disc with an edge a few cells wide.
auto Disc(Vec2 centre, float radius) {
    return [=](float x, float y) { return 127.5f + 40 * (Distance(centre, {x, y}) - radius); };
}

/// Counts the edges that have a triangle on one side only.
int OpenEdges(const MeshData& mesh) {
    std::map<std::pair<uint32_t, uint32_t>, int> uses;
    for (size_t i = 0; i < mesh.indices.size(); i += 3) {
        for (int k = 0; k < 3; k++) {
            uint32_t a = mesh.indices[i + k], b = mesh.indices[i + (k + 1) % 3];
            uses[std::minmax(a, b)] += a < b ? 1 : -1;
        }
    }
    return int(std::ranges::count_if(uses, [](const auto& edge) { return edge.second != 0; }));
}

TEST(DustContour, FollowsSaddlesByTheirMiddle) {
    // Four cells in a square: two opposite ones have more than half of the full dust, the others have less.
    // The two are connected if the average of all four is at least half of the full dust.
    struct Case {
        std::array<uint8_t, 4> dust; // lower left, lower right, upper left, upper right
        bool lowerLeftAlone;
    };
    for (auto [dust, alone] :
         {Case{{200, 0, 0, 200}, true}, {{255, 100, 100, 255}, false}, {{255, 0, 0, 255}, false}}) {
        DustPage page{};
        for (int i = 0; i < 4; i++) page[(100 + i / 2) * 257 + 100 + i % 2] = dust[i];
        auto lines = TraceDustContours(page, 0);
        EXPECT_EQ(lines.size(), alone ? 2u : 1u);
        for (const auto& line : lines) EXPECT_TRUE(line.closed);
    }
}

TEST(VaelDustBankGeometry, LeadsFromTheDustDownToTheCleanedGround) {
    FlatGround ground;
    Vec2 centre(5 * 256 + 120, 7 * 256 + 90);
    float radius = 40;
    std::vector<VaelPageSnapshot> pages{Page(5, 7, Disc(centre, radius))};
    MeshData bank = Extract(DustPageMap(pages), ground.Get(), pages[0].key);

    ASSERT_GT(bank.positions.size(), 9u * 12);
    EXPECT_EQ(bank.normals.size(), bank.positions.size());
    EXPECT_EQ(bank.colours.size(), bank.positions.size());
    EXPECT_EQ(bank.uvs.size(), bank.positions.size());
    EXPECT_EQ(bank.uvs2.size(), bank.positions.size());
    EXPECT_EQ(OpenEdges(bank), int(bank.positions.size()) / 9 * 2)
        << "a ring without gap, open at its two skirts";

    for (size_t ring = 0; ring < bank.positions.size(); ring += 9) {
        auto fromCentre = [&](Vec3 p) { return Distance(Vec2(p.x, p.z), centre * Cell); };
        Vec3 top = bank.positions[ring + 1], widest = bank.positions[ring + 4],
             foot = bank.positions[ring + 7];
        EXPECT_NEAR(top.y, 0, 1e-5f);
        EXPECT_NEAR(foot.y, -Thickness, 1e-5f);
        EXPECT_NEAR(fromCentre(top), radius * Cell, 0.003f);
        EXPECT_NEAR(fromCentre(widest), radius * Cell - 0.035f, 0.003f)
            << "it bulges onto the cleaned ground";
        // The bank has the texture of the dust behind its edge.
        EXPECT_GT(Distance(bank.uvs[ring] * 16384.0f, centre), radius + 0.5f);
    }
    // Every triangle faces the side to which its normals point.
    for (size_t i = 0; i < bank.indices.size(); i += 3) {
        uint32_t a = bank.indices[i], b = bank.indices[i + 1], c = bank.indices[i + 2];
        Vec3 face = Cross(bank.positions[b] - bank.positions[a], bank.positions[c] - bank.positions[a]);
        EXPECT_GE(Dot(face, bank.normals[a] + bank.normals[b] + bank.normals[c]), -1e-9f);
    }
}

TEST(VaelDustBankGeometry, MeetsTheNextPageWithoutGap) {
    FlatGround ground;
    auto dust = Disc({1024, 1024}, 60); // where the corners of four pages meet
    std::vector<VaelPageSnapshot> pages{Page(3, 3, dust), Page(4, 3, dust), Page(3, 4, dust),
                                        Page(4, 4, dust)};
    std::vector<Vec3> ends; // vertices at the pages' borders, where banks begin and end
    for (const auto& page : pages) {
        MeshData bank = Extract(DustPageMap(pages), ground.Get(), page.key);
        std::copy(bank.positions.begin(), bank.positions.begin() + 9, std::back_inserter(ends));
        std::copy(bank.positions.end() - 9, bank.positions.end(), std::back_inserter(ends));
    }
    for (Vec3 end : ends) EXPECT_EQ(std::ranges::count(ends, end), 2);
}

TEST(VaelDustBankGeometry, IsAbsentWhereThereIsNoEdgeOrNoDust) {
    FlatGround ground;
    for (float dust : {0.0f, 127.0f, 128.0f, 255.0f}) {
        std::vector<VaelPageSnapshot> pages{Page(0, 0, [=](float, float) { return dust; })};
        EXPECT_TRUE(Extract(DustPageMap(pages), ground.Get(), 0).positions.empty()) << dust;
    }
    std::vector<VaelPageSnapshot> pages{Page(0, 0, Disc({100, 100}, 40))};
    EXPECT_TRUE(Extract(DustPageMap(pages), ground.Get(0.0005f), 0).indices.empty());
}

TEST(VaelDustBankGeometry, RebuildsOnlyWhatChanged) {
    using testing::ElementsAre;
    FlatGround flat;
    Ground ground = flat.Get();
    Cache cache;
    DustPageSet active;
    active.set(DustPageKey(0, 0)).set(DustPageKey(1, 0)).set(DustPageKey(5, 5)).set(DustPageKey(9, 9));
    auto keys = [](const Batch& batch) {
        std::vector<int> keys;
        for (const auto& [key, bank] : batch.updates) keys.push_back(key);
        return keys;
    };

    std::vector<VaelPageSnapshot> pages{Page(0, 0, Disc({100, 100}, 20)), Page(1, 0, Disc({400, 100}, 20)),
                                        Page(5, 5, Disc({1400, 1400}, 20)),
                                        Page(7, 7, Disc({1900, 1900}, 20))};
    EXPECT_THAT(keys(UpdatePages(pages, ground, cache, active, nullptr)),
                ElementsAre(0, 1, DustPageKey(5, 5)));
    EXPECT_THAT(keys(UpdatePages(pages, ground, cache, active, nullptr)), ElementsAre());

    // A page that is all clean has no bank. The page beside it is rebuilt.
    pages[1] = Page(1, 0, [](float, float) { return 0; });
    Batch batch = UpdatePages(pages, ground, cache, active, nullptr);
    EXPECT_THAT(keys(batch), ElementsAre(0));
    EXPECT_THAT(batch.removed, ElementsAre(1));

    active.reset(DustPageKey(5, 5)); // no observer is near it any longer
    batch = UpdatePages(pages, ground, cache, active, nullptr);
    EXPECT_THAT(keys(batch), ElementsAre());
    EXPECT_THAT(batch.removed, ElementsAre(DustPageKey(5, 5)));
}

} // namespace
