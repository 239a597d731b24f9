#pragma once
#include "Game.h"
#include "engine/core/Fields.h"
#include "engine/core/Files.h"
#include "engine/core/Stream.h"

#include <functional>
#include <string>

namespace engine {
class Reader;
class Writer;
} // namespace engine

/// The form of all files of a saved world: a head with the length and the hash of what follows, packed.
namespace envelope {

/// The hash of what `write` writes.
std::string Hash(const std::function<void(Writer&)>& write);
/// Writes it, packed, into a sink. `hash` and `length` must be those of the same bytes.
void Write(ByteSink& to, uint64_t length, const std::string& hash, const std::function<void(Writer&)>& write);

/// Gives the content to `read`, which must take all of it. Throws InvalidData for anything that no game
/// wrote, and never makes more room than the file's own size can fill.
void Read(const std::string& path, const std::function<void(Reader&)>& read);

} // namespace envelope
