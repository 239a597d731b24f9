#pragma once
#include "engine/graphics/Shader.h"

#include <epoxy/gl.h>
#include <map>
#include <optional>

namespace engine {

/// Bits for the kind of view, and of light, that a program is made for.
struct ViewWay {
    /// For software rendering: light is computed in a simpler way.
    static constexpr int Simple = 1;
    /// Shaders write display colours, not light, because neither glow nor tone mapping follows.
    static constexpr int Shown = 2;
    /// Which lamps may shine on a thing, only together with `Simple`: the player's own, those of a room (but
    /// no sun), or none. If none of these bits is set, the player's own and several others may. `Lamps` has
    /// all of these bits.
    static constexpr int OneLamp = 4, Room = 8, NoLamp = 12, Lamps = 12;
    /// Ground that is drawn from its map, and ground that is painted into it.
    static constexpr int FromMap = 16, IntoMap = 32;
    /// Neither the sun nor the Earth shines. Only together with `Simple`.
    static constexpr int NoSun = 64;
};

/// The programs made from shaders: one for each way in which a shader is used.
class GlShaders {
public:
    struct Variant {
        const Shader* shader;
        std::vector<std::string> keywords; ///< of the shader's keywords, those that are set
        std::string pass;
        bool depthOnly = false;
        int softness = 0;         ///< `GraphicsSettings::softShadows`
        int view = 0;             ///< `ViewWay`s
        std::vector<int> choices; ///< in the shader's order
        auto operator<=>(const Variant&) const = default;
    };

    ~GlShaders() { Clear(); }
    /// Deletes all programs, or those of one use. They are made again when they are next needed.
    void Clear(std::optional<Shader::Use> only = {});

    /// Returns the program, which is made at its first use. If that fails, logs the compiler's message and
    /// returns a program that draws in pink, or 0 if even that one fails.
    GLuint Find(const Variant& variant);
    bool Has(const Variant& variant) const {
        auto known = programs.find(variant);
        return known != programs.end() && known->second;
    }

    /// Whether all programs should have been made by now. The log then names each further one, since it holds
    /// up a frame.
    bool allMade = false;
    /// The longest time in milliseconds that it took to make a program, without its first drawing, since
    /// `GlRehearsal::WasNew` was last called.
    double longest = 0;

private:
    GLuint Make(const Variant& variant);
    static std::string Explain(const Shader& shader, std::string log);

    std::map<Variant, std::optional<GLuint>> programs; ///< without a number, a program must be made again
};

} // namespace engine
