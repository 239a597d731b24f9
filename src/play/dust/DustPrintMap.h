#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <memory>
#include <span>

namespace engine {
class RenderTexture;
}

/// A picture of the marks in the dust round a place, from which the ground's shader presses them into the
/// ground. It follows the place and takes the marks along that it still covers.
class DustPrintMap {
public:
    static constexpr float Size = 48; ///< metres that it covers each way

    enum class Kind { Boot, Tread, Scuff };
    struct Stamp {
        Vec3 centre, along; ///< in the world; the mark's long axis
        float halfLength, halfWidth;
        Kind kind;
        float strength;
        float from = 0, to = 0; ///< along a tread: metres of the wheel's way
        float width = 0;        ///< of a tyre
    };

    /// Moves the map when the place is too far from its middle. `resolution` is the number of texels along an
    /// edge.
    void Follow(Vec3 place, Vec3 up, int resolution);
    void Draw(std::span<const Stamp> stamps);
    /// Tells the ground's shader where the map lies.
    void Show() const;
    /// The ground shows no marks until the map is placed anew.
    void Hide();

    bool Placed() const { return placed; }
    const std::shared_ptr<RenderTexture>& Picture() const { return map; }
    /// Metres from the middle along its two axes.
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
