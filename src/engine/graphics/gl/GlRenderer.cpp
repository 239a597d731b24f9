#include "engine/graphics/gl/GlRenderer.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Light.h"
#include "engine/platform/Window.h"

#include <algorithm>
#include <bit>

namespace engine {
namespace {

constexpr int AllQueues = 1 << 20;

void APIENTRY Complain(GLenum, GLenum type, GLuint, GLenum severity, GLsizei length, const GLchar* text,
                       const void*) {
    if (type == GL_DEBUG_TYPE_ERROR || severity == GL_DEBUG_SEVERITY_HIGH) {
        LogErrorOnce(Format("OpenGL: {}", std::string_view(text, size_t(length))));
    }
}

Light* FindSun() {
    if (Light* sun = Environment::Current().sun) return sun->Running() ? sun : nullptr;
    Light* brightest = nullptr;
    ForEachRunning<Light>([&](Light& light) {
        if (light.kind == Light::Kind::Sun && (!brightest || light.intensity > brightest->intensity))
            brightest = &light;
    });
    return brightest;
}

/// In megabytes; 0 where the driver doesn't tell.
int VideoMemory() {
    GLint kilobytes[4] = {};
    if (epoxy_has_gl_extension("GL_NVX_gpu_memory_info"))
        glGetIntegerv(GL_GPU_MEMORY_INFO_DEDICATED_VIDMEM_NVX, kilobytes);
    else if (epoxy_has_gl_extension("GL_ATI_meminfo"))
        glGetIntegerv(GL_TEXTURE_FREE_MEMORY_ATI, kilobytes);
    return kilobytes[0] / 1024;
}

} // namespace

GlRenderer::GlRenderer()
    : scene(geometry, materials, ring), ring(8 << 20), materials(shaders, textures),
      canvases(materials, ring), painter(materials, textures, geometry, ring), finish(shaders) {
    glDebugMessageCallback(Complain, nullptr);
    glDebugMessageControl(GL_DEBUG_SOURCE_SHADER_COMPILER, GL_DONT_CARE, GL_DONT_CARE, 0, nullptr,
                          GL_FALSE); // told by name
    glEnable(GL_DEBUG_OUTPUT);
    glClipControl(GL_LOWER_LEFT, GL_ZERO_TO_ONE);
    glClearDepth(0);
    glDepthFunc(GL_GREATER);
    glEnable(GL_DEPTH_TEST);
    glFrontFace(GL_CW);

    glCreateQueries(GL_TIME_ELAPSED, 3, timers);

    ApplicationFacts& facts = Application::Facts();
    facts.graphicsName = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    facts.videoMemoryMegabytes = VideoMemory();
    facts.graphicsInterface = Format("OpenGL {}", reinterpret_cast<const char*>(glGetString(GL_VERSION)));
}

GlRenderer::~GlRenderer() { glDeleteQueries(3, timers); }

// ---- the frame

void GlRenderer::DrawFrame() {
    Stopwatch watch;
    ring.BeginFrame();
    inFrame = true;
    MeasureGpu(true);
    for (GraphicsObject::Ended ended : GraphicsObject::TakeEnded()) {
        geometry.Remove(ended);
        textures.Remove(ended);
        materials.Remove(ended);
    }
    materials.BeginFrame();
    canvases.BeginFrame();
    scene.draws = scene.instances = scene.triangles = 0;

    BindGlobals();
    view = {};
    FillTimes();
    BindView(view);
    painter.Run();

    std::vector<Camera*> cameras;
    ForEachRunning<Camera>([&](Camera& camera) { cameras.push_back(&camera); });
    for (Camera* camera : Camera::TakeAsked()) {
        if (!camera->Running()) cameras.push_back(camera);
    }
    // Pictures inside the scene come before the scene.
    std::stable_sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) {
        return std::pair(!a->target, a->order) < std::pair(!b->target, b->order);
    });
    window.Fit(Window::Size(), GL_RGBA8);
    window.Begin();
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    for (Camera* camera : cameras) DrawCamera(*camera);
    BindGlobals(); // effects may have changed some
    DrawCanvases(nullptr);

    MeasureGpu(false);
    ring.EndFrame();
    inFrame = false;
    frame++;
    std::erase_if(targets, [&](auto& target) { return target->lastFrame + 100 < frame; });
    counts.draws = scene.draws, counts.instances = scene.instances, counts.triangles = scene.triangles;
    counts.mainThreadMilliseconds = watch.Milliseconds();
}

// Some drivers fit the window's picture to its new size only when it is bound and given a viewport.
void GlRenderer::Present() {
    IVec2 size = Window::Size();
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, size.x, size.y);
    glBlitNamedFramebuffer(window.framebuffer, 0, 0, 0, window.size.x, window.size.y, 0, 0, size.x, size.y,
                           GL_COLOR_BUFFER_BIT, GL_NEAREST);
    Window::Present();
}

void GlRenderer::MeasureGpu(bool begin) {
    GLuint timer = timers[frame % 3];
    if (!begin) return glEndQuery(GL_TIME_ELAPSED);
    if (frame >= 3) {
        GLuint64 nanoseconds = 0;
        glGetQueryObjectui64v(timer, GL_QUERY_RESULT_NO_WAIT, &nanoseconds);
        if (nanoseconds > 0) counts.gpuMilliseconds = double(nanoseconds) / 1e6;
    }
    glBeginQuery(GL_TIME_ELAPSED, timer);
}

// Floats count fine steps only up to some hours.
void GlRenderer::FillTimes() {
    view.time = Vec4(float(std::fmod(Time::Now(), 3600.0)), float(std::fmod(Time::Unscaled(), 3600.0)),
                     Environment::Current().exposure, 0);
}

void GlRenderer::BindGlobals() {
    GlRing::Slice slice = ring.Write(materials.GlobalBlock());
    glBindBufferRange(GL_UNIFORM_BUFFER, 1, slice.buffer, slice.offset, slice.size);
}

void GlRenderer::BindView(const ViewData& data) {
    GlRing::Slice slice = ring.Write(&data, sizeof data);
    glBindBufferRange(GL_UNIFORM_BUFFER, 0, slice.buffer, slice.offset, slice.size);
}

// ---- a camera

void GlRenderer::DrawCamera(Camera& camera) {
    Graphics::Notify([&] { Graphics::BeforeCamera()(camera); });
    const GraphicsSettings& settings = CurrentGraphicsSettings();
    const Environment& environment = Environment::Current();
    bool game = camera.use == CameraUse::Game;

    IVec2 size = camera.PixelSize();
    if (game)
        size = glm::max(IVec2(Vec2(size) * std::clamp(settings.renderScale, 0.25f, 1.0f) + 0.5f), IVec2(1));
    Target* target = FindTarget(size, settings.antiAliasing >= AntiAliasing::Fine ? 4 : 1);
    if (!target) return;
    const GlPicture& light = target->light;

    view = {};
    view.toView = camera.ViewMatrix();
    view.toClip = camera.ProjectionMatrix() * view.toView;
    view.eye = Vec4(camera.Object().Position(), 0);
    view.size = Vec4(size, 1.0f / Vec2(size));
    FillTimes();
    view.forward = Vec4(camera.Object().ForwardAxis(), 0);
    view.up = Vec4(environment.up, camera.orthographicHeight ? 1 : 0);
    view.ambient[0] = environment.ambientSky.Linear();
    view.ambient[1] = environment.ambientEquator.Linear();
    view.ambient[2] = environment.ambientGround.Linear();
    Light* sun = FindSun();
    FillSuns(camera, sun);

    cascades.cascades.clear();
    if (sun && sun->shadows != LightShadows::Off && camera.shadows) {
        cascades =
            SunCascades::Make(camera, -sun->Object().ForwardAxis(), settings, environment.landscapeShadows);
    }
    std::vector<FrameGatherer::Volume> volumes(1);
    volumes[0] = {camera.Planes(), 6};
    for (size_t i = 0; i < cascades.cascades.size(); i++) {
        volumes.push_back(cascades.cascades[i].volume);
        volumes.back().casterMask = sun->casterMask;
        view.toShadow[i] = cascades.cascades[i].toShadow;
        view.shadowLifts[i].x = cascades.cascades[i].lift;
    }
    view.shadow = Vec4(float(cascades.cascades.size()), cascades.end, sun ? sun->shadowStrength : 0,
                       float(settings.shadowMapSize));

    FillLamps(camera);
    for (const LampClusters::Shadow& shadow : lamps.shadows) volumes.push_back(shadow.volume);
    gatherer.Gather(camera, volumes);
    scene.Prepare(gatherer);
    DrawShadows();

    BindView(view);
    light.Begin();
    Vec4 background = camera.background.Linear();
    glClearColor(background.r * background.a, background.g * background.a, background.b * background.a,
                 background.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    sunShadows.Bind(0);
    lampShadows.Bind(1);
    scene.Draw(0, 0, DrawQueue::Transparent, false);
    DrawCanvases(&camera);
    if (scene.readsDepth && !scene.skipDrawCalls) CopyDepth(camera, *target);
    scene.Draw(0, DrawQueue::Transparent, AllQueues, false);

    if (scene.skipDrawCalls) return;
    const GlPicture& whole = finish.Join(light, target->joined);
    if (!camera.target) {
        finish.Run(whole, window);
        if (!game || Graphics::AfterCamera().Empty()) return;
        TextureInfo info{.width = window.size.x, .height = window.size.y, .keep = false};
        auto shown = std::make_shared<Texture>("the window's picture", info);
        textures.Lend(*shown, window.colour);
        Graphics::Notify([&] { Graphics::AfterCamera()(camera, shown); });
        painter.Run();
    } else {
        finish.Copy(whole, textures.Framebuffer(*camera.target), camera.PixelSize(),
                    camera.target->Info().format == TextureFormat::Colour);
        if (camera.target->Info().mips) glGenerateTextureMipmap(textures.Find(*camera.target));
    }
}

// Cameras of one size share their pictures; those that nobody uses any more are given back.
GlRenderer::Target* GlRenderer::FindTarget(IVec2 size, int samples) {
    auto fits = [&](auto& target) { return target->light.size == size && target->light.samples == samples; };
    auto found = std::find_if(targets.begin(), targets.end(), fits);
    if (found == targets.end()) {
        auto made = std::make_unique<Target>();
        if (!made->light.Fit(size, GL_RGBA16F, samples, true)) return nullptr;
        found = targets.insert(targets.end(), std::move(made));
    }
    (*found)->lastFrame = frame;
    return found->get();
}

void GlRenderer::FillSuns(const Camera& camera, Light* main) {
    uint32_t count = 0;
    auto add = [&](const Light& sun) {
        if (count >= 4 || sun.intensity <= 0) return;
        bool shadows = &sun == main && sun.shadows != LightShadows::Off && camera.shadows;
        view.suns[count].direction = Vec4(-sun.Object().ForwardAxis(), shadows ? 1 : 0);
        view.suns[count].colour =
            Vec4(Vec3(sun.colour.Linear()) * sun.intensity, std::bit_cast<float>(sun.mask));
        count++;
    };
    if (main) add(*main);
    ForEachRunning<Light>([&](Light& light) {
        if (&light != main && light.kind == Light::Kind::Sun) add(light);
    });
    view.clusters.w = count;
}

void GlRenderer::FillLamps(const Camera& camera) {
    lamps.Gather(camera);
    counts.lamps = int(lamps.lamps.size());
    view.clusters = {LampClusters::Across, LampClusters::High, LampClusters::Deep, view.clusters.w};
    view.clusterDepths = {lamps.depthScale, lamps.depthOffset, 0, float(lamps.lamps.size())};
    auto bind = [&](GLuint place, const GlRing::Slice& slice) {
        glBindBufferRange(GL_SHADER_STORAGE_BUFFER, place, slice.buffer, slice.offset, slice.size);
    };
    bind(3, ring.Write(lamps.lamps));
    bind(4, ring.Write(lamps.cells));
    bind(5, ring.Write(lamps.inCells));
    for (size_t i = 0; i < lamps.shadows.size(); i++) view.toLampShadow[i] = lamps.shadows[i].toShadow;
    view.lampShadow.x = float(CurrentGraphicsSettings().lampShadowAtlas / 2);
}

void GlRenderer::CopyDepth(const Camera& camera, Target& target) {
    target.depth.Fit(target.light.size, GL_R32F);
    finish.Draw("Finish/Depth", target.depth, {target.light.depth},
                Vec4(camera.nearPlane, camera.orthographicHeight ? camera.farPlane : 0, 0, 0),
                target.light.samples > 1 ? "SAMPLED" : "");
    glBindTextureUnit(2, target.depth.colour);
    glBindSampler(2, 0);
    target.light.Begin();
}

void GlRenderer::DrawShadows() {
    const GraphicsSettings& settings = CurrentGraphicsSettings();
    int sun = int(cascades.cascades.size()), spots = int(lamps.shadows.size());
    glEnable(GL_POLYGON_OFFSET_FILL);
    if (sun > 0) sunShadows.Fit(settings.shadowMapSize, sun);
    glEnable(GL_DEPTH_CLAMP); // what stands before the map's volume still throws its shadow
    for (int i = 0; i < sun; i++) {
        sunShadows.Begin(i);
        DrawShadow(cascades.cascades[size_t(i)].toClip, i + 1);
    }
    glDisable(GL_DEPTH_CLAMP);
    if (spots > 0) lampShadows.Fit(settings.lampShadowAtlas / 2, int(LampClusters::MostShadows));
    for (int i = 0; i < spots; i++) {
        lampShadows.Begin(i);
        DrawShadow(lamps.shadows[size_t(i)].toClip, sun + i + 1);
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
}

void GlRenderer::DrawShadow(const Mat4& toClip, int volume) {
    ViewData from = view;
    from.toClip = toClip;
    BindView(from);
    glPolygonOffset(-1, -1); // away from the light: depth is reversed
    scene.Draw(volume, 0, AllQueues, true);
}

// ---- canvases

void GlRenderer::DrawCanvases(const Camera* camera) {
    std::vector<GlCanvases::Placed> placed;
    Vec2 pixels(window.size);
    Mat4 screen = glm::transpose(
        Mat4(Vec4(2 / pixels.x, 0, 0, -1), Vec4(0, 2 / pixels.y, 0, -1), Vec4(0), Vec4(0, 0, 0, 1)));
    for (const CanvasDraw& canvas : FrameContents::Current().canvases) {
        if (canvas.overlay && !camera) {
            placed.push_back({&canvas, screen * canvas.toPixels});
        } else if (!canvas.overlay && camera && (camera->layers >> canvas.layer & 1)) {
            DMat4 fromEye = canvas.toWorld;
            fromEye[3] -= DVec4(camera->Object().ExactPosition(), 0);
            placed.push_back({&canvas, view.toClip * Mat4(fromEye)});
        }
    }
    std::stable_sort(placed.begin(), placed.end(),
                     [](auto& a, auto& b) { return a.canvas->order < b.canvas->order; });
    if (!camera) {
        window.Begin();
        view.size = Vec4(window.size, 1.0f / pixels);
        BindView(view);
    }
    if (!scene.skipDrawCalls) canvases.Draw(placed, camera != nullptr);
}

// ---- reading back

std::vector<std::byte> GlRenderer::Read(const RenderTexture& texture) {
    if (!inFrame) ring.BeginFrame(), materials.BeginFrame(), BindGlobals(), BindView(view);
    painter.Run();
    if (!inFrame) ring.EndFrame();
    std::vector<std::byte> texels(size_t(texture.Width()) * size_t(texture.Height()) *
                                  size_t(BytesPerTexel(texture.Info().format)));
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    auto [format, type] = GlTextures::Transfer(texture.Info().format);
    glGetTextureImage(textures.Find(texture), 0, format, type, GLsizei(texels.size()), texels.data());
    return texels;
}

Picture GlRenderer::Capture() {
    Picture picture(window.size.x, window.size.y);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glGetTextureImage(window.colour, 0, GL_RGBA, GL_UNSIGNED_BYTE, GLsizei(picture.bytes.size()),
                      picture.bytes.data());
    return picture;
}

// A cube of no size in each material: drivers finish a program only when it draws.
float GlRenderer::WarmUp(size_t count) {
    ring.BeginFrame();
    materials.BeginFrame();
    gatherer.items.clear(), gatherer.records.assign(1, DrawRecord());
    std::vector<std::string> names = Shader::All();
    std::vector<std::unique_ptr<Material>> made;
    for (; count > 0 && warmed < names.size(); warmed++, count--) {
        if (!Shader::Find(names[warmed])) continue;
        made.push_back(std::make_unique<Material>(names[warmed]));
        gatherer.items.push_back(
            {Mesh::Cube().get(), made.back().get(), nullptr, nullptr, 0, 1, 1, 0, 0, 1, false});
    }
    if (Target* target = FindTarget(IVec2(16), 1)) target->light.Begin();
    BindView(view);
    scene.Prepare(gatherer);
    for (bool shadow : {false, true}) scene.Draw(0, 0, AllQueues, shadow);
    ring.EndFrame();
    return names.empty() ? 1 : float(warmed) / float(names.size());
}

} // namespace engine
