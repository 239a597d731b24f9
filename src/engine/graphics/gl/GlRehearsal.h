#pragma once
#include "engine/graphics/Rehearsal.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/gl/GlGroundMap.h"
#include "engine/graphics/gl/GlShadowMaps.h"
#include "engine/graphics/gl/GlTools.h"

namespace engine {

/// Makes shader programs by drawing with them into small pictures, in the same way as frames do. A driver
/// only finishes a program when something is drawn with it, and only for the kinds of textures and pictures
/// that are then in use.
class GlRehearsal {
public:
    explicit GlRehearsal(GlTools& tools) : tools(tools) {}

    /// A program that can be made without the meshes and textures of a scene.
    struct Program {
        std::string shader;
        std::vector<int> choices;
        std::vector<std::string> keywords;
        int way; ///< `ViewWay`s
        /// For a program that shows pictures on a canvas: the kind of texture. Only the threads of
        /// `ProgramQueue` make these programs, to put them on disk. The game's own context waits until a
        /// screen needs one.
        std::optional<TextureInfo> picture;
    };
    /// Returns the programs that need no scene: those to make before play or, with `later`, those that can be
    /// made during play. Only software rendering has any of the latter.
    static std::vector<Program> AllPrograms(bool later);

    void Draw(const Program& program);
    void Draw(const Rehearsal& rehearsal);
    /// Whether the driver had to make a program since the last call, as it didn't find it on disk.
    bool WasNew();
    /// Deletes programs, so that they are made again. Once a driver has made a program for one kind of
    /// texture, it no longer looks on disk for the same program for other kinds. It only does so for a new
    /// program.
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
