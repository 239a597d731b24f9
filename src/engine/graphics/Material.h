#pragma once
#include "engine/graphics/GraphicsObject.h"
#include "engine/graphics/Shader.h"

#include <optional>

namespace engine {

/// How a surface looks: a shader and its values. Shared between all that wear it; a copy of the object is a
/// material of its own.
///
///     auto red = std::make_shared<Material>("Lit");
///     red->Set("_BaseColor", Colour::Bytes(200, 30, 30));
///     auto darker = std::make_shared<Material>(*red);
class Material final : public GraphicsObject, public ShaderValues {
public:
    /// A name without a shader gives a material in a loud colour; ask `Shader::Find` first where it may be
    /// missing.
    explicit Material(std::string_view shader);
    Material(const Material& other);

    /// None when it is missing.
    const std::shared_ptr<const Shader>& GetShader() const { return shader; }
    void SetShader(std::string_view shader);

    /// In place of the shader's own place in the frame (`DrawQueue`).
    void SetQueue(int place);
    /// How it is drawn: as the shader says, except for the queue and, where the shader knows them, the switch
    /// "_SURFACE_TYPE_TRANSPARENT", the factors "_SrcBlend" and "_DstBlend" (0 zero, 1 one, 5 alpha, 10 one
    /// minus alpha), and "_ZWrite".
    Shader::State DrawState() const;

    /// Whether the shader knows the value, set or not.
    bool Knows(ValueName value) const { return shader && shader->FindValue(value); }

    // The values as the shader will see them: the shader's own where none was set.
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
