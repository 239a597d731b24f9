#pragma once
#include "engine/graphics/CanvasMesh.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTexture.h"

#include <functional>

namespace engine {

/// What was asked to be drawn in this frame besides the renderers: one-frame draws, canvases, and operations
/// on render textures. The next frame begins with none of it.
struct FrameContents {
    struct Single {
        std::shared_ptr<Mesh> mesh;
        int part;
        std::shared_ptr<Material> material;
        DMat4 matrix;
        DrawOptions options;
        ShaderValues values;
        uint64_t onlyCamera; ///< its number, or 0
    };
    struct Group {
        Instances instances; ///< without matrices and colours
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
    std::vector<Paint> paints; ///< they wait until somebody draws

    static FrameContents& Current();
    void Clear();
};

/// Brings what changed in a texture to the graphics card with the next frame, even if nobody sees it. Else
/// the changes of one that changes all the time would pile up until somebody looks.
void UploadTexture(std::shared_ptr<Texture> texture);

} // namespace engine
