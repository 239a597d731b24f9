#include "services/crew/VaelOnline.h"
#include "services/crew/Machine.h"
#include <atomic>

static constinit PerMachine<std::atomic<uint64_t>> netId;

uint64_t VaelOnline::NetId() { return *netId; }
void VaelOnline::SetNetId(uint64_t id) { *netId = id; }
