#pragma once
#include "engine/graphics/ShaderValues.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Where in a frame something is drawn. Materials may use any number between; lower ones come first, and from
/// `Transparent` on, farther things come first.
struct DrawQueue {
    static constexpr int Opaque = 2000, Cutout = 2450, Decal = 2460, Sky = 2500, Transparent = 3000;
};

enum class Blend : uint8_t { Off, Alpha, Premultiplied, Add, Multiply };
enum class DepthTest : uint8_t { Nearer, Equal, Always };
enum class Faces : uint8_t { Front, Back, Both };

/// What a shader file says about itself: its values and how it is drawn. Shaders live in `assets/shaders`;
/// the name "Vael/BrushDust" is the file `Vael/BrushDust.glsl`, blanks left out. `docs/graphics.md` tells how
/// to write one.
class Shader {
public:
    /// Textures and buffers of the shader's own begin here; those before belong to the renderer.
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
        int count = 0;    ///< of an array, else 0
        Vec4 fallback{0}; ///< as written: colours are display values
        std::string text; ///< a texture's fallback, or a buffer's element type
        int place = 0; ///< in floats, in a draw's value block or in the global one; the binding of a texture
                       ///< or buffer
    };
    /// A whole number that a program is made for: code that it rules out costs nothing. One program for each
    /// number, so there must be few.
    struct Choice {
        ValueName name;
        std::vector<int> numbers; ///< all that occur; the first where none was set
        bool shapes = false;      ///< the code that moves vertices asks for it, so shadows differ, too
    };
    struct State {
        int queue = DrawQueue::Opaque;
        Blend blend = Blend::Off;
        DepthTest depthTest = DepthTest::Nearer;
        Faces faces = Faces::Front;
        bool writesDepth = true, writesColour = true, castsShadow = true, lit = true;
        bool fewLamps = false; ///< where the processor draws, only the four most important ones light it
        /// With many pixels on few triangles: where the processor draws, vertices find their places in the
        /// sun's shadow maps, not pixels.
        bool fillsPicture = false;
        bool ground = false; ///< loose dust on which all else stands
        float depthBias = 0; ///< towards the eye, in the smallest steps of depth
        bool operator==(const State&) const = default;
    };

    /// None when no file has this name, or when it can't be understood, which is logged once. From any
    /// thread.
    static std::shared_ptr<const Shader> Find(std::string_view name);
    /// The names of all shader files.
    static std::vector<std::string> All();

    const std::string& Name() const { return name; }
    Use GetUse() const { return use; }
    const State& DrawState() const { return state; }
    const std::vector<Value>& Values() const { return values; }
    const Value* FindValue(ValueName value) const;
    const std::vector<Choice>& Choices() const { return choices; }
    /// All combinations of these numbers that occur, for making programs ahead of time.
    std::vector<std::vector<int>> Combinations() const;
    /// Where the processor draws, programs take long to make. Of those for the ground, only these are made
    /// ahead: to paint its map, and for ground that no map keeps. The `later` ones, also for such ground, are
    /// made once a screen covers the game.
    struct FirstOnes {
        std::vector<std::vector<int>> intoMap, changing, later;
    };
    const FirstOnes& First() const { return first; }
    const std::vector<std::string>& Keywords() const { return keywords; }
    /// Those that its materials wear together, for making programs ahead of time; the first set is empty.
    const std::vector<std::vector<std::string>>& WarmKeywords() const { return warmKeywords; }
    /// Besides the ordinary one, which has no name.
    const std::vector<std::string>& Passes() const { return passes; }
    int BlockSize() const { return blockSize; } ///< of a draw's values, in floats; a multiple of 4

    /// The whole code of both stages with its includes, and the files that its line marks count.
    const std::string& Code() const { return code; }
    /// Whether shadows need its own code: it moves vertices or leaves out parts.
    bool ShapesItself() const { return shapesItself; }
    /// Whether it asks what lies behind it.
    bool ReadsDepth() const { return readsDepth; }
    const std::vector<std::string>& Files() const { return files; }

    /// The global values that shaders declared so far. Their places are the same for all.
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
    std::vector<std::vector<int>> together; ///< of the first choices; empty: all of them mix freely
    std::vector<std::string> keywords, passes;
    std::vector<std::vector<std::string>> warmKeywords{{}};
    int blockSize = 0;
    bool shapesItself = false, readsDepth = false;
};

} // namespace engine
