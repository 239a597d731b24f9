#pragma once
#include "engine/maths/Colour.h"

#include <cstdint>
#include <span>
#include <vector>

namespace engine {

/// Pixels in memory as shown on the screen: four bytes each, for red, green, blue and alpha. Row 0 is at the
/// bottom.
struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> bytes;

    Picture() = default;
    Picture(int width, int height)
        : width(width), height(height), bytes(size_t(width) * size_t(height) * 4) {}

    Colour At(int x, int y) const;
    void Set(int x, int y, Colour colour);

    /// Reads a PNG or JPEG file in memory. Throws `InvalidData` if it can't be shown.
    static Picture Decode(std::span<const std::byte> file);
    /// Returns the picture as a PNG file in memory.
    std::vector<uint8_t> Png() const;
    /// Throws when the file can't be written.
    void SavePng(const std::string& path) const;
};

} // namespace engine
