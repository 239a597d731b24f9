#include "world/dust/banks/VaelDustBankGeometry.h"
#include "world/dust/masks/ChunkCells.h"
#include <benchmark/benchmark.h>

namespace {

/// Makes the dust banks along a winding path that a brush has swept through one page of a chunk's clean mask,
/// on flat ground.
void BankOfAPage(benchmark::State& state) {
    std::vector<Vec3> positions;
    for (int i = 0; i < 49 * 49; i++) positions.push_back(Vec3(float(i % 49), 0, float(i / 49)) * 8.0f);
    std::vector<Vec3> normals(positions.size(), Up);
    std::vector<Vec4> colours(positions.size(), Vec4(1, 1, 1, 0.1f));
    VaelDustBankGeometry::Ground ground{positions, normals, colours, 48, {2, 4, 4}, {8}};

    auto page = std::make_shared<DustPage>();
    for (int i = 0; i < int(page->size()); i++) {
        float x = float(i % 257), middle = 128 + 60 * std::sin(x / 40);
        (*page)[i] = DustByte((std::abs(float(i / 257) - middle) - 30) / 8);
    }
    std::vector<VaelPageSnapshot> pages{{DustPageKey(5, 5), page}};
    for (auto _ : state) {
        benchmark::DoNotOptimize(VaelDustBankGeometry::Extract(DustPageMap(pages), ground, pages[0].key));
    }
}
BENCHMARK(BankOfAPage)->Unit(benchmark::kMicrosecond);

} // namespace
