#pragma once
#include "engine/graphics/GraphicsObject.h"
#include "engine/graphics/Shader.h"

#include <optional>

namespace engine {

/// How a surface looks: a shader and its values. Several renderers may share a material; a copy of it can be
/// changed on its own.
///
///     auto red = std::make_shared<Material>("Lit");
///     red->Set("_BaseColor", Colour::Bytes(200, 30, 30));
///     auto darker = std::make_shared<Material>(*red);
class Material final : public GraphicsObject, public ShaderValues {
public:
    /// If there is no shader of this name, the material shows a pink chequered pattern. Where it may be
    /// missing, check with `Shader::Find` first.
    explicit Material(std::string_view shader);
    Material(const Material& other);

    /// Null if there is no such shader.
    const std::shared_ptr<const Shader>& GetShader() const { return shader; }
    void SetShader(std::string_view shader);

    /// Overrides the shader's own place in the frame: see `DrawQueue`.
    void SetQueue(int place);
    /// Returns how it is drawn. The shader decides that, but `SetQueue` and the keyword
    /// "_SURFACE_TYPE_TRANSPARENT" override it. So do "_SrcBlend" and "_DstBlend" (0 zero, 1 one, 5 alpha, 10
    /// one minus alpha) and "_ZWrite", if the shader has these values.
    Shader::State DrawState() const;

    /// Whether the shader has this value, set or not.
    bool Knows(ValueName value) const { return shader && shader->FindValue(value); }

    // The values that are set, otherwise the shader's defaults.
    float GetFloat(ValueName value) const { return GetVector(value).x; }
    Vec4 GetVector(ValueName value) const;
    Colour GetColour(ValueName value) const;

    void SetKeyword(std::string_view keyword, bool on);
    bool HasKeyword(std::string_view keyword) const;
    const std::vector<std::string>& Keywords() const { return keywords; }

private:
    std::shared_ptr<const Shader> shader;
    std::optional<int> queue;
    std::vector<std::string> keywords; // sorted
};

} // namespace engine
