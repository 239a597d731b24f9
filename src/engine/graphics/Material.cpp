#include "engine/graphics/Material.h"
#include "engine/core/Log.h"

#include <algorithm>

namespace engine {

Material::Material(std::string_view shader) : GraphicsObject(std::string(shader)) { SetShader(shader); }

Material::Material(const Material& other)
    : GraphicsObject(other.name), ShaderValues(other), shader(other.shader), queue(other.queue),
      keywords(other.keywords) {}

void Material::SetShader(std::string_view wanted) {
    shader = Shader::Find(wanted);
    if (!shader) LogErrorOnce(Format("There is no shader \"{}\".", wanted));
    Touch();
}

void Material::SetQueue(int place) {
    if (queue == place) return;
    queue = place;
    Touch();
}

Shader::State Material::DrawState() const {
    if (!shader) return {};
    static const ValueName source("_SrcBlend"), destination("_DstBlend"), depth("_ZWrite");
    Shader::State state = shader->DrawState();
    if (HasKeyword("_SURFACE_TYPE_TRANSPARENT")) {
        state.queue = DrawQueue::Transparent;
        state.blend = Blend::Alpha;
        state.writesDepth = state.castsShadow = false;
    }
    if (Has(source) && Knows(source)) {
        int from = int(GetFloat(source)), to = int(GetFloat(destination));
        state.blend = to == 0     ? Blend::Off
                      : to == 1   ? Blend::Add
                      : from == 5 ? Blend::Alpha
                                  : Blend::Premultiplied;
    }
    if (Has(depth) && Knows(depth)) state.writesDepth = GetFloat(depth) != 0;
    if (queue) state.queue = *queue;
    return state;
}

Vec4 Material::GetVector(ValueName value) const {
    if (Has(value) || !shader) return ShaderValues::GetVector(value);
    const Shader::Value* known = shader->FindValue(value);
    return known ? known->fallback : Vec4(0);
}

Colour Material::GetColour(ValueName value) const {
    Vec4 v = GetVector(value);
    return {v.x, v.y, v.z, v.w};
}

void Material::SetKeyword(std::string_view keyword, bool on) {
    auto place = std::lower_bound(keywords.begin(), keywords.end(), keyword);
    bool found = place != keywords.end() && *place == keyword;
    if (on == found) return;
    if (on)
        keywords.emplace(place, keyword);
    else
        keywords.erase(place);
    Touch();
}

bool Material::HasKeyword(std::string_view keyword) const {
    return std::binary_search(keywords.begin(), keywords.end(), keyword);
}

} // namespace engine
