#pragma once
#include "engine/maths/Vector.h"

#include <array>
#include <climits>
#include <vector>

namespace engine {

/// Plans a map of what the ground round the eye looks like from above. With software rendering, pixels read
/// it there instead of working it out.
///
/// The map is a pile of layers, each twice as wide and half as fine as the one below. Layers wrap round: a
/// place on the ground keeps its texel while the eye moves, and ground that comes into reach takes the texels
/// of ground that leaves it. The map is flat, but the moon is round: far from the place where it began, a new
/// map must replace it.
class GroundMap {
public:
    /// Each layer has `Texels` along its side, in `Across` tiles of `Tile` texels.
    static constexpr int Layers = 11, Texels = 1024, Across = 8, Tile = Texels / Across;
    static constexpr float Finest = 2.56f; ///< metres across the finest layer

    /// Begins again round this place, with nothing painted.
    void Begin(DVec3 place, Vec3 up);
    bool Begun() const { return up != Vec3(0); }
    float MetresFrom(DVec3 place) const { return float(Length(place - anchor)); }

    struct Eye {
        DVec3 place;
        float height;               ///< metres above the ground
        float pixel;                ///< the width of a pixel at a distance of 1 m, in metres
        std::array<Vec4, 6> planes; ///< of the view, relative to the eye
    };
    /// A part of a layer that should be painted in this frame.
    struct Job {
        int layer;
        IVec2 corner, size; ///< texels
        Vec2 middle;        ///< metres to the east and north of the eye
    };
    /// Moves the map along with the eye, and chooses what to paint, for about this many milliseconds of
    /// processor time. What is in view comes first. The caller paints it after this frame's ground, so it is
    /// used from the next frame on.
    std::vector<Job> Plan(const Eye& eye, double milliseconds);
    /// Whether nothing was missing at the last `Plan`, neither in view nor of what the eye needs when it
    /// turns round.
    bool Complete() const { return complete; }
    /// Pass this to `Plan` as the number of milliseconds, and it chooses everything that `Complete` needs.
    /// The caller then paints before it draws this frame's ground.
    static constexpr double Everything = 1e9;

    /// Marks a place where the look of the ground has changed, so that it is painted again.
    void Change(DVec3 place, float radius);

    /// The same for all maps, `seconds` later. Main thread only.
    static void Changed(DVec3 place, float radius, double seconds = 0);
    struct Place {
        DVec3 centre;
        float radius;
        double due;
    };
    /// For the owner of the maps: the changes that have become due since the last call.
    static std::vector<Place> TakeChanges();

    /// For each tile, by layer and row: how many layers higher up pixels read its ground, as it isn't painted
    /// in its own layer yet. 0: they read its own layer.
    std::array<uint8_t, size_t(Layers) * Across * Across> standIns{};
    Vec3 up{0}, east{0}, north{0};
    /// Where the eye is on the map, in widths of the finest layer. After a whole width of the coarsest layer,
    /// it starts at 0 again.
    Vec2 eyeOnMap{0};

private:
    struct Rect { // in texels from the place where the map began, not in a layer's picture; `end` is excluded
        IVec2 first{0}, end{0};
        bool Empty() const { return first.x >= end.x || first.y >= end.y; }
        double Area() const { return double(end.x - first.x) * double(end.y - first.y); }
        Rect With(const Rect& other) const;
    };
    struct Slot {
        IVec2 tile{INT_MIN};
        bool painted = false; ///< at least once, though a part may be `old`
        Rect old;
        /// Whether boots or tools have changed it. It is then painted before tiles that are only old.
        bool touched = false;
    };
    struct Wish {
        float order;
        bool needed; ///< `Complete` waits for it
        bool sees;   ///< it is in view now
        int layer;
        Slot* slot;
    };
    Slot& At(int layer, IVec2 tile);
    void Move(glm::dvec2 at);
    /// Finds the tiles that should be painted. `slopes`: also those in view that level ground doesn't need.
    std::vector<Wish> FindWishes(const Eye& eye, glm::dvec2 at, bool slopes);
    void Renew(const Eye& eye, glm::dvec2 at);
    Rect PartOf(const Wish& wish, glm::dvec2 at);
    static void Join(std::vector<Rect>& parts);
    static void Cut(const Rect& part, int layer, glm::dvec2 at, std::vector<Job>& jobs);
    void FindStandIns();

    std::array<Slot, size_t(Layers) * Across * Across> slots;
    DVec3 anchor{0};
    bool complete = false;
    size_t renewed = 0;
    int frame = 0;
};

} // namespace engine
