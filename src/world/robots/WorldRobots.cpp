#include "world/robots/WorldRobots.h"
#include "rules/records/VaelLooseDustSnapshot.h"

void WorldRobots::Restore(const VaelLooseDustSnapshot& from) { off = from.robotsOff; }

void WorldRobots::Snapshot(VaelLooseDustSnapshot& to) const { to.robotsOff = off; }
