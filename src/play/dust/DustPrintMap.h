#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <memory>
#include <span>

namespace engine {
class RenderTexture;
}

/// A map of the marks in the dust round the player, from which the ground's shader draws them. It moves with
/// the player, and keeps the marks that it still covers.
class DustPrintMap {
public:
    static constexpr float Size = 48; ///< width in metres

    enum class Kind { Boot, Tread, Scuff };
    struct Stamp {
        Vec3 centre, along; ///< place in the scene; direction along the boot or track
        float halfLength, halfWidth;
        Kind kind;
        float strength;
        /// For a tread, how many metres the wheel had rolled at the beginning and end of the mark. For a
        /// scuff, a random number that decides its look.
        float from = 0, to = 0;
        float width = 0; ///< of the tyre, if the mark is a tread
    };

    /// Moves the map if the player, who is at `place`, is too far from its middle. `resolution` is the number
    /// of texels along an edge.
    void Follow(Vec3 place, Vec3 up, int resolution);
    void Draw(std::span<const Stamp> stamps);
    /// Tells the ground's shader where the map lies.
    void Show() const;
    /// Removes all marks from the ground. The next `Follow` begins with an empty map.
    void Hide();

    bool Placed() const { return placed; }
    const std::shared_ptr<RenderTexture>& Picture() const { return map; }
    /// Where a point lies on the map, in metres from its middle.
    Vec2 Plane(Vec3 point) const;
    int StampsDrawn() const { return stampsDrawn; }

private:
    void Resize(int resolution);
    void Place(Vec3 place, Vec3 up);

    std::shared_ptr<RenderTexture> map, spare;
    Vec3 anchor{0}, east{0}, north{0};
    bool placed = false;
    int stampsDrawn = 0;
};
