#include "play/leisure/kitchen/VaelKitchen.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/capsules/stations/VaelCollector.h"
#include "play/leisure/kitchen/VaelCoffee.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"

struct CoffeeMachineUsed {
    static constexpr CrewKind Kind{CrewMessage::CoffeeMachine, Way::Crew};
    uint8_t station = 0; ///< its index in `world.stations`
    uint8_t use = 0;
    template <class V> void Visit(V& v) {
        v(station, use);
        v.Check(use <= 2, "Coffee machine");
    }
};

void VaelKitchen::Clip::Show(float frame) const {
    if (frames <= 0) return;
    int from = Clamp(int(frame), 0, frames - 1), to = std::min(from + 1, frames - 1);
    float share = Clamp01(frame - float(from));
    auto i = size_t(from), j = size_t(to);
    for (const Track& track : tracks) {
        if (track.target)
            track.target->SetLocalPose(DVec3(Lerp(track.position[i], track.position[j], share)),
                                       Slerp(track.rotation[i], track.rotation[j], share),
                                       Lerp(track.scale[i], track.scale[j], share));
    }
}

void VaelKitchen::OnStart() {
    brew.Show(0);
    trash.Show(float(trash.frames - 1));
    ShowMug(0);
    auto* building = Object().InParents<VaelCollector>();
    if (building && building->world)
        building->world->crew.On<CoffeeMachineUsed>().Add(this, &VaelKitchen::Hear);
}

void VaelKitchen::Offer(Prompts& prompts) {
    auto* coffee = prompts.Player().Object().Get<VaelCoffee>();
    if (!coffee || coffee->HandsFull() || !prompts.Target()) return;
    const Collider* aim = prompts.Target()->collider;
    auto pressed = [&](const char* title) { return prompts.Pressed(VaelInput::Interact, VaelLoc::T(title)); };
    if (aim == trashAim && coffee->Holding() && !Throwing()) {
        if (pressed(VaelLoc::N("Throw away your mug"))) coffee->ThrowAway(*this);
    } else if (aim == coffeeAim && state == Machine::Ready) {
        if (pressed(VaelLoc::N("Take your coffee"))) coffee->TakeCoffee(*this);
    } else if (aim == coffeeAim && state == Machine::Empty) {
        if (pressed(VaelLoc::N("Make a coffee"))) coffee->MakeCoffee(*this);
    }
}

// Coffee machine and bin

void VaelKitchen::Update() {
    if (brewAt >= 0) {
        float frame = float(Time::Now() - brewAt) * brew.fps, last = float(brew.frames - 1);
        brew.Show(std::min(frame, last));
        ShowMug(std::max(Clamp01(frame / std::max(last, 1.0f)), 0.01f));
        if (frame >= last) {
            brewAt = -1;
            state = Machine::Ready;
        }
    }
    if (trashAt >= 0) {
        float frame = float(Time::Now() - trashAt) * trash.fps, last = float(trash.frames - 1);
        trash.Show(std::min(frame, last));
        if (frame >= last) trashAt = -1;
    }
}

/// Shows the mug in the coffee machine, filled to a level from 0 to 1. At 0 there is no mug.
void VaelKitchen::ShowMug(float level) {
    if (!mug) return;
    mug->SetActive(level > 0);
    VaelCoffee::SetLevel(*mug, level);
}

void VaelKitchen::Do(Use use) {
    if (use == Use::Throw) {
        trashAt = Time::Now();
        trash.Show(0);
        return;
    }
    if (use == Use::Brew && state == Machine::Brewing) return; // two players have pressed the button at once
    bool brews = use == Use::Brew;
    state = brews ? Machine::Brewing : Machine::Empty;
    brewAt = brews ? Time::Now() : -1;
    brew.Show(0);
    ShowMug(brews ? 0.01f : 0);
}

bool VaelKitchen::Brew() {
    if (state != Machine::Empty) return false;
    Do(Use::Brew);
    Tell(Use::Brew);
    return true;
}

bool VaelKitchen::TakeCoffee() {
    if (state != Machine::Ready) return false;
    Do(Use::Take);
    Tell(Use::Take);
    return true;
}

bool VaelKitchen::Throw() {
    if (Throwing()) return false;
    Do(Use::Throw);
    Tell(Use::Throw);
    return true;
}

void VaelKitchen::Tell(Use use) const {
    const auto* building = Object().InParents<VaelCollector>();
    int station = building ? building->Station() : -1;
    if (station >= 0) building->world->crew.Send(CoffeeMachineUsed{uint8_t(station), uint8_t(use)});
}

void VaelKitchen::Hear(const CoffeeMachineUsed& told, const CrewSender&) {
    if (told.station == Object().InParents<VaelCollector>()->Station()) Do(Use(told.use));
}
