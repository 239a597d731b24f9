#pragma once
#include "Game.h"

#include <cstdint>
#include <string>
#include <vector>

struct VaelLooseDustSnapshot;

/// "foundation_styles.vael" beside a world's save: the style of each foundation, for which the save itself
/// has no place. Losing it costs no more than looks. Used by one thread at a time.
class StylesFile {
public:
    /// Gives the save's structures their styles; those it doesn't know get the world's.
    void Read(const std::string& folder, VaelLooseDustSnapshot& save);
    /// Writes only what has changed, and no file for a world without foundations.
    void Write(const std::string& folder, const VaelLooseDustSnapshot& save);

private:
    std::vector<uint8_t> written; ///< what the file holds
};
