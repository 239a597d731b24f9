#pragma once
#include "engine/graphics/FrameGatherer.h"
#include "engine/graphics/gl/GlShaders.h"
#include "engine/graphics/gl/GlTextures.h"

#include <unordered_map>

namespace engine {

/// Finds the program, textures and state for each material. Things that share all of these are a batch, which
/// takes few draw calls. The numbers and colours that shaders read for each thing are in one large buffer.
/// Batches and buffer are filled again in each frame.
class GlMaterials {
public:
    struct Batch {
        GLuint program = 0, shadowProgram = 0; ///< 0: it isn't drawn
        /// Whether its shadow is drawn by the simple program that all surfaces share if they have neither
        /// holes nor moving vertices.
        bool plainShadow = false;
        Shader::State state;
        Shader::Use use = Shader::Use::Surface;
        bool readsDepth = false;
        std::vector<const Texture*> textures; ///< bound from `Shader::FirstBinding` on
        std::vector<const DataBuffer*> buffers;
        GLuint mapProgram = 0; ///< the program that paints it into the ground's map
        bool operator==(const Batch& other) const;
    };
    struct Found {
        uint32_t batch;
        uint32_t values; ///< where the thing's values begin in `Values`, in groups of four
    };

    /// `globals`: the values that all shaders may read.
    GlMaterials(GlShaders& shaders, GlTextures& textures, const ShaderValues& globals);
    ~GlMaterials();

    void BeginFrame();
    /// From now on, `Find` finds programs for a camera that draws in this way: see `ViewWay`.
    void BeginView(int way) { view = way; }
    /// Returns the batch of a thing, and the place of its values. `partValues` override `values`, which
    /// override those of the material. `light` has the `ViewWay`s of the thing itself: what may shine on it,
    /// and whether its look comes from the ground's map.
    Found Find(const Material& material, const ShaderValues* values = nullptr,
               const ShaderValues* partValues = nullptr, std::string_view pass = {}, int light = 0);
    const Batch& At(uint32_t batch) const { return batches[batch]; }
    /// The program that draws how far surfaces have moved across the picture.
    GLuint MovesProgram();

    /// Binds the batch's textures and buffers. The caller must use its program and set its state.
    void Bind(const Batch& batch);
    void Remove(GraphicsObject::Ended ended);
    /// Forgets all materials, so that their programs are looked up again.
    void Clear() { materials.clear(); }

    /// The most values that one thing has, in groups of four: see `ThingBlock` in `include/frame.glsl`.
    static constexpr size_t LargestBlock = 32;
    /// All values of this frame so far, in groups of four. Empty space follows, so that the largest block can
    /// be bound at any thing's values.
    const std::vector<uint32_t>& Values() {
        values.resize(values.size() + 4 * LargestBlock);
        return values;
    }
    /// The numbers and colours among `globals`, as shaders read them.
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
        } plain[8]; ///< what `Find` returned in this frame for the material's own values, for each `light`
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
    uint32_t BeginValues(); ///< returns where the next thing's values begin

    GlShaders& shaders;
    GlTextures& textures;
    const ShaderValues& globals;
    GLint blockStep = 0; ///< in bytes; a uniform block may only begin at a multiple of it
    uint64_t frame = 0;
    int view = 0, way = 0;        ///< `ViewWay`s: the camera's, and those of camera and thing together
    std::vector<Known> materials; // by `GraphicsObject::Slot`
    std::vector<Batch> batches;
    std::unordered_multimap<size_t, uint32_t> batchesByHash;
    std::vector<uint32_t> values;
    std::vector<GlData> buffers; // by `GraphicsObject::Slot`
};

} // namespace engine
