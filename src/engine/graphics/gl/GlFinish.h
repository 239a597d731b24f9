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

    /// Shows the finished scene in `to`, which keeps its size.
    void Run(const GlPicture& scene, const GlPicture& to);
    /// The scene without any of that: for pictures inside the scene.
    void Copy(const GlPicture& scene, GLuint framebuffer, IVec2 size, bool shown);

    /// Runs a picture shader over all of a target. Its textures begin at the first binding of its own.
    void Draw(const char* shader, const GlPicture& to, std::initializer_list<GLuint> textures, Vec4 parameters = Vec4(0),
              const char* pass = "");

private:
    const GlPicture& Resolve(const GlPicture& scene);
    void Glow(const GlPicture& scene);

    GlShaders& shaders;
    GLuint smooth = 0, plainArray = 0;
    GlPicture resolved, shown, smoothed;
    static constexpr int Sizes = 6;
    GlPicture glow[Sizes];
};

} // namespace engine
