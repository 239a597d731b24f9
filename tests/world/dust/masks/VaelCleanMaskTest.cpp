#include "world/dust/masks/VaelCleanMask.h"

#include "engine/core/InvalidData.h"
#include "engine/core/Time.h"
#include "engine/graphics/ShaderValues.h"
#include "engine/graphics/Texture.h"
#include "rules/records/VaelChunkSnapshot.h"
#include <gtest/gtest.h>

namespace {

using Brush = VaelCleanMask::Brush;
using CellRun = VaelCleanMask::Run;
constexpr int Size = VaelCleanMask::PageSize, Page = VaelCleanMask::PageCells;

/// Leaves the same dust in all cells of a rectangle.
Brush Flat(CellRect cells, uint8_t left) {
    return {.cells = cells, .remaining = [left](CellRun run, uint8_t* remaining) {
                std::fill_n(remaining, run.count, left);
            }};
}

uint8_t RawAt(const VaelCleanMask& mask, int x, int y) {
    uint8_t cell;
    mask.ReadRaw(x, y, {&cell, 1});
    return cell;
}
float VisibleAt(const VaelCleanMask& mask, int x, int y) {
    return mask.Sample(float(x) / ChunkCells::PerAxis, float(y) / ChunkCells::PerAxis);
}

/// The dust and the fade of a cell, as the ground's shader reads them.
struct Shown {
    float dust = 1;
    VaelCleanMask::Fade fade = 0;

    Shown(const VaelCleanMask& mask, int x, int y) {
        ShaderValues values;
        mask.Bind(values);
        if (values.GetInt("_Swept") != 2) return;
        int px = x / Page, py = y / Page;
        Vec2 places = Texel<Vec2>(*values.GetTexture("_CleanPageLookup"), px, py, 0);
        if (places.x == 0) return;
        int slot = int(places.x) - 1, left = slot % 2 * Size, bottom = slot / 2 % 2 * Size;
        x -= px * Page;
        y -= py * Page;
        dust = float(Texel<uint8_t>(*values.GetTexture("_CleanPages"), left + x, bottom + y, slot / 4)) / 255;
        if (places.y > 0)
            fade = Texel<VaelCleanMask::Fade>(*values.GetTexture("_CleanAnimation"), x, y, int(places.y) - 1);
    }

    template <class T> static T Texel(const Texture& texture, int x, int y, int layer) {
        return reinterpret_cast<const T*>(texture.Texels(layer).data())[y * texture.Width() + x];
    }
};

} // namespace

TEST(VaelCleanMask, OnlyEverLosesDust) {
    VaelCleanMask mask;
    EXPECT_EQ(mask.Paint(Flat({10, 10, 20, 20}, 255)), 0);
    EXPECT_EQ(mask.PageCount(), 0);
    EXPECT_EQ(mask.Sample(0.5f, 0.5f), 1);

    EXPECT_EQ(mask.Paint(Flat({10, 10, 20, 20}, 100)), 121);
    EXPECT_EQ(mask.Paint(Flat({10, 10, 20, 20}, 150)), 0);
    EXPECT_EQ(RawAt(mask, 15, 15), 100);

    Brush dose = Flat({10, 10, 20, 20}, 0);
    dose.removal = 30;
    mask.Paint(dose);
    EXPECT_EQ(RawAt(mask, 15, 15), 70);
    EXPECT_EQ(mask.ChangedCells(), (CellRect{9, 9, 21, 21}));

    mask.PaintProcessed(Flat({10, 10, 20, 20}, 5));
    EXPECT_EQ(RawAt(mask, 15, 15), 70);
    EXPECT_FLOAT_EQ(VisibleAt(mask, 15, 15), 5 / 255.0f);
}

// Cells where pages meet are stored in each of these pages: all copies must agree, and their dust must count
// once.
TEST(VaelCleanMask, PaintsAcrossPagesAsIfTheyWereOne) {
    VaelCleanMask mask;
    CellRect cells{Page - 3, 2 * Page - 2, Page + 4, 2 * Page + 5};
    float weight = 0, removed = 0;
    Brush brush{.cells = cells};
    brush.remaining = [](CellRun run, uint8_t* remaining) {
        for (int i = 0; i < run.count; i++) remaining[i] = uint8_t((run.x + i + run.y) % 200);
    };
    brush.admit = [&](CellRun run, const uint8_t* visible, uint8_t* remaining) {
        for (int i = 0; i < run.count; i++) {
            weight += run.Weight(i);
            removed += run.Weight(i) * float(visible[i] - remaining[i]);
        }
    };
    mask.Paint(brush);

    EXPECT_EQ(mask.PageCount(), 4);
    EXPECT_EQ(weight, cells.Width() * cells.Height());
    float expected = 0;
    for (int y = cells.y0; y <= cells.y1; y++) {
        for (int x = cells.x0; x <= cells.x1; x++) expected += float(255 - (x + y) % 200);
    }
    EXPECT_EQ(removed, expected);

    const DustPage &left = *mask.PageRaw(64), &right = *mask.PageRaw(65), &above = *mask.PageRaw(128);
    for (int i = 0; i < Size; i++) {
        EXPECT_EQ(left[i * Size + Page], right[i * Size]);
        EXPECT_EQ(left[Page * Size + i], above[i]);
    }
    uint8_t row[4];
    mask.ReadRaw(cells.x0, 2 * Page, row);
    for (int i = 0; i < 4; i++) EXPECT_EQ(row[i], (cells.x0 + 2 * i + 2 * Page) % 200);
}

TEST(VaelCleanMask, LeavesWhatIsNotAdmitted) {
    VaelCleanMask mask;
    Brush brush = Flat({0, 0, 9, 0}, 0);
    brush.admit = [](CellRun, const uint8_t* visible, uint8_t* remaining) {
        remaining[3] = visible[3];
        remaining[4] = 200;
    };
    EXPECT_EQ(mask.Paint(brush), 9);
    EXPECT_EQ(VisibleAt(mask, 3, 0), 1);
    EXPECT_EQ(RawAt(mask, 4, 0), 200);
    EXPECT_EQ(RawAt(mask, 5, 0), 0);

    VaelCleanMask refused;
    brush.admit = [](CellRun run, const uint8_t* visible, uint8_t* remaining) {
        std::copy_n(visible, run.count, remaining);
    };
    EXPECT_EQ(refused.Paint(brush), 0);
    EXPECT_EQ(refused.PageCount(), 0);
}

TEST(VaelCleanMask, FadesFromWhatWasShown) {
    VaelCleanMask mask;
    mask.PrepareAnimation(10, 2);
    mask.Paint(Flat({0, 0, 20, 20}, 0));
    auto shown = [&](double now) { return mask.SampleVisual(0, 0, now); };
    EXPECT_EQ(shown(10), 1);
    EXPECT_FLOAT_EQ(shown(11), 0.5f);
    EXPECT_EQ(shown(12), 0);

    Brush more = Flat({30, 0, 40, 0}, 100);
    mask.PrepareAnimation(11, 2); // halfway through the first fade
    mask.Paint(more);
    EXPECT_FLOAT_EQ(shown(11), 0.5f);
    more = Flat({50, 0, 50, 0}, 0);
    more.fades = false;
    mask.Paint(more);
    EXPECT_EQ(mask.SampleVisual(50.0f / ChunkCells::PerAxis, 0, 11), 0);

    mask.PrepareAnimation(20, 2);
    EXPECT_EQ(shown(20), 0);
}

TEST(VaelCleanMask, KeepsSnapshotsAsTheyWere) {
    VaelCleanMask mask;
    mask.Paint(Flat({0, 0, 300, 0}, 9));
    VaelChunkSnapshot saved{.pages = mask.SnapshotPages()};
    ASSERT_EQ(saved.pages.size(), 2u);
    mask.Paint(Flat({0, 0, 10, 0}, 0));
    EXPECT_EQ((*saved.pages[0].data)[5], 9);
    EXPECT_EQ((*saved.pages[0].raw)[5], 9);

    std::vector<VaelPageSnapshot> next = mask.SnapshotPages();
    EXPECT_NE(next[0].data, saved.pages[0].data);
    EXPECT_EQ(next[1].data, saved.pages[1].data) << "an unchanged page must be recognised by its array";

    auto restored = VaelCleanMask::Restore(saved);
    EXPECT_EQ(RawAt(*restored, 5, 0), 9);
    restored->Paint(Flat({0, 0, 10, 0}, 1));
    EXPECT_EQ((*saved.pages[0].data)[5], 9);
}

TEST(VaelCleanMask, TakesOverWhatSavingMadeSmaller) {
    VaelCleanMask mask;
    mask.Paint(Flat({0, 0, 1000, 0}, 9));
    VaelChunkSnapshot saved{.pages = mask.SnapshotPages()};
    saved.pages.pop_back();
    auto smaller = std::make_shared<DustPage>(*saved.pages[1].data);
    smaller->fill(255);
    saved.pages[1] = {1, smaller, smaller, true};
    EXPECT_EQ(mask.Adopt(saved), 2);
    EXPECT_EQ(mask.PageCount(), 3);
    EXPECT_EQ(RawAt(mask, 5, 0), 9);
    EXPECT_EQ(RawAt(mask, 300, 0), 255);
    EXPECT_EQ(mask.PageSum(1), VaelCleanMask::BlankSum);
}

TEST(VaelCleanMask, RefusesPagesThatCannotBe) {
    VaelPageSnapshot good{0, std::make_shared<DustPage>(), std::make_shared<DustPage>()};
    auto with = [&](int key) {
        VaelPageSnapshot page = good;
        page.key = key;
        return VaelChunkSnapshot{.pages = {good, page}};
    };
    VaelCleanMask mask;
    for (int key : {-1, 0, 4096}) {
        EXPECT_THROW(VaelCleanMask::Restore(with(key)), InvalidData) << key;
        EXPECT_THROW(mask.Adopt(with(key)), InvalidData) << key;
    }
    EXPECT_NO_THROW(VaelCleanMask::Restore(with(4095)));
    EXPECT_THROW(VaelCleanMask::Restore({.pages = {{7, good.data, nullptr}}}), InvalidData);
}

TEST(VaelCleanMask, TellsCrewmatesWhichPagesChanged) {
    EXPECT_EQ(VaelCleanMask::Sum({}), 0xcbf29ce484222325);
    DustPage blank;
    blank.fill(255);
    EXPECT_EQ(VaelCleanMask::Sum(blank), VaelCleanMask::BlankSum);

    VaelCleanMask mask;
    EXPECT_EQ(mask.PageSum(2), VaelCleanMask::BlankSum);
    mask.Paint(Flat({600, 0, 600, 0}, 9));
    uint64_t before = mask.PageSum(2);
    EXPECT_NE(before, VaelCleanMask::BlankSum);
    EXPECT_EQ(mask.TakeChangedPages(), std::vector<int>{2});
    mask.PaintProcessed(Flat({600, 0, 600, 0}, 1));
    EXPECT_EQ(mask.TakeChangedPages(), std::vector<int>{});
    EXPECT_EQ(mask.PageSum(2), before);
    mask.Paint(Flat({600, 0, 600, 0}, 2));
    EXPECT_NE(mask.PageSum(2), before);
}

TEST(VaelCleanMask, KnowsWhereDustIsLeft) {
    VaelCleanMask mask;
    mask.Paint(Flat({250, 250, 260, 260}, 0));
    auto part = [](float x0, float y0, float x1, float y1) {
        constexpr float Cell = 1.0f / ChunkCells::PerAxis;
        return Rect{x0 * Cell, y0 * Cell, (x1 - x0) * Cell, (y1 - y0) * Cell};
    };
    EXPECT_TRUE(mask.IsAreaClear(part(250, 250, 260, 260)));
    EXPECT_FALSE(mask.IsAreaClear(part(250, 250, 260.5f, 260)));
    EXPECT_FALSE(mask.IsAreaClear(part(-1, 250, 260, 260)));

    std::vector<std::pair<int, int>> dirty;
    auto add = [&](int x, int y) {
        dirty.emplace_back(x, y);
        return dirty.size() < 3;
    };
    EXPECT_TRUE(mask.VisitDirty(part(255, 259, 261, 259), add));
    EXPECT_FALSE(mask.VisitDirty(part(255, 259, 261, 261), add));
    EXPECT_EQ(dirty, (std::vector<std::pair<int, int>>{{261, 259}, {261, 259}, {261, 260}}));
}

TEST(VaelCleanMask, ShowsTheShaderWhatIsLeft) {
    Time::UseTestClock();
    Time::Reset();
    Time::BeginFrame(10);
    VaelCleanMask mask;
    auto expectShown = [&](const char* when) {
        mask.Upload();
        for (int page = 0; page < 20; page++) {
            for (int x : {page * Page + 3, page * Page + 200})
                EXPECT_EQ(Shown(mask, x, 5).dust, VisibleAt(mask, x, 5)) << when << " " << x;
        }
    };
    expectShown("untouched");
    mask.PrepareAnimation(Time::Now(), 0.5f);
    mask.Paint(Flat({100, 0, 17 * Page, 9}, 7)); // more pages than the textures hold at first
    expectShown("painted");
    EXPECT_EQ(Shown(mask, 300, 5).fade, 10u * 256 << 8 | 255) << "full dust fades from the tenth second on";

    mask.RemovePage(1);
    mask.RemovePage(3);
    expectShown("removed");
    Brush brush = Flat({3 * Page + 50, 3, 3 * Page + 250, 20}, 90);
    brush.fades = false;
    mask.Paint(brush);
    expectShown("page again");
    mask.DisposeGpu();
    expectShown("made anew");
}
