#include "engine/graphics/Picture.h"
#include "engine/core/Files.h"
#include "engine/core/InvalidData.h"

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#define STBI_WRITE_NO_STDIO

#include <cstdlib>
#include <cstring>
#include <stdexcept>

/// The library sometimes copies 0 bytes to a null pointer, which `memcpy` forbids.
static void* CopySome(void* to, const void* from, size_t bytes) {
    return bytes ? std::memcpy(to, from, bytes) : to;
}
#define memcpy CopySome
#include <stb/stb_image.h>
#undef memcpy
#include <stb/stb_image_write.h>

namespace engine {

Colour Picture::At(int x, int y) const {
    const uint8_t* p = &bytes[(size_t(y) * size_t(width) + size_t(x)) * 4];
    return Colour::Bytes(p[0], p[1], p[2], p[3]);
}

void Picture::Set(int x, int y, Colour colour) {
    uint8_t* p = &bytes[(size_t(y) * size_t(width) + size_t(x)) * 4];
    for (int i = 0; i < 4; i++) p[i] = uint8_t(glm::clamp(colour.Vector()[i], 0.0f, 1.0f) * 255 + 0.5f);
}

// A file of a few bytes may claim to be a huge picture. Real ones have far fewer pixels per byte than this.
constexpr size_t MostPixelsOfAByte = 8192;

Picture Picture::Decode(std::span<const std::byte> file) {
    int width = 0, height = 0, channels = 0;
    auto* data = reinterpret_cast<const stbi_uc*>(file.data());
    if (file.size() > size_t(1) << 30 ||
        !stbi_info_from_memory(data, int(file.size()), &width, &height, &channels) || width > 16384 ||
        height > 16384 || size_t(width) * size_t(height) > file.size() * MostPixelsOfAByte) {
        throw InvalidData("This is no picture that can be shown.");
    }
    stbi_uc* pixels = stbi_load_from_memory(data, int(file.size()), &width, &height, &channels, 4);
    if (!pixels) throw InvalidData(std::string("A damaged picture: ") + stbi_failure_reason());
    Picture picture(width, height);
    size_t row = size_t(width) * 4;
    for (int y = 0; y < height; y++) { // files begin with the top row
        std::memcpy(picture.bytes.data() + size_t(height - 1 - y) * row, pixels + size_t(y) * row, row);
    }
    stbi_image_free(pixels);
    return picture;
}

std::vector<uint8_t> Picture::Png() const {
    size_t row = size_t(width) * 4;
    std::vector<uint8_t> flipped(bytes.size()), file;
    for (int y = 0; y < height; y++) {
        std::memcpy(flipped.data() + size_t(height - 1 - y) * row, bytes.data() + size_t(y) * row, row);
    }
    auto write = [](void* to, void* data, int size) {
        auto* from = static_cast<const uint8_t*>(data);
        static_cast<std::vector<uint8_t>*>(to)->insert(static_cast<std::vector<uint8_t>*>(to)->end(), from,
                                                       from + size);
    };
    if (!stbi_write_png_to_func(write, &file, width, height, 4, flipped.data(), int(row)))
        throw std::runtime_error("The picture can't be packed.");
    return file;
}

void Picture::SavePng(const std::string& path) const { files::Write(path, Png()); }

} // namespace engine
