#include "engine/graphics/gl/GlFinish.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"

namespace engine {
namespace {
// Whether a pass over the finished picture smooths edges. With several samples per pixel, that isn't needed.
bool SmoothsEdges(const GraphicsSettings& settings) { return settings.antiAliasing == AntiAliasing::Fast; }
} // namespace

GlFinish::GlFinish(GlShaders& shaders) : shaders(shaders) {
    glCreateVertexArrays(1, &plainArray);
    glCreateSamplers(1, &smooth);
    glSamplerParameteri(smooth, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glSamplerParameteri(smooth, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glSamplerParameteri(smooth, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

GlFinish::~GlFinish() {
    glDeleteVertexArrays(1, &plainArray);
    glDeleteSamplers(1, &smooth);
}

void GlFinish::Draw(const char* name, const GlPicture& to, std::initializer_list<GLuint> textures,
                    Vec4 parameters, const char* pass) {
    auto shader = Shader::Find(name);
    if (!shader) return;
    GlShaders::Variant variant{shader.get(), {}, pass};
    for (const Shader::Choice& choice : shader->Choices()) variant.choices.push_back(choice.numbers[0]);
    GLuint program = shaders.Find(variant);
    if (!program) return;
    to.Begin();
    glUseProgram(program);
    glUniform1i(5, 1);
    glUniform4f(6, parameters.x, parameters.y, parameters.z, parameters.w);
    GLuint unit = GLuint(Shader::FirstBinding);
    for (GLuint texture : textures) {
        glBindTextureUnit(unit, texture);
        glBindSampler(unit++, smooth);
    }
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glBindVertexArray(plainArray);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    glEnable(GL_DEPTH_TEST);
}

// Bright samples count less: otherwise, a bright edge in front of a black sky would look jagged.
const GlPicture& GlFinish::Join(const GlPicture& scene, GlPicture& room) {
    if (scene.samples == 1) return scene;
    room.Fit(scene.size, scene.format);
    if (CurrentGraphicsSettings().simple) { // the game's own picture has display colours, none too bright
        glBlitNamedFramebuffer(scene.framebuffer, room.framebuffer, 0, 0, scene.size.x, scene.size.y, 0, 0,
                               scene.size.x, scene.size.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        return room;
    }
    Draw("Finish/Join", room, {scene.colour}, Vec4(float(scene.samples)));
    return room;
}

const GlPicture& GlFinish::Blur(const GlPicture& scene, const GlPicture& depth, const GlPicture& moves) {
    constexpr float Intensity = 0.4f, MostBlur = 0.08f, NearSharp = 1.6f;
    blurred.Fit(scene.size, GL_RGBA16F);
    Draw("Finish/Motion", blurred, {scene.colour, depth.colour, moves.colour},
         Vec4(Intensity, MostBlur, NearSharp, 0));
    return blurred;
}

const GlPicture& GlFinish::Steady(const GlPicture& scene, const GlPicture& depth, const GlPicture& moves,
                                  IVec2 size, bool follows) {
    const GlPicture& before = steady[latest];
    latest = 1 - latest;
    follows &= before.size == size;
    steady[latest].Fit(size, GL_RGBA16F);
    Draw("Finish/Steady", steady[latest], {scene.colour, before.colour, depth.colour, moves.colour},
         Vec4(follows, 0, 0, 0));
    return steady[latest];
}

void GlFinish::Contact(const GlPicture& scene, const GlPicture& depth, float metres) {
    constexpr float Strength = 1.5f;
    shade.Fit(scene.size / 2, GL_R8);
    softShade.Fit(scene.size / 2, GL_R8);
    Draw("Finish/Contact", shade, {shade.colour, depth.colour}, Vec4(metres, Strength, 0, 0));
    Draw("Finish/Contact", softShade, {shade.colour, depth.colour}, Vec4(0), "SOFTEN");
    glEnable(GL_BLEND);
    glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
    Draw("Finish/Contact", scene, {softShade.colour}, Vec4(0), "LAY");
    glDisable(GL_BLEND);
}

void GlFinish::Glow(const GlPicture& scene) {
    const Environment::Bloom& bloom = Environment::Current().bloom;
    const GlPicture* from = &scene;
    for (int i = 0; i < Sizes; i++) {
        glow[i].Fit(from->size / (i == 0 && !CurrentGraphicsSettings().fineBloom ? 4 : 2), GL_R11F_G11F_B10F);
        Draw("Finish/GlowDown", glow[i], {from->colour}, Vec4(i == 0 ? bloom.threshold : 0));
        from = &glow[i];
    }
    glEnable(GL_BLEND);
    glBlendColor(bloom.scatter, bloom.scatter, bloom.scatter, 1);
    glBlendFunc(GL_CONSTANT_COLOR, GL_ONE_MINUS_CONSTANT_COLOR);
    for (int i = Sizes - 1; i > 0; i--) Draw("Finish/GlowUp", glow[i - 1], {glow[i].colour});
    glDisable(GL_BLEND);
}

void GlFinish::Run(const GlPicture& scene, const GlPicture& to) {
    const GraphicsSettings& settings = CurrentGraphicsSettings();
    if (settings.bloom) Glow(scene);
    bool last = !SmoothsEdges(settings) && scene.size == to.size;
    if (!last) shown.Fit(scene.size, GL_RGBA8);
    float glowing = settings.bloom ? Environment::Current().bloom.intensity : 0;
    Draw("Finish/Tone", last ? to : shown, {scene.colour, glow[0].colour},
         Vec4(Environment::Current().exposure, glowing, 0, 0));
    if (!last) Fit(shown, to);
}

// Smooths edges if the settings ask for it, and scales the picture to the size of `to`.
void GlFinish::Fit(const GlPicture& scene, const GlPicture& to) {
    const GraphicsSettings& settings = CurrentGraphicsSettings();
    bool software = settings.simple && Graphics::Software();
    const GlPicture* from = &scene;
    if (SmoothsEdges(settings)) {
        bool last = scene.size == to.size;
        if (!last) smoothed.Fit(scene.size, GL_RGBA8);
        Draw(software ? "Finish/QuickEdges" : "Finish/Edges", last ? to : smoothed, {scene.colour});
        if (last) return;
        from = &smoothed;
    }
    if (from->size == to.size && from->samples == 1 && from->format == to.format) {
        glBlitNamedFramebuffer(from->framebuffer, to.framebuffer, 0, 0, to.size.x, to.size.y, 0, 0, to.size.x,
                               to.size.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        return;
    }
    bool plain = settings.upscaler == Upscaler::Bilinear;
    const char* enlarge = software          ? "Finish/QuickEnlarge"
                          : settings.simple ? "Finish/LeanEnlarge"
                                            : "Finish/Enlarge";
    Draw(plain ? "Finish/Copy" : enlarge, to, {from->colour});
}

void GlFinish::Copy(const GlPicture& scene, GLuint framebuffer, IVec2 size, bool colours) {
    if (colours) glEnable(GL_FRAMEBUFFER_SRGB);
    GlPicture target;
    target.framebuffer = framebuffer;
    target.size = size;
    Draw("Finish/Show", target, {scene.colour});
    target.framebuffer = 0; // so that it isn't deleted here
    glDisable(GL_FRAMEBUFFER_SRGB);
}

} // namespace engine
