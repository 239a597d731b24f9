#pragma once
#include "engine/maths/Vector.h"

#include <array>
#include <climits>
#include <vector>

namespace engine {

/// Plans a map of what the ground round the eye looks like from above. Where the processor draws, pixels look
/// there instead of working the ground out.
///
/// The map is a pile of layers, each twice as wide and half as fine as the one below. They wrap round: a
/// place keeps its texel while the eye moves, and what comes into reach takes the place of what leaves it.
/// Its axes are those of the place where it began, so one that is far from there should make way for a new
/// one.
class GroundMap {
public:
    static constexpr int Layers = 11, Texels = 1024, Across = 8, Tile = Texels / Across;
    static constexpr float Finest = 2.56f; ///< metres across the finest layer

    /// Begins anew round this place; nothing is painted.
    void Begin(DVec3 place, Vec3 up);
    bool Begun() const { return up != Vec3(0); }
    float MetresFrom(DVec3 place) const { return float(Length(place - anchor)); }

    struct Eye {
        DVec3 place;
        float height;               ///< metres above the ground
        float pixel;                ///< how wide one is at a distance of 1 m
        std::array<Vec4, 6> planes; ///< of the view, relative to the eye
    };
    /// A part of a layer that should be painted in this frame.
    struct Job {
        int layer;
        IVec2 corner, size; ///< texels
        Vec2 middle;        ///< metres to the east and north of the eye
    };
    /// Moves along with the eye, and chooses what is painted within this many milliseconds of processor time:
    /// it counts as done from the next call on, or at once with `Everything`. What is in view comes first.
    std::vector<Job> Plan(const Eye& eye, double milliseconds);
    /// Whether nothing is missing in view, nor of what the eye needs when it turns round. `Everything` in
    /// place of a number of milliseconds brings that about at once.
    bool Complete() const { return complete; }
    static constexpr double Everything = 1e9;

    /// What the ground looks like there has changed.
    void Change(DVec3 place, float radius);

    /// The same, for all maps that there are: it is seen `seconds` later at the earliest. Main thread.
    static void Changed(DVec3 place, float radius, double seconds = 0);
    struct Place {
        DVec3 centre;
        float radius;
        double due;
    };
    /// For the owner of the maps: what has changed since the last call.
    static std::vector<Place> TakeChanges();

    /// For each tile, by rows and layers: how many layers further up something is painted there.
    std::array<uint8_t, size_t(Layers) * Across * Across> standIns{};
    Vec3 up{0}, east{0}, north{0};
    /// Where the eye is, in widths of the finest layer; whole widths of the coarsest are left out.
    Vec2 eyeOnMap{0};

private:
    struct Rect { // texels, the end excluded; from the corner of the map's world, not of a layer's picture
        IVec2 first{0}, end{0};
        bool Empty() const { return first.x >= end.x || first.y >= end.y; }
        double Area() const { return double(end.x - first.x) * double(end.y - first.y); }
        Rect With(const Rect& other) const;
    };
    struct Slot {
        IVec2 tile{INT_MIN};
        bool painted = false; ///< once, though a part may be old
        Rect old;
        bool touched = false; ///< changed while somebody looks on, not only old
    };
    struct Wish {
        float order;
        bool needed; ///< for `Complete`
        bool sees;   ///< the eye sees it now
        int layer;
        Slot* slot;
    };
    Slot& At(int layer, IVec2 tile);
    void Move(glm::dvec2 at);
    std::vector<Wish> FindWishes(const Eye& eye, glm::dvec2 at);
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
