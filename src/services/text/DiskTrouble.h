#pragma once
#include "Game.h"

#include <string>

namespace engine {
class FileError;
}

/// Returns what players read when the game can't go on because of a file: the file's path, if it is known,
/// and what they can do.
std::string DiskTrouble(const FileError& error);
