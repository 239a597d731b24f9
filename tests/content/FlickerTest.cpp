#include "content/Content.h"
#include "content/kit/BakedModel.h"
#include "content/kit/ModelLibrary.h"
#include "content/kit/RayTree.h"
#include "content/materials/Materials.h"
#include "engine/core/Log.h"
#include "engine/resources/Resources.h"

#include <gtest/gtest.h>
#include <map>
#include <tuple>

// Where two surfaces lie in one plane, players see now the one and now the other, in patches that change with
// each step: they flicker. This test finds such places in all models, seen from close by and from afar.

namespace {

constexpr float Apart = 1e-4f; // surfaces that are more metres apart don't flicker

struct Face {
    Vec3 corners[3], normal;
    float left, right; ///< the least and the greatest x of its corners
    float pixel;       ///< metres that a pixel covers when players see it from as close by as they can
    std::string_view part, material;

    std::string Name() const {
        return Format("{} ({})", part.empty() ? "the root" : part, material.substr(material.rfind('/') + 1));
    }
};

/// The smallest pixel while a mesh shows this level of detail: see `MeshData::levelSlope`.
float PixelAt(const MeshData& mesh, int level) {
    constexpr float CloseBy = 0.001f;
    if (level == 0) return CloseBy;
    float t = std::exp2((float(level) - mesh.levelBias) / mesh.levelSlope);
    return std::max(2 * t * Length(mesh.Box().Extents()), CloseBy);
}

std::vector<Face> FacesOf(const BakedModel& model, int level) {
    std::vector<Face> faces;
    std::vector<Mat4> poses;
    std::vector<bool> hidden;
    for (const BakedModel::Part& part : model.parts) {
        bool root = part.parent < 0;
        Mat4 pose = Compose(part.position, part.rotation);
        poses.push_back(root ? pose : poses[size_t(part.parent)] * pose);
        hidden.push_back(part.hidden || part.spare || (!root && hidden[size_t(part.parent)]));
        if (hidden.back() || !part.mesh) continue;
        const MeshData& mesh = part.mesh->Data();
        int shown = mesh.levelSlope == 0 ? 0 : std::min(level, mesh.levels - 1);
        float pixel = PixelAt(mesh, shown);
        for (int i = 0; i < part.mesh->Parts(); i++) {
            const std::string& material = part.materials[size_t(i)];
            // Panes may end in the plane of their frames: that hardly shows.
            if (material::LetsLightThrough(material)) continue;
            MeshData::Part range = part.mesh->Range(i, shown);
            for (uint32_t first = range.first; first < range.first + range.count; first += 3) {
                const uint32_t* corner = &mesh.indices[first];
                Face face{.pixel = pixel, .part = part.name, .material = material};
                for (size_t k = 0; k < 3; k++)
                    face.corners[k] = TransformPoint(poses.back(), mesh.positions[corner[k]]);
                Vec3 across = Cross(face.corners[1] - face.corners[0], face.corners[2] - face.corners[0]);
                if (Length(across) < 1e-9f) continue;
                face.normal = across / Length(across);
                if (material == material::Paints)
                    face.material = material::FromPaints(mesh.uvs[*corner].x).path;
                std::tie(face.left, face.right) =
                    std::minmax({face.corners[0].x, face.corners[1].x, face.corners[2].x});
                faces.push_back(face);
            }
        }
    }
    return faces;
}

/// The corners of what two faces in one plane both cover; none if they aren't in one plane.
std::vector<Vec3> Overlap(const Face& a, const Face& b) {
    std::vector<Vec3> shape(std::begin(b.corners), std::end(b.corners));
    for (size_t side = 0; side < 3; side++) {
        Vec3 inwards = Cross(a.normal, a.corners[(side + 1) % 3] - a.corners[side]);
        std::vector<Vec3> whole = std::exchange(shape, {});
        for (size_t i = 0; i < whole.size(); i++) {
            Vec3 from = whole[i], to = whole[(i + 1) % whole.size()];
            float start = Dot(inwards, from - a.corners[side]), end = Dot(inwards, to - a.corners[side]);
            if (start >= 0) shape.push_back(from);
            if ((start >= 0) != (end >= 0)) shape.push_back(from + (to - from) * (start / (start - end)));
        }
    }
    bool together = std::ranges::all_of(
        shape, [&](Vec3 corner) { return std::abs(Dot(a.normal, corner - a.corners[0])) < Apart; });
    return together ? shape : std::vector<Vec3>();
}

/// Finds out from where players can see a place on a model.
class Sight {
public:
    explicit Sight(std::span<const Face> faces) : tree(Gather(faces)) {
        for (const Face& face : faces) {
            for (Vec3 corner : face.corners) foot = std::min(foot, corner.y);
        }
    }

    /// Returns the share of all directions from which the place can be seen, 0 to 1.
    float Of(Vec3 place, Vec3 normal) const {
        constexpr int Rays = 48;
        constexpr float Room = 2, Far = 100; // metres; players need `Room` to look from
        bool low = normal.y < -0.99f && place.y < foot + 1.2f;
        if (low) return 0; // nobody gets below it
        Vec3 side = Normalize(Cross(normal, std::abs(normal.y) < 0.9f ? Up : Right));
        Vec3 across = Cross(normal, side);
        int free = 0;
        for (int i = 0; i < Rays; i++) {
            float up = (float(i) + 0.5f) / Rays, out = std::sqrt(1 - up * up), turn = float(i) * 2.399963f;
            Vec3 way = side * (out * std::cos(turn)) + across * (out * std::sin(turn)) + normal * up;
            RayTree::Hit hit;
            free += !tree.Cast(place, way, Far, hit) || (!hit.back && hit.distance > Room);
        }
        return float(free) / Rays;
    }

private:
    // All faces stand back a little, so that what touches a surface covers it.
    static std::vector<RayTree::Triangle> Gather(std::span<const Face> faces) {
        std::vector<RayTree::Triangle> triangles;
        for (const Face& face : faces) {
            Vec3 back = face.normal * (-2 * Apart);
            triangles.push_back({face.corners[0] + back, face.corners[1] + back, face.corners[2] + back, 0});
        }
        return triangles;
    }

    RayTree tree;
    float foot = 1e30f;
};

struct Flicker {
    float pixels = 0, area = 0; ///< `pixels`: how many of them a player sees at most
    Vec3 place{0};
};

/// Returns what flickers, by the names of both surfaces.
std::map<std::string, Flicker> FindFlicker(std::vector<Face> faces) {
    constexpr float LeastSight = 0.1f; // less means a gap through which nobody looks
    std::ranges::sort(faces, {}, &Face::left);
    Sight sight(faces);
    std::map<std::string, Flicker> found;
    auto compare = [&](const Face& a, const Face& b) {
        if (Dot(a.normal, b.normal) < 0.9999f || a.material == b.material) return;
        std::vector<Vec3> shape = Overlap(a, b);
        Vec3 across(0), middle(0);
        for (size_t i = 0; i < shape.size(); i++) {
            across += Cross(shape[i] - shape[0], shape[(i + 1) % shape.size()] - shape[0]);
            middle += shape[i] / float(shape.size());
        }
        float area = Length(across) / 2, pixel = std::max(a.pixel, b.pixel);
        if (area < 1e-7f) return;
        float seen = sight.Of(middle, a.normal);
        if (seen < LeastSight) return;
        Flicker& flicker = found[std::min(a.Name(), b.Name()) + " and " + std::max(a.Name(), b.Name())];
        flicker.pixels += seen * area / (pixel * pixel);
        flicker.area += area;
        flicker.place = middle;
    };
    for (size_t i = 0; i < faces.size(); i++) {
        float end = faces[i].right + Apart;
        for (size_t j = i + 1; j < faces.size() && faces[j].left < end; j++) compare(faces[i], faces[j]);
    }
    return found;
}

} // namespace

TEST(Flicker, NoModelHasTwoSurfacesInOnePlane) {
    constexpr float Unnoticed = 40; // pixels
    RegisterContent();
    for (const std::string& path : AllModels()) {
        auto model = Resources::Load<BakedModel>(path);
        int levels = 1;
        for (const BakedModel::Part& part : model->parts)
            levels = std::max(levels, part.mesh ? part.mesh->Levels() : 1);
        for (int level = 0; level < levels; level++) {
            for (const auto& [surfaces, flicker] : FindFlicker(FacesOf(*model, level))) {
                Vec3 at = flicker.place;
                EXPECT_LT(flicker.pixels, Unnoticed) << Format(
                    "{}, level of detail {}: {} share {:.0f} cm², for example at {:.2f} {:.2f} {:.2f}", path,
                    level, surfaces, flicker.area * 1e4f, at.x, at.y, at.z);
            }
        }
    }
}
