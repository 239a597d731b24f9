#include "engine/graphics/gl/GlRenderer.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/GlobalValues.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Light.h"
#include "engine/maths/Scalar.h"
#include "engine/platform/DriverLocks.h"
#include "engine/platform/Window.h"

#include <algorithm>
#include <bit>
#include <limits>

namespace engine {
namespace {

Light* FindSun() {
    if (Light* sun = Environment::Current().sun) return sun->Running() ? sun : nullptr;
    Light* brightest = nullptr;
    ForEachRunning<Light>([&](Light& light) {
        if (light.kind == Light::Kind::Sun && (!brightest || light.intensity > brightest->intensity))
            brightest = &light;
    });
    return brightest;
}

/// Returns one of 32 places in a unit square. Consecutive numbers fill it evenly.
Vec2 Scattered(uint64_t number) {
    Vec2 place(0);
    for (int axis = 0; axis < 2; axis++) {
        unsigned base = axis + 2, rest = unsigned(number % 32) + 1;
        for (float part = 1.0f / float(base); rest > 0; rest /= base, part /= float(base))
            place[axis] += part * float(rest % base);
    }
    return place;
}

/// The graphics card's memory in megabytes. Some drivers only report how much of it is free; 0 if the driver
/// reports neither.
int VideoMemory() {
    GLint kilobytes[4] = {};
    if (epoxy_has_gl_extension("GL_NVX_gpu_memory_info"))
        glGetIntegerv(GL_GPU_MEMORY_INFO_DEDICATED_VIDMEM_NVX, kilobytes);
    else if (epoxy_has_gl_extension("GL_ATI_meminfo"))
        glGetIntegerv(GL_TEXTURE_FREE_MEMORY_ATI, kilobytes);
    return kilobytes[0] / 1024;
}

// How much a distant light (the sun or the Earth) outshines the light of lamps on open ground, 0 to 1.
// `height` is the sine of its angle above the horizon.
float Daylight(float brightness, float height) {
    constexpr float Drowns = 1, Low = 0.05f, High = 0.18f;
    return brightness < Drowns ? 0 : Smoothstep((height - Low) / (High - Low));
}

// Returns what `ViewData::time` holds: two times in seconds, and the exposure. The times start again at 0
// after an hour, because floats lose fine steps when they get larger.
Vec4 Times() {
    return {float(std::fmod(Time::Now(), 3600.0)), float(std::fmod(Time::Unscaled(), 3600.0)),
            Environment::Current().exposure, 0};
}

} // namespace

GlRenderer::GlRenderer()
    : GlTools(Use::Pictures, GlobalValues()), painter(materials, textures, geometry, ring) {
    glCreateQueries(GL_TIME_ELAPSED, 3, timers);

    ApplicationFacts& facts = Application::Facts();
    facts.graphicsName = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    textures.anisotropic = !Graphics::Software(); // only now is the name set that `Software` reads
    if (Graphics::Software()) WaitForDriverLocks();
    facts.videoMemoryMegabytes = VideoMemory();
    facts.graphicsInterface = Format("OpenGL {}", reinterpret_cast<const char*>(glGetString(GL_VERSION)));
}

GlRenderer::~GlRenderer() { glDeleteQueries(3, timers); }

// ---- the frame

// Draws fewer pixels while frames come too slowly, and more again when there is time.
void GlRenderer::KeepPace() {
    // In milliseconds: how often the pace is checked, and the mean time of a frame above which the resolution
    // is lowered, or below which it is raised. Each time, `pace` changes by the factor `Step`, but never
    // falls below `Least`.
    constexpr double LookEvery = 1500, Slow = 42, Quick = 22;
    constexpr float Step = 0.87f, Least = 0.6f;
    if (!CurrentGraphicsSettings().keepsPace) {
        pace = 1;
        pacedFrames = 0;
        return;
    }
    if (look != Look::No || !plainPrograms.Done()) { // these frames are slow because they make programs
        pacedFrames = 0;
        return;
    }
    if (pacedFrames++ == 0) paceWatch.Restart();
    if (paceWatch.Milliseconds() < LookEvery) return;
    double mean = paceWatch.Milliseconds() / pacedFrames;
    if (mean > Slow) pace = std::max(pace * Step, Least);
    if (mean < Quick) pace = std::min(pace / Step, 1.0f);
    pacedFrames = 0;
}

void GlRenderer::DrawFrame() {
    KeepPace();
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
    view.time = Times();
    BindView(view);
    painter.Run();

    std::vector<Camera*> cameras;
    ForEachRunning<Camera>([&](Camera& camera) { cameras.push_back(&camera); });
    for (Camera* camera : Camera::TakeAsked()) {
        if (!camera->Running()) cameras.push_back(camera);
    }
    // Cameras that draw into textures come first, because the scene may show their pictures.
    std::stable_sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) {
        return std::pair(!a->target, a->order) < std::pair(!b->target, b->order);
    });
    window.Fit(Window::Size(), GL_RGBA8);
    window.Begin();
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    if (!CurrentGraphicsSettings().simple && !scene.skipDrawCalls) {
        reflections.DrawNext([&](Camera& eye) {
            DrawCamera(eye);
            return textures.Framebuffer(*eye.target);
        });
    }
    if (!CurrentGraphicsSettings().simple) { // otherwise, the ground's maps would miss changes
        ground.reset();
        nextGround.reset();
    }
    counts.inReflections = scene.triangles;
    counts.inSunMaps = counts.inLampMaps = 0;
    for (Camera* camera : cameras) {
        bool game = camera->use == CameraUse::Game && !camera->target;
        if (game && look == Look::Begins) FindPrograms(*camera);
        if (camera->Rests() || (game && look != Look::No)) continue;
        // A camera that draws a single picture (`RenderOnce`) does so even while the window is minimised:
        // nothing would ask for that picture again later.
        bool skips = scene.skipDrawCalls;
        scene.skipDrawCalls = skips && camera->Running();
        DrawCamera(*camera);
        scene.skipDrawCalls = skips;
    }
    BindGlobals(); // handlers of `AfterCamera` may have changed some
    DrawCanvases(nullptr);

    MeasureGpu(false);
    ring.EndFrame();
    inFrame = false;
    MakeLater();
    frame++;
    std::erase_if(targets, [&](auto& target) { return target->lastFrame + 100 < frame; });
    counts.draws = scene.draws;
    counts.instances = scene.instances;
    counts.triangles = scene.triangles;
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

// `glGetGraphicsResetStatus` isn't used, because it would also end this context when another program hangs
// the card.
bool GlRenderer::Lost() const { return glGetError() == GL_CONTEXT_LOST; }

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

// ---- a camera

void GlRenderer::DrawCamera(Camera& camera) {
    Graphics::Notify([&] { Graphics::BeforeCamera()(camera); });
    Plan plan = WayOf(camera);
    Target* target = FindTarget(plan.size, plan.samples, plan.shown ? GL_RGBA8 : GL_RGBA16F);
    if (!target) return;
    PlanView(plan);
    PlanGround(plan);
    Gather(plan);
    view = plan.view;
    DrawShadows(plan);
    if (plan.paintsFirst) PaintGround(plan);
    DrawThings(plan, *target);
    if (!scene.skipDrawCalls) FinishPicture(plan, *target);
}

GlRenderer::Plan GlRenderer::WayOf(Camera& camera) const {
    Plan plan{.camera = camera, .settings = CurrentGraphicsSettings()};
    GraphicsSettings& settings = plan.settings;
    plan.game = camera.use == CameraUse::Game;
    plan.shown = settings.simple && plan.game && !camera.target;
    if (settings.simple) settings.shadowCascades = std::min(settings.shadowCascades, 2);

    plan.size = camera.PixelSize();
    if (plan.game) {
        float scale = settings.ScaleFor(plan.size) * pace;
        plan.size = glm::max(IVec2(Vec2(plan.size) * scale + 0.5f), IVec2(1));
    }
    bool full = plan.game && !camera.target && !settings.simple;
    plan.blurs = full && settings.motionVectors;
    plan.shades = full && settings.contactShade && Environment::Current().contactShade > 0;
    plan.steady =
        full && (settings.antiAliasing == AntiAliasing::Temporal || settings.upscaler == Upscaler::Temporal);
    if (settings.antiAliasing == AntiAliasing::Fine && !plan.steady) plan.samples = 4;
    return plan;
}

// Collects what shaders read about the view, except for the ground's map.
void GlRenderer::PlanView(Plan& plan) {
    const Camera& camera = plan.camera;
    const Environment& environment = Environment::Current();
    ViewData& view = plan.view;
    view.toView = camera.ViewMatrix();
    view.toClip = camera.ProjectionMatrix() * view.toView;
    view.eye = Vec4(camera.Object().Position(), camera.nearPlane);
    view.size = Vec4(plan.size, 1.0f / Vec2(plan.size));
    view.time = Times();
    view.forward = Vec4(camera.Object().ForwardAxis(), camera.farPlane);
    view.up = Vec4(environment.up, camera.orthographicHeight ? 1 : 0);
    view.ambient[0] = environment.ambientSky.Linear();
    view.ambient[1] = environment.ambientEquator.Linear();
    view.ambient[2] = environment.ambientGround.Linear();
    if (!plan.settings.simple) reflections.Bind(3, camera.Object().ExactPosition(), view);
    if (plan.blurs || plan.steady) plan.follows = RememberView(camera, view);
    if (plan.steady) { // each frame samples another point of each pixel
        Vec2 shift = (Scattered(frame) - 0.5f) / Vec2(plan.size);
        view.shift = Vec4(shift, 0, 0);
        for (int i = 0; i < 4; i++) view.toClip[i] += Vec4(shift * (2 * view.toClip[i].w), 0, 0);
    }
    Light* sun = FindSun();
    LampClusters::Suns suns = PutSuns(camera, sun, view);
    PlanShadows(plan, sun);
    lamps.Gather(camera, suns);
    PutLamps(view);
}

void GlRenderer::PlanShadows(Plan& plan, const Light* sun) {
    // Metres by which places near the eye are moved towards the sun before their shadow is looked up.
    // Otherwise, the player's body would shade the tool in their hand: see `PastOwnBody` in
    // `include/lighting.glsl`.
    constexpr float PlayerReaches = 1.4f;
    constexpr float High = 0.2f; // sine of the sun's height above which the ground hardly shades itself
    const Environment& environment = Environment::Current();
    ViewData& view = plan.view;
    if (sun && sun->shadows != LightShadows::Off && plan.camera.shadows) {
        Vec3 toSun = -sun->Object().ForwardAxis();
        plan.cascades = SunCascades::Make(plan.camera, toSun, plan.settings, environment.landscapeShadows);
        plan.groundShadesItself =
            !plan.settings.simple || environment.hillsShade || Dot(toSun, environment.up) < High;
        if (plan.shown)
            plan.mapsToDraw = KeepShadowMaps(plan.camera, toSun, plan.cascades.cascades);
        else
            keptMaps.clear(); // this camera draws over them
        for (SunCascades::Cascade& cascade : plan.cascades.cascades)
            cascade.volume.casterMask = sun->casterMask & sun->mask;
    }
    const auto& cascades = plan.cascades.cascades;
    for (size_t i = 0; i < cascades.size(); i++) {
        view.toShadow[i] = cascades[i].toShadow;
        view.shadowLifts[i].x = cascades[i].lift;
    }
    view.shadowLifts[0].y = environment.inRoom ? 0 : PlayerReaches;
    view.shadow = Vec4(float(cascades.size()), plan.cascades.end, sun ? sun->shadowStrength : 0,
                       float(plan.settings.shadowMapSize));
}

// The ground's map is flat, and the moon is round: one map serves for a few hundred metres only.
void GlRenderer::PlanGround(Plan& plan) {
    // In metres. The next map begins once the eye is farther than `NextFrom` from where the present one
    // began. A map that began farther away than `Farthest` is dropped. While the eye is higher than
    // `Highest`, ground is drawn without a map. If the eye has moved by more than `Jump` since a map was last
    // planned, all maps are dropped.
    constexpr float NextFrom = 600, Farthest = 1000, Highest = 250, Jump = 50;
    // Milliseconds of processor time for painting the map in each frame, outside and in a room. A graphics
    // card draws more frames, so it paints only half as much in each.
    constexpr double Budget = 16, OnCard = 8, InRoom = 5;
    const Environment& environment = Environment::Current();
    if (!plan.shown) return;
    for (const GroundMap::Place& change : GroundMap::TakeChanges()) {
        for (auto* map : {&ground, &nextGround})
            if (*map) (*map)->plan.Change(change.centre, change.radius);
    }
    if (!seesGround || scene.skipDrawCalls || environment.eyeHeight > Highest) return;

    const Camera& camera = plan.camera;
    GroundMap::Eye eye{camera.Object().ExactPosition(), environment.eyeHeight,
                       2 * std::tan(camera.fieldOfView * DegreesToRadians / 2) / float(plan.size.y),
                       camera.Planes()};
    auto begin = [&](auto& map) {
        map = std::make_unique<GlGroundMap>();
        map->plan.Begin(eye.place, environment.up);
    };
    bool jumps = glm::length(eye.place - groundSeenFrom) > Jump;
    groundSeenFrom = eye.place;
    for (auto* map : {&ground, &nextGround})
        if (*map && (jumps || (*map)->plan.MetresFrom(eye.place) > Farthest)) map->reset();
    if (nextGround && nextGround->plan.Complete()) ground = std::move(nextGround);
    bool first = !ground; // for example after a jump to another place
    if (first)
        begin(ground);
    else if (!nextGround && ground->plan.MetresFrom(eye.place) > NextFrom)
        begin(nextGround);

    plan.ground = ground.get();
    plan.paintedMap = nextGround && frame % 2 == 0 ? nextGround.get() : ground.get();
    plan.paintsFirst = first;
    plan.groundJobs = plan.paintedMap->plan.Plan(eye, first                  ? GroundMap::Everything
                                                      : environment.inRoom   ? InRoom
                                                      : Graphics::Software() ? Budget
                                                                             : OnCard);
    if (plan.paintedMap != plan.ground) ground->plan.Plan(eye, 0);
    ground->Describe(plan.view);
}

void GlRenderer::PaintGround(const Plan& plan) {
    if (plan.groundJobs.empty()) return;
    ViewData from = plan.view;
    plan.paintedMap->Describe(from);
    plan.paintedMap->Paint(plan.groundJobs, from,
                           [&](const ViewData& job, const FrameGatherer::Volume& part) {
                               BindView(job);
                               scene.DrawIntoMap(part);
                           });
}

// Gathers what the camera sees, and what casts shadows there.
void GlRenderer::Gather(Plan& plan) {
    std::vector<FrameGatherer::Volume> volumes{FrameGatherer::Volume::Of(plan.camera.Planes())};
    for (const SunCascades::Cascade& cascade : plan.cascades.cascades) volumes.push_back(cascade.volume);
    for (const LampClusters::ShadowMap& map : lamps.shadowMaps) volumes.push_back(map.volume);
    constexpr float BlurReaches = 40; // metres; farther away, moving things would hardly be blurred
    gatherer.followsWithin = plan.steady ? std::numeric_limits<float>::max() : plan.blurs ? BlurReaches : 0;
    auto gather = [&] {
        ProfileScope scope("Gather");
        gatherer.groundMap.reset();
        if (!plan.groundJobs.empty()) gatherer.groundMap = plan.paintedMap->VolumeOf(plan.groundJobs);
        gatherer.Gather(plan.camera, volumes);
    };
    gather();
    if (plan.shown) {
        bool appears = gatherer.seesGround && !seesGround;
        seesGround = gatherer.seesGround;
        if (appears) { // otherwise, this frame would make programs for ground without a map
            PlanGround(plan);
            gather();
        }
    }
    materials.BeginView(!plan.settings.simple ? 0
                                              : ViewWay::Simple | (plan.shown ? ViewWay::Shown : 0) |
                                                    (plan.view.sunCount == 0 ? ViewWay::NoSun : 0));
    scene.simple = plan.settings.simple;
    scene.eyeInRoom = plan.shown && Environment::Current().inRoom;
    scene.groundInNearestShadows = plan.groundShadesItself;
    // Frames that skip their draw calls have no map, but look up the same programs as if they had one.
    // Otherwise, programs for ground without a map would be made.
    scene.groundFromMap = plan.ground || (plan.shown && scene.skipDrawCalls);
    scene.Prepare(gatherer, plan.settings.simple ? &lamps : nullptr);
}

void GlRenderer::DrawThings(const Plan& plan, Target& target) {
    const Camera& camera = plan.camera;
    BindView(view);
    target.light.Begin();
    Vec4 background = plan.shown ? camera.background.Vector() : camera.background.Linear();
    glClearColor(background.r * background.a, background.g * background.a, background.b * background.a,
                 background.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    sunShadows.Bind(0);
    lampShadows.Bind(1);
    if (plan.ground) plan.ground->Bind();
    if (plan.shown) scene.DrawWalls();
    scene.Draw(0, DrawQueue::Transparent);
    // Paints the ground's map for the next frame, while the driver fills this one's pixels.
    if (!plan.paintsFirst && !plan.groundJobs.empty()) {
        PaintGround(plan);
        BindView(view);
        target.light.Begin();
    }
    DrawCanvases(&camera, !plan.shown);
    if (!scene.skipDrawCalls) {
        if (scene.readsDepth || plan.blurs || plan.steady || plan.shades) ShowDepth(camera, target);
        if (plan.blurs || plan.steady) ShowMoves(target);
        if (plan.shades) finish.Contact(target.light, target.depth, Environment::Current().contactShade);
        target.light.Begin();
    }
    scene.Draw(DrawQueue::Transparent, GlScene::AllQueues);
}

void GlRenderer::FinishPicture(const Plan& plan, Target& target) {
    const Camera& camera = plan.camera;
    const GlPicture& light = target.light;
    const GlPicture& joined =
        plan.steady ? finish.Steady(light, target.depth, target.moves,
                                    plan.settings.upscaler == Upscaler::Temporal ? window.size : plan.size,
                                    plan.follows)
                    : finish.Join(light, target.joined);
    const GlPicture& whole = plan.blurs ? finish.Blur(joined, target.depth, target.moves) : joined;
    if (camera.target) {
        finish.Copy(whole, textures.Framebuffer(*camera.target), camera.PixelSize(),
                    camera.target->Info().format == TextureFormat::Colour);
        if (camera.target->Info().mips) glGenerateTextureMipmap(textures.Find(*camera.target));
        return;
    }
    if (plan.shown)
        finish.Fit(whole, window);
    else
        finish.Run(whole, window);
    if (!plan.game || Graphics::AfterCamera().Empty()) return;
    TextureInfo info{.width = window.size.x, .height = window.size.y, .keep = false};
    auto shown = std::make_shared<Texture>("the window's picture", info);
    textures.Lend(*shown, window.colour);
    Graphics::Notify([&] { Graphics::AfterCamera()(plan.camera, shown); });
    painter.Run();
}

// Cameras share a target if their pictures have the same size, format and number of samples. `DrawFrame`
// deletes targets that haven't been used for 100 frames.
GlRenderer::Target* GlRenderer::FindTarget(IVec2 size, int samples, GLenum format) {
    auto fits = [&](auto& target) {
        return target->light.size == size && target->light.samples == samples &&
               target->light.format == format;
    };
    auto found = std::find_if(targets.begin(), targets.end(), fits);
    if (found == targets.end()) {
        auto made = std::make_unique<Target>();
        if (!made->light.Fit(size, format, samples, true)) return nullptr;
        found = targets.insert(targets.end(), std::move(made));
    }
    (*found)->lastFrame = frame;
    return found->get();
}

LampClusters::Suns GlRenderer::PutSuns(const Camera& camera, const Light* main, ViewData& view) {
    LampClusters::Suns suns;
    Vec3 lead(0);
    auto add = [&](const Light& sun) {
        if (view.sunCount >= 4 || sun.intensity <= 0) return;
        bool shadows = &sun == main && sun.shadows != LightShadows::Off && camera.shadows;
        Vec3 toSun = -sun.Object().ForwardAxis();
        float bright = sun.colour.Linear().g * sun.intensity;
        suns.mask |= sun.mask;
        suns.daylight = std::max(suns.daylight, Daylight(bright, Dot(toSun, Vec3(view.up))));
        lead += toSun * bright;
        view.suns[view.sunCount++] = {
            Vec4(toSun, shadows ? 1 : 0),
            Vec4(Vec3(sun.colour.Linear()) * sun.intensity, std::bit_cast<float>(sun.mask))};
    };
    if (main) add(*main);
    ForEachRunning<Light>([&](Light& light) {
        if (&light != main && light.kind == Light::Kind::Sun) add(light);
    });
    view.lead = Vec4(Normalize(lead), 0);
    return suns;
}

void GlRenderer::PutLamps(ViewData& view) {
    counts.lamps = int(lamps.lamps.size());
    view.clusters = {LampClusters::Across, LampClusters::High, LampClusters::Deep};
    view.clusterDepths = {lamps.depthScale, lamps.depthOffset, 0, float(lamps.lamps.size())};
    auto bind = [&](GLuint place, const GlRing::Slice& slice) {
        glBindBufferRange(GL_SHADER_STORAGE_BUFFER, place, slice.buffer, slice.offset, slice.size);
    };
    view.lamp = lamps.worn;
    bind(3, ring.Write(lamps.lamps));
    bind(4, ring.Write(lamps.cells));
    bind(5, ring.Write(lamps.inCells));
    std::copy(lamps.toSpots.begin(), lamps.toSpots.end(), view.toLampShadow);
    view.lampShadow.x = float(CurrentGraphicsSettings().lampShadowAtlas / 2);
}

// Stores the view for the next frame, and puts that of the last frame into `view.toBefore`. If this camera
// didn't draw the last frame, puts the present view there and returns false.
bool GlRenderer::RememberView(const Camera& camera, ViewData& view) {
    DVec3 eye = camera.Object().ExactPosition();
    bool known = before.frame + 1 == frame && before.camera == camera.Number();
    view.toBefore = known ? before.toClip : view.toClip;
    if (known) view.toBefore[3] = view.toBefore * Vec4(Vec3(eye - before.eye), 1);
    before = {view.toClip, eye, camera.Number(), frame};
    return known;
}

void GlRenderer::ShowMoves(Target& target) {
    const GlPicture& light = target.light;
    bool sampled = light.samples > 1;
    target.moves.Fit(light.size, GL_RG16F, 1, sampled);
    if (sampled)
        glBlitNamedFramebuffer(light.framebuffer, target.moves.framebuffer, 0, 0, light.size.x, light.size.y,
                               0, 0, light.size.x, light.size.y, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
    else
        glNamedFramebufferTexture(target.moves.framebuffer, GL_DEPTH_ATTACHMENT, light.depth, 0);
    target.moves.Begin();
    glClearColor(10, 0, 0, 0); // marks pixels where only the eye has moved
    glClear(GL_COLOR_BUFFER_BIT);
    scene.DrawMoves();
}

// Provides the distance of the solid things, for see-through things and for effects.
void GlRenderer::ShowDepth(const Camera& camera, Target& target) {
    // With software rendering, shaders read the depth buffer itself. It stays attached to the target, but few
    // see-through things write to it. Graphics cards may keep it in a form that shaders can't read meanwhile,
    // so there they read a copy.
    if (CurrentGraphicsSettings().simple) {
        const GlPicture &light = target.light, &copy = target.depth;
        bool software = Graphics::Software();
        if (software) {
            glTextureBarrier();
        } else if (target.depth.Fit(light.size, GL_R8, 1, true)) {
            glBlitNamedFramebuffer(light.framebuffer, copy.framebuffer, 0, 0, light.size.x, light.size.y, 0,
                                   0, light.size.x, light.size.y, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
        }
        glBindTextureUnit(2, software ? light.depth : copy.depth);
        glBindSampler(2, 0);
        return;
    }
    target.depth.Fit(target.light.size, GL_R32F);
    finish.Draw("Finish/Depth", target.depth, {target.light.depth},
                Vec4(camera.nearPlane, camera.orthographicHeight ? camera.farPlane : 0, 0, 0),
                target.light.samples > 1 ? "SAMPLED" : "");
    glBindTextureUnit(2, target.depth.colour);
    glBindSampler(2, 0);
}

// With software rendering, only the nearest map is drawn in each frame, and in a room not even that one. The
// others are mostly drawn one at a time, when they are old or when the eye has moved away from their middle.
// Returns a bit for each map to draw.
uint32_t GlRenderer::KeepShadowMaps(const Camera& camera, Vec3 toSun,
                                    std::vector<SunCascades::Cascade>& cascades) {
    // About how many frames each map is kept while neither the sun nor the eye moves far. In a room, it is at
    // least `InRoom` frames.
    constexpr uint64_t Ages[] = {0, 6, 40, 40, 40}, InRoom = 24;
    // A map also counts as old once the sun has turned by this angle (a cosine), or the eye has moved by this
    // share of `radius`.
    constexpr float SunMoved = 0.9999f, EyeMoved = 0.06f;
    // A cosine. If the sun has turned by more than this, as in the game's ending, a map is drawn at once,
    // even if others are drawn in the same frame.
    constexpr float SunElsewhere = 0.9986f;
    DVec3 eye = camera.Object().ExactPosition();
    bool whole = keptMaps.size() != cascades.size(), drawn = false;
    if (whole) keptMaps.assign(cascades.size(), {});
    bool inRoom = Environment::Current().inRoom && keptMaps.size() > 1;
    uint32_t toDraw = inRoom ? 0 : 1;
    for (size_t i = 0; i < keptMaps.size(); i++) {
        KeptMap& kept = keptMaps[i];
        SunCascades::Cascade& cascade = cascades[i];
        // The nearest map isn't drawn in a room. This matrix puts every place outside it, so that shadows are
        // looked up in the next map.
        if (i == 0 && inRoom) {
            cascade.toShadow = Mat4(0);
            cascade.toShadow[3] = Vec4(2);
            cascade.volume = {{Vec4(0, 0, 0, -1)}, 1};
            continue;
        }
        Vec3 way(eye - kept.eye);
        float radius = cascade.lift * float(CurrentGraphicsSettings().shadowMapSize) / 2;
        bool old = i == 0 || whole || Dot(toSun, kept.toSun) < SunMoved ||
                   frame >= kept.frame + std::max(Ages[i], inRoom ? InRoom : 0) ||
                   Length(way) > EyeMoved * radius;
        bool wrong = i == 0 || whole || Dot(toSun, kept.toSun) < SunElsewhere || Length(way) > 0.5f * radius;
        if (wrong || (old && !drawn)) {
            drawn |= i > 0;
            toDraw |= 1u << i;
            if (!scene.skipDrawCalls) kept = {cascade, eye, toSun, frame};
            continue;
        }
        cascade = kept.cascade; // moved to where the eye is now
        for (Mat4* matrix : {&cascade.toClip, &cascade.toShadow}) (*matrix)[3] = *matrix * Vec4(way, 1);
        cascade.volume = {{Vec4(0, 0, 0, -1)}, 1}; // nothing needs to be gathered
    }
    if (scene.skipDrawCalls) keptMaps.clear();
    return toDraw;
}

void GlRenderer::DrawShadows(const Plan& plan) {
    const GraphicsSettings& settings = plan.settings;
    int sun = int(plan.cascades.cascades.size()), before = scene.triangles;
    glEnable(GL_POLYGON_OFFSET_FILL);
    if (sun > 0) sunShadows.Fit(settings.shadowMapSize, sun, settings.simple);
    glEnable(GL_DEPTH_CLAMP); // things nearer to the sun than the map's depth reaches cast shadows, too
    for (int i = 0; i < sun; i++) {
        if (!(plan.mapsToDraw >> i & 1)) continue;
        sunShadows.Begin(i);
        DrawShadow(plan.cascades.cascades[size_t(i)].toClip, i + 1);
    }
    glDisable(GL_DEPTH_CLAMP);
    counts.inSunMaps += scene.triangles - before;
    before = scene.triangles;
    if (!lamps.shadowMaps.empty()) {
        int last = std::ranges::max(lamps.shadowMaps, {}, &LampClusters::ShadowMap::layer).layer;
        int layers = last < LampClusters::MostSpots ? LampClusters::MostSpots : LampClusters::MostLayers;
        if (!lampShadows.Fit(settings.lampShadowAtlas / 2, std::max(layers, lampShadows.Layers())))
            keptLampMaps.Clear();
    }
    for (int volume = sun + 1; const LampClusters::ShadowMap& map : lamps.shadowMaps) {
        if (!keptLampMaps.Shows(map.layer, map.toClip, volume, gatherer)) {
            lampShadows.Begin(map.layer);
            DrawShadow(map.toClip, volume);
        }
        volume++;
    }
    counts.inLampMaps += scene.triangles - before;
    if (scene.skipDrawCalls) keptLampMaps.Clear();
    glDisable(GL_POLYGON_OFFSET_FILL);
}

void GlRenderer::DrawShadow(const Mat4& toClip, int volume) {
    ViewData from = view;
    from.toClip = toClip;
    BindView(from);
    glPolygonOffset(-1, -1); // away from the light: depth is reversed
    scene.DrawDepth(volume);
}

// ---- canvases

void GlRenderer::DrawCanvases(const Camera* camera, bool linear) {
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
            bool fromBehind = glm::dot(DVec3(fromEye[2]), DVec3(fromEye[3])) < 0; // texts would look mirrored
            if (!fromBehind) placed.push_back({&canvas, view.toClip * Mat4(fromEye)});
        }
    }
    std::stable_sort(placed.begin(), placed.end(),
                     [](auto& a, auto& b) { return a.canvas->order < b.canvas->order; });
    if (!camera) {
        window.Begin();
        view.size = Vec4(window.size, 1.0f / pixels);
        BindView(view);
    }
    if (!scene.skipDrawCalls) canvases.Draw(placed, camera != nullptr, linear);
}

// ---- reading back

std::vector<std::byte> GlRenderer::Read(const RenderTexture& texture) {
    if (!inFrame) {
        ring.BeginFrame();
        materials.BeginFrame();
        BindGlobals();
        BindView(view);
    }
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

// ---- programs ahead of time

namespace {

void AddPieces(std::vector<ProgramQueue::Piece>& pieces, std::span<const GatheredItem> scene,
               Rehearsal::When when) {
    for (auto& program : Rehearsal::Of(scene, when))
        pieces.push_back([program](GlRehearsal& on) { on.Draw(*program); });
}

std::vector<ProgramQueue::Piece> PiecesWithoutScene(bool later) {
    std::vector<ProgramQueue::Piece> pieces;
    for (GlRehearsal::Program& program : GlRehearsal::AllPrograms(later))
        pieces.push_back([program](GlRehearsal& on) { on.Draw(program); });
    return pieces;
}

} // namespace

float GlRenderer::WarmUp(double milliseconds) {
    if (!std::exchange(warms, true)) plainPrograms.Begin(PiecesWithoutScene(false));
    return plainPrograms.Go(rehearsal, milliseconds);
}

float GlRenderer::LookRound() {
    constexpr double Frame = 40; // milliseconds of work in a frame, so that the loading screen keeps moving
    if (look == Look::No) {
        look = Look::Begins;
        laterPrograms.Rest();
        shaders.allMade = false;
        return 0;
    }
    look = Look::Round;
    float share = scenePrograms.Go(rehearsal, Frame);
    if (!scenePrograms.Done()) return share;
    look = Look::No;
    // The maps may show the ground of another scene.
    ground.reset();
    nextGround.reset();
    shaders.allMade = true;
    laterPrograms.Begin(std::exchange(later, {}));
    laterPrograms.GetQuietHelp();
    return 1;
}

// Lists the programs for the scene, including things that are out of view.
void GlRenderer::FindPrograms(Camera& camera) {
    auto everywhere = FrameGatherer::Volume::Of(camera.Planes());
    everywhere.count = 0;
    gatherer.allParts = true;
    gatherer.followsWithin = 0;
    gatherer.groundMap.reset();
    gatherer.Gather(camera, {&everywhere, 1});
    gatherer.allParts = false;
    std::vector<ProgramQueue::Piece> now;
    using When = Rehearsal::When;
    AddPieces(now, gatherer.items, When::Now);
    later = PiecesWithoutScene(true);
    std::vector<GatheredItem> foreseen;
    for (auto& material : Graphics::Foreseen())
        if (material)
            foreseen.push_back(
                {Mesh::Cube().get(), material.get(), nullptr, nullptr, 0, 1, 0, 0, 0, 1, false});
    AddPieces(later, foreseen, When::Now);
    AddPieces(later, foreseen, When::Later);
    AddPieces(later, gatherer.items, When::Later);
    if (Graphics::Software()) {
        AddPieces(later, gatherer.items, When::Night);
    } else if (CurrentGraphicsSettings().simple) { // no other threads make them during play
        std::ranges::move(later, std::back_inserter(now));
        later.clear();
    }
    scenePrograms.Begin(std::move(now));
    if (plainPrograms.WereNew()) scenePrograms.GetHelp(); // these are probably not on disk either
}

// Every few frames, goes on making the programs that can wait. If they are already on disk, that takes too
// little time to be noticed.
void GlRenderer::MakeLater() {
    constexpr uint64_t Every = 4; // frames
    if (laterPrograms.Done() || look != Look::No || frame % Every != 0 || scene.skipDrawCalls) return;
    bool allMade = std::exchange(shaders.allMade, false);
    laterPrograms.Follow(rehearsal);
    shaders.allMade = allMade;
    // Materials now look up their programs again, in place of those that stood in for them.
    if (laterPrograms.Done()) materials.Clear();
}

} // namespace engine
