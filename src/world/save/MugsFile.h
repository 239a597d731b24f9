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
    /// If the file is damaged, reads the mugs before the damage, and keeps a copy of the file.
    void Read(const std::string& folder, VaelLooseDustSnapshot& save);
    /// Writes the file if the mugs have changed. A world that never had any gets no file.
    void Write(const std::string& folder, const VaelLooseDustSnapshot& save);

private:
    void KeepDamaged(const std::string& path);

    std::vector<uint8_t> written; ///< what the file holds
    bool damaged = false;         ///< the file is damaged, and there is no copy of it yet
};
