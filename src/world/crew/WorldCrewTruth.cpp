#include "world/crew/WorldCrewTruth.h"
#include "engine/core/Time.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"

#include <algorithm>

namespace {

// Seconds. The host sends checksums every `SumsEvery`. A guest that finds a difference waits for `Patience`
// before it asks, since most differences are just messages on their way, and asks again after `AskAgain`.
constexpr double SumsEvery = 1, Patience = 4, AskAgain = 10;
constexpr double AskEvery = 0.2;   // seconds between two questions, each about one part
constexpr double AnswersAhead = 3; // seconds' worth of questions that a guest may ask in one burst
constexpr int MostRows = 4096;     // the most records of a part that one message lists

} // namespace

struct WorldCrewTruth::Sums {
    static constexpr CrewKind Kind{CrewMessage::RecordSums, Way::FromHost};
    uint8_t kind = 0;
    std::vector<uint64_t> sums;
    template <class V> void Visit(V& v) {
        v(kind);
        v.List(sums, Parts, "Sums of records");
        v.Check(sums.size() == Parts, "Sums of records");
    }
};

/// Sent by a guest: what it has in a part that differs.
struct WorldCrewTruth::Mine {
    static constexpr CrewKind Kind{CrewMessage::RecordRows, Way::ToHost};
    uint8_t kind = 0, part = 0;
    std::map<int32_t, uint64_t> rows;
    template <class V> void Visit(V& v) {
        v(kind, part);
        v.List(rows, MostRows, "Own records", [&](uint64_t& hash) { v(hash); });
        v.Check(part < Parts, "Own records");
    }
};

void WorldCrewTruth::Listen() {
    world.crew.Hears<Sums>([this](auto&, auto& told) { Hear(told); });
    world.crew.Hears<Mine>([this](auto& from, auto& told) { Answer(from.machine, told); });
}

void WorldCrewTruth::Step() {
    if (kinds.empty() || !world.crew.Connected()) return;
    if (!world.crew.IsHost()) return Ask();
    if (Time::Unscaled() < nextSums) return;
    nextSums = Time::Unscaled() + SumsEvery;
    turn = (turn + 1) % int(kinds.size());
    Sums told{uint8_t(turn), {}};
    for (int part = 0; part < Parts; part++) told.sums.push_back(kinds[size_t(turn)].sum(part));
    world.crew.Send(told);
}

void WorldCrewTruth::Hear(const Sums& host) {
    if (host.kind >= kinds.size()) return;
    const Kind& kind = kinds[host.kind];
    double now = Time::Unscaled();
    for (int part = 0; part < Parts; part++) {
        Place place(host.kind, part);
        if (kind.sum(part) == host.sums[size_t(part)]) {
            doubts.erase(place);
            wanted.erase(place);
            continue;
        }
        Doubt& doubt = doubts.try_emplace(place, Doubt{now}).first->second;
        if (now - doubt.since < Patience || now - doubt.asked < AskAgain) continue;
        doubt.asked = now;
        wanted.insert(place);
    }
}

void WorldCrewTruth::Ask() {
    if (wanted.empty() || Time::Unscaled() < nextAsk) return;
    nextAsk = Time::Unscaled() + AskEvery;
    auto [kind, part] = *wanted.begin();
    wanted.erase(wanted.begin());
    Mine mine{uint8_t(kind), uint8_t(part), kinds[size_t(kind)].rows(part)};
    if (mine.rows.size() > size_t(MostRows))
        mine.rows.erase(std::next(mine.rows.begin(), MostRows), mine.rows.end());
    world.crew.Send(mine);
}

void WorldCrewTruth::Answer(Machine guest, const Mine& mine) {
    double now = Time::Unscaled(), &busy = answered[guest];
    if (mine.kind >= kinds.size() || busy > now + AnswersAhead) return;
    busy = std::max(busy, now) + AskEvery;
    const Kind& kind = kinds[mine.kind];
    std::map<int32_t, uint64_t> own = kind.rows(mine.part);
    std::vector<int32_t> differ;
    for (auto [id, hash] : own) {
        auto theirs = mine.rows.find(id);
        if (theirs == mine.rows.end() || theirs->second != hash) differ.push_back(id);
    }
    for (auto [id, hash] : mine.rows) {
        if (id >= 0 && id % Parts == mine.part && !own.contains(id)) differ.push_back(id);
    }
    if (differ.size() > size_t(MostRows)) differ.resize(size_t(MostRows));
    if (!differ.empty()) kind.tell(differ, guest);
}
