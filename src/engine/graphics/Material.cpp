#include "engine/graphics/Material.h"
#include "engine/core/Log.h"

#include <algorithm>

namespace engine {

Material::Material(std::string_view shader) { SetShader(shader); }

void Material::SetShader(std::string_view wanted) {
    shaderName = wanted;
    shader = Shader::Find(wanted);
    if (!shader) LogErrorOnce(Format("There is no shader \"{}\".", wanted));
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
    if (on && !found) keywords.emplace(place, keyword);
    if (!on && found) keywords.erase(place);
}

bool Material::HasKeyword(std::string_view keyword) const {
    return std::binary_search(keywords.begin(), keywords.end(), keyword);
}

} // namespace engine
