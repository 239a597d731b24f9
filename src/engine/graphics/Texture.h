#pragma once
#include "engine/graphics/GraphicsObject.h"
#include "engine/maths/Colour.h"

#include <cstddef>
#include <memory>
#include <span>

namespace engine {

struct Picture;

/// `Colour` holds bytes as shown on a screen, which shaders read as linear light; all others are plain
/// numbers.
enum class TextureFormat : uint8_t { Colour, R8, RG8, RGBA8, R16F, RG16F, RGBA16F, R32F, RG32F, RGBA32F };
int BytesPerTexel(TextureFormat format);

enum class TextureFilter : uint8_t { Point, Bilinear, Trilinear };
enum class TextureWrap : uint8_t { Clamp, Repeat };

struct TextureInfo {
    int width = 1, height = 1;
    int layers = 1;
    TextureFormat format = TextureFormat::RGBA8;
    TextureFilter filter = TextureFilter::Bilinear;
    TextureWrap wrap = TextureWrap::Clamp;
    bool mips = false; ///< made from the full picture after each change
    int anisotropy = 1;
    /// Keeps the texels in memory, so that they can be read, and shown in a window that opens later.
    bool keep = true;
};

/// A picture that shaders read. Row 0 is at the bottom, and texture coordinate (0, 0) is the lower left
/// corner.
class Texture : public GraphicsObject {
public:
    enum class Kind : uint8_t { Flat, Array };

    /// If no texels are given, all of them are 0.
    explicit Texture(std::string name, const TextureInfo& info, std::span<const std::byte> texels = {});
    explicit Texture(std::string name, const Picture& picture, TextureInfo info = ForPictures());
    virtual ~Texture();

    /// For colour pictures: repeated, with mips and trilinear filtering. The texels aren't kept.
    static TextureInfo ForPictures();

    const TextureInfo& Info() const { return info; }
    int Width() const { return info.width; }
    int Height() const { return info.height; }
    Kind GetKind() const { return kind; }

    /// Replaces a rectangle of texels, row by row from the bottom.
    void SetTexels(int x, int y, int width, int height, std::span<const std::byte> texels, int layer = 0);
    template <class T>
    void SetTexels(int x, int y, int width, int height, std::span<const T> texels, int layer = 0) {
        SetTexels(x, y, width, height, std::as_bytes(texels), layer);
    }
    /// All texels of a layer; empty when they aren't kept.
    std::span<const std::byte> Texels(int layer = 0) const;

    // Shared textures of a single colour
    static const std::shared_ptr<Texture>& White();
    static const std::shared_ptr<Texture>& Black();
    static const std::shared_ptr<Texture>& Clear();      ///< black, alpha 0
    static const std::shared_ptr<Texture>& FlatNormal(); ///< a normal map without bumps

    /// A changed rectangle that isn't on the GPU yet. `texels` is empty if the texture itself keeps them.
    struct Change {
        int x, y, width, height, layer;
        std::vector<std::byte> texels;
    };
    /// For the back end: what changed since the last call.
    std::vector<Change> TakeChanges();
    bool Changed() const { return !changes.empty(); }

protected:
    Texture(std::string name, const TextureInfo& info, Kind kind);

    TextureInfo info;

private:
    std::vector<std::byte>& Kept(int layer) const;

    Kind kind;
    mutable std::vector<std::vector<std::byte>> kept; ///< each layer's texels, made when first used
    std::vector<Change> changes;
};

} // namespace engine
