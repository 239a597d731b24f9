#include "world/leisure/WorldMugs.h"
#include "engine/core/Time.h"
#include "engine/maths/Random.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/save/WorldProgress.h"

namespace {

constexpr size_t Remembered = 256; // so many removed mugs are remembered, and so many sent messages
constexpr int MostOfOne = 500;     // mugs that one crewmate may leave lying

struct MugTold {
    static constexpr CrewKind Kind{CrewMessage::Mug, Way::Crew};
    static constexpr float Fastest = 50; // for `velocity` in m/s, and for `spin` in radians per second
    enum class What : uint8_t { Drops, Rests, Taken } what = What::Drops;
    WorldMugs::Flight flight;

    template <class V> void Visit(V& v) {
        v(what, flight.mug, flight.velocity, flight.spin);
        v.Check(what <= What::Taken && Length(flight.velocity) <= Fastest && Length(flight.spin) <= Fastest,
                "Mug");
    }
};

} // namespace

void WorldMugs::Listen() {
    world.crew.Hears<MugTold>([this](const CrewSender& from, const MugTold& told) {
        WorldMugs::Flight flight = told.flight;
        bool known = all.contains(flight.mug.id);
        int& more = laid[from.machine];
        if (told.what == MugTold::What::Taken)
            more -= Remove(flight.mug.id);
        else if (told.what == MugTold::What::Rests && (known || more < MostOfOne))
            more += Store(flight.mug) && !known;
        else if (told.what == MugTold::What::Drops && flight.mug.Sound(world.settings.radius) && !known)
            Flung(flight, from.machine);
    });
    world.crew.Arrived.Add([this](Machine machine) { TellAgain(machine); });
}

/// Sends one computer, or the whole crew, where a mug lies now or that it has gone.
void WorldMugs::Tell(uint64_t id, Machine to) {
    const VaelFloorMug* mug = Find(id);
    MugTold word{mug ? MugTold::What::Rests : MugTold::What::Taken, {.mug = mug ? *mug : VaelFloorMug{id}}};
    if (to) return world.crew.SendTo(to, word);
    world.crew.Send(word);
    told.push_back({Time::Unscaled(), id});
    while (told.size() > Remembered) told.pop_front();
}

/// Sends again what a computer may have missed while it was disconnected.
void WorldMugs::TellAgain(Machine comesBack) {
    auto since = world.crew.MissedSince(comesBack);
    if (!since) return;
    for (const Told& word : told) {
        if (word.at >= *since) Tell(word.id, comesBack);
    }
}

const VaelFloorMug* WorldMugs::Find(uint64_t id) const {
    auto found = all.find(id);
    return found == all.end() ? nullptr : &found->second;
}

uint64_t WorldMugs::Drop(Flight flight) {
    do flight.mug.id = random::Bits();
    while (flight.mug.id == 0 || all.contains(flight.mug.id));
    world.crew.Send(MugTold{MugTold::What::Drops, flight});
    return flight.mug.id;
}

void WorldMugs::Rest(VaelFloorMug mug) {
    if (Store(mug)) Tell(mug.id);
}

void WorldMugs::Lay(VaelFloorMug mug) { Store(mug); }

bool WorldMugs::Take(uint64_t id) {
    if (!Remove(id)) return false;
    Tell(id);
    return true;
}

bool WorldMugs::Store(VaelFloorMug mug) {
    bool fits = all.size() < size_t(Most) || all.contains(mug.id);
    if (!mug.Sound(world.settings.radius) || !fits || std::ranges::count(gone, mug.id) > 0) return false;
    all[mug.id] = mug;
    world.progress.MarkDirty();
    Changed(mug.id);
    return true;
}

bool WorldMugs::Remove(uint64_t id) {
    gone.push_back(id);
    while (gone.size() > Remembered) gone.pop_front();
    if (all.erase(id) == 0) return false;
    world.progress.MarkDirty();
    Changed(id);
    return true;
}

void WorldMugs::Restore(const VaelLooseDustSnapshot& from) {
    all.clear();
    for (VaelFloorMug mug : from.mugs) {
        if (all.size() < size_t(Most) && mug.Sound(world.settings.radius)) all.try_emplace(mug.id, mug);
    }
    for (const VaelFloorMug& mug : from.mugs) Changed(mug.id);
}

void WorldMugs::Snapshot(VaelLooseDustSnapshot& to) const {
    to.mugs.clear();
    for (auto& [id, mug] : all) to.mugs.push_back(mug);
}
