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
    bool keep = true; ///< keeps the texels in memory, to be read and to survive without a window
};

/// A picture that shaders read. Row 0 is the bottom, texture coordinate (0, 0) its left corner.
class Texture : public GraphicsObject {
public:
    enum class Kind : uint8_t { Flat, Array };

    /// Without texels it starts as zero.
    explicit Texture(std::string name, const TextureInfo& info, std::span<const std::byte> texels = {});
    explicit Texture(std::string name, const Picture& picture, TextureInfo info = ForPictures());
    virtual ~Texture();

    /// Repeats, with mips, trilinear.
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

    // Shared plain ones
    static const std::shared_ptr<Texture>& White();
    static const std::shared_ptr<Texture>& Black();
    static const std::shared_ptr<Texture>& Clear();      ///< black, alpha 0
    static const std::shared_ptr<Texture>& FlatNormal(); ///< points straight out

    /// A rectangle that the back end hasn't got yet. Its texels are here only where the texture doesn't keep
    /// them.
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
    mutable std::vector<std::vector<std::byte>> kept; ///< by layer, made when it is first used
    std::vector<Change> changes;
};

} // namespace engine
