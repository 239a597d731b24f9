#pragma once
#include "engine/graphics/Shader.h"

#include <epoxy/gl.h>
#include <map>
#include <optional>

namespace engine {

/// What a camera's view asks of the programs that draw it.
struct ViewWay {
    /// The processor draws: light is worked out the short way.
    static constexpr int Simple = 1;
    /// Surfaces write what the screen shows, not light: there is neither glow nor tone after them.
    static constexpr int Shown = 2;
    /// Which lamps may shine on a thing, only together with `Simple`; 0: several. In a `Room` no sun does.
    static constexpr int OneLamp = 4, Room = 8, NoLamp = 12, Lamps = 12;
    /// Ground that is in the map, and what paints it there.
    static constexpr int FromMap = 16, IntoMap = 32;
    /// No light from afar shines: neither the sun's nor the Earth's. Only together with `Simple`.
    static constexpr int NoSun = 64;
};

/// The programs made from shaders: one for each way in which a shader is used.
class GlShaders {
public:
    struct Variant {
        const Shader* shader;
        std::vector<std::string> keywords; ///< those that the shader knows
        std::string pass;
        bool depthOnly = false;
        int softness = 0;         ///< of shadows
        int view = 0;             ///< `ViewWay`s
        std::vector<int> choices; ///< in the shader's order
        auto operator<=>(const Variant&) const = default;
    };

    ~GlShaders() { Clear(); }
    /// All programs, or those of this use, are made again when they are next needed.
    void Clear(std::optional<Shader::Use> only = {});

    /// The program, made at its first use. In place of one that can't be made, a program in a loud colour,
    /// with the compiler's words in the log; 0 only when that is impossible too.
    GLuint Find(const Variant& variant);
    bool Has(const Variant& variant) const {
        auto known = programs.find(variant);
        return known != programs.end() && known->second;
    }

    /// From now on each program that is made holds up a frame: the log names it.
    bool allMade = false;
    /// The longest time that making one took, in milliseconds, before it drew.
    double longest = 0;

private:
    GLuint Make(const Variant& variant);
    static std::string Explain(const Shader& shader, std::string log);

    std::map<Variant, std::optional<GLuint>> programs; ///< none: to be made again
};

} // namespace engine
