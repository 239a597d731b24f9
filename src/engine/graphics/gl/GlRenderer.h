#pragma once
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/gl/GlFrameData.h"
#include "engine/graphics/gl/GlGroundMap.h"
#include "engine/graphics/gl/GlPainter.h"
#include "engine/graphics/gl/GlReflections.h"
#include "engine/graphics/gl/GlRehearsal.h"
#include "engine/graphics/gl/GlShadowMaps.h"
#include "engine/graphics/gl/GlTools.h"
#include "engine/graphics/gl/KeptLampMaps.h"
#include "engine/graphics/gl/LampClusters.h"
#include "engine/graphics/gl/ProgramQueue.h"
#include "engine/graphics/gl/SunCascades.h"

#include "engine/core/Time.h"

#include <memory>

namespace engine {

class Light;

/// Draws frames with OpenGL: first the render textures, then each camera with its shadows, and last the
/// overlay canvases.
class GlRenderer : GlTools {
public:
    GlRenderer();
    ~GlRenderer();

    void DrawFrame();
    /// Shows the finished picture in the window.
    void Present();
    /// Whether the graphics card has hung and lost everything in its memory. Only known if the window's
    /// context reports it: see `Window.cpp`.
    bool Lost() const;
    Picture Capture();
    std::vector<std::byte> Read(const RenderTexture& texture);
    float WarmUp(double milliseconds);
    float LookRound();

    Graphics::Counts counts;
    using GlTools::scene;

private:
    /// What a camera draws into before its picture is finished.
    struct Target {
        GlPicture light, joined;
        GlPicture depth; ///< distance of the solid things in metres; only drawn if something reads it
        /// How far things have moved across the picture since the last frame, as a share of its width and
        /// height.
        GlPicture moves;
        uint64_t lastFrame = 0;
    };
    Target* FindTarget(IVec2 size, int samples, GLenum format);
    /// How a camera's picture is made. This is decided before anything of it is drawn.
    struct Plan {
        Camera& camera;
        GraphicsSettings settings;
        IVec2 size{0};
        int samples = 1;
        bool game = false; ///< whether the camera's use is `CameraUse::Game`
        /// Whether surfaces write display colours at once. They do so with software rendering, in the game's
        /// own picture.
        bool shown = false;
        /// Whether the picture has motion blur, contact shade, and smoothing over several frames.
        bool blurs = false, shades = false, steady = false;
        bool follows = false; ///< whether the last frame was this camera's, too, so that they may be combined
        bool groundShadesItself = true;
        std::vector<GroundMap::Job> groundJobs; ///< parts of the ground's map to paint in this frame
        GlGroundMap* paintedMap = nullptr;
        /// Whether `paintedMap` is still empty. It is then painted before the camera's picture.
        bool paintsFirst = false;
        const GlGroundMap* ground = nullptr; ///< the map of the ground in view; may be null
        SunCascades cascades{};
        uint32_t mapsToDraw = ~0u; ///< a bit for each of the sun's shadow maps that is drawn in this frame
        ViewData view{};
    };
    void DrawCamera(Camera& camera);
    Plan WayOf(Camera& camera) const;
    void PlanView(Plan& plan);
    void PlanShadows(Plan& plan, const Light* sun);
    void PlanGround(Plan& plan);
    void PaintGround(const Plan& plan);
    static LampClusters::Suns PutSuns(const Camera& camera, const Light* main, ViewData& view);
    void PutLamps(ViewData& view);
    bool RememberView(const Camera& camera, ViewData& view);
    uint32_t KeepShadowMaps(const Camera& camera, Vec3 toSun, std::vector<SunCascades::Cascade>& cascades);
    void Gather(Plan& plan);
    void DrawShadows(const Plan& plan);
    void DrawThings(const Plan& plan, Target& target);
    void FinishPicture(const Plan& plan, Target& target);
    void ShowDepth(const Camera& camera, Target& target);
    void ShowMoves(Target& target);
    void DrawShadow(const Mat4& toClip, int volume);
    void DrawCanvases(const Camera* camera, bool linear = false);
    void MeasureGpu(bool begin);
    void KeepPace();

    GlPainter painter;
    FrameGatherer gatherer;
    LampClusters lamps;
    ViewData view; ///< the view that is being drawn, as shaders read it

    std::vector<std::unique_ptr<Target>> targets;
    GlPicture window; // the finished picture, which `Present` shows in the window
    GlShadowMaps sunShadows, lampShadows;
    KeptLampMaps keptLampMaps;
    GlReflections reflections;
    /// For software rendering: the map of the ground round the eye, and the one that will replace it. The
    /// second is begun when the eye has gone far from where the first began, and takes over once it is
    /// painted.
    std::unique_ptr<GlGroundMap> ground, nextGround;
    DVec3 groundSeenFrom{0}; ///< where the eye was when the map was last planned
    bool seesGround = false; ///< with software rendering: whether ground was found for the last picture
    /// How and when a shadow map of the sun was last drawn. With software rendering, it may serve for several
    /// frames.
    struct KeptMap {
        SunCascades::Cascade cascade;
        DVec3 eye;
        Vec3 toSun;
        uint64_t frame;
    };
    std::vector<KeptMap> keptMaps;

    GlRehearsal rehearsal{*this};
    /// Shader programs that are made before they are needed: those that need no scene, those that the scene
    /// needs at once, and those that can wait.
    ProgramQueue plainPrograms, scenePrograms, laterPrograms;
    bool warms = false;                     ///< whether `plainPrograms` has been filled
    std::vector<ProgramQueue::Piece> later; ///< go into `laterPrograms` when `LookRound` is done
    enum class Look { No, Begins, Round } look = Look::No; ///< the state of `LookRound`
    void FindPrograms(Camera& camera);
    void MakeLater();
    /// The view that `RememberView` stored last.
    struct Before {
        Mat4 toClip;
        DVec3 eye;
        uint64_t camera = 0, frame = 0;
    } before;
    GLuint timers[3]{};
    Stopwatch paceWatch;
    int pacedFrames = 0;
    /// A factor of the resolution, which `KeepPace` lowers while frames take too long.
    float pace = 1;
    uint64_t frame = 0;
    bool inFrame = false;
};

} // namespace engine
