#include "world/ground/WorldChunk.h"

#include "dust/view/ChunkBanks.h"

WorldChunk::WorldChunk() = default;
WorldChunk::~WorldChunk() = default;
