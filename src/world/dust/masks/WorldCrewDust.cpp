#include "world/dust/masks/WorldCrewDust.h"
#include "engine/core/Compression.h"
#include "engine/core/Time.h"
#include "services/crew/VaelCrew.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"

#include <limits>

namespace {

// Seconds between two rounds of checksums, and seconds for which a chunk must be unchanged to take part:
// until then, strokes may still be on their way. Only a chunk that is about to lose its mask doesn't wait.
constexpr double SumsEvery = 2, QuietSeconds = 5;
constexpr size_t MostSums = 4000; // in one message
constexpr double AskEvery = 0.5, AskAgain = 30;
constexpr double Waits = std::numeric_limits<double>::infinity(); // in `asked`: this page isn't requested yet
// Seconds for which sent checksums are kept, for crewmates who reconnect. They have less time than that to do
// so.
constexpr double RememberSeconds = 150;
constexpr size_t MostAsked = 32, MostWishes = 4096, MostArrived = 255;
// While this many requested pages haven't arrived, no more are requested: they would hold up all other
// messages on a slow connection.
constexpr size_t MostUnderWay = 64;
constexpr size_t PageBytes = size_t(VaelCleanMask::PageSize) * VaelCleanMask::PageSize;
constexpr size_t LargestPacked = 1 << 20;
// Per frame: the time for sending pages, and for repairing them.
constexpr double ServeMilliseconds = 1, TakeMilliseconds = 1.5;
// A page is repaired only if its surplus over the host's page is at least the dust of 1,500 untouched cells.
constexpr int LeastExcess = 1500 * 255;

struct DustSums {
    static constexpr CrewKind Kind{CrewMessage::DustSums, Way::FromHost};
    std::vector<WorldCrewDust::Sum> sums;
    template <class V> void Visit(V& v) { v.List(sums, int(MostSums), "Dust sums"); }
};
struct DustWanted {
    static constexpr CrewKind Kind{CrewMessage::DustWanted, Way::ToHost};
    std::vector<WorldCrewDust::Page> pages;
    template <class V> void Visit(V& v) { v.List(pages, int(MostAsked), "Wanted dust"); }
};
struct HostPage {
    static constexpr CrewKind Kind{CrewMessage::DustPages, Way::FromHost};
    WorldCrewDust::Page page;
    std::vector<uint8_t> packed; ///< empty if the host has no such page, or can't read it
    template <class V> void Visit(V& v) {
        v(page);
        v.List(packed, int(LargestPacked), "Dust page");
    }
};

} // namespace

void WorldCrewDust::Listen() {
    world.crew.Hears<DustSums>([this](auto&, auto& told) { Hear(told.sums); });
    world.crew.Hears<DustWanted>([this](auto& from, auto& told) {
        for (const Page& page : told.pages) {
            if (wishes.size() < MostWishes && Known(page))
                wishes.push_back({from.machine, page, Time::Unscaled()});
        }
    });
    world.crew.Hears<HostPage>([this](auto&, auto& told) {
        asked.erase(told.page);
        if (told.packed.empty() || !Known(told.page) || arrived.size() > MostArrived) return;
        auto dust = Decompress(told.packed, Packing::Deflate, PageBytes);
        if (dust.size() == PageBytes) arrived.emplace_back(told.page, std::move(dust));
    });
    world.dust.PuttingAway.Add([this](WorldChunk& chunk) {
        if (world.crew.IsHost() && hadCrew) Collect(chunk);
    });
    world.crew.Arrived.Add([this](Machine machine) {
        if (world.crew.IsHost()) return TellLately(machine);
        if (machine.netId != VaelCrew::HostId()) return;
        // The host's answers were lost with the connection, so these pages are requested again at once.
        for (auto& [page, at] : asked) at = at == Waits ? Waits : -AskAgain;
    });
    world.dust.Loaded.Add([this](WorldChunk& chunk) {
        auto waited = later.extract(chunk.id);
        if (waited.empty()) return;
        for (auto [key, sum] : waited.mapped()) Compare({{chunk.id, key}, sum});
    });
}

bool WorldCrewDust::Known(const Page& page) const {
    return page.chunk >= 0 && page.chunk < int(world.ground.Chunks().size()) && page.key >= 0 &&
           page.key < VaelCleanMask::PageKeys;
}

void WorldCrewDust::Step() {
    if (!world.crew.Connected()) return;
    hadCrew = true;
    if (!world.crew.IsHost()) {
        Take();
        return Ask();
    }
    Serve();
    if (Time::Unscaled() < nextSums) return;
    nextSums = Time::Unscaled() + SumsEvery;
    TellSums();
}

// The host

void WorldCrewDust::TellSums() {
    for (auto& chunk : world.ground.Chunks()) {
        if (sums.size() >= 2 * MostSums) break;
        if (chunk->cleaning.mask && Time::Now() - double(chunk->cleaning.lastChange) >= QuietSeconds)
            Collect(*chunk);
    }
    for (size_t i = 0; i < sums.size(); i += MostSums) {
        size_t end = std::min(sums.size(), i + MostSums);
        world.crew.Send(DustSums{{sums.begin() + ptrdiff_t(i), sums.begin() + ptrdiff_t(end)}});
    }
    sums.clear();
    while (!lately.empty() && lately.front().at < Time::Unscaled() - RememberSeconds) lately.pop_front();
}

void WorldCrewDust::TellLately(Machine comesBack) {
    auto since = world.crew.MissedSince(comesBack);
    if (!since) return;
    DustSums missed;
    auto tell = [&] {
        if (!missed.sums.empty()) world.crew.SendTo(comesBack, missed);
        missed.sums.clear();
    };
    for (const Told& told : lately) {
        if (told.at >= *since) missed.sums.push_back(told.sum);
        if (missed.sums.size() == MostSums) tell();
    }
    tell();
}

void WorldCrewDust::Collect(WorldChunk& chunk) {
    auto [known, isNew] = told.try_emplace(chunk.id, -1);
    if (!chunk.cleaning.mask || known->second == chunk.saving.revision) return;
    known->second = chunk.saving.revision;
    for (int key : chunk.cleaning.mask->TakeChangedPages()) {
        sums.push_back({{chunk.id, int16_t(key)}, chunk.cleaning.mask->PageSum(key)});
        lately.push_back({Time::Unscaled(), sums.back()});
    }
}

void WorldCrewDust::Serve() {
    Stopwatch spent;
    size_t left = wishes.size();
    for (bool any = false; left > 0 && (!any || spent.Milliseconds() < ServeMilliseconds); left--) {
        Wish wish = wishes.front();
        wishes.pop_front();
        if (Time::Unscaled() - wish.since > AskAgain) continue;
        HostPage answer{wish.page, {}};
        if (!Pack(wish.page, answer.packed)) {
            wishes.push_back(wish);
            continue;
        }
        world.crew.SendTo(wish.from, answer);
        any = true;
    }
}

bool WorldCrewDust::Pack(const Page& page, std::vector<uint8_t>& packed) {
    WorldChunk& chunk = *world.ground.Chunks()[size_t(page.chunk)];
    if (!chunk.cleaning.mask && chunk.saving.archived && !world.dust.Load(chunk, false)) return false;
    const auto* raw = chunk.cleaning.mask ? chunk.cleaning.mask->PageRaw(page.key) : nullptr;
    if (raw) packed = Compress({raw->data(), raw->size()}, Packing::Deflate);
    return true;
}

// A guest

void WorldCrewDust::Hear(std::span<const Sum> heard) {
    for (const Sum& sum : heard) {
        if (!Known(sum.page)) continue;
        const WorldChunk& chunk = *world.ground.Chunks()[size_t(sum.page.chunk)];
        if (chunk.cleaning.mask || !chunk.saving.archived)
            Compare(sum);
        else
            later[sum.page.chunk][sum.page.key] = sum.sum;
    }
}

void WorldCrewDust::Compare(const Sum& sum) {
    const WorldChunk& chunk = *world.ground.Chunks()[size_t(sum.page.chunk)];
    uint64_t own = chunk.cleaning.mask ? chunk.cleaning.mask->PageSum(sum.page.key) : VaelCleanMask::BlankSum;
    if (own != sum.sum && asked.try_emplace(sum.page, Waits).second) wanted.push_back(sum.page);
}

void WorldCrewDust::Ask() {
    // Pages that haven't arrived are requested again, since the host drops requests that it can't answer in
    // time.
    for (auto& [page, at] : asked) {
        if (Time::Unscaled() - at > AskAgain) {
            at = Waits;
            wanted.push_back(page);
        }
    }
    bool busy = asked.size() >= wanted.size() + MostUnderWay || arrived.size() > MostArrived;
    if (wanted.empty() || Time::Unscaled() < nextAsk || busy) return;
    nextAsk = Time::Unscaled() + AskEvery;
    auto end = wanted.begin() + ptrdiff_t(std::min(wanted.size(), MostAsked));
    for (auto page = wanted.begin(); page != end; ++page) asked[*page] = Time::Unscaled();
    world.crew.Send(DustWanted{{wanted.begin(), end}});
    wanted.erase(wanted.begin(), end);
}

void WorldCrewDust::Take() {
    Stopwatch spent;
    for (size_t left = arrived.size(); left > 0 && spent.Milliseconds() < TakeMilliseconds; left--) {
        auto [page, dust] = std::move(arrived.front());
        arrived.pop_front();
        if (!CleanDown(page, dust)) arrived.emplace_back(page, std::move(dust));
    }
}

/// Lowers a page to the dust that the host has, unless the two hardly differ. Returns false while the chunk's
/// saved state is being read.
bool WorldCrewDust::CleanDown(const Page& page, const std::vector<uint8_t>& dust) {
    WorldChunk& chunk = *world.ground.Chunks()[size_t(page.chunk)];
    if (!chunk.cleaning.mask && chunk.saving.archived && !world.dust.Load(chunk, false)) return false;
    const auto* own = chunk.cleaning.mask ? chunk.cleaning.mask->PageRaw(page.key) : nullptr;
    int excess = 0;
    for (size_t i = 0; i < dust.size(); i++) excess += std::max((own ? (*own)[i] : 255) - dust[i], 0);
    if (excess >= LeastExcess) world.strokes.LowerPage(page.chunk, page.key, dust);
    return true;
}
