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
    /// Writes the boards that have changed, then removes all boards from `save`. As long as it shares a
    /// board's picture with the world, drawing on that board first copies the whole picture.
    void Write(const std::string& folder, VaelLooseDustSnapshot& save);

private:
    std::map<int, uint32_t> written; ///< revisions of the pictures that the files hold
};
