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
    bool mips = false; ///< made on request, and after a camera has drawn into it
    int anisotropy = 1;
};

/// A picture that is drawn on the GPU: by a camera, or by the operations here. These run in the order in
/// which they are called, before this frame's cameras; materials are copied at the call. Without a window
/// they do nothing. Made with `make_shared`. Main thread only.
class RenderTexture final : public Texture, public std::enable_shared_from_this<RenderTexture> {
public:
    RenderTexture(std::string name, const RenderTextureInfo& info);

    void Clear(Vec4 value = Vec4(0));
    /// A scaled copy of another texture.
    void Copy(std::shared_ptr<Texture> from);
    /// The whole picture through a material, whose "_MainTex" is the source.
    void Copy(std::shared_ptr<Texture> from, const Material& through, int pass = 0);
    /// A mesh with its positions moved by the matrix into 0..1 across the picture.
    void Draw(std::shared_ptr<Mesh> mesh, const Material& material, const Mat4& toPicture = Mat4(1),
              int pass = 0);
    void MakeMips();
    /// The texels as they are now, row 0 at the bottom; waits for the GPU. Empty without a window.
    std::vector<std::byte> Read();
};

} // namespace engine
