#include "dust/strokes/WorldStrokes.h"
#include "engine/core/NotBuiltYet.h"

WorldStrokes::WorldStrokes(VaelWorld& world) : world(world) {}
WorldStrokes::~WorldStrokes() = default;
bool WorldStrokes::Queue(const ToolStroke& stroke) {
    NOT_BUILT_YET("cleaning strokes");
    return false;
}
void WorldStrokes::Process(bool all) {}
int WorldStrokes::Waiting() const { return 0; }
