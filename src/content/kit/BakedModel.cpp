#include "content/kit/BakedModel.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/SkinnedRenderer.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/resources/Resources.h"

#include <algorithm>

const BakedModel::Part* BakedModel::Find(std::string_view name) const {
    auto found =
        std::find_if(parts.begin(), parts.end(), [&](const Part& part) { return part.name == name; });
    return found == parts.end() ? nullptr : &*found;
}

void BakedModel::BakeColliders() {
    for (Part& part : parts) {
        for (const ModelPart::Collider& collider : part.colliders) {
            using Kind = ModelPart::Collider::Kind;
            part.shapes.push_back(collider.kind == Kind::Hull ? CollisionShape::Hull(collider.shape)
                                  : collider.kind == Kind::Triangles
                                      ? CollisionShape::Triangles(collider.shape)
                                      : nullptr);
        }
    }
}

void BakedModel::Build(SceneObject& root) const {
    std::vector<SceneObject*> objects;
    for (const Part& part : parts) {
        if (part.spare) {
            objects.push_back(nullptr);
            continue;
        }
        SceneObject* parent = part.parent < 0 ? nullptr : objects[size_t(part.parent)];
        SceneObject& object = parent ? SceneObject::Create(part.name, parent) : root;
        if (parent) object.SetLocalPose(part.position, part.rotation);
        if (part.hidden) object.SetActive(false);
        objects.push_back(&object);
        for (size_t i = 0; i < part.colliders.size(); i++) {
            const ModelPart::Collider& collider = part.colliders[i];
            if (part.shapes[i])
                object.Add<MeshCollider>(part.shapes[i]);
            else if (collider.kind == ModelPart::Collider::Kind::Box)
                object.Add<BoxCollider>(collider.centre, collider.size);
            else
                object.Add<CapsuleCollider>(collider.centre, collider.size.x, collider.size.y);
        }
    }
    for (size_t i = 0; i < parts.size(); i++) {
        const Part& part = parts[i];
        if (!part.mesh || part.spare) continue;
        Renderer* renderer;
        if (part.mesh->Data().bones.empty()) {
            renderer = &objects[i]->Add<MeshRenderer>(part.mesh, nullptr);
        } else {
            auto& skinned = objects[i]->Add<SkinnedRenderer>();
            skinned.mesh = part.mesh;
            std::vector<Ref<SceneObject>> followed;
            for (const std::string& bone : bones) followed.push_back(root.FindDeep(bone));
            skinned.Bind(std::move(followed));
            renderer = &skinned;
        }
        renderer->materials.clear();
        for (const std::string& material : part.materials)
            renderer->materials.push_back(Resources::Load<Material>(material));
        renderer->options.castShadows = part.castsShadow ? CastShadows::On : CastShadows::Off;
    }
}

// ---- writing and reading baked models

namespace {

constexpr const char* Section = "Baked model";
constexpr int MostVertices = 1 << 22;

// Bytes and 16-bit numbers replace floats where nobody sees the difference.
uint8_t ToByte(float x) { return uint8_t(std::clamp(x, 0.0f, 1.0f) * 255 + 0.5f); }
int16_t ToShort(float x) { return int16_t(std::clamp(x, -1.0f, 1.0f) * 32767 + (x < 0 ? -0.5f : 0.5f)); }

void WriteVector(Writer& out, Vec3 v) {
    out.Float(v.x);
    out.Float(v.y);
    out.Float(v.z);
}
Vec3 ReadVector(Reader& in) {
    float x = in.Float(Section), y = in.Float(Section);
    return {x, y, in.Float(Section)};
}

void WriteMesh(Writer& out, const MeshData& mesh) {
    out.UInt32(uint32_t(mesh.positions.size()));
    out.Bool(!mesh.uvs.empty());
    out.Bool(!mesh.bones.empty());
    for (size_t i = 0; i < mesh.positions.size(); i++) {
        WriteVector(out, mesh.positions[i]);
        for (int k = 0; k < 3; k++) out.Int16(ToShort(mesh.normals[i][k]));
        for (int k = 0; k < 4; k++) out.Byte(ToByte(mesh.colours[i][k]));
        if (!mesh.uvs.empty()) {
            out.Float(mesh.uvs[i].x);
            out.Float(mesh.uvs[i].y);
        }
        if (mesh.bones.empty()) continue;
        for (int k = 0; k < 4; k++) {
            out.UInt16(mesh.bones[i][k]);
            out.UInt16(uint16_t(mesh.weights[i][k] * 65535 + 0.5f));
        }
    }
    out.UInt32(uint32_t(mesh.indices.size()));
    bool few = mesh.positions.size() <= 0x10000;
    for (uint32_t index : mesh.indices) few ? out.UInt16(uint16_t(index)) : out.UInt32(index);
    out.Byte(uint8_t(mesh.levels));
    out.Float(mesh.levelBias);
    out.Float(mesh.levelSlope);
    out.UInt32(uint32_t(mesh.parts.size()));
    for (const MeshData::Part& part : mesh.parts) {
        out.UInt32(part.first);
        out.UInt32(part.count);
    }
    out.UInt32(uint32_t(mesh.shapes.size()));
    for (const MeshData::Shape& shape : mesh.shapes) {
        out.Text(shape.name);
        out.UInt32(uint32_t(shape.vertices.size()));
        for (size_t i = 0; i < shape.vertices.size(); i++) {
            out.UInt32(shape.vertices[i]);
            WriteVector(out, shape.moves[i]);
            WriteVector(out, shape.normalMoves[i]);
        }
    }
}

MeshData ReadMesh(Reader& in) {
    MeshData mesh;
    size_t vertices = size_t(in.Count(Section, MostVertices, 22));
    bool mapped = in.Bool(Section), skinned = in.Bool(Section);
    mesh.positions.resize(vertices);
    mesh.normals.resize(vertices);
    mesh.colours.resize(vertices);
    if (mapped) mesh.uvs.resize(vertices);
    if (skinned) {
        mesh.bones.resize(vertices);
        mesh.weights.resize(vertices);
    }
    for (size_t i = 0; i < vertices; i++) {
        mesh.positions[i] = ReadVector(in);
        for (int k = 0; k < 3; k++) mesh.normals[i][k] = float(in.Int16()) / 32767;
        for (int k = 0; k < 4; k++) mesh.colours[i][k] = float(in.Byte()) / 255;
        if (mapped) {
            mesh.uvs[i].x = in.Float(Section);
            mesh.uvs[i].y = in.Float(Section);
        }
        if (!skinned) continue;
        for (int k = 0; k < 4; k++) {
            mesh.bones[i][k] = in.UInt16();
            mesh.weights[i][k] = float(in.UInt16()) / 65535;
        }
    }
    mesh.indices.resize(size_t(in.Count(Section, MostVertices * 8, 2)));
    for (uint32_t& index : mesh.indices) {
        index = vertices <= 0x10000 ? in.UInt16() : in.UInt32();
        Require(index < vertices, Section);
    }
    mesh.levels = in.Byte();
    mesh.levelBias = in.Float(Section);
    mesh.levelSlope = in.Float(Section);
    mesh.parts.resize(size_t(in.Count(Section, 10000, 8)));
    Require(mesh.levels > 0 && mesh.parts.size() % size_t(mesh.levels) == 0, Section);
    for (MeshData::Part& part : mesh.parts) {
        part.first = in.UInt32();
        part.count = in.UInt32();
        Require(part.first <= mesh.indices.size() && part.count <= mesh.indices.size() - part.first, Section);
    }
    mesh.shapes.resize(size_t(in.Count(Section, 1000, 5)));
    for (MeshData::Shape& shape : mesh.shapes) {
        shape.name = in.Text();
        size_t count = size_t(in.Count(Section, MostVertices, 28));
        for (size_t i = 0; i < count; i++) {
            shape.vertices.push_back(in.UInt32());
            Require(shape.vertices.back() < vertices, Section);
            shape.moves.push_back(ReadVector(in));
            shape.normalMoves.push_back(ReadVector(in));
        }
    }
    return mesh;
}

} // namespace

std::vector<uint8_t> BakedModel::Write() const {
    Writer out;
    out.UInt32(uint32_t(parts.size()));
    for (const Part& part : parts) {
        out.Text(part.name);
        out.Int32(part.parent);
        WriteVector(out, part.position);
        out.Float(part.rotation.w);
        WriteVector(out, {part.rotation.x, part.rotation.y, part.rotation.z});
        out.Bool(part.hidden);
        out.Bool(part.spare);
        out.Bool(part.castsShadow);
        out.Bool(part.mesh != nullptr);
        if (part.mesh) WriteMesh(out, part.mesh->Data());
        out.UInt32(uint32_t(part.materials.size()));
        for (const std::string& material : part.materials) out.Text(material);
        out.UInt32(uint32_t(part.colliders.size()));
        for (const ModelPart::Collider& collider : part.colliders) {
            out.Byte(uint8_t(collider.kind));
            WriteVector(out, collider.centre);
            WriteVector(out, collider.size);
            WriteMesh(out, collider.shape);
        }
    }
    out.UInt32(uint32_t(bones.size()));
    for (const std::string& bone : bones) out.Text(bone);
    return out.Take();
}

BakedModel BakedModel::Read(std::span<const uint8_t> bytes) {
    Reader in(bytes);
    BakedModel model;
    int count = in.Count(Section, 10000, 40);
    for (int i = 0; i < count; i++) {
        Part& part = model.parts.emplace_back();
        part.name = in.Text();
        part.parent = in.Int32(Section, i == 0 ? -1 : 0, i - 1);
        part.position = ReadVector(in);
        part.rotation.w = in.Float(Section);
        Vec3 turn = ReadVector(in);
        part.rotation.x = turn.x;
        part.rotation.y = turn.y;
        part.rotation.z = turn.z;
        part.hidden = in.Bool(Section);
        part.spare = in.Bool(Section);
        part.castsShadow = in.Bool(Section);
        if (in.Bool(Section)) part.mesh = std::make_shared<Mesh>(part.name, ReadMesh(in));
        part.materials.resize(size_t(in.Count(Section, 100)));
        for (std::string& material : part.materials) material = in.Text();
        part.colliders.resize(size_t(in.Count(Section, 10000, 25)));
        for (ModelPart::Collider& collider : part.colliders) {
            collider.kind = ModelPart::Collider::Kind(in.Byte());
            Require(collider.kind <= ModelPart::Collider::Kind::Triangles, Section);
            collider.centre = ReadVector(in);
            collider.size = ReadVector(in);
            collider.shape = ReadMesh(in);
        }
    }
    Require(count > 0, Section);
    model.bones.resize(size_t(in.Count(Section, 10000)));
    for (std::string& bone : model.bones) bone = in.Text();
    model.BakeColliders();
    return model;
}
