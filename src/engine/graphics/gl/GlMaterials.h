#pragma once
#include "engine/graphics/FrameGatherer.h"
#include "engine/graphics/gl/GlShaders.h"
#include "engine/graphics/gl/GlTextures.h"

#include <unordered_map>

namespace engine {

/// Turns materials and values into what a draw binds. Everything that shares a program, textures and state is
/// one batch, and batches are drawn with few calls; plain values lie in a buffer, each draw knows its place.
/// Filled anew each frame.
class GlMaterials {
public:
    struct Batch {
        GLuint program = 0, shadowProgram = 0; ///< 0: isn't drawn
        bool plainShadow = false;              ///< by the program that all whole surfaces share
        Shader::State state;
        Shader::Use use = Shader::Use::Surface;
        bool readsDepth = false;
        std::vector<const Texture*> textures; ///< from `Shader::FirstBinding` on
        std::vector<const DataBuffer*> buffers;
        GLuint mapProgram = 0; ///< paints it into the map of the ground
        bool operator==(const Batch& other) const;
    };
    struct Found {
        uint32_t batch;
        uint32_t values; ///< index of the first group of four
    };

    /// `globals`: the values that all shaders may read.
    GlMaterials(GlShaders& shaders, GlTextures& textures, const ShaderValues& globals)
        : shaders(shaders), textures(textures), globals(globals) {}
    ~GlMaterials();

    void BeginFrame();
    /// What is found from now on is for a camera that draws in this way; see `ViewWay`.
    void BeginView(int way) { view = way; }
    /// `light`: the `ViewWay` that says what may shine on things of this material.
    Found Find(const Material& material, const ShaderValues* values = nullptr,
               const ShaderValues* partValues = nullptr, std::string_view pass = {}, int light = 0);
    const Batch& At(uint32_t batch) const { return batches[batch]; }
    /// Tells how far any surface has moved across the picture.
    GLuint MovesProgram();

    /// Binds the batch's textures and buffers; the caller its program and state.
    void Bind(const Batch& batch);
    void Remove(GraphicsObject::Ended ended);
    /// Lets go of all programs.
    void Clear() { materials.clear(); }

    /// Of one thing, in groups of four: `ThingBlock` in `include/frame.glsl`.
    static constexpr size_t LargestBlock = 32;
    /// All values of this frame so far, in groups of four. Room for the largest block follows them.
    const std::vector<uint32_t>& Values() {
        values.resize(values.size() + 4 * LargestBlock);
        return values;
    }
    /// Those of `globals` that are plain numbers.
    std::vector<uint32_t> GlobalBlock() const;

private:
    struct Programs {
        int view;
        std::vector<int> choices;
        GLuint program, shadowProgram;
        bool plainShadow;
        GLuint mapProgram = 0;
    };
    struct Known {
        uint64_t number = 0, revision = 0;
        int softness = -1;
        GlShaders::Variant variant;
        std::vector<Programs> programs;
        Shader::State state;
        std::vector<uint32_t> block;
        struct {
            uint64_t frame = 0;
            int way = 0;
            Found found{};
        } plain[8]; ///< as it is found without other values, for each light
    };
    struct GlData {
        uint64_t number = 0;
        GLuint buffer = 0;
    };
    const Shader& ShaderOf(const Material& material) const;
    void Refresh(Known& known, const Material& material, std::string_view pass);
    const Programs& FindPrograms(Known& known, const Material& material, const ShaderValues* values,
                                 const ShaderValues* partValues);
    uint32_t FindBatch(Known& known, const Material& material, const ShaderValues* values,
                       const ShaderValues* partValues);
    GLuint FindBuffer(const DataBuffer& buffer);

    GlShaders& shaders;
    GlTextures& textures;
    const ShaderValues& globals;
    uint64_t frame = 0;
    int view = 0, way = 0;        ///< of the camera, and of what is being found
    std::vector<Known> materials; // by slot
    std::vector<Batch> batches;
    std::unordered_multimap<size_t, uint32_t> batchesByHash;
    std::vector<uint32_t> values;
    std::vector<GlData> buffers; // by slot
};

} // namespace engine
