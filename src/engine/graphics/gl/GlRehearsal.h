#pragma once
#include "engine/graphics/Rehearsal.h"
#include "engine/graphics/Texture.h"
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
        int way; ///< a `ViewWay`
        /// What it shows on a canvas. Threads put that on disk; the game makes it only when a screen shows
        /// it.
        std::optional<TextureInfo> picture;
    };
    /// `later`: those that can wait until somebody plays. There are some only where the processor draws.
    static std::vector<Program> AllPrograms(bool later);

    void Draw(const Program& program);
    void Draw(const Rehearsal& rehearsal);
    /// Whether the driver had to make a program since the last call, as it didn't find it on disk.
    bool WasNew();
    /// Drivers look up what they keep on disk by the program as it was before they worked on it: for another
    /// kind of textures, or once threads have made all kinds, a new program is needed.
    void ForgetPrograms(std::optional<Shader::Use> only = {});

private:
    void Begin(int way);
    void DrawShown();
    void DrawPicture(const std::string& shader);
    void DrawCanvas(const std::shared_ptr<Material>& material, int kind);

    GlTools& tools;
    GlPicture picture, window, colours, preview, source;
    GlShadowMaps sunShadows;
    GlGroundMap ground{GroundTexels};
    static constexpr int GroundTexels = 16;
    FrameGatherer shown;
    LampClusters lamps{LampClusters::Suns{.mask = ~0u}};
};

} // namespace engine
