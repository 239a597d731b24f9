#pragma once
#include "engine/core/Event.h"
#include "engine/graphics/Picture.h"
#include "engine/tasks/Parallel.h"

#include <memory>

namespace engine {

class Camera;
class Material;
class Texture;

/// Starts and stops drawing, and raises events before and after cameras draw. Main thread only, except for
/// `Drawing` and `Software`.
class Graphics {
public:
    /// Draws into the open window from now on. Without a window nothing is drawn, and everything else works
    /// the same.
    static void Start();
    static void Stop();
    /// Whether anything is drawn at all: not without a window.
    static bool Drawing();
    /// Whether the processor draws because there is no graphics card. Only settings like
    /// `GraphicsSettings::Plain` are fast enough for playing then.
    static bool Software();

    /// Raised once a frame, before the first camera draws: the time to set global values.
    static Event<>& BeforeCameras();
    /// Raised before each camera draws.
    static Event<Camera&>& BeforeCamera();

    /// Raised after a game camera has drawn into the window, before the overlay canvases. The texture holds
    /// the finished picture in display colours. Handlers may copy it to render textures, but it is only valid
    /// during the call.
    static Event<Camera&, const std::shared_ptr<Texture>&>& AfterCamera();

    /// Calls `raise`, which raises one of these events. If a handler throws, logs the error and lets the
    /// frame go on.
    static void Notify(FunctionRef<void()> raise);

    /// What the window shows now.
    static Picture Capture();

    /// Makes the next shader programs that need no scene, for about this long, so that frames needn't wait
    /// for them later. Returns the share that is done, 0 to 1.
    static float WarmUp(double milliseconds = 1e9);
    /// Prepares the scene's materials, so that no shader program has to be made when one of them first comes
    /// into view. Call it once per frame until it returns 1; before that, it returns the share that is done.
    /// Meanwhile the window doesn't show the scene, so cover it with a loading screen.
    static float LookRound();
    /// Materials that a scene doesn't show at first, but will soon. After the next `LookRound`, their shader
    /// programs are made little by little during play.
    static std::vector<std::shared_ptr<Material>>& Foreseen();

    /// Sets whether frames do everything but the draw calls: for measuring the main thread's own work.
    static void SkipDrawCalls(bool skip);

    struct Counts {
        int draws = 0, instances = 0, triangles = 0, lamps = 0;
        /// How many of `triangles` were drawn into the sun's and the lamps' shadow maps, and for the
        /// reflections in rooms, each of which is drawn only once.
        int inSunMaps = 0, inLampMaps = 0, inReflections = 0;
        double mainThreadMilliseconds = 0, gpuMilliseconds = 0;
    };
    static const Counts& LastFrame();
};

} // namespace engine
