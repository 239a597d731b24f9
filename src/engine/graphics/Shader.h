#pragma once
#include "engine/graphics/ShaderValues.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Where in a frame something is drawn. Materials may use other numbers, too; lower ones come first. From
/// `Transparent` on, things with the same number are sorted by distance, the farthest first.
struct DrawQueue {
    static constexpr int Opaque = 2000, Cutout = 2450, Decal = 2460, Sky = 2500, Transparent = 3000;
};

enum class Blend : uint8_t { Off, Alpha, Premultiplied, Add, Multiply };
enum class DepthTest : uint8_t { Nearer, Equal, Always };
enum class Faces : uint8_t { Front, Back, Both };

/// What a shader file says about the shader: its values and how it is drawn. Shaders are in `assets/shaders`.
/// The name "Vael/BrushDust" stands for the file `Vael/BrushDust.glsl`; spaces in names are dropped.
/// `docs/graphics.md` explains how to write one.
class Shader {
public:
    /// The first binding for the shader's own textures and buffers. The renderer uses those before it.
    static constexpr int FirstBinding = 8;

    enum class Use : uint8_t { Surface, Picture, Canvas };
    enum class Kind : uint8_t {
        Float,
        Int,
        Vec2,
        Vec3,
        Vec4,
        Colour,
        Light,
        Matrix,
        Texture,
        TextureArray,
        Buffer
    };
    struct Value {
        ValueName name;
        Kind kind;
        bool global = false;
        int count = 0;    ///< number of elements of an array, otherwise 0
        Vec4 fallback{0}; ///< the default as written in the file: colours are display values
        std::string text; ///< a texture's fallback, or a buffer's element type
        /// For a number, its offset in the block of a draw's values or in the global one, counted in floats.
        /// For a texture or buffer, its binding.
        int place = 0;
    };
    /// A whole number that is compiled into the program: code that it rules out costs nothing. Each number
    /// needs a program of its own, so there must be few.
    struct Choice {
        ValueName name;
        std::vector<int> numbers; ///< all that are possible; the first is the default
        /// Whether the code that moves vertices uses it. Shadows then need a program for each number, too.
        bool shapes = false;
    };
    struct State {
        int queue = DrawQueue::Opaque;
        Blend blend = Blend::Off;
        DepthTest depthTest = DepthTest::Nearer;
        Faces faces = Faces::Front;
        bool writesDepth = true, writesColour = true, castsShadow = true, lit = true;
        bool fewLamps = false; ///< with software rendering, only the player's lamp and four others light it
        /// For large triangles with many pixels: with software rendering, places in the sun's shadow maps are
        /// then found per vertex, not per pixel.
        bool fillsPicture = false;
        bool ground = false; ///< the loose dust on which everything else stands
        float depthBias = 0; ///< moves surfaces towards the eye: both arguments of `glPolygonOffset`
        bool operator==(const State&) const = default;
    };

    /// Finds a shader by its name. Returns null if there is no such file, or if `ShaderParser` finds a
    /// mistake in it, which is logged once. May be called from any thread.
    static std::shared_ptr<const Shader> Find(std::string_view name);
    /// The names of all shader files.
    static std::vector<std::string> All();

    const std::string& Name() const { return name; }
    Use GetUse() const { return use; }
    const State& DrawState() const { return state; }
    const std::vector<Value>& Values() const { return values; }
    const Value* FindValue(ValueName value) const;
    const std::vector<Choice>& Choices() const { return choices; }
    /// All possible combinations of the choices' numbers, for making programs ahead of time.
    std::vector<std::vector<int>> Combinations() const;
    /// With software rendering, making a program takes long. So for ground, only these combinations of
    /// choices are made ahead of time: `intoMap` for painting its map, and `changing` for ground that isn't
    /// in a map. `later` lists more combinations for such ground, which are made during play.
    struct FirstOnes {
        std::vector<std::vector<int>> intoMap, changing, later;
    };
    const FirstOnes& First() const { return first; }
    const std::vector<std::string>& Keywords() const { return keywords; }
    /// The sets of keywords that its materials use, for making programs ahead of time. The first set is
    /// empty.
    const std::vector<std::vector<std::string>>& WarmKeywords() const { return warmKeywords; }
    /// The names of all passes but the ordinary one, which has none.
    const std::vector<std::string>& Passes() const { return passes; }
    int BlockSize() const { return blockSize; } ///< the size of a draw's values, in floats; a multiple of 4

    /// The whole code of both stages, with its includes.
    const std::string& Code() const { return code; }
    /// Whether its shadows need its own code, because it moves vertices or cuts holes.
    bool ShapesItself() const { return shapesItself; }
    /// Whether it reads how far away the solid things in the picture are.
    bool ReadsDepth() const { return readsDepth; }
    /// The files that the code comes from. Its `#line` marks refer to them by their index.
    const std::vector<std::string>& Files() const { return files; }

    /// The global numbers and colours that shaders have declared so far. Each has the same place in all
    /// shaders.
    static std::vector<Value> Globals();

private:
    friend class ShaderParser;
    std::string name, code;
    std::vector<std::string> files;
    Use use = Use::Surface;
    State state;
    std::vector<Value> values;
    std::vector<Choice> choices;
    FirstOnes first;
    /// The combinations of the first choices' numbers that are possible. Empty: all are.
    std::vector<std::vector<int>> together;
    std::vector<std::string> keywords, passes;
    std::vector<std::vector<std::string>> warmKeywords{{}};
    int blockSize = 0;
    bool shapesItself = false, readsDepth = false;
};

} // namespace engine
