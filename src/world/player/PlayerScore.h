#pragma once
#include <cstdint>
#include <string>

namespace engine {
class Reader;
class Writer;
} // namespace engine

/// What one player did in a world, as it is kept, saved and sent.
struct PlayerScore {
    std::string player;
    double kilograms = 0; ///< of dust, cleaned
    double distance = 0;  ///< metres on foot
    int32_t sections = 0; ///< completed

    /// Whether the numbers can be true. One score that isn't is left out; it doesn't spoil the others.
    bool Sound() const;

    void Write(engine::Writer& to) const;
    static PlayerScore Read(engine::Reader& from);
};
