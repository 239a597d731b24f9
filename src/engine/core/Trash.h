#pragma once
#include <string>

namespace engine {

/// Moves a file or folder into the desktop's wastebasket, from which players can restore it. Returns false if
/// that can't be done; then it stays where it is.
bool MoveToTrash(const std::string& path);

} // namespace engine
