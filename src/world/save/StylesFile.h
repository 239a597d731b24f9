#pragma once
#include "Game.h"

#include <cstdint>
#include <string>
#include <vector>

struct VaelLooseDustSnapshot;

/// "foundation_styles.vael" beside a world's save: the styles of foundations, ramps and stairs, for which the
/// save itself has no place. If it is lost, they only look different. Used by one thread at a time.
class StylesFile {
public:
    /// Sets the styles of these structures in `save`. Those that the file doesn't name get the style in which
    /// new ones are built.
    void Read(const std::string& folder, VaelLooseDustSnapshot& save);
    /// Writes the file if its content has changed. A world that never had any of them gets no file.
    void Write(const std::string& folder, const VaelLooseDustSnapshot& save);

private:
    std::vector<uint8_t> written; ///< what the file holds; empty if it is damaged
};
