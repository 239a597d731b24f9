#pragma once
#include "engine/graphics/Texture.h"
#include "engine/maths/Vector.h"

namespace engine {

class Material;
class Mesh;

struct RenderTextureInfo {
    int width = 1, height = 1;
    TextureFormat format = TextureFormat::Colour;
    TextureFilter filter = TextureFilter::Bilinear;
    TextureWrap wrap = TextureWrap::Clamp;
    bool mips = false; ///< made by `MakeMips`, and after a camera has drawn into it
    int anisotropy = 1;
};

/// A picture that is drawn on the GPU, by a camera or by the operations here. These run in the order of the
/// calls, usually before this frame's cameras; materials are copied by the call. Without a window they do
/// nothing. Create it with `make_shared`. Main thread only.
class RenderTexture final : public Texture, public std::enable_shared_from_this<RenderTexture> {
public:
    RenderTexture(std::string name, const RenderTextureInfo& info);

    void Clear(Vec4 value = Vec4(0));
    /// Copies another texture, scaled to this one's size.
    void Copy(std::shared_ptr<Texture> from);
    /// Fills the picture by drawing another texture with a material, which reads it as "_MainTex".
    void Copy(std::shared_ptr<Texture> from, const Material& through, int pass = 0);
    /// Draws a mesh. The matrix takes its vertices to places in the picture, from (0, 0) at the lower left to
    /// (1, 1).
    void Draw(std::shared_ptr<Mesh> mesh, const Material& material, const Mat4& toPicture = Mat4(1),
              int pass = 0);
    void MakeMips();
    /// The texels as they are now, row 0 at the bottom; waits for the GPU. Empty without a window.
    std::vector<std::byte> Read();
};

} // namespace engine
