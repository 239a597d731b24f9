#include "services/crew/VaelOnline.h"
#include "services/crew/Machine.h"
#include "services/text/VaelLoc.h"

#include <atomic>

static constinit PerMachine<std::atomic<uint64_t>> netId;

uint64_t VaelOnline::NetId() { return *netId; }
void VaelOnline::SetNetId(uint64_t id) { *netId = id; }

std::string VaelOnline::Status() {
    if (Initialized()) return {};
    return std::string(VaelLoc::T("Not connected to online services yet."));
}
