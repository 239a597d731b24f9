#pragma once
#include "Game.h"
#include "rules/records/VaelChunkSnapshot.h"

#include <string>

/// The files that hold the clean state of one chunk each. They are named by what is in them, so the same dust
/// is never written twice.
namespace chunkfile {

std::string Hash(const VaelChunkSnapshot& chunk);
std::string Name(int chunk, const std::string& hash);
/// Writes a new file under its name; the folder is flushed by whoever writes several.
void Write(const std::string& path, const VaelChunkSnapshot& chunk, const std::string& hash);
/// Throws InvalidData when it isn't the state of that chunk.
std::shared_ptr<VaelChunkSnapshot> Read(const std::string& path, int chunk);

} // namespace chunkfile
