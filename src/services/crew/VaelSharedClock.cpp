#include "services/crew/VaelSharedClock.h"
#include "engine/core/Time.h"
#include "services/crew/VaelCrew.h"

#include <optional>

static constinit std::optional<double> hostOffset;

double VaelSharedClock::Local() { return Time::Real(); }
double VaelSharedClock::Now() { return VaelCrew::Joined() ? Local() + Offset() : Local(); }
bool VaelSharedClock::Ready() { return !VaelCrew::Joined() || hostOffset; }
double VaelSharedClock::Offset() { return hostOffset.value_or(0); }
void VaelSharedClock::Measured(double offset) { hostOffset = offset; }
void VaelSharedClock::Forget() { hostOffset.reset(); }
