#pragma once
#include "Game.h"
#include "services/crew/Machine.h"
#include "world/Topic.h"

#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <span>
#include <vector>

class VaelWorld;

/// Finds and repairs whatever differs between the host's structures, belts, capsules and sections and a
/// guest's. Every second the host sends its checksums of one kind of thing. Where a guest's own checksum
/// stays different, the guest lists the things that it covers, and the host sends the state of those that
/// differ. Owned by the world; main thread only.
class WorldCrewTruth : public Topic {
public:
    static constexpr int Parts = 64;

    /// One kind of thing that is compared. Each thing has the same number on all computers. Things are
    /// divided into parts: a thing's part is the remainder of its number when divided by `Parts`.
    struct Kind {
        std::function<uint64_t(int part)> sum;                     ///< a part's checksum
        std::function<std::map<int32_t, uint64_t>(int part)> rows; ///< a part's things: number and checksum
        /// Sends one guest the current state of some things, even of those that were removed.
        std::function<void(std::span<const int32_t> ids, Machine to)> tell;
    };

    explicit WorldCrewTruth(VaelWorld& world) : world(world) {}
    void Compare(Kind kind) { kinds.push_back(std::move(kind)); }

    void Listen() override;
    void Step() override;

private:
    struct Sums;
    struct Mine;
    using Place = std::pair<int, int>; ///< kind and part

    void Hear(const Sums& host);
    void Ask();
    void Answer(Machine guest, const Mine& mine);

    VaelWorld& world;
    std::vector<Kind> kinds;
    // Used by the host
    int turn = 0;
    double nextSums = 0;
    /// Unscaled time until which a guest has used up its share of answers: each counts for `AskEvery`. If
    /// that is more than `AnswersAhead` from now, the guest gets none.
    std::map<Machine, double> answered;
    // Used by a guest
    struct Doubt {
        double since, asked = -1e9;
    };
    std::map<Place, Doubt> doubts;
    std::set<Place> wanted;
    double nextAsk = 0;
};
