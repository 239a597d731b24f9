#pragma once
#include "engine/graphics/gl/GlPicture.h"
#include "engine/graphics/gl/GlShaders.h"

#include <initializer_list>

namespace engine {

/// From the light of a scene to what a screen shows: edges, glow, exposure and tone, size.
class GlFinish {
public:
    explicit GlFinish(GlShaders& shaders);
    ~GlFinish();

    /// Joins the samples of a scene's pixels in `room`; a scene with one sample is already whole.
    const GlPicture& Join(const GlPicture& scene, GlPicture& room);
    /// Blurs a joined scene by what has moved since the last frame; `depth` is in metres, `moves` are those
    /// of things across the picture.
    const GlPicture& Blur(const GlPicture& scene, const GlPicture& depth, const GlPicture& moves);
    /// Joins a scene with the frames before it, in a picture of this size; `moves` are those of things across
    /// the picture. `follows`: the last frame was this camera's, too.
    const GlPicture& Steady(const GlPicture& scene, const GlPicture& depth, const GlPicture& moves,
                            IVec2 size, bool follows);
    /// Shades what lies close to other things.
    void Contact(const GlPicture& scene, const GlPicture& depth, float metres);
    /// Shows a joined scene in `to`, which keeps its size.
    void Run(const GlPicture& scene, const GlPicture& to);
    /// The same for a scene that holds display colours already.
    void Fit(const GlPicture& scene, const GlPicture& to);
    /// The scene without glow and tone: for pictures inside the scene. `colours` are stored as shown.
    void Copy(const GlPicture& scene, GLuint framebuffer, IVec2 size, bool colours);

    /// Runs a picture shader over all of a target. Its textures begin at the first binding of its own.
    void Draw(const char* shader, const GlPicture& to, std::initializer_list<GLuint> textures,
              Vec4 parameters = Vec4(0), const char* pass = "");

private:
    void Glow(const GlPicture& scene);

    GlShaders& shaders;
    GLuint smooth = 0, plainArray = 0;
    GlPicture shown, smoothed, blurred, shade, softShade;
    GlPicture steady[2]; // this frame's and the last one's, in turn
    int latest = 0;
    static constexpr int Sizes = 6;
    GlPicture glow[Sizes];
};

} // namespace engine
