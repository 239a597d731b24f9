#include "services/crew/VaelCrew.h"
#include "engine/core/Log.h"
#include "services/crew/Machine.h"
#include "services/crew/VaelOnline.h"

#include <atomic>
#include <charconv>

namespace {

constexpr std::string_view GuestPrefix = "crew-";

struct State {
    std::atomic<bool> joined = false;
    std::atomic<uint64_t> hostId = 0;
    std::atomic<int32_t> assignedIdBlock = 0;
};
constinit PerMachine<State> state;

std::string& Root() {
    static PerMachine<std::string> root;
    return *root;
}

} // namespace

bool VaelCrew::Joined() { return state->joined; }

void VaelCrew::Join(std::string root, uint64_t host) {
    Root() = std::move(root);
    state->hostId = host;
    state->joined = true;
}

void VaelCrew::Leave() {
    state->joined = false;
    state->hostId = 0;
    state->assignedIdBlock = 0;
    Root().clear();
}

const std::string& VaelCrew::WorldRoot() { return Root(); }
uint64_t VaelCrew::HostId() { return state->hostId; }
uint64_t VaelCrew::ShiftHost() { return Joined() ? HostId() : VaelOnline::NetId(); }

PlayerId VaelCrew::LocalPlayerId() { return Joined() ? NetPlayer(VaelOnline::NetId()) : ::PlayerId::Host(); }
PlayerId VaelCrew::PlayerId(uint64_t netId) {
    return netId == ShiftHost() ? ::PlayerId::Host() : NetPlayer(netId);
}

PlayerId VaelCrew::NetPlayer(uint64_t netId) {
    thread_local std::pair<uint64_t, ::PlayerId> last; // kept, because it is asked for many times per frame
    if (last.first != netId || !last.second) last = {netId, ::PlayerId(Format("{}{}", GuestPrefix, netId))};
    return last.second;
}

uint64_t VaelCrew::NetIdOf(::PlayerId player) {
    if (player == ::PlayerId::Host()) return ShiftHost();
    uint64_t netId = 0;
    std::string_view text = player.Text();
    if (text.starts_with(GuestPrefix))
        std::from_chars(text.data() + GuestPrefix.size(), text.data() + text.size(), netId);
    return netId;
}

int32_t VaelCrew::AssignedIdBlock() { return state->assignedIdBlock; }
void VaelCrew::SetAssignedIdBlock(int32_t first) { state->assignedIdBlock = first; }
int32_t VaelCrew::GuestIdBlock() {
    int32_t assigned = AssignedIdBlock();
    return assigned > 0 ? assigned : IdBlock(VaelOnline::NetId());
}
