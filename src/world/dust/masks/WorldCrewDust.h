#pragma once
#include "Game.h"
#include "services/crew/Machine.h"
#include "world/Topic.h"

#include <cstdint>
#include <deque>
#include <map>
#include <set>
#include <span>
#include <vector>

class VaelWorld;
struct WorldChunk;

/// Repairs a guest's ground, page by page, where strokes got lost: the host sends checksums of pages that
/// changed, and the guest requests those that differ from its own. A page from the host only ever removes
/// dust. Owned by the world; main thread only.
class WorldCrewDust : public Topic {
public:
    explicit WorldCrewDust(VaelWorld& world) : world(world) {}

    /// A page of a chunk's clean mask.
    struct Page {
        int32_t chunk = 0;
        int16_t key = 0;
        auto operator<=>(const Page&) const = default;
        template <class V> void Visit(V& v) { v(chunk, key); }
    };
    struct Sum {
        Page page;
        uint64_t sum = 0;
        template <class V> void Visit(V& v) { v(page, sum); }
    };

    void Listen() override;
    void Step() override;

private:
    // The host's side
    void TellSums();
    void TellLately(Machine comesBack);
    void Collect(WorldChunk& chunk);
    void Serve();
    /// Compresses a page for a guest. Returns false if the chunk's saved state must be read first.
    bool Pack(const Page& page, std::vector<uint8_t>& packed);

    // A guest's side
    void Hear(std::span<const Sum> sums);
    void Compare(const Sum& sum);
    void Ask();
    void Take();
    bool CleanDown(const Page& page, const std::vector<uint8_t>& dust);

    bool Known(const Page& page) const;

    VaelWorld& world;
    std::map<int, int> told; ///< by chunk: its revision when its checksums were last collected
    std::vector<Sum> sums;
    struct Told {
        double at; ///< when the checksum was collected; unscaled time
        Sum sum;
    };
    std::deque<Told> lately; ///< checksums of the last minutes, kept for crewmates whose connection broke
    bool hadCrew = false;
    double nextSums = 0, nextAsk = 0;
    struct Wish {
        Machine from;
        Page page;
        double since;
    };
    std::deque<Wish> wishes;

    /// By chunk and page: checksums to compare once the chunk's saved state is loaded.
    std::map<int, std::map<int16_t, uint64_t>> later;
    std::deque<Page> wanted;
    std::map<Page, double> asked; ///< when each page was requested; infinite while it is still in `wanted`
    std::deque<std::pair<Page, std::vector<uint8_t>>> arrived;
};
