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

/// The format of a world's manifest and chunk files: a header with the length and the hash of the content,
/// then the content, compressed.
namespace envelope {

/// The hash of what `write` writes.
std::string Hash(const std::function<void(Writer&)>& write);
/// Writes the header, and compresses what `write` writes. `hash` and `length` must be those of the same
/// bytes.
void Write(ByteSink& to, uint64_t length, const std::string& hash, const std::function<void(Writer&)>& write);

/// Passes the content to `read`, which must read all of it. Throws `InvalidData` if the file is damaged. A
/// false length can't make it allocate more than a file of this size can hold.
void Read(const std::string& path, const std::function<void(Reader&)>& read);

} // namespace envelope
