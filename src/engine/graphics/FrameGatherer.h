#pragma once
#include "engine/graphics/DrawRecord.h"
#include "engine/graphics/FrameContents.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/StillThings.h"

#include <algorithm>
#include <array>
#include <optional>
#include <unordered_map>

namespace engine {

class Camera;
class MeshRenderer;

/// Something that is drawn once or many times: one part of a mesh with one material. A view is the camera's
/// picture, a shadow map, or the map of the ground.
struct GatheredItem {
    const Mesh* mesh;
    const Material* material;
    const ShaderValues *values, *partValues; ///< replace those of the material; may be null
    uint32_t firstRecord, count;             ///< its range among all records that the shaders read
    float distance;
    uint16_t part;
    uint8_t level;
    uint32_t views; ///< bit 0: the camera; then the lights' shadow maps; finally the ground's map
    bool mirrored;
    bool mostlyHidden = false; ///< see `DrawOptions`
    enum class Lamps : uint8_t { ByPlace, All, None };
    Lamps lamps = Lamps::ByPlace; ///< which lamps light it; only rehearsals change this
    bool bothFaces = false;
    bool changes = false;    ///< see `DrawOptions`
    uint8_t shadowLevel = 0; ///< the finest level of detail in shadow maps, if that is coarser than `level`
    uint16_t bones = 0;
    /// The number of the record that says where it was in the last frame; 0 if it hasn't moved since, or if
    /// that isn't known.
    uint32_t before = 0;
    const Renderer* renderer = nullptr; ///< its mesh or skinned renderer; null for all else
    /// The binary logarithm of its radius in metres. It stays 0 for particles, the sky and `DrawMesh`.
    float size = 0;
    Vec3 origin{0};                             ///< the origin of its records, relative to the eye
    const DrawRecord* const* records = nullptr; ///< valid until the next `Gather`

    DrawRecord Record(uint32_t i) const {
        DrawRecord record = *records[i];
        record.x.w += origin.x;
        record.y.w += origin.y;
        record.z.w += origin.z;
        return record;
    }
    /// The box round the first of its copies, relative to the eye.
    Bounds Box() const {
        DrawRecord record = Record(0);
        return mesh->Box().Transformed(glm::transpose(Mat4(record.x, record.y, record.z, Vec4(0, 0, 0, 1))));
    }
};

/// Whether the material is loose dust on which everything else stands: `Shader::State::ground`.
bool IsGround(const Material* material);

/// Finds what a camera sees, and what casts shadows there. It doesn't use the GPU.
class FrameGatherer {
public:
    /// A part of space between planes. A point p, relative to the eye, is in it where dot(plane, (p, 1)) > 0
    /// for each of them.
    struct Volume {
        static constexpr size_t Most = 8;
        std::array<Vec4, Most> planes;
        int count = 0;
        /// For a light: only things whose `lightMask` shares a bit with this cast shadows.
        uint32_t casterMask = ~0u;
        float smallest = 0; ///< metres; a shadow map leaves out things if half their longest side is shorter
        float texel = 0;    ///< roughly the size of a shadow map's texel in metres; finer details don't show

        static Volume Of(const std::array<Vec4, 6>& camera) {
            Volume volume{.planes = {}, .count = int(camera.size())};
            std::ranges::copy(camera, volume.planes.begin());
            return volume;
        }
        bool Touches(const Bounds& box) const {
            return std::all_of(planes.begin(), planes.begin() + count, [&](Vec4 plane) {
                Vec3 way(plane);
                return Dot(way, box.Centre()) + Dot(glm::abs(way), box.Extents()) + plane.w > 0;
            });
        }
    };

    /// `volumes` are the camera's own view, followed by those of the shadow maps: at most 31 in all.
    void Gather(const Camera& camera, std::span<const Volume> volumes);
    /// If set, there is one more view after the others, for painting the ground's map. It contains only
    /// ground.
    std::optional<Volume> groundMap;
    /// Up to this many metres away, `Gather` finds out which meshes in the camera's view have moved since the
    /// last frame.
    float followsWithin = 0;
    /// Whether `Gather` also finds parts that have no triangles at their level of detail, and things behind a
    /// room's walls.
    bool allParts = false;

    std::vector<GatheredItem> items;
    std::vector<float> texels; ///< the binary logarithms of `Volume::texel`, for each view
    bool seesGround = false;   ///< with software rendering: whether any item is ground
    uint32_t records = 0;      ///< number of records of all items together
    size_t views = 0;          ///< number of views, without `groundMap`
    /// Further records, after those of the items: where things were in the last frame.
    std::vector<DrawRecord> moved;
    std::vector<Vec4> bones; ///< three rows of a matrix for each bone

private:
    /// What the main thread has found, or a worker in one of its jobs.
    struct Found {
        std::vector<GatheredItem> items; ///< their `firstRecord` is an index in `places`
        std::vector<DrawRecord> records;
        std::vector<const DrawRecord*> places; ///< point into `records`, or into the lists of still things
        size_t firstItem, firstPlace;          ///< numbers of items and places in all earlier `Found`s
        void Clear() {
            items.clear();
            records.clear();
            places.clear();
        }
        void PutRecords() {
            for (const DrawRecord& record : records) places.push_back(&record);
        }
    };
    struct Place {
        Vec3 centre, extents; // relative to the eye
    };
    /// The planes of a volume. Their coordinates are in separate lists, so that the processor can test
    /// several planes at once.
    struct Planes {
        explicit Planes(const Volume& volume);
        bool Hold(const Place& place) const; ///< whether a part of the place may be inside
        std::array<float, Volume::Most> x{}, y{}, z{}, w;
    };
    /// Returns a bit for each view that shows a thing at this place. `largest` is half the thing's longest
    /// side or, if the place holds many things, that of one of them. `among` are the views that may show it,
    /// `within` those that are known to contain the whole place.
    uint32_t ViewsOf(const Place& place, const DrawOptions& options, float largest, uint32_t among = ~0u,
                     uint32_t within = 0) const;
    /// Returns the views that contain the whole place.
    uint32_t ViewsAround(const Place& place, uint32_t among) const;
    uint32_t ViewsOf(const Place& place, const DrawOptions& options) const {
        return ViewsOf(place, options, std::max({place.extents.x, place.extents.y, place.extents.z}));
    }
    /// Returns the level of detail for a mesh. It may be coarser if only the mesh's shadow is in the picture.
    int LevelOf(const Mesh& mesh, const Place& place, uint32_t views = 1) const;
    static float SizeOf(const Place& place);
    void AddRenderer(Renderer& renderer, const std::shared_ptr<Mesh>& mesh, const Place& place,
                     DrawRecord record, Found& found) const;
    void LookThroughWalls();
    /// Whether none of the room's walls hides a thing at this place.
    bool PastWalls(const Place& place, uint32_t lightMask) const;
    void GatherOnWorkers();
    void Join();
    void FollowMoves();
    void FollowMove(GatheredItem& item);
    void GatherMesh(MeshRenderer& renderer, Found& found) const;
    void GatherCell(const StillThings::Cell& cell, Found& found) const;
    void GatherStill(const StillPiece& piece, const StillThings::Group& group, size_t at, Vec3 origin,
                     const Place& cell, uint32_t cellViews, uint32_t around, Found& found) const;
    void GatherSkinned(Found& found);
    void GatherLines(Found& found);
    void GatherParticles(Found& found);
    void GatherOneFrameDraws(Found& found) const;
    void AddInstances(const Instances& all, std::span<const Mat4> matrices, std::span<const Colour> colours,
                      Found& found) const;
    /// Limits `AddCopies` to the copies that one view shows at certain distances.
    struct Part {
        size_t view;
        float from, to;     ///< metres from the eye
        float smallest = 0; ///< metres; copies are left out if half their longest side is shorter
    };
    void AddCopies(const Instances& all, std::span<const Mat4> matrices, std::span<const Colour> colours,
                   GatheredItem item, Found& found, std::optional<Part> only = {}) const;
    void GatherSky(Found& found);
    void Simplify();

    const Camera* camera = nullptr;
    DVec3 eye{0};
    std::span<const Volume> volumes;
    std::vector<Planes> planes;   // those of `volumes`
    std::optional<Planes> room;   // the room near the eye, if its walls hide things
    std::vector<Planes> openings; // what is in sight through its windows and doors
    std::vector<Found> found;     // the main thread's comes first
    std::vector<const StillThings::Cell*> cells;
    float detail = 0; // the t of `MeshData::levels` for a thing with a radius of 1 m, at a distance of 1 m

    /// Where a renderer was when it was last in view, relative to the eye in that frame.
    struct Known {
        DrawRecord place;
        std::vector<Vec4> bones;
        uint64_t frame = 0;
    };
    std::unordered_map<uint64_t, Known> known; // by the renderer's number
    DVec3 eyeBefore{0};
};

} // namespace engine
