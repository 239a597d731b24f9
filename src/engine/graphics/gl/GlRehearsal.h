#pragma once
#include "engine/graphics/Rehearsal.h"
#include "engine/graphics/gl/GlGroundMap.h"
#include "engine/graphics/gl/GlShadowMaps.h"
#include "engine/graphics/gl/GlTools.h"

namespace engine {

/// Draws things without size into little pictures, as frames draw them: a driver finishes a program only when
/// it draws, for the kinds of textures and pictures that it finds then.
class GlRehearsal {
public:
    explicit GlRehearsal(GlTools& tools) : tools(tools) {}

    /// A program that needs no scene.
    struct Program {
        std::string shader;
        std::vector<int> choices;
        std::vector<std::string> keywords;
        int way;               ///< a `ViewWay`
        bool pictures = false; ///< on a canvas: with each kind of picture that screens show
    };
    /// `later`: those that can wait until somebody plays. There are some only where the processor draws.
    static std::vector<Program> AllPrograms(bool later);

    void Draw(const Program& program);
    void Draw(const Rehearsal& rehearsal);
    /// Whether the driver had to make a program since the last call, which it didn't find on disk.
    bool WasNew();

private:
    void Begin(int way);
    void DrawShown();
    void DrawPicture(const std::string& shader);
    void DrawCanvas(const std::shared_ptr<Material>& material, int kind);
    void DrawPictures(const std::shared_ptr<Material>& material, int kind);
    void ForgetPrograms();

    GlTools& tools;
    GlPicture picture, window, preview, source;
    GlShadowMaps sunShadows;
    GlGroundMap ground{GroundTexels};
    static constexpr int GroundTexels = 16;
    FrameGatherer shown;
    LampClusters lamps{LampClusters::Suns{.mask = ~0u}};
};

} // namespace engine
