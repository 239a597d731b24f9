#include "world/save/WorldProgress.h"
#include "engine/core/NotBuiltYet.h"
#include "engine/core/Time.h"
#include "world/VaelWorld.h"
#include "world/dust/sections/WorldSections.h"

WorldProgress::WorldProgress(VaelWorld& world) : world(world) {}

Task<void> WorldProgress::Save(bool completeStrokes) {
    NOT_BUILT_YET("saving");
    return DoneTask();
}

void WorldProgress::Update() {
    playSeconds += Time::UnscaledDelta();
    world.sections.UpdateChecks();
}

void WorldProgress::Release() {}
