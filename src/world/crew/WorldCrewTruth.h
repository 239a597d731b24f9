#pragma once
#include "Game.h"
#include "rules/records/Ids.h"
#include "world/Topic.h"
#include "world/crew/CrewRecords.h"

#include <cstdint>
#include <functional>
#include <map>
#include <vector>

class VaelWorld;

/// Finds what has gone astray between the host and a guest, slowly and for good: the host tells the sums of
/// his records, one kind a second, and a guest whose own sums stay different names what he has of them.
/// Whatever differs the host tells him anew. Owned by the world; main thread only.
class WorldCrewTruth : public Topic {
public:
    explicit WorldCrewTruth(VaelWorld& world) : world(world) {}

    /// A topic's records take part. `tell` lets all guests know how one of them stands, also one that is
    /// gone.
    template <class Record, class F> void Compare(const CrewRecords<Record>& records, F tell) {
        static_assert(CrewRecords<Record>::Sums == Parts);
        kinds.push_back({[&records](int part) { return records.Sum(part); },
                         [&records](int part) { return records.Part(part); },
                         [tell](int32_t id) { tell(decltype(Record::id)(id)); }});
    }

    void Listen() override;
    void Step() override;

private:
    static constexpr int Parts = 64;
    struct Kind {
        std::function<uint64_t(int part)> sum;
        std::function<std::map<int32_t, uint64_t>(int part)> rows;
        std::function<void(int32_t id)> tell;
    };
    struct Sums;
    struct Mine;

    void Hear(const Sums& host);
    void Answer(const Mine& guest);

    VaelWorld& world;
    std::vector<Kind> kinds;
    int turn = 0;
    double nextSums = 0;
    struct Doubt {
        double since, asked = -1e9;
    };
    std::map<std::pair<int, int>, Doubt> doubts; ///< a guest's, by kind and part
};
