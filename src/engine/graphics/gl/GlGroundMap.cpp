#include "engine/graphics/gl/GlGroundMap.h"

namespace engine {
namespace {

constexpr uint8_t LevelDust[4] = {128, 128, 180, 255};

/// Returns half the width and height, in metres, of a part of the map.
Vec2 HalfOf(const GroundMap::Job& job) {
    return Vec2(job.size) * (GroundMap::Finest * float(1 << job.layer) / GroundMap::Texels / 2);
}

} // namespace

GlGroundMap::GlGroundMap(int texels) {
    constexpr int Layers = GroundMap::Layers, Across = GroundMap::Across;
    auto make = [](GLuint& texture, GLenum format, int size, const uint8_t(&texel)[4]) {
        glCreateTextures(GL_TEXTURE_2D_ARRAY, 1, &texture);
        glTextureStorage3D(texture, 1, format, size, size, Layers);
        glTextureParameteri(texture, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glClearTexImage(texture, 0, GL_RGBA, GL_UNSIGNED_BYTE, texel);
    };
    make(surface, GL_RGBA8, texels, LevelDust); // not black: filtering mixes in texels of unpainted tiles
    make(dust, GL_R8, texels, LevelDust);
    make(standIns, GL_R8, Across, {0, 0, 0, 0});
    glCreateTextures(GL_TEXTURE_2D, 1, &depth);
    glTextureStorage2D(depth, 1, GL_DEPTH_COMPONENT32F, texels, texels);
    glCreateSamplers(1, &sampler); // by default it repeats, so the map wraps round
    glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, GL_LINEAR);

    glCreateFramebuffers(Layers, framebuffers);
    for (int i = 0; i < Layers; i++) {
        constexpr GLenum Both[] = {GL_COLOR_ATTACHMENT0, GL_COLOR_ATTACHMENT1};
        glNamedFramebufferTextureLayer(framebuffers[i], Both[0], surface, 0, i);
        glNamedFramebufferTextureLayer(framebuffers[i], Both[1], dust, 0, i);
        glNamedFramebufferTexture(framebuffers[i], GL_DEPTH_ATTACHMENT, depth, 0);
        glNamedFramebufferDrawBuffers(framebuffers[i], 2, Both);
    }
}

GlGroundMap::~GlGroundMap() {
    glDeleteFramebuffers(GroundMap::Layers, framebuffers);
    for (GLuint texture : {surface, dust, standIns, depth}) glDeleteTextures(1, &texture);
    glDeleteSamplers(1, &sampler);
}

FrameGatherer::Volume GlGroundMap::VolumeOf(std::span<const GroundMap::Job> jobs) const {
    Vec2 least(1e9f), most(-1e9f);
    for (const GroundMap::Job& job : jobs) {
        Vec2 half = HalfOf(job);
        least = glm::min(least, job.middle - half);
        most = glm::max(most, job.middle + half);
    }
    return {{Vec4(plan.east, -least.x), Vec4(-plan.east, most.x), Vec4(plan.north, -least.y),
             Vec4(-plan.north, most.y)},
            4};
}

void GlGroundMap::Paint(std::span<const GroundMap::Job> jobs, const ViewData& view,
                        FunctionRef<void(const ViewData&, const FrameGatherer::Volume&)> draw) {
    constexpr float High = 1500; // metres above and below the eye within which ground is painted
    glEnable(GL_SCISSOR_TEST);
    // This colour shows in the tiny gaps between two meshes.
    glClearColor(LevelDust[0] / 255.0f, LevelDust[1] / 255.0f, LevelDust[2] / 255.0f, 1);
    for (const GroundMap::Job& job : jobs) {
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffers[job.layer]);
        glViewport(job.corner.x, job.corner.y, job.size.x, job.size.y);
        glScissor(job.corner.x, job.corner.y, job.size.x, job.size.y);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        Vec2 half = HalfOf(job);
        ViewData from = view;
        from.toClip = glm::transpose(Mat4(Vec4(plan.east / half.x, -job.middle.x / half.x),
                                          Vec4(plan.north / half.y, -job.middle.y / half.y),
                                          Vec4(plan.up / (2 * High), 0.5f), Vec4(0, 0, 0, 1)));
        from.size = Vec4(job.size, 1.0f / Vec2(job.size));
        from.forward = Vec4(-plan.up, High);
        from.up.w = 1;
        draw(from, VolumeOf({&job, 1}));
    }
    glDisable(GL_SCISSOR_TEST);
}

void GlGroundMap::Bind() const {
    glTextureSubImage3D(standIns, 0, 0, 0, 0, GroundMap::Across, GroundMap::Across, GroundMap::Layers, GL_RED,
                        GL_UNSIGNED_BYTE, plan.standIns.data());
    for (GLuint unit = 4; GLuint texture : {surface, dust, standIns}) {
        glBindTextureUnit(unit, texture);
        glBindSampler(unit++, texture == standIns ? 0 : sampler);
    }
}

void GlGroundMap::Describe(ViewData& view) const {
    auto onMap = [&](Vec4 way) {
        return Vec4(Dot(Vec3(way), plan.east), Dot(Vec3(way), plan.north), Dot(Vec3(way), plan.up), 0);
    };
    view.groundAxes[0] = Vec4(plan.east, plan.eyeOnMap.x);
    view.groundAxes[1] = Vec4(plan.north, plan.eyeOnMap.y);
    view.groundAxes[2] = Vec4(plan.up, 0);
    for (int i = 0; i < 2; i++) view.groundSuns[i] = onMap(view.suns[i].direction);
}

} // namespace engine
