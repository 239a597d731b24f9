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

/// Repairs the ground of guests page by page where strokes got lost: the host tells the sums of pages that
/// changed, and a guest asks for those that differ. A page of the host only ever makes ground cleaner. Owned
/// by the world; main thread only.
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
    /// False when it must be tried again later.
    bool Pack(const Page& page, std::vector<uint8_t>& packed);

    // A guest's side
    void Hear(std::span<const Sum> sums);
    void Compare(const Sum& sum);
    void Ask();
    void Take();
    bool CleanDown(const Page& page, const std::vector<uint8_t>& dust);

    bool Known(const Page& page) const;

    VaelWorld& world;
    std::map<int, int> told; ///< a chunk's revision when its sums were last taken
    std::vector<Sum> sums;
    struct Told {
        double at; ///< unscaled time
        Sum sum;
    };
    std::deque<Told> lately; ///< for those whose line has swallowed them
    bool hadCrew = false;
    double nextSums = 0, nextAsk = 0;
    struct Wish {
        Machine from;
        Page page;
        double since;
    };
    std::deque<Wish> wishes;

    std::map<int, std::map<int16_t, uint64_t>> later; ///< sums for chunks whose state isn't loaded
    std::deque<Page> wanted;
    std::map<Page, double> asked; ///< and when; those that wait to be asked for, too
    std::deque<std::pair<Page, std::vector<uint8_t>>> arrived;
};
