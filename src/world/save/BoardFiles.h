#pragma once
#include "Game.h"

#include <cstdint>
#include <map>
#include <string>

struct VaelLooseDustSnapshot;

/// The whiteboards beside a world's save: "whiteboard.png" for the home station, "whiteboard_east.png" and so
/// on for the others. Used by one thread at a time.
class BoardFiles {
public:
    void Read(const std::string& folder, VaelLooseDustSnapshot& save);
    /// Writes those that have changed, and lets go of the boards: whoever draws on one would copy it first as
    /// long as somebody holds it.
    void Write(const std::string& folder, VaelLooseDustSnapshot& save);

private:
    std::map<int, uint32_t> written; ///< revisions of the pictures that the files hold
};
