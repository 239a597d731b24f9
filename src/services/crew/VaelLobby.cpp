#include "services/crew/VaelLobby.h"
#include "engine/core/NotBuiltYet.h"
#include "services/crew/VaelOnline.h"
#include "services/text/VaelLoc.h"

#include <algorithm>

namespace {

struct State {
    std::string code, crewName, status;
    std::vector<VaelLobby::Member> members;
    std::vector<VaelLobby::Listing> listings;
    VaelLobby::Privacy privacy = VaelLobby::Privacy::CodeOnly;
    bool host = false, shiftStarted = false, busy = false, statusIsError = false;
    Event<> changed;
};
State& Get() {
    static State state;
    return state;
}

void Refuse() {
    NOT_BUILT_YET("crews: the connection between players");
    std::string online = VaelOnline::Status();
    Get().status = online.empty() ? VaelLoc::T("Not connected to online services yet.") : online;
    Get().statusIsError = true;
    Get().changed();
}

} // namespace

bool VaelLobby::InLobby() { return !Get().code.empty(); }
const std::string& VaelLobby::Code() { return Get().code; }
const std::string& VaelLobby::CrewName() { return Get().crewName; }
bool VaelLobby::IsHost() { return Get().host; }
bool VaelLobby::ShiftStarted() { return Get().shiftStarted; }
VaelLobby::Privacy VaelLobby::CurrentPrivacy() { return Get().privacy; }
std::span<const VaelLobby::Member> VaelLobby::Members() { return Get().members; }
bool VaelLobby::AllReady() {
    return std::ranges::all_of(Members(), [](const Member& member) { return member.ready || member.host; });
}
bool VaelLobby::LocalReady() {
    return std::ranges::any_of(Members(), [](const Member& member) { return member.local && member.ready; });
}
std::string VaelLobby::PlayerName(uint64_t id) {
    for (const Member& member : Members()) {
        if (member.id == id && !member.name.empty()) return member.name;
    }
    return std::string(VaelLoc::T("Crewmate"));
}

void VaelLobby::Create(Privacy, int) { Refuse(); }
void VaelLobby::Join(std::string_view) { Refuse(); }
void VaelLobby::Join(uint64_t) { Refuse(); }
void VaelLobby::SetReady(bool) {}
void VaelLobby::SetPrivacy(Privacy) {}
void VaelLobby::StartShift() {}
void VaelLobby::EnterShift() {}
void VaelLobby::InviteFriends() { Refuse(); }
void VaelLobby::Search() { Refuse(); }

void VaelLobby::Leave() {
    if (!InLobby()) return;
    Event<> changed = std::move(Get().changed);
    Get() = {};
    Get().changed = std::move(changed);
    Changed()();
}

std::span<const VaelLobby::Listing> VaelLobby::Listings() { return Get().listings; }
bool VaelLobby::Busy() { return Get().busy; }
const std::string& VaelLobby::Status() { return Get().status; }
bool VaelLobby::StatusIsError() { return Get().statusIsError; }
Event<>& VaelLobby::Changed() { return Get().changed; }
void VaelLobby::ResetState() { Get() = {}; }
