#include "services/crew/VaelOnline.h"
#include "services/text/VaelLoc.h"

#include <atomic>

static constinit std::atomic<uint64_t> netId = 0;

uint64_t VaelOnline::NetId() { return netId; }
void VaelOnline::SetNetId(uint64_t id) { netId = id; }

std::string VaelOnline::Status() {
    if (Initialized()) return {};
    return std::string(VaelLoc::T("Not connected to online services yet."));
}
