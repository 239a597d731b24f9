#include "play/crew/CrewJoin.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelNet.h"
#include "services/text/VaelLoc.h"
#include "world/player/HeldContract.h"

#include <cmath>

namespace {

// Seconds. The guest repeats their request every `AskEvery`. Joining fails after `HostSilence` without a
// message from the host, or `UnavailableLimit` after the host has answered that its world isn't ready.
constexpr double AskEvery = 3, HostSilence = 45, UnavailableLimit = 60;
constexpr int32_t LargestWorld = 512 << 20; // bytes

} // namespace

CrewJoin::CrewJoin(uint64_t host) : host(host) {}

std::string CrewJoin::Caption() const {
    const std::string& crew = VaelLobby::CrewName();
    return crew.empty() ? std::string(VaelLoc::T("Joining the crew")) : VaelLoc::F("Joining {0}", crew);
}

bool CrewJoin::Aside() const {
    return offer.bytes > 0 && !offer.hasSigned && !ready && !failed &&
           !HeldContract::HeldFor(HeldContract::Crew);
}

void CrewJoin::Cancel() {
    if (ready || failed) return;
    failed = true;
    HeldContract::Take(HeldContract::Crew); // drops a contract that the player signed for this crew
    VaelLobby::Leave();
}

void CrewJoin::Fail(std::string why) {
    reason = std::move(why);
    Cancel();
}

void CrewJoin::Step(double now) {
    if (ready || failed) return;
    if (startedAt < 0) startedAt = heardAt = now;
    if (!VaelLobby::InLobby()) return Cancel();
    if (VaelLobby::HostId() != host)
        return Fail(std::string(VaelLoc::T("The game ended before you got there.")));

    if (unpacking) {
        if (!unpacking.Done()) return;
        if (unpacking.Failed())
            return Fail(std::string(VaelLoc::T("Couldn't get the host's Vael. Try joining again.")));
        if (Aside()) return; // the player must sign a contract first
        progress = 1;
        ready = true;
        return;
    }
    if (VaelNet::LineTo(host) != line) StartOver(now);
    bool offered = offer.bytes > 0;
    if (!offered && now >= nextRequest) {
        nextRequest = now + AskEvery;
        uint8_t request[] = {uint8_t(Word::Request)};
        VaelNet::Send(host, request, VaelNet::Transfer, true);
    }
    bool unavailable = unavailableSince >= 0 && now - unavailableSince > UnavailableLimit;
    if (unavailable || now - heardAt > HostSilence) {
        std::string why(VaelLoc::T("Couldn't get the host's Vael. Try joining again."));
        if (unavailableSince >= 0)
            why += Format(" {}", VaelLoc::T("The host isn't on the Vael yet."));
        else if (!offered)
            why += Format(" {}.", VaelLoc::T("No answer from the host"));
        return Fail(std::move(why));
    }
    float waited = 1 - std::exp(-float(now - startedAt) / 3);
    float target = !world.empty() ? 0.12f + 0.85f * float(world.size()) / float(offer.bytes)
                                  : waited * (offered ? 0.1f : 0.05f);
    progress = std::max(progress, target);
}

/// Forgets what has arrived, so that `Step` requests the whole world again: a broken connection loses
/// whatever was being sent.
void CrewJoin::StartOver(double now) {
    line = VaelNet::LineTo(host);
    offer = {};
    world.clear();
    heardAt = now;
    nextRequest = 0;
}

void CrewJoin::Enter() {
    VaelCrew::Join("crew", host);
    VaelCrew::SetAssignedIdBlock(offer.idBlock);
    CrewWorldCopy::SetCurrent(unpacking.Result());
}

void CrewJoin::Hear(std::span<const uint8_t> message, double now) {
    if (ready || failed || unpacking || message.empty()) return;
    heardAt = now;
    std::span<const uint8_t> body = message.subspan(1);
    switch (Word(message[0])) {
    case Word::Unavailable:
        if (unavailableSince < 0) unavailableSince = now;
        return;
    case Word::Offer: {
        Reader reader(body);
        reader(offer);
        unavailableSince = -1;
        world.clear();
        if (offer.bytes <= 0 || offer.bytes > LargestWorld || offer.idBlock % VaelCrew::IdBlockSize != 0)
            throw InvalidData("World offer");
        return;
    }
    case Word::Piece:
        if (world.size() + body.size() > size_t(offer.bytes)) throw InvalidData("World piece");
        world.insert(world.end(), body.begin(), body.end());
        if (world.size() == size_t(offer.bytes)) unpacking = CrewWorldCopy::Unpack(std::move(world));
        return;
    case Word::Request:
    case Word::Ground:
    case Word::Wanted:
        return;
    }
}
