#pragma once
#include "engine/graphics/Shader.h"

#include <epoxy/gl.h>
#include <map>

namespace engine {

/// The programs made from shaders: one for each way in which a shader is used.
class GlShaders {
public:
    struct Variant {
        const Shader* shader;
        std::vector<std::string> keywords; ///< those that the shader knows
        std::string pass;
        bool depthOnly = false;
        int softness = 0; ///< of shadows
        auto operator<=>(const Variant&) const = default;
    };

    ~GlShaders();

    /// The program, made at its first use. For one that can't be made, with the compiler's words in the log,
    /// a loud colour; 0 only when that is impossible too.
    GLuint Find(const Variant& variant);

private:
    GLuint Make(const Variant& variant);
    static std::string Explain(const Shader& shader, std::string log);

    std::map<Variant, GLuint> programs;
};

} // namespace engine
