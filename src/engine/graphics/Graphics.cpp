#include "engine/graphics/Graphics.h"
#include "engine/core/NotBuiltYet.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/RenderTexture.h"

namespace engine {

void Graphics::Start() { NOT_BUILT_YET("the renderer"); }
void Graphics::Stop() {}
bool Graphics::Drawing() { return false; }
Event<>& Graphics::BeforeCameras() {
    static Event<> event;
    return event;
}
Event<Camera&>& Graphics::BeforeCamera() {
    static Event<Camera&> event;
    return event;
}
Picture Graphics::Capture() { return {}; }
void Graphics::WarmUp() {}
const Graphics::Counts& Graphics::LastFrame() {
    static Counts counts;
    return counts;
}
std::vector<std::byte> RenderTexture::Read() { return {}; }

} // namespace engine
