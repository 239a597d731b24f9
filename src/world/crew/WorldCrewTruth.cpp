#include "world/crew/WorldCrewTruth.h"
#include "engine/core/Time.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"

namespace {

constexpr double SumsEvery = 1, Patience = 4, AskAgain = 10; // seconds; most differences are on their way
constexpr int MostRows = 100'000;
constexpr int MostTold = 256; // at once; the rest follows in the next round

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

/// What a guest has in a part that differs.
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
    world.crew.Hears<Mine>([this](auto&, auto& told) { Answer(told); });
}

void WorldCrewTruth::Step() {
    if (kinds.empty() || !world.crew.Connected() || !world.crew.IsHost() || Time::Unscaled() < nextSums)
        return;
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
        std::pair place(int(host.kind), part);
        if (kind.sum(part) == host.sums[size_t(part)]) {
            doubts.erase(place);
            continue;
        }
        Doubt& doubt = doubts.try_emplace(place, Doubt{now}).first->second;
        if (now - doubt.since < Patience || now - doubt.asked < AskAgain) continue;
        doubt.asked = now;
        world.crew.Send(Mine{host.kind, uint8_t(part), kind.rows(part)});
    }
}

void WorldCrewTruth::Answer(const Mine& guest) {
    if (guest.kind >= kinds.size()) return;
    const Kind& kind = kinds[guest.kind];
    std::map<int32_t, uint64_t> own = kind.rows(guest.part);
    std::vector<int32_t> differ;
    for (auto [id, hash] : own) {
        auto his = guest.rows.find(id);
        if (his == guest.rows.end() || his->second != hash) differ.push_back(id);
    }
    for (auto [id, hash] : guest.rows) {
        if (id % Parts == guest.part && !own.contains(id)) differ.push_back(id);
    }
    if (differ.size() > MostTold) differ.resize(MostTold);
    for (int32_t id : differ) kind.tell(id);
}
