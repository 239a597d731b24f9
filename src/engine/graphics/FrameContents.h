#pragma once
#include "engine/graphics/CanvasMesh.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTexture.h"

#include <functional>

namespace engine {

/// What is drawn in this frame besides the renderers: one-frame draws, canvases, and operations on textures.
/// Everything but `paints` is cleared when the next frame begins.
struct FrameContents {
    struct Single {
        std::shared_ptr<Mesh> mesh;
        int part;
        std::shared_ptr<Material> material;
        DMat4 matrix;
        DrawOptions options;
        ShaderValues values;
        uint64_t onlyCamera; ///< the number of the only camera that shows it, or 0
    };
    struct Group {
        Instances instances; ///< its matrices and colours are in the lists below
        size_t firstMatrix, firstColour, count;
        bool coloured;
    };
    struct Paint {
        enum class Kind { Clear, Copy, Draw, MakeMips, Upload };
        Kind kind;
        std::shared_ptr<Texture> target, source;
        Vec4 value{0};
        std::shared_ptr<const Material> material;
        std::shared_ptr<Mesh> mesh;
        Mat4 matrix{1};
        int pass = 0;
    };

    std::vector<Single> singles;
    std::vector<Group> groups;
    std::vector<std::shared_ptr<const std::vector<Instances>>> lists;
    std::vector<Mat4> matrices;
    std::vector<Colour> colours;
    std::vector<CanvasDraw> canvases;
    std::vector<Paint> paints; ///< kept until the back end has carried them out

    static FrameContents& Current();
    void Clear();
};

/// Uploads a texture's changes when a frame is next drawn, even if nothing in view shows it. Textures that
/// change all the time need this: while they are out of view, their changes would fill the memory.
void UploadTexture(std::shared_ptr<Texture> texture);

} // namespace engine
