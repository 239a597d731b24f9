#pragma once
#include "engine/graphics/gl/GlPicture.h"
#include "engine/graphics/gl/GlShaders.h"

#include <initializer_list>

namespace engine {

/// Turns the light of a scene into what the screen shows: smooths edges, adds glow, applies exposure and
/// tone, and scales the picture.
class GlFinish {
public:
    explicit GlFinish(GlShaders& shaders);
    ~GlFinish();

    /// Combines the samples of each pixel, and returns the result, which is stored in `room`. Returns a scene
    /// that has only one sample per pixel as it is.
    const GlPicture& Join(const GlPicture& scene, GlPicture& room);
    /// Adds motion blur to a scene with one sample per pixel. `depth` is in metres; `moves` says how far
    /// things have moved across the picture since the last frame.
    const GlPicture& Blur(const GlPicture& scene, const GlPicture& depth, const GlPicture& moves);
    /// Combines a scene with earlier frames, in a picture of this size. `moves` is the same as for `Blur`.
    /// `follows` says whether the last frame was this camera's, too.
    const GlPicture& Steady(const GlPicture& scene, const GlPicture& depth, const GlPicture& moves,
                            IVec2 size, bool follows);
    /// Darkens places that have other things within this many metres, such as corners.
    void Contact(const GlPicture& scene, const GlPicture& depth, float metres);
    /// Draws a scene with one sample per pixel into `to`: adds glow, applies exposure and tone, smooths edges
    /// and scales it, as the settings say.
    void Run(const GlPicture& scene, const GlPicture& to);
    /// The same for a scene that is already in display colours: it only needs smooth edges and the right
    /// size.
    void Fit(const GlPicture& scene, const GlPicture& to);
    /// Draws a scene without glow and tone, for a render texture. `colours` says whether the texture stores
    /// display colours.
    void Copy(const GlPicture& scene, GLuint framebuffer, IVec2 size, bool colours);

    /// Runs a picture shader over the whole of `to`. The textures are bound from `Shader::FirstBinding` on.
    void Draw(const char* shader, const GlPicture& to, std::initializer_list<GLuint> textures,
              Vec4 parameters = Vec4(0), const char* pass = "");

private:
    void Glow(const GlPicture& scene);

    GlShaders& shaders;
    GLuint smooth = 0, plainArray = 0;
    GlPicture shown, smoothed, blurred, shade, softShade;
    GlPicture steady[2]; // the results of this frame and of the last one, in turn
    int latest = 0;
    static constexpr int Sizes = 6;
    GlPicture glow[Sizes];
};

} // namespace engine
