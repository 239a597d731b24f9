// Shows a scene without a window and saves pictures of it.
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/gallery/Gallery.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"

using namespace engine;

int main(int count, char** arguments) {
    Application::Facts().assetFolder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../../assets";
    Window::Open({"picture", 1280, 720, WindowMode::Windowed, true});
    Graphics::Start();
    RegisterGraphicsGallery();
    Scenes::LoadNow(arguments[1]);
    for (int i = 0; i < 3; i++) Frame::Run(0.02);
    Graphics::Capture().SavePng(arguments[2]);
    auto& c = Graphics::LastFrame();
    LogInfo("draws {} instances {} triangles {} lamps {} main {:.2f} ms gpu {:.2f} ms", c.draws, c.instances, c.triangles, c.lamps, c.mainThreadMilliseconds, c.gpuMilliseconds);
    Scenes::UnloadAll();
    Graphics::Stop();
    Window::Close();
}
