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

/// Finds what has gone astray between the host and a guest, slowly and for good: the host tells the sums of
/// all records, one kind a second, and a guest whose own sums stay different lists what it has. The host then
/// tells it again what differs. Owned by the world; main thread only.
class WorldCrewTruth : public Topic {
public:
    static constexpr int Parts = 64;

    /// What takes part: things that are the same on all machines, known by numbers. A number's part is its
    /// remainder by `Parts`.
    struct Kind {
        std::function<uint64_t(int part)> sum;                     ///< over all things of a part
        std::function<std::map<int32_t, uint64_t>(int part)> rows; ///< each of them with a sum of its own
        /// Lets one guest know how some of them stand, also those that are gone.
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
    // The host's
    int turn = 0;
    double nextSums = 0;
    std::map<Machine, double> answered; ///< until when a guest has had a share of answers
    // A guest's
    struct Doubt {
        double since, asked = -1e9;
    };
    std::map<Place, Doubt> doubts;
    std::set<Place> wanted;
    double nextAsk = 0;
};
