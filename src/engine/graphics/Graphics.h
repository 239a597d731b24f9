#pragma once
#include "engine/core/Event.h"
#include "engine/graphics/Picture.h"
#include "engine/tasks/Parallel.h"

#include <memory>

namespace engine {

class Camera;
class Material;
class Texture;

/// The renderer as a whole: its start and end, and the notices of a frame. Main thread only.
class Graphics {
public:
    /// Draws into the open window from now on. Without a window nothing is drawn, and everything else works
    /// the same.
    static void Start();
    static void Stop();
    /// Whether anything is drawn at all.
    static bool Drawing();
    /// Whether the processor draws, for want of a graphics card: then only `GraphicsSettings::Plain` is quick
    /// enough to play.
    static bool Software();

    /// Once a frame, before the first camera draws: the time to set global values.
    static Event<>& BeforeCameras();
    /// Before each camera draws.
    static Event<Camera&>& BeforeCamera();

    /// After a game camera has drawn into the window, with its finished picture in display colours, before
    /// any overlay canvas. Render textures may copy from it, also through materials, at once; the picture is
    /// gone afterwards.
    static Event<Camera&, const std::shared_ptr<Texture>&>& AfterCamera();

    /// Raises one of these: a handler that fails is logged, and the frame goes on.
    static void Notify(FunctionRef<void()> raise);

    /// What the window shows now.
    static Picture Capture();

    /// Draws with the next shaders for about this long, so that none has to be made during play; returns how
    /// far it has got, 1 when all are done.
    static float WarmUp(double milliseconds = 1e9);
    /// While this is called between frames, they draw only the scene's materials, in all ways in which they
    /// may be drawn later, so that nothing has to be prepared when it is first seen. Returns how far it has
    /// got, 1 when done; until then a curtain should hide the picture.
    static float LookRound();
    /// Materials that no scene shows from its beginning, but soon: the next `LookRound` prepares them, too.
    static std::vector<std::shared_ptr<Material>>& Foreseen();

    /// Does everything but the draw calls: for measuring the main thread's own work.
    static void SkipDrawCalls(bool skip);

    struct Counts {
        int draws = 0, instances = 0, triangles = 0, lamps = 0;
        /// Of the triangles: in shadow maps, and in what a room mirrors, which is drawn once.
        int inSunMaps = 0, inLampMaps = 0, inReflections = 0;
        double mainThreadMilliseconds = 0, gpuMilliseconds = 0;
    };
    /// Of the last frame.
    static const Counts& LastFrame();
};

} // namespace engine
