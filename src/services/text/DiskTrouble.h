#pragma once
#include "Game.h"

#include <string>

namespace engine {
class FileError;
}

/// Returns what players read when the game can't go on because of a file: what they can do, and the file's
/// path or the system's reason.
std::string DiskTrouble(const FileError& error);
