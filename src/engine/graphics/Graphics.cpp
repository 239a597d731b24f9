#include "engine/graphics/Graphics.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/FrameContents.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/ParticleEmitter.h"
#include "engine/graphics/gl/GlRenderer.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"

#include <atomic>
#include <optional>
#include <thread>

namespace engine {
namespace {

// The most frames per second while another window has the focus, in place of vertical sync.
constexpr int FramesBehind = 60;

std::unique_ptr<GlRenderer>& BackEnd() {
    // Never destroyed: at an exit without `Stop`, the OpenGL context may be gone already.
    static auto* renderer = new std::unique_ptr<GlRenderer>;
    return *renderer;
}
constinit std::atomic<bool> drawing = false; // atomic, because workers read it, too
constinit bool skipped = false;              // set by `SkipDrawCalls`
std::optional<bool> verticalSync; // what the window was last set to; empty until the first frame sets it

void Draw() {
    ParticleEmitter::StepAll(Time::Delta());
    Graphics::Notify([] { Graphics::BeforeCameras()(); });
    if (BackEnd()) BackEnd()->scene.skipDrawCalls = skipped || Window::Minimised();
    if (BackEnd())
        BackEnd()->DrawFrame();
    else
        GraphicsObject::TakeEnded();
}

// Shows the frame, then sleeps as long as the frame limit requires. Without focus, a limit replaces vertical
// sync: on Wayland, a hidden window would get only one frame per second, and a host would hold up its whole
// crew.
void Present() {
    if (!BackEnd()) return;
    static Stopwatch sinceLast;
    const GraphicsSettings& settings = CurrentGraphicsSettings();
    bool behind = settings.verticalSync && !Application::Focused();
    bool sync = settings.verticalSync && !behind;
    if (sync != verticalSync) {
        verticalSync = sync;
        Window::SetVerticalSync(sync);
    }
    BackEnd()->Present();
    if (BackEnd()->Lost()) {
        LogError("The graphics card has hung. The game saves and closes.");
        Graphics::Stop();
        return Application::Quit();
    }
    int limit = settings.frameLimit;
    if (behind && (limit <= 0 || limit > FramesBehind)) limit = FramesBehind;
    double wait = limit > 0 ? 1000.0 / limit - sinceLast.Milliseconds() : 0;
    if (wait > 0) std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(wait));
    sinceLast.Restart();
}

} // namespace

void Graphics::Start() {
    Frame::Hook(FrameStep::Events, [] { FrameContents::Current().Clear(); });
    Frame::Hook(FrameStep::Draw, Draw);
    Frame::Hook(FrameStep::Present, Present);
    if (!Window::IsOpen() || BackEnd()) return;
    if (!Shader::Find("Missing/Surface")) {
        LogError("There are no shaders in \"{}\": nothing can be drawn.", Application::Facts().assetFolder);
        return;
    }
    drawing = true;
    verticalSync.reset();
    BackEnd() = std::make_unique<GlRenderer>();
}

void Graphics::Stop() {
    drawing = false;
    BackEnd().reset();
}

bool Graphics::Drawing() { return drawing; }

void Graphics::Notify(FunctionRef<void()> raise) {
    try {
        raise();
    } catch (const std::exception& error) {
        LogErrorOnce(Format("A handler failed before or after drawing: {}", error.what()));
    }
}

Event<>& Graphics::BeforeCameras() {
    static Event<> event;
    return event;
}

Event<Camera&>& Graphics::BeforeCamera() {
    static Event<Camera&> event;
    return event;
}

Event<Camera&, const std::shared_ptr<Texture>&>& Graphics::AfterCamera() {
    static Event<Camera&, const std::shared_ptr<Texture>&> event;
    return event;
}

Picture Graphics::Capture() { return BackEnd() ? BackEnd()->Capture() : Picture(); }

float Graphics::WarmUp(double milliseconds) { return BackEnd() ? BackEnd()->WarmUp(milliseconds) : 1; }

float Graphics::LookRound() { return BackEnd() ? BackEnd()->LookRound() : 1; }

std::vector<std::shared_ptr<Material>>& Graphics::Foreseen() {
    static std::vector<std::shared_ptr<Material>> materials;
    return materials;
}

bool Graphics::Software() {
    const std::string& name = Application::Facts().graphicsName;
    return name.find("llvmpipe") != name.npos || name.find("softpipe") != name.npos;
}

void Graphics::SkipDrawCalls(bool skip) { skipped = skip; }

const Graphics::Counts& Graphics::LastFrame() {
    static const Counts nothing;
    return BackEnd() ? BackEnd()->counts : nothing;
}

std::vector<std::byte> RenderTexture::Read() {
    return BackEnd() ? BackEnd()->Read(*this) : std::vector<std::byte>();
}

} // namespace engine
