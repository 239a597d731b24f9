#include "engine/graphics/gl/GlMaterials.h"
#include "engine/graphics/DataBuffer.h"
#include "engine/graphics/GraphicsSettings.h"

#include <algorithm>
#include <cstring>

namespace engine {
namespace {

using Kind = Shader::Kind;

// Writes a value to its place in a block, as the shader reads it.
void Put(std::vector<uint32_t>& block, size_t start, const Shader::Value& at,
         const ShaderValues::Value& value) {
    uint32_t* to = block.data() + start + size_t(at.place);
    if (auto* array = std::get_if<ShaderValues::Array>(&value)) {
        std::memcpy(to, array->data(), std::min(array->size(), size_t(at.count)) * sizeof(Vec4));
    } else if (at.count > 0) {
        return;
    } else if (auto* matrix = std::get_if<Mat4>(&value)) {
        if (at.kind == Kind::Matrix) std::memcpy(to, matrix, sizeof *matrix);
    } else if (auto* number = std::get_if<int32_t>(&value)) {
        float real = float(*number);
        if (at.kind == Kind::Int)
            std::memcpy(to, number, 4);
        else if (at.kind == Kind::Float)
            std::memcpy(to, &real, 4);
    } else if (auto* vector = std::get_if<Vec4>(&value)) {
        Vec4 v =
            at.kind == Kind::Colour ? Colour{vector->x, vector->y, vector->z, vector->w}.Linear() : *vector;
        int32_t whole = int32_t(v.x);
        size_t size = at.kind == Kind::Float ? 1 : at.kind == Kind::Vec2 ? 2 : at.kind == Kind::Vec3 ? 3 : 4;
        if (at.kind == Kind::Int)
            std::memcpy(to, &whole, 4);
        else if (at.kind != Kind::Matrix)
            std::memcpy(to, &v, size * 4);
    }
}

void PutAll(std::vector<uint32_t>& block, size_t start, const Shader& shader, const ShaderValues& values) {
    for (const ShaderValues::Entry& entry : values.Entries()) {
        const Shader::Value* at = shader.FindValue(entry.name);
        if (at && !at->global && at->kind < Kind::Texture) Put(block, start, *at, entry.value);
    }
}

const Texture* Fallback(const std::string& name) {
    return name == "black"    ? Texture::Black().get()
           : name == "clear"  ? Texture::Clear().get()
           : name == "normal" ? Texture::FlatNormal().get()
                              : Texture::White().get();
}

template <class T> const T* PointerIn(const ShaderValues* values, ValueName name) {
    const ShaderValues::Value* value = values ? values->Find(name) : nullptr;
    auto* pointer = value ? std::get_if<std::shared_ptr<T>>(value) : nullptr;
    return pointer ? pointer->get() : nullptr;
}

size_t Mix(size_t hash, size_t value) { return (hash ^ value) * 0x9E3779B97F4A7C15ull; }

} // namespace

GlMaterials::GlMaterials(GlShaders& shaders, GlTextures& textures, const ShaderValues& globals)
    : shaders(shaders), textures(textures), globals(globals) {
    glGetIntegerv(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT, &blockStep);
    blockStep = std::max(blockStep, 16);
}

GlMaterials::~GlMaterials() {
    for (GlData& data : buffers) glDeleteBuffers(1, &data.buffer);
}

bool GlMaterials::Batch::operator==(const Batch& o) const {
    return program == o.program && shadowProgram == o.shadowProgram && mapProgram == o.mapProgram &&
           textures == o.textures && buffers == o.buffers && state == o.state;
}

void GlMaterials::BeginFrame() {
    frame++;
    batches.clear();
    batchesByHash.clear();
    values.clear();
}

void GlMaterials::Remove(GraphicsObject::Ended ended) {
    if (ended.slot < materials.size() && materials[ended.slot].number == ended.number)
        materials[ended.slot] = {};
    if (ended.slot < buffers.size() && buffers[ended.slot].number == ended.number) {
        glDeleteBuffers(1, &buffers[ended.slot].buffer);
        buffers[ended.slot] = {};
    }
}

const Shader& GlMaterials::ShaderOf(const Material& material) const {
    static const auto missing = Shader::Find("Missing/Surface");
    return material.GetShader() ? *material.GetShader() : *missing;
}

void GlMaterials::Refresh(Known& known, const Material& material, std::string_view pass) {
    const Shader& shader = ShaderOf(material);
    known.number = material.Number();
    known.revision = material.Revision();
    known.state = material.DrawState();
    known.softness = int(CurrentGraphicsSettings().softShadows);

    known.programs.clear();
    known.variant = {&shader, {}, std::string(pass), false, 0};
    if (shader.GetUse() == Shader::Use::Surface && shader.DrawState().lit)
        known.variant.softness = known.softness;
    for (const std::string& keyword : shader.Keywords()) {
        if (material.HasKeyword(keyword)) known.variant.keywords.push_back(keyword);
    }

    known.block.assign(size_t(shader.BlockSize()), 0);
    for (const Shader::Value& value : shader.Values()) {
        if (!value.global && value.kind < Kind::Matrix && value.count == 0)
            Put(known.block, 0, value, value.fallback);
    }
    PutAll(known.block, 0, shader, material);
}

// Finds the programs for the choices that are set, and for this view.
const GlMaterials::Programs& GlMaterials::FindPrograms(Known& known, const Material& material,
                                                       const ShaderValues* own, const ShaderValues* part) {
    const Shader& shader = *known.variant.shader;
    bool surface = shader.GetUse() == Shader::Use::Surface;
    bool canvas = shader.GetUse() == Shader::Use::Canvas;
    std::vector<int> choices;
    for (const Shader::Choice& choice : shader.Choices()) {
        int number = choice.numbers[0];
        for (const ShaderValues* set : {static_cast<const ShaderValues*>(&material), own, part}) {
            const ShaderValues::Value* value = set ? set->Find(choice.name) : nullptr;
            if (!value) continue;
            if (auto* whole = std::get_if<int32_t>(value)) number = *whole;
            if (auto* vector = std::get_if<Vec4>(value)) number = int(std::lround(vector->x));
        }
        choices.push_back(number);
    }
    int shownWay = surface ? way : canvas ? way & (ViewWay::Simple | ViewWay::Shown) : 0;
    for (const Programs& programs : known.programs) {
        if (programs.view == shownWay && programs.choices == choices) return programs;
    }
    GlShaders::Variant variant = known.variant;
    variant.choices = choices;
    variant.view = shader.DrawState().lit ? shownWay : shownWay & ~(ViewWay::Lamps | ViewWay::NoSun);
    if ((variant.view & ViewWay::Lamps) == ViewWay::Room) variant.view &= ~ViewWay::NoSun;
    // Keeps only the choices that shape the mesh. The others make no difference to shadows, nor to ground
    // that is drawn from its map: they are painted into the map already.
    auto onlyShapes = [&] {
        for (size_t i = 0; i < choices.size(); i++) {
            if (!shader.Choices()[i].shapes) variant.choices[i] = shader.Choices()[i].numbers[0];
        }
    };
    if (variant.view & ViewWay::FromMap) onlyShapes();
    // At nightfall, everything would have to wait for programs without a sun. The present ones draw the same
    // picture then, and serve until the others are made.
    if (shaders.allMade && !shaders.Has(variant)) variant.view &= ~ViewWay::NoSun;
    Programs programs{shownWay, choices, shaders.Find(variant), 0, false};
    if (known.state.ground && (shownWay & ViewWay::Shown)) {
        variant.choices = choices;
        variant.view = ViewWay::Simple | ViewWay::IntoMap;
        programs.mapProgram = shaders.Find(variant);
    }
    if (known.state.castsShadow && surface) {
        static const auto plain = Shader::Find("Depth");
        variant.depthOnly = true;
        variant.softness = variant.view = 0;
        programs.plainShadow = !shader.ShapesItself() && !material.HasKeyword("REVEAL");
        onlyShapes();
        if (programs.plainShadow) {
            variant.shader = plain.get();
            variant.keywords.clear();
            variant.choices.clear();
        }
        programs.shadowProgram = shaders.Find(variant);
    }
    known.programs.push_back(std::move(programs));
    return known.programs.back();
}

GlMaterials::Found GlMaterials::Find(const Material& material, const ShaderValues* own,
                                     const ShaderValues* part, std::string_view pass, int light) {
    way = view | light;
    if (material.Slot() >= materials.size()) materials.resize(material.Slot() + 64);
    Known& known = materials[material.Slot()];
    bool changed = known.number != material.Number() || known.revision != material.Revision() ||
                   known.softness != int(CurrentGraphicsSettings().softShadows);
    if (!pass.empty()) { // rare, so it isn't stored
        Known other;
        Refresh(other, material, pass);
        uint32_t start = BeginValues();
        values.insert(values.end(), other.block.begin(), other.block.end());
        return {FindBatch(other, material, own, part), start};
    }
    if (changed) Refresh(known, material, pass);
    auto& plain = known.plain[light / ViewWay::OneLamp];
    if (plain.frame != frame || plain.way != way || changed) {
        plain = {frame, way, {FindBatch(known, material, nullptr, nullptr), BeginValues()}};
        values.insert(values.end(), known.block.begin(), known.block.end());
    }
    if (!own && !part) return plain.found;

    const Shader& shader = ShaderOf(material);
    Found found{plain.found.batch, BeginValues()};
    size_t start = values.size();
    values.insert(values.end(), known.block.begin(), known.block.end());
    bool pointers = false;
    for (const ShaderValues* set : {own, part}) {
        if (!set) continue;
        PutAll(values, start, shader, *set);
        for (const ShaderValues::Entry& entry : set->Entries()) pointers |= entry.value.index() >= 4;
    }
    if (pointers || !shader.Choices().empty()) found.batch = FindBatch(known, material, own, part);
    return found;
}

// With `ViewWay::Simple`, each thing's values are bound as a block, which may only begin at certain places.
uint32_t GlMaterials::BeginValues() {
    size_t step = size_t(blockStep) / sizeof(uint32_t);
    if (view & ViewWay::Simple) values.resize((values.size() + step - 1) / step * step);
    return uint32_t(values.size() / 4);
}

uint32_t GlMaterials::FindBatch(Known& known, const Material& material, const ShaderValues* own,
                                const ShaderValues* part) {
    const Shader& shader = ShaderOf(material);
    const Programs& programs = FindPrograms(known, material, own, part);
    Batch batch{programs.program,
                programs.shadowProgram,
                programs.plainShadow,
                known.state,
                shader.GetUse(),
                shader.ReadsDepth(),
                {},
                {}};
    batch.mapProgram = programs.mapProgram;
    for (const Shader::Value& value : shader.Values()) {
        if (value.kind < Kind::Texture) continue;
        auto find = [&]<class T>(const T*) -> const T* {
            if (value.global) return PointerIn<T>(&globals, value.name);
            for (const ShaderValues* set : {part, own, static_cast<const ShaderValues*>(&material)}) {
                if (const T* pointer = PointerIn<T>(set, value.name)) return pointer;
            }
            return nullptr;
        };
        if (value.kind == Kind::Buffer) {
            batch.buffers.push_back(find(static_cast<DataBuffer*>(nullptr)));
        } else {
            const Texture* texture = find(static_cast<Texture*>(nullptr));
            batch.textures.push_back(texture || value.kind != Kind::Texture ? texture : Fallback(value.text));
        }
    }
    size_t hash =
        Mix(Mix(Mix(batch.program, batch.shadowProgram), batch.mapProgram), size_t(known.state.queue));
    for (const Texture* texture : batch.textures) hash = Mix(hash, texture ? texture->Number() : 0);
    for (const DataBuffer* buffer : batch.buffers) hash = Mix(hash, buffer ? buffer->Number() : 0);
    auto [first, end] = batchesByHash.equal_range(hash);
    for (auto i = first; i != end; ++i) {
        if (batches[i->second] == batch) return i->second;
    }
    batches.push_back(std::move(batch));
    batchesByHash.emplace(hash, uint32_t(batches.size() - 1));
    return uint32_t(batches.size() - 1);
}

GLuint GlMaterials::MovesProgram() {
    static const auto plain = Shader::Find("Depth");
    return shaders.Find({plain.get(), {}, "MOVES"});
}

void GlMaterials::Bind(const Batch& batch) {
    for (size_t i = 0; i < batch.textures.size(); i++) {
        GLuint unit = GLuint(Shader::FirstBinding + i);
        const Texture* texture = batch.textures[i];
        glBindTextureUnit(unit, texture ? textures.Find(*texture) : 0);
        glBindSampler(unit, texture ? textures.Sampler(texture->Info()) : 0);
    }
    for (size_t i = 0; i < batch.buffers.size(); i++) {
        glBindBufferBase(GL_SHADER_STORAGE_BUFFER, GLuint(Shader::FirstBinding + i),
                         batch.buffers[i] && textures.withTexels ? FindBuffer(*batch.buffers[i]) : 0);
    }
}

GLuint GlMaterials::FindBuffer(const DataBuffer& buffer) {
    if (buffer.Slot() >= buffers.size()) buffers.resize(buffer.Slot() + 64);
    GlData& data = buffers[buffer.Slot()];
    // `const_cast` only serves to take the changes, which belong to the back end.
    DataBuffer::Range changed = const_cast<DataBuffer&>(buffer).TakeChange();
    if (data.number != buffer.Number()) {
        glDeleteBuffers(1, &data.buffer);
        data.number = buffer.Number();
        glCreateBuffers(1, &data.buffer);
        glNamedBufferStorage(data.buffer, GLsizeiptr(std::max<size_t>(buffer.Size(), 16)), nullptr,
                             GL_DYNAMIC_STORAGE_BIT);
        changed = {0, buffer.Size()};
    }
    if (changed.end > changed.first) {
        glNamedBufferSubData(data.buffer, GLintptr(changed.first), GLsizeiptr(changed.end - changed.first),
                             buffer.Data().data() + changed.first);
    }
    return data.buffer;
}

std::vector<uint32_t> GlMaterials::GlobalBlock() const {
    static const ShaderValues::Value nothing = Vec4(0);
    std::vector<uint32_t> block(1024 * 4);
    for (const Shader::Value& value : Shader::Globals()) {
        if (value.kind >= Kind::Texture || value.place + 4 * std::max(value.count, 4) > int(block.size()))
            continue;
        if (const ShaderValues::Value* set = globals.Find(value.name)) Put(block, 0, value, *set);
    }
    return block;
}

} // namespace engine
