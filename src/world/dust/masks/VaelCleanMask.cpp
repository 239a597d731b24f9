#include "world/dust/masks/VaelCleanMask.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "rules/records/VaelChunkSnapshot.h"
#include "world/dust/masks/CellRow.h"
#include "world/dust/masks/CleanMaskTextures.h"
#include "world/dust/masks/FadeBuffers.h"
#include <algorithm>
#include <bitset>
#include <cstring>
#include <utility>

namespace {

constexpr uint8_t Untouched = 255;
constexpr auto RowOf = [](uint8_t dust) {
    std::array<uint8_t, VaelCleanMask::PageSize> row{};
    row.fill(dust);
    return row;
};
constexpr auto UntouchedRow = RowOf(Untouched), CleanRow = RowOf(0);
constexpr int MostCellsOfClearTest = 65536;
// Seconds until an unchanged page is prepared for the next save: by then it is hardly ever swept again.
constexpr double CalmSeconds = 2;

/// Returns a page's array for writing, copied first if a snapshot shares it.
uint8_t* Writable(std::shared_ptr<DustPage>& bytes, bool& shared) {
    if (shared) {
        bytes = std::make_shared<DustPage>(*bytes);
        shared = false;
    }
    return bytes->data();
}

constexpr double FadeTicks = 256; // per second
int FadeAge(VaelCleanMask::Fade fade, uint32_t tick) { return int((tick - (fade >> 8)) & 0xFFFFFF); }

/// The share of full dust that a cell shows at a tick. A fade takes `duration` ticks.
float Shown(VaelCleanMask::Fade fade, uint8_t dust, uint32_t tick, float duration) {
    float age = float(FadeAge(fade, tick)), from = float(fade & 0xFF), left = float(dust);
    bool over = (age >= duration) | (fade == 0);
    return (over ? left : from + (left - from) * Smoothstep(age / duration)) / 255;
}

/// Returns the keys of a saved chunk's pages. Throws if a page is invalid, since the file may come from
/// anywhere.
std::bitset<VaelCleanMask::PageKeys> CheckPages(const VaelChunkSnapshot& snapshot) {
    std::bitset<VaelCleanMask::PageKeys> keys;
    for (const VaelPageSnapshot& page : snapshot.pages) {
        bool valid = page.key >= 0 && page.key < VaelCleanMask::PageKeys && !keys[page.key];
        if (!valid || !page.data || !page.raw) throw InvalidData("Page key");
        keys.set(page.key);
    }
    return keys;
}

/// The pages along one axis that contain the cells `from` to `to`. A cell on a border is in both pages.
struct PageRange {
    int first, last;
    PageRange(int from, int to)
        : first(std::max(0, (from - 1) / VaelCleanMask::PageCells)),
          last(std::min(to / VaelCleanMask::PageCells, VaelCleanMask::PagesPerAxis - 1)) {}
};

} // namespace

struct VaelCleanMask::Page {
    std::shared_ptr<DustPage> data, raw;
    bool dataShared = false, rawShared = false; ///< a snapshot has the array too: copy before writing
    std::unique_ptr<FadePage> fades;            ///< freed by the first upload after the last fade
    double fadeUntil = 0;
    double calmSince = 0; ///< game time
    CellRect toUpload;    ///< the changed cells, within the page
    bool crewChanged = false;
    bool summed = false;
    uint64_t sum = 0;

    ~Page() { FadeBuffers::Return(fades, fadeUntil); }

    void Share(const VaelPageSnapshot& snapshot) {
        // The arrays aren't changed through these pointers: `Writable` copies them first.
        data = std::const_pointer_cast<DustPage>(snapshot.data);
        raw = std::const_pointer_cast<DustPage>(snapshot.raw);
        dataShared = rawShared = true;
    }

    /// Prepares the page for a snapshot: its arrays are shared from now on, and equal layers kept only once.
    void Settle() {
        if (dataShared && rawShared) return; // nothing was cleaned since the last time
        VaelPageSnapshot snapshot{0, data, raw};
        snapshot.ShareLayers();
        Share(snapshot);
    }

    void Take(const VaelPageSnapshot& snapshot) {
        Share(snapshot);
        summed = false;
        FadeBuffers::Return(fades, fadeUntil);
        toUpload = {0, 0, PageSize - 1, PageSize - 1};
    }
};

VaelCleanMask::VaelCleanMask() = default;
VaelCleanMask::~VaelCleanMask() = default;

int VaelCleanMask::Paint(const Brush& brush) { return Apply(brush, false); }
int VaelCleanMask::PaintProcessed(const Brush& brush) { return Apply(brush, true); }

int VaelCleanMask::Apply(const Brush& brush, bool processed) {
    CellRect cells = brush.cells.Within(ChunkCells::All);
    if (cells.Empty()) return 0;
    PageRange columns(cells.x0, cells.x1);
    int lowered = 0, before = 0;
    for (int y = cells.y0; y <= cells.y1; y++) {
        PageRange rows(y, y);
        for (int py = rows.first; py <= rows.last; py++) {
            for (int px = columns.first; px <= columns.last; px++) {
                int first = std::max(cells.x0, px * PageCells),
                    last = std::min(cells.x1, (px + 1) * PageCells);
                lowered += Lower(px, py, {first, y, last - first + 1, before}, brush, processed);
                before += last - first + 1;
            }
        }
    }
    return lowered;
}

int VaelCleanMask::Lower(int px, int py, Run run, const Brush& brush, bool processed) {
    int key = py * PagesPerAxis + px;
    int index = (run.y - py * PageCells) * PageSize + run.x - px * PageCells;
    Page* page = pages[key].get();
    const uint8_t* raw = page ? page->raw->data() + index : UntouchedRow.data();
    const uint8_t* visible = page ? page->data->data() + index : UntouchedRow.data();
    const uint8_t* current = processed ? visible : raw;
    if (std::memcmp(current, CleanRow.data(), size_t(run.count)) == 0) return 0;

    CellRow left(current, run.count), target(raw, run.count), shown(visible, run.count);
    brush.remaining(run, target.cells);
    if (processed) target.Lower(left);
    if (brush.removal < Untouched)
        target.Each([&](int i) { return std::max(int(target.cells[i]), left.cells[i] - brush.removal); });
    CellSpan part = target.Difference(left);
    if (part.Empty()) return 0;
    run = {run.x + part.first, run.y, part.last - part.first + 1, run.before + part.first};
    if (brush.admit) brush.admit(run, shown.cells + part.first, target.cells + part.first);
    int lowered = left.Lower(target);
    if (lowered == 0) return 0;

    if (!page) page = &AddPage(key);
    if (!processed) {
        std::copy_n(left.cells, left.count, Writable(page->raw, page->rawShared) + index);
        page->crewChanged = true;
        page->summed = false;
    }
    if (shown.Lower(target) == 0) return lowered;
    if (brush.fades) StartFades(*page, index + part.first, run.count, target.cells + part.first);
    std::copy_n(shown.cells, shown.count, Writable(page->data, page->dataShared) + index);
    if (page->toUpload.Empty()) Follow(key);
    CellRect cells{run.x, run.y, run.x + run.count - 1, run.y};
    changed.Add(cells);
    page->toUpload.Add({cells.x0 - px * PageCells, run.y - py * PageCells, cells.x1 - px * PageCells,
                        run.y - py * PageCells});
    return lowered;
}

void VaelCleanMask::StartFades(Page& page, int index, int count, const uint8_t* target) {
    if (!page.fades) page.fades = FadeBuffers::Take(animationTime);
    const uint8_t* dust = page.data->data() + index;
    Fade* fades = page.fades->data() + index;
    uint32_t tick = FadeTick(animationTime);
    float duration = animationSeconds * float(FadeTicks);
    int fading = 0;
    for (int i = 0; i < count; i++) fading += FadeAge(fades[i], tick) < int(duration);
    for (int i = 0; fading == 0 && i < count; i++)
        fades[i] = target[i] < dust[i] ? tick << 8 | dust[i] : fades[i];
    for (int i = 0; fading > 0 && i < count; i++) {
        uint32_t shown = DustByte(Shown(fades[i], dust[i], tick, duration));
        fades[i] = target[i] < dust[i] ? tick << 8 | shown : fades[i];
    }
    page.fadeUntil = animationTime + animationSeconds;
}

uint32_t VaelCleanMask::FadeTick(double now) { return uint32_t(int64_t(now * FadeTicks)) & 0xFFFFFF; }

void VaelCleanMask::PrepareAnimation(double now, float seconds) {
    animationTime = now;
    animationSeconds = std::max(seconds, 0.0f);
}

VaelCleanMask::Page& VaelCleanMask::AddPage(int key) {
    auto page = std::make_unique<Page>();
    page->data = std::make_shared_for_overwrite<DustPage>();
    page->data->fill(Untouched);
    page->raw = std::make_shared<DustPage>(*page->data);
    pages[key] = std::move(page);
    pageCount++;
    return *pages[key];
}

template <class Value> float VaelCleanMask::Blend(float u, float v, Value value) const {
    float x = Clamp01(u) * PagesPerAxis, y = Clamp01(v) * PagesPerAxis;
    int px = std::min(int(x), PagesPerAxis - 1), py = std::min(int(y), PagesPerAxis - 1);
    const Page* page = pages[py * PagesPerAxis + px].get();
    if (!page) return 1;
    x = (x - float(px)) * PageCells;
    y = (y - float(py)) * PageCells;
    int x0 = int(x), x1 = std::min(x0 + 1, PageCells), y0 = int(y), y1 = std::min(y0 + 1, PageCells);
    auto row = [&](int j) {
        return Lerp(value(*page, j * PageSize + x0), value(*page, j * PageSize + x1), x - float(x0));
    };
    return Lerp(row(y0), row(y1), y - float(y0));
}

float VaelCleanMask::Sample(float u, float v) const {
    return Blend(u, v, [](const Page& page, int index) { return float((*page.data)[index]) / 255; });
}
float VaelCleanMask::SampleRaw(float u, float v) const {
    return Blend(u, v, [](const Page& page, int index) { return float((*page.raw)[index]) / 255; });
}
float VaelCleanMask::SampleVisual(float u, float v, double now) const {
    return Blend(u, v, [&](const Page& page, int index) {
        return Shown(page.fades ? (*page.fades)[index] : Fade(), (*page.data)[index], FadeTick(now),
                     animationSeconds * float(FadeTicks));
    });
}

void VaelCleanMask::ReadRaw(int x, int y, std::span<uint8_t> out) const {
    int py = std::min(y / PageCells, PagesPerAxis - 1);
    while (!out.empty()) {
        int px = std::min(x / PageCells, PagesPerAxis - 1), left = px * PageCells;
        size_t count = std::min(out.size(), size_t((left + PageCells - x) / 2 + 1));
        if (const Page* page = pages[py * PagesPerAxis + px].get()) {
            const uint8_t* cells = page->raw->data() + (y - py * PageCells) * PageSize + x - left;
            for (size_t i = 0; i < count; i++) out[i] = cells[2 * i];
        } else {
            std::fill_n(out.begin(), count, Untouched);
        }
        x += int(2 * count);
        out = out.subspan(count);
    }
}

bool VaelCleanMask::IsAreaClear(const Rect& part) const {
    CellRect cells = ChunkCells::Covering(part);
    if (part.x < 0 || part.y < 0 || part.Right() > 1 || part.Top() > 1) return false;
    if (int64_t(cells.Width()) * cells.Height() > MostCellsOfClearTest) return false;
    return VisitDirty(part, [](int, int) { return false; });
}

bool VaelCleanMask::VisitDirty(const Rect& part, const std::function<bool(int x, int y)>& dirty) const {
    CellRect cells = ChunkCells::Covering(part).Within(ChunkCells::All);
    for (int y = cells.y0; y <= cells.y1; y++) {
        int py = std::min(y / PageCells, PagesPerAxis - 1);
        for (int x = cells.x0; x <= cells.x1; x++) {
            int px = std::min(x / PageCells, PagesPerAxis - 1);
            const Page* page = pages[py * PagesPerAxis + px].get();
            bool clean = page && (*page->data)[(y - py * PageCells) * PageSize + x - px * PageCells] == 0;
            if (!clean && !dirty(x, y)) return false;
        }
    }
    return true;
}

uint64_t VaelCleanMask::Sum(std::span<const uint8_t> bytes) {
    constexpr uint64_t Start = 0xcbf29ce484222325, Prime = 0x100000001b3;
    uint64_t sum = Start;
    size_t i = 0;
    for (; i + 8 <= bytes.size(); i += 8) {
        uint64_t word;
        std::memcpy(&word, &bytes[i], 8);
        sum = (sum ^ word) * Prime;
        sum ^= sum >> 29;
    }
    for (; i < bytes.size(); i++) sum = (sum ^ bytes[i]) * Prime;
    return sum;
}

uint64_t VaelCleanMask::PageSum(int key) {
    Page* page = pages[key].get();
    if (!page) return BlankSum;
    if (!page->summed) {
        page->sum = Sum(*page->raw);
        page->summed = true;
    }
    return page->sum;
}

const DustPage* VaelCleanMask::PageRaw(int key) const { return pages[key] ? pages[key]->raw.get() : nullptr; }

std::vector<int> VaelCleanMask::Pages() const {
    std::vector<int> keys;
    for (int key = 0; key < PageKeys; key++) {
        if (pages[key]) keys.push_back(key);
    }
    return keys;
}

std::vector<int> VaelCleanMask::TakeChangedPages() {
    std::vector<int> keys;
    for (int key = 0; key < PageKeys; key++) {
        if (pages[key] && std::exchange(pages[key]->crewChanged, false)) keys.push_back(key);
    }
    return keys;
}

std::vector<VaelPageSnapshot> VaelCleanMask::SnapshotPages() {
    std::vector<VaelPageSnapshot> snapshots;
    snapshots.reserve(pageCount);
    for (int key = 0; key < PageKeys; key++) {
        Page* page = pages[key].get();
        if (!page) continue;
        page->Settle();
        snapshots.push_back({key, page->data, page->raw});
    }
    return snapshots;
}

std::unique_ptr<VaelCleanMask> VaelCleanMask::Restore(const VaelChunkSnapshot& snapshot) {
    CheckPages(snapshot);
    auto mask = std::make_unique<VaelCleanMask>();
    for (const VaelPageSnapshot& saved : snapshot.pages) {
        mask->pages[saved.key] = std::make_unique<Page>();
        mask->pages[saved.key]->Take(saved);
        mask->pageCount++;
    }
    return mask;
}

int VaelCleanMask::Adopt(const VaelChunkSnapshot& snapshot) {
    std::bitset<PageKeys> kept = CheckPages(snapshot);
    int changes = 0;
    for (const VaelPageSnapshot& saved : snapshot.pages) {
        Page* page = pages[saved.key].get();
        if (!saved.compacted || !page) continue;
        Follow(saved.key);
        page->Take(saved);
        changes++;
    }
    return changes + PruneCompleted([&](int key) { return !kept[key]; });
}

int VaelCleanMask::PruneCompleted(const std::function<bool(int key)>& isCompleted) {
    int removed = 0;
    for (int key = 0; key < PageKeys; key++) {
        if (!pages[key] || !isCompleted(key)) continue;
        RemovePage(key);
        removed++;
    }
    return removed;
}

void VaelCleanMask::RemovePage(int key) {
    if (!pages[key]) return;
    pages[key].reset();
    pageCount--;
    removed.push_back(key);
}

void VaelCleanMask::Follow(int key) {
    if (std::find(lively.begin(), lively.end(), key) == lively.end()) lively.push_back(key);
}

void VaelCleanMask::Upload() {
    double now = Time::Now();
    if (!textures) {
        textures = std::make_unique<CleanMaskTextures>();
        lively = Pages();
    }
    std::vector<CleanMaskTextures::Change> changes;
    for (int key : std::exchange(removed, {})) changes.push_back({key});
    for (int key : std::exchange(lively, {})) {
        Page* page = pages[key].get();
        if (!page) continue;
        if (page->fadeUntil < now) FadeBuffers::Return(page->fades, page->fadeUntil);
        if (page->fades) {
            lively.push_back(key);
        } else {
            page->calmSince = now;
            calm.emplace_back(now, key);
        }
        changes.push_back({key, std::exchange(page->toUpload, {}), page->data.get(), page->fades.get()});
    }
    textures->Update(changes);
    SettleCalm(now);
}

/// Prepares some pages that are no longer changing for the next snapshot, so that a save has less to do in
/// its frame.
void VaelCleanMask::SettleCalm(double now) {
    constexpr int MostAtOnce = 4;
    for (int settled = 0; settled < MostAtOnce && !calm.empty(); calm.pop_front()) {
        auto [since, key] = calm.front();
        if (now < since + CalmSeconds) return;
        Page* page = pages[key].get();
        if (page && !page->fades && page->calmSince == since) {
            page->Settle();
            settled++;
        }
    }
}

void VaelCleanMask::Bind(ShaderValues& values) const {
    if (textures && pageCount > 0)
        textures->Bind(values, animationSeconds);
    else
        CleanMaskTextures::BindNone(values);
}

void VaelCleanMask::DisposeGpu() { textures.reset(); }
