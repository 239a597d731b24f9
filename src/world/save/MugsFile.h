#pragma once
#include "Game.h"

#include <cstdint>
#include <string>
#include <vector>

struct VaelLooseDustSnapshot;

/// "mugs.vael" beside a world's save: the mugs that lie about, for which the save itself has no place. Used
/// by one thread at a time.
class MugsFile {
public:
    /// Of a damaged file it takes what comes before the damage, and keeps a copy as it was.
    void Read(const std::string& folder, VaelLooseDustSnapshot& save);
    /// Writes only what has changed, and no file for a world without mugs.
    void Write(const std::string& folder, const VaelLooseDustSnapshot& save);

private:
    void KeepDamaged(const std::string& path);

    std::vector<uint8_t> written; ///< what the file holds
    bool damaged = false;         ///< and there is no copy of it yet
};
