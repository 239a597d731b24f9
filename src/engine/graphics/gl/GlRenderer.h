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

/// Draws frames with OpenGL: render textures first, then each camera with its shadows, then the canvases.
class GlRenderer : GlTools {
public:
    GlRenderer();
    ~GlRenderer();

    void DrawFrame();
    /// Shows the finished picture in the window.
    void Present();
    /// Whether the card has hung, and all that lay in its memory is gone. Only where the window asked to be
    /// told.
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
        GlPicture depth; ///< of the solid things, in metres; only where something asks
        GlPicture moves; ///< of things across the picture since the last frame, as parts of it
        uint64_t lastFrame = 0;
    };
    Target* FindTarget(IVec2 size, int samples, GLenum format);
    /// How a camera's picture is made: settled before anything of it is drawn.
    struct Plan {
        Camera& camera;
        GraphicsSettings settings;
        IVec2 size{0};
        int samples = 1;
        bool game = false;  ///< it is what the player sees
        bool shown = false; ///< surfaces write what the screen shows
        bool blurs = false, shades = false, steady = false;
        bool follows = false; ///< the frame before may be joined with it
        bool groundShadesItself = true;
        std::vector<GroundMap::Job> groundJobs; ///< to be painted into one of the ground's maps
        GlGroundMap* paintedMap = nullptr;
        bool paintsFirst = false;            ///< the map shows nothing yet
        const GlGroundMap* ground = nullptr; ///< in which the camera's ground is looked up
        SunCascades cascades{};
        uint32_t mapsToDraw = ~0u; ///< a bit for each of them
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
    ViewData view; ///< that shaders know now

    std::vector<std::unique_ptr<Target>> targets;
    GlPicture window; // what the window will show
    GlShadowMaps sunShadows, lampShadows;
    KeptLampMaps keptLampMaps;
    GlReflections reflections;
    /// Where the processor draws: what the ground round the eye looks like, and the same round a place that
    /// lies ahead, which takes over once it is painted.
    std::unique_ptr<GlGroundMap> ground, nextGround;
    DVec3 groundSeenFrom{0}; ///< in the last frame
    bool seesGround = false; ///< the last picture had some
    /// A map of the sun that is still good enough.
    struct KeptMap {
        SunCascades::Cascade cascade;
        DVec3 eye;
        Vec3 toSun;
        uint64_t frame;
    };
    std::vector<KeptMap> keptMaps;

    // Programs are made before they are needed: those that need no scene, those of the scene, and the scene's
    // that can wait.
    GlRehearsal rehearsal{*this};
    ProgramQueue plainPrograms, scenePrograms, laterPrograms;
    bool warms = false;                     ///< the first of them are known
    std::vector<ProgramQueue::Piece> later; ///< for the last of them, once the look round is done
    enum class Look { No, Begins, Round } look = Look::No; ///< at the scene, behind a curtain
    void FindPrograms(Camera& camera);
    void MakeLater();
    /// How the main view was in the last frame.
    struct Before {
        Mat4 toClip;
        DVec3 eye;
        uint64_t camera = 0, frame = 0;
    } before;
    GLuint timers[3]{};
    Stopwatch paceWatch;
    int pacedFrames = 0;
    float pace = 1; ///< times the resolution's scale
    uint64_t frame = 0;
    bool inFrame = false;
};

} // namespace engine
