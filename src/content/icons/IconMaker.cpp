#include "content/icons/IconMaker.h"
#include "content/astronaut/model/SuitParts.h"
#include "content/kit/BakedModel.h"
#include "content/kit/Bakery.h"
#include "content/kit/RayTree.h"
#include "content/materials/Materials.h"
#include "engine/graphics/Texture.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/tasks/Parallel.h"
#include "engine/ui/Sprite.h"

#include <algorithm>

namespace {

constexpr int Samples = 3; // per pixel, in each direction
constexpr float Margin = 0.04f;

/// The triangles of a model that the picture shows, in the camera's space: x right, y up, z away from the
/// camera.
struct Subject {
    std::vector<RayTree::Triangle> triangles;
    /// Three entries for each triangle, one per corner. `light` holds the light that reaches the corner, how
    /// worn it is, and its distance to the areas in the suit's colour, negative inside.
    std::vector<Vec3> normals, light;
    std::vector<const material::Look*> looks;
    Bounds box;

    void Add(const BakedModel::Part& part, const Mat4& toEye) {
        const MeshData& mesh = part.mesh->Data();
        for (int piece = 0; piece < part.mesh->Parts(); piece++) {
            const std::string& path = part.materials[size_t(piece)];
            const material::Look* look = material::Find(path);
            bool paints = path == material::Paints, suit = path == suit_material::Shell;
            if (suit) look = material::Find(material::White);
            MeshData::Part range = part.mesh->Range(piece);
            for (uint32_t i = range.first; (look || paints) && i < range.first + range.count; i += 3) {
                if (paints) look = &material::FromPaints(mesh.uvs[mesh.indices[i]].x);
                Vec3 corners[3];
                for (uint32_t k = 0; k < 3; k++) {
                    uint32_t vertex = mesh.indices[i + k];
                    corners[k] = TransformPoint(toEye, mesh.positions[vertex]);
                    box.Add(corners[k]);
                    normals.push_back(TransformDirection(toEye, mesh.normals[vertex]));
                    light.push_back(Vec3(Vec2(mesh.colours[vertex]), suit ? mesh.uvs[vertex].x : 1));
                }
                triangles.push_back({corners[0], corners[1], corners[2], uint32_t(looks.size())});
                looks.push_back(look);
            }
        }
    }
};

// Returns the colour of a surface that is lit by a lamp on the upper left in front, by a weaker one on the
// right behind, and a little from everywhere. `found` is a value of `Subject::light`.
Vec3 Shade(const material::Look& look, Vec3 normal, Vec3 found, bool inSun) {
    const Vec3 toKey = Normalize(Vec3(-0.55f, 0.75f, -0.6f)), toRim = Normalize(Vec3(0.8f, 0.35f, 0.55f)),
               toEye = -Forward;
    auto highlight = [&](Vec3 toLight) {
        float rough = 1 - look.smoothness, sharp = 2 / std::max(rough * rough * rough * rough, 0.002f),
              up = std::max(Dot(normal, Normalize(toLight + toEye)), 0.0f);
        return std::min(float(std::pow(up, sharp)) * (sharp + 2) / 40, 3.0f);
    };
    Vec3 colour = Vec3(look.colour.Linear()), mirror = colour * look.metallic + 0.04f * (1 - look.metallic);
    colour = colour * (1 + 0.25f * found.y) * (1 - 0.75f * look.metallic);
    float key = inSun ? std::max(Dot(normal, toKey), 0.0f) : 0, rim = std::max(Dot(normal, toRim), 0.0f);
    float around = found.x * (0.42f + 0.2f * normal.y);
    Vec3 seen = colour * (1.25f * key + 0.35f * rim + around);
    seen += mirror * ((inSun ? highlight(toKey) : 0) + 0.6f * highlight(toRim) +
                      0.9f * found.x * Clamp01(0.45f + 0.55f * normal.y));
    return seen + Vec3(look.glow) * 0.6f;
}

// Returns the colour that a ray from this point meets, multiplied by its alpha.
Vec4 Follow(const Subject& subject, const RayTree& tree, Vec3 from) {
    Vec4 seen(0);
    const Vec3 toKey = Normalize(Vec3(-0.55f, 0.75f, -0.6f));
    for (int layer = 0; layer < 8 && seen.w < 0.99f; layer++) {
        RayTree::Hit hit;
        if (!tree.Cast(from, Forward, 1e4f, hit)) break;
        from += Forward * (hit.distance + 1e-5f);
        size_t first = hit.triangle->id * 3;
        auto between = [&](const std::vector<Vec3>& of) {
            return of[first] * (1 - hit.b - hit.c) + of[first + 1] * hit.b + of[first + 2] * hit.c;
        };
        Vec3 normal = Normalize(between(subject.normals)), found = between(subject.light);
        const material::Look& look =
            found.z < 0 ? *material::Find(material::Orange) : *subject.looks[hit.triangle->id];
        if (normal.z > 0) normal = -normal;
        bool clear = material::LetsLightThrough(look.path);
        RayTree::Hit shade;
        bool inSun = clear || !tree.Cast(from + normal * 0.0015f, toKey, 10, shade) ||
                     material::LetsLightThrough(subject.looks[shade.triangle->id]->path);
        float rim = 1 + normal.z, alpha = clear ? 0.1f + 0.6f * rim * rim : 1;
        seen += Vec4(Shade(look, normal, found, inSun) * alpha, alpha) * (1 - seen.w);
    }
    return seen;
}

} // namespace

Picture MakeIcon(const BakedModel& model, const IconView& view, std::span<const std::string_view> without) {
    Mat4 toEye = Compose(Vec3(0), Inverse(Euler(view.eye)));
    Subject subject;
    std::vector<Mat4> poses;
    for (const BakedModel::Part& part : model.parts) {
        Mat4 pose =
            Compose(part.position, part.rotation, {1, part.name == "Broom_Handle" ? view.handle : 1, 1});
        poses.push_back(part.parent < 0 ? pose : poses[size_t(part.parent)] * pose);
        bool left = std::find(without.begin(), without.end(), part.name) != without.end();
        if (part.mesh && !part.hidden && !part.spare && !left) subject.Add(part, toEye * poses.back());
    }
    const int size = view.pixels;
    RayTree tree(subject.triangles);
    Vec3 middle = subject.box.Centre(), extent = subject.box.Size();
    float scale = std::max(extent.x, extent.y) * (1 + 2 * Margin) / float(size);

    Picture icon(size, size);
    ParallelFor(size_t(size), [&](size_t y) {
        for (int x = 0; x < size; x++) {
            Vec4 sum(0);
            for (int sample = 0; sample < Samples * Samples; sample++) {
                Vec2 at = Vec2(float(x), float(y)) +
                          (Vec2(float(sample % Samples), float(sample / Samples)) + 0.5f) / float(Samples) -
                          float(size) / 2;
                sum += Follow(subject, tree,
                              Vec3(middle.x + at.x * scale, middle.y + at.y * scale, subject.box.low.z - 1));
            }
            sum /= float(Samples * Samples);
            if (sum.w <= 0) continue;
            Vec3 colour = Vec3(sum) / sum.w;
            // Dims the picture smoothly, so that bright places keep their colour.
            colour = colour * (1.0f + colour * 0.12f) / (1.0f + colour * 0.55f);
            icon.Set(x, int(y), Colour::FromLinear(Vec4(colour, sum.w)));
        }
    });
    return icon;
}

void RegisterIcon(const std::string& path, const std::string& sources, std::function<Picture()> make) {
    Bakery::Register(
        path, sources, [make = std::move(make)] { return make().bytes; }, Bakery::Round::Last);
    Resources::Register<Texture>(path, [path] {
        auto baked = Bakery::Load(path);
        TextureInfo info = Texture::ForPictures();
        info.width = info.height = int(std::lround(std::sqrt(double(baked->Bytes().size()) / 4)));
        info.wrap = TextureWrap::Clamp;
        // Small pictures are kept in memory for the interface's atlas, which large ones would fill up.
        info.keep = info.width < IconView::Large;
        return std::make_shared<Texture>(path, info, std::as_bytes(baked->Bytes()));
    });
    Resources::Register<Sprite>(
        path, [path] { return std::make_shared<Sprite>(*Sprite::Make(Resources::Load<Texture>(path))); });
}
