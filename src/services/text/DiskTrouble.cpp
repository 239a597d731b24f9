#include "services/text/DiskTrouble.h"
#include "engine/core/Files.h"
#include "services/text/VaelLoc.h"

std::string DiskTrouble(const FileError& error) {
    std::string text(
        VaelLoc::T("The disk can't be read right now. Nothing was changed: try again in a moment."));
    auto* file = dynamic_cast<const UnreadableFile*>(&error);
    // Such as a full disk: only the system's own words, in English, say what is wrong.
    if (!file) return text.append("\n").append(error.what());
    if (!file->needed)
        text.append("\n").append(VaelLoc::T(
            "If that doesn't help, move this file away: the game goes on without it, or with its backup."));
    return text.append("\n").append(file->path);
}
