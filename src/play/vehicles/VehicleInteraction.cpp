#include "play/vehicles/VehicleInteraction.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/Ride.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "rules/vehicles/VaelVehicleSeats.h"
#include "services/text/VaelLoc.h"

namespace {

constexpr float FlipSeconds = 0.35f; // for which the key must be held

/// Shows the answer's text, if it has one.
void Tell(Prompts& prompts, const Answer& answer) {
    if (!answer.Text().empty()) prompts.Notice(answer.Text(), 4);
}

} // namespace

void VehicleInteraction::Offer(Prompts& prompts) {
    auto* ride = Object().Get<Ride>();
    const auto* spec = ride ? VaelPrototypeCatalog::Vehicle(ride->Row()) : nullptr;
    if (!spec) return;
    if (ride->Flipping()) return prompts.Say(VaelLoc::T("Flipping it over…"));
    if (ride->Overturned()) {
        if (prompts.HeldFor(FlipSeconds, VaelInput::Flip, VaelLoc::T("Hold to flip it back onto its wheels")))
            ride->FlipUpright();
        return;
    }
    VaelWalker& player = prompts.Player();
    std::string driver = ride->Driver(), label = ride->Label();
    if (label.empty()) label = VaelLoc::LowerFirst(VaelLoc::T(spec->name));
    if (!driver.empty())
        prompts.Say(VaelLoc::F("{0} is driving it", driver));
    else if (prompts.Pressed(VaelInput::Action, VaelLoc::F("Drive {0}", label)))
        return Tell(prompts, ride->Enter(player));
    if (VaelVehicleSeats::HasPassengers(ride->Row()) &&
        prompts.Pressed(VaelInput::Interact, VaelLoc::T("Take a seat")))
        Tell(prompts, ride->Board(player));
}
