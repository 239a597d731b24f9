#pragma once
#include "Game.h"

#include <string>

namespace engine {
class FileError;
}

/// What players read when the disk refuses something that the game can't do without: which file it is, and
/// what they can do.
std::string DiskTrouble(const FileError& error);
