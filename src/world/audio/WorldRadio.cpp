#include "world/audio/WorldRadio.h"
#include "engine/core/Time.h"
#include "rules/audio/RadioTimeline.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "services/crew/VaelSharedClock.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/save/WorldProgress.h"

namespace {

// Seconds that must pass between two messages, because a full queue makes them kilobytes long.
constexpr double TellEvery = 0.1;

struct Radio {
    static constexpr CrewKind Kind{CrewMessage::Radio, Way::FromHost};
    VaelRadioState state;
    template <class V> void Visit(V& v) { v(state); }
};

struct Request {
    static constexpr CrewKind Kind{CrewMessage::RadioRequest, Way::Action};
    VaelRadioCommand command;
    template <class V> void Visit(V& v) { v(command); }
};

} // namespace

const VaelRadioState& WorldRadio::State() {
    if (ready) return *state;
    ready = true;
    double now = VaelSharedClock::Now();
    if (state) {
        radio::Mend(*state);
        state->anchor = now; // the radio goes on from where it was saved
    } else {
        state.emplace();
    }
    if (state->queue.empty()) radio::Default(*state, now);
    return *state;
}

VaelRadioState::Moment WorldRadio::Now() {
    double now = VaelSharedClock::Now();
    VaelRadioState::Moment moment = radio::Resolve(State(), now);
    // Stores which track plays now, so that the next call has less to work out. A guest who doesn't know the
    // crew's clock yet must keep what the host has sent.
    if (moment.playing && moment.index != state->index && Heard()) radio::Settle(*state, now);
    return moment;
}

bool WorldRadio::Heard() const { return world.crew.IsHost() || (fromHost && VaelSharedClock::Ready()); }

bool WorldRadio::Command(const VaelRadioCommand& command) {
    return bool(world.crew.Act(VaelCrew::LocalPlayerId(), Request{command}));
}

void WorldRadio::Note() {
    world.progress.MarkDirty();
    untold = true;
    Changed();
}

void WorldRadio::Listen() {
    world.crew.Does<Request>(
        [this](PlayerId player, auto& request) {
            State();
            if (!radio::Apply(*state, request.command, player.Text(), VaelSharedClock::Now()))
                return Answer::No();
            Note();
            return Answer::Yes();
        },
        [this](auto&) { untold = true; }); // a refused player needs the host's state
    world.crew.Hears<Radio>([this](auto&, auto& told) {
        if (!world.crew.Counted<Request>()) return; // it would undo what the player has just chosen
        state = told.state;
        radio::Mend(*state);
        ready = fromHost = true;
        Changed();
    });
    world.crew.Arrived.Add([this](Machine) { untold = true; });
}

void WorldRadio::Step() {
    if (!untold || !ready || Time::Unscaled() < nextTelling) return;
    untold = false;
    nextTelling = Time::Unscaled() + TellEvery;
    world.crew.Send(Radio{*state});
}

void WorldRadio::Restore(const VaelLooseDustSnapshot& from) {
    state = from.radio;
    ready = false;
    Changed();
}

void WorldRadio::Snapshot(VaelLooseDustSnapshot& to) const {
    to.radio = state;
    if (!ready) return;
    radio::Settle(*to.radio, VaelSharedClock::Now());
    to.radio->anchor = 0; // the shared clock begins at 0 each time the host's game starts
}
