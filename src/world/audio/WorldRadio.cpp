#include "world/audio/WorldRadio.h"
#include "rules/records/VaelLooseDustSnapshot.h"

void WorldRadio::Restore(const VaelLooseDustSnapshot& from) { state = from.radio; }

void WorldRadio::Snapshot(VaelLooseDustSnapshot& to) const { to.radio = state; }
