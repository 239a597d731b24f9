#include "world/ground/WorldChunk.h"
#include "world/dust/view/ChunkBanks.h"

WorldChunk::WorldChunk() = default;
WorldChunk::~WorldChunk() = default;
