#include "rules/regions/VaelRegionTable.h"
#include "engine/graphics/Texture.h"
#include "rules/regions/VaelRegions.h"
#include <algorithm>
#include <array>
#include <vector>

void VaelRegionTable::Build(const VaelRegions& grid, std::span<const Vec4> regions) {
    count = grid.Count();
    int rows = (count + RegionsPerRow - 1) / RegionsPerRow;
    std::vector<Vec4> layoutTexels(rows * RegionsPerRow * 2);
    std::vector<Vec2> stateTexels(rows * RegionsPerRow);
    for (int id = 0; id < count; id++) {
        auto neighbour = [&](int i) {
            return float(i < grid.NeighbourCount(id) ? grid.Neighbour(id, i) : id);
        };
        layoutTexels[id * 2] = Vec4(grid.Centers()[id], neighbour(4));
        layoutTexels[id * 2 + 1] = {neighbour(0), neighbour(1), neighbour(2), neighbour(3)};
        stateTexels[id] = {regions[id].w, neighbour(5)};
    }

    TextureInfo info{.width = 2 * RegionsPerRow,
                     .height = rows,
                     .format = TextureFormat::RGBA32F,
                     .filter = TextureFilter::Point};
    layout = std::make_shared<Texture>("Vael region layout", info, std::as_bytes(std::span(layoutTexels)));
    info.width = RegionsPerRow;
    info.format = TextureFormat::RG32F;
    state = std::make_shared<Texture>("Vael region completion", info, std::as_bytes(std::span(stateTexels)));
}

void VaelRegionTable::Sync(std::span<const Vec4> regions) {
    if (!state || int(regions.size()) != count) return;
    auto* texels = reinterpret_cast<const Vec2*>(state->Texels().data());
    for (int first = 0; first < count; first += RegionsPerRow) {
        std::array<Vec2, RegionsPerRow> row;
        std::copy_n(texels + first, RegionsPerRow, row.begin());
        bool changed = false;
        for (int i = 0; i < std::min(RegionsPerRow, count - first); i++) {
            float completion = regions[first + i].w;
            changed |= row[i].x != completion;
            row[i].x = completion;
        }
        if (changed) state->SetTexels(0, first / RegionsPerRow, RegionsPerRow, 1, std::span<const Vec2>(row));
    }
}

Vec4 VaelRegionTable::Size() const { return {RegionsPerRow, layout ? layout->Height() : 0, count, 0}; }
