#include "engine/graphics/Renderer.h"
#include "engine/core/Time.h"

namespace engine {

ShaderValues& Renderer::PartValues(size_t part) {
    if (partValues.size() <= part) partValues.resize(part + 1);
    if (!partValues[part]) partValues[part] = std::make_unique<ShaderValues>();
    return *partValues[part];
}

const ShaderValues* Renderer::FindPartValues(size_t part) const {
    return part < partValues.size() ? partValues[part].get() : nullptr;
}

bool Renderer::Seen() const { return seenInFrame != 0 && seenInFrame + 1 >= Time::Frame(); }

} // namespace engine
