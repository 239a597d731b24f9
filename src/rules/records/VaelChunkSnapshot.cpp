#include "rules/records/VaelChunkSnapshot.h"

static constexpr int PagesPerAxis = 64, PageCells = 256, PageSize = PageCells + 1;

void VaelPageSnapshot::ShareLayers() {
    static const auto Clean = std::make_shared<const DustPage>(DustPage{});
    if (data != raw && *data == *raw) raw = data;
    if (data == raw && data != Clean && *data == *Clean) data = raw = Clean;
}

std::shared_ptr<const CoarseDust> VaelChunkSnapshot::SeenFromAfar() const {
    constexpr int Step = PageCells / 2; // cells from point to point
    auto seen = std::make_shared<CoarseDust>();
    seen->fill(255);
    for (const VaelPageSnapshot& page : pages) {
        int px = page.key % PagesPerAxis, py = page.key / PagesPerAxis;
        // A page's last row and column belong to the next one, but for those on the chunk's border.
        int columns = px == PagesPerAxis - 1 ? 3 : 2, rows = py == PagesPerAxis - 1 ? 3 : 2;
        for (int y = 0; y < rows; y++) {
            for (int x = 0; x < columns; x++)
                (*seen)[size_t((py * 2 + y) * CoarseDustSide + px * 2 + x)] =
                    (*page.data)[size_t(y * Step * PageSize + x * Step)];
        }
    }
    return seen;
}
