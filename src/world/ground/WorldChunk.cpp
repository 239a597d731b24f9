#include "world/ground/WorldChunk.h"



struct ChunkBanks {};

WorldChunk::WorldChunk() = default;
WorldChunk::~WorldChunk() = default;
