#include "world/save/WorldProgress.h"
#include "engine/core/NotBuiltYet.h"
#include "engine/core/Time.h"

WorldProgress::WorldProgress(VaelWorld& world) : world(world) {}

Task<void> WorldProgress::Save(bool completeStrokes) {
    NOT_BUILT_YET("saving");
    return DoneTask();
}

void WorldProgress::Step() { playSeconds += Time::UnscaledDelta(); }

void WorldProgress::Release() {}
