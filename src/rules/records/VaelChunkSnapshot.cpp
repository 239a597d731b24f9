#include "rules/records/VaelChunkSnapshot.h"

static constexpr int PagesPerAxis = DustPagesPerAxis, PageSize = DustPageSize;
static constexpr int Step = DustPageCells / 2; // cells between two samples of the coarse picture

void VaelPageSnapshot::ShareLayers() {
    static const auto Clean = std::make_shared<const DustPage>(DustPage{});
    if (data != raw && *data == *raw) raw = data;
    if (data == raw && data != Clean && *data == *Clean) data = raw = Clean;
}

std::shared_ptr<const CoarseDust> VaelChunkSnapshot::SeenFromAfar() const {
    auto seen = std::make_shared<CoarseDust>();
    seen->fill(255);
    for (const VaelPageSnapshot& page : pages) {
        int px = page.key % PagesPerAxis, py = page.key / PagesPerAxis;
        // A page's last row and column belong to the next one, except for those on the chunk's border.
        int columns = px == PagesPerAxis - 1 ? 3 : 2, rows = py == PagesPerAxis - 1 ? 3 : 2;
        for (int y = 0; y < rows; y++) {
            for (int x = 0; x < columns; x++)
                (*seen)[size_t((py * 2 + y) * CoarseDustSide + px * 2 + x)] =
                    (*page.data)[size_t(y * Step * PageSize + x * Step)];
        }
    }
    return seen;
}

VaelChunkSnapshot VaelChunkSnapshot::FromAfar(int id, std::shared_ptr<const CoarseDust> seen) {
    VaelChunkSnapshot chunk{.id = id, .coarse = seen};
    for (int key = 0; key < PagesPerAxis * PagesPerAxis; key++) {
        auto at = [&](int x, int y) {
            x += key % PagesPerAxis * 2;
            y += key / PagesPerAxis * 2;
            return int((*seen)[size_t(y * CoarseDustSide + x)]);
        };
        bool touched = false;
        for (int i = 0; i < 9; i++) touched |= at(i % 3, i / 3) < 255;
        if (!touched) continue;

        auto page = std::make_shared<DustPage>();
        for (int i = 0; i < PageSize * PageSize; i++) {
            int x = i % PageSize, y = i / PageSize, column = x < Step ? 0 : 1, row = y < Step ? 0 : 1;
            int s = x - column * Step, t = y - row * Step;
            int first = at(column, row) * (Step - s) + at(column + 1, row) * s;
            int second = at(column, row + 1) * (Step - s) + at(column + 1, row + 1) * s;
            (*page)[size_t(i)] = uint8_t((first * (Step - t) + second * t) / (Step * Step));
        }
        chunk.pages.push_back({key, page, page});
        chunk.pages.back().ShareLayers();
    }
    return chunk;
}
