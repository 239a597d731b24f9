#include "play/building/belts/BeltSnap.h"
#include "engine/core/Time.h"
#include "play/conveyors/belts/VaelConveyorNetwork.h"
#include "play/player/walker/VaelWalker.h"
#include "services/audio/VaelSound.h"
#include "services/text/VaelLoc.h"
#include "ui/kit/UiKit.h"
#include "world/VaelWorld.h"

#include <algorithm>

namespace {

constexpr float Reach = 32; // metres from the player within which belt ends are marked
// Seconds between searches for belt ends, and between checks whether the belt can change as the machine
// needs.
constexpr double LookEvery = 0.2, CheckEvery = 0.1;
constexpr size_t MostMarked = 24;
constexpr float Moved = 0.05f; // metres; a joint farther than this from the last one is a new one

} // namespace

bool BeltSnap::Find(int kind, Vec3 aim) {
    std::optional<Vec3> held = snap ? std::optional(snap->joint) : std::nullopt;
    snap =
        Snapping(*walker.world)
            .Find(
                {.kind = kind, .aim = aim, .choice = choice, .player = walker.UpgradePlayer(), .held = held});
    if (!snap) {
        Release();
        return false;
    }
    if (!held || Distance(*held, snap->joint) > Moved) UiKit::Sounds()(VaelSound::UiHover, 0.8f);
    return true;
}

void BeltSnap::Release() {
    snap.reset();
    choice = 0;
    nextCheck = 0;
    Hide({});
}

bool BeltSnap::Touches(BeltId belt) const { return snap && Snapping(*walker.world).Touches(*snap, belt); }

Answer BeltSnap::Check() {
    if (Time::Unscaled() >= nextCheck) {
        nextCheck = Time::Unscaled() + CheckEvery;
        checked = Snapping(*walker.world).Check(*snap);
    }
    return checked;
}

Answer BeltSnap::Build(PlayerId player, Vec3 here) {
    Answer built = Snapping(*walker.world).Build(player, *snap, here);
    if (built) Release();
    return built;
}

void BeltSnap::Show(int kind, bool fits) {
    const WorldBelts& belts = walker.world->belts;
    if (!marks) marks.emplace(belts);
    if (Time::Unscaled() >= nextLook) {
        nextLook = Time::Unscaled() + LookEvery;
        belts.BeltPorts(walker.Object().Position(), Reach, ports);
        // A belt's end feeds an input, an output feeds a belt's start.
        std::erase_if(ports, [&](const WorldBelts::Port& port) {
            return !port.belt || port.occupied ||
                   std::ranges::none_of(BuildCatalogue::Find(kind)->beltPorts,
                                        [&](auto& own) { return own.output != port.output; });
        });
        if (ports.size() > MostMarked) ports.resize(MostMarked);
    }
    for (const WorldBelts::Port& port : ports)
        marks->Port(port.position, port.direction, snap && Distance(port.position, snap->joint) < 0.01f);
    Hide(snap ? snap->belt : BeltId());
    if (hidden) {
        const VaelConveyorSnapshot* old = belts.Find(hidden);
        VaelConveyorMesh::Ends ends = old ? belts.BeltEnds(*old) : VaelConveyorMesh::Ends();
        for (size_t i = 0; i < snap->pieces.size(); i++) {
            const BeltPlan& piece = snap->pieces[i];
            VaelConveyorMesh::Ends own = ends;
            // A piece needs no coupler and no support where it meets the machine's port.
            if (LengthSquared(piece.startUp) > 0) own.startCoupler = own.startSupport = own.startCap = false;
            if (LengthSquared(piece.endUp) > 0) own.endCoupler = own.endSupport = own.endCap = false;
            marks->Belt(int(i), belts.BeltPath(piece), own, fits);
        }
        if (snap->pieces.size() > 1) {
            marks->Port(snap->pieces[0].end, snap->pieces[0].endDirection, true);
            marks->Port(snap->pieces[1].start, snap->pieces[1].startDirection, true);
        }
    }
    marks->Draw();
}

void BeltSnap::Hide(BeltId belt) {
    if (belt == hidden) return;
    auto* network = walker.world->Object().Get<VaelConveyorNetwork>();
    if (network && hidden) network->SetHidden(hidden, false);
    if (network && belt) network->SetHidden(belt, true);
    hidden = belt;
}

std::string BeltSnap::More() const {
    if (!snap || snap->choices < 2) return {};
    using Pad = VaelInput::PadButton;
    std::string keys = VaelInput::UsingGamepad() ? VaelInput::P(Pad::LB) + " " + VaelInput::P(Pad::RB)
                                                 : std::string(VaelLoc::T("WHEEL"));
    return "  ·  " + (snap->pieces.size() > 1 ? VaelLoc::F("{0}  other ports", keys)
                                              : VaelLoc::F("{0}  other port", keys));
}
