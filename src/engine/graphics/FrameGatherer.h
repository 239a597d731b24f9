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

/// One part of a mesh in one material, for some of a camera's views.
struct GatheredItem {
    const Mesh* mesh;
    const Material* material;
    const ShaderValues *values, *partValues; ///< in place of the material's; may be none
    uint32_t firstRecord, count;             ///< where its records go among all that the shaders read
    float distance;
    uint16_t part;
    uint8_t level;
    uint32_t views; ///< bit 0: the camera; from bit 1 on, the lights' shadow maps
    bool mirrored;
    bool mostlyHidden = false; ///< see `DrawOptions`
    enum class Lamps : uint8_t { ByPlace, All, None };
    Lamps lamps = Lamps::ByPlace; ///< that count as reaching it
    bool bothFaces = false;
    bool changes = false;    ///< see `DrawOptions`
    uint8_t shadowLevel = 0; ///< of detail in the shadow maps, where it is coarser than `level`
    uint16_t bones = 0;
    uint32_t before = 0;                ///< of what has moved: the record of where it was in the last frame
    const Renderer* renderer = nullptr; ///< whose moves are followed
    float size = 0;                     ///< the binary logarithm of its radius in metres
    Vec3 origin{0};                     ///< of its records, relative to the eye
    const DrawRecord* const* records = nullptr; ///< until the next `Gather`

    DrawRecord Record(uint32_t i) const {
        DrawRecord record = *records[i];
        record.x.w += origin.x;
        record.y.w += origin.y;
        record.z.w += origin.z;
        return record;
    }
    /// Round the first of its things, relative to the eye.
    Bounds Box() const {
        DrawRecord record = Record(0);
        return mesh->Box().Transformed(glm::transpose(Mat4(record.x, record.y, record.z, Vec4(0, 0, 0, 1))));
    }
};

/// Whether it is loose dust on which all else stands: `Shader::State::ground`.
bool IsGround(const Material* material);

/// Finds what a camera sees, and what throws shadows into what it sees. Knows nothing of the GPU.
class FrameGatherer {
public:
    /// Inside where dot(plane, (p, 1)) > 0 for each of them; p is relative to the eye.
    struct Volume {
        static constexpr size_t Most = 8;
        std::array<Vec4, Most> planes;
        int count = 0;
        uint32_t casterMask = ~0u; ///< of a light: what throws its shadow
        float smallest = 0;        ///< half the size in metres below which things are left out
        float texel = 0;           ///< of a shadow map, in metres: no finer shape shows in it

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

    /// `volumes` are the camera's own view and then those of the shadow maps, at most 31.
    void Gather(const Camera& camera, std::span<const Volume> volumes);
    /// One more view, behind the others: what the ground's map shows. Nothing but ground is in it.
    std::optional<Volume> groundMap;
    /// `Gather` finds out what has moved in the camera's view since the last frame, up to this many metres
    /// away.
    float followsWithin = 0;
    /// Whether it also finds parts of which nothing is left at their distance.
    bool allParts = false;

    std::vector<GatheredItem> items;
    std::vector<float> texels;     ///< the binary logarithms of `Volume::texel`, for each view
    bool seesGround = false;       ///< where the processor draws: some of them are ground
    uint32_t records = 0;          ///< of all items together
    size_t views = 0;              ///< that were asked for, but for `groundMap`
    std::vector<DrawRecord> moved; ///< further ones, behind those: where things were in the last frame
    std::vector<Vec4> bones;       ///< three rows each

private:
    /// What one worker finds, or the main thread.
    struct Found {
        std::vector<GatheredItem> items; ///< their first records are those of `places`
        std::vector<DrawRecord> records;
        std::vector<const DrawRecord*> places; ///< of `records`, or in the lists of still things
        size_t firstItem, firstPlace;          ///< of them among all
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
    /// Those of a volume, side by side.
    struct Planes {
        explicit Planes(const Volume& volume);
        bool Hold(const Place& place) const; ///< at least a part of it
        std::array<float, Volume::Most> x{}, y{}, z{}, w;
    };
    /// `largest` is half the longest side of what is there, or of each when there are many. `among` are the
    /// views that may see it, `within` those whose volumes hold it for certain.
    uint32_t ViewsOf(const Place& place, const DrawOptions& options, float largest, uint32_t among = ~0u,
                     uint32_t within = 0) const;
    /// The views in whose volumes all of it lies.
    uint32_t ViewsAround(const Place& place, uint32_t among) const;
    uint32_t ViewsOf(const Place& place, const DrawOptions& options) const {
        return ViewsOf(place, options, std::max({place.extents.x, place.extents.y, place.extents.z}));
    }
    /// Things that only throw a shadow into the picture are shown plainer.
    int LevelOf(const Mesh& mesh, const Place& place, uint32_t views = 1) const;
    static float SizeOf(const Place& place);
    void AddRenderer(Renderer& renderer, const std::shared_ptr<Mesh>& mesh, const Place& place,
                     DrawRecord record, Found& found) const;
    void LookThroughWalls();
    /// Whether none of the room's walls hides it.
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
    struct Part {
        size_t view;
        float from, to;     ///< metres from the eye
        float smallest = 0; ///< as that of a volume, for each of them
    };
    void AddCopies(const Instances& all, std::span<const Mat4> matrices, std::span<const Colour> colours,
                   GatheredItem item, Found& found, std::optional<Part> only = {}) const;
    void GatherSky(Found& found);
    void Simplify();

    const Camera* camera = nullptr;
    DVec3 eye{0};
    std::span<const Volume> volumes;
    std::vector<Planes> planes;   // of the volumes
    std::optional<Planes> room;   // with walls near by
    std::vector<Planes> openings; // what is seen through them
    std::vector<Found> found;     // first that of the main thread
    std::vector<const StillThings::Cell*> cells;
    float detail = 0; // the level-of-detail term of a thing of 1 m at 1 m

    /// Where a renderer was when it was last in view, from the eye as it was then.
    struct Known {
        DrawRecord place;
        std::vector<Vec4> bones;
        uint64_t frame = 0;
    };
    std::unordered_map<uint64_t, Known> known; // by the renderer's number
    DVec3 eyeBefore{0};
};

} // namespace engine
