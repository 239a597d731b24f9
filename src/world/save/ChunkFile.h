#pragma once
#include "Game.h"
#include "rules/records/VaelChunkSnapshot.h"

#include <string>

/// The files that hold what was cleaned of the ground. Each is for one chunk, and has the hash of its content
/// in its name, so a chunk that hasn't changed isn't written again.
namespace chunkfile {

std::string Hash(const VaelChunkSnapshot& chunk);
std::string Name(int chunk, const std::string& hash);
/// Writes a file, unless it exists. Afterwards the caller must flush the folder.
void Write(const std::string& path, const VaelChunkSnapshot& chunk, const std::string& hash);
/// Throws `InvalidData` if the file is damaged or belongs to another chunk.
std::shared_ptr<VaelChunkSnapshot> Read(const std::string& path, int chunk);

} // namespace chunkfile
