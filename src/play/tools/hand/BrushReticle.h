#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"
#include "play/tools/hand/GroundHit.h"

#include <array>
#include <memory>

namespace engine {
class Camera;
class Material;
class Mesh;
} // namespace engine

/// The ring in the middle of the view. Where there is ground in reach, it lies down on it as the outline of
/// the tool's head. Owned by `VaelBrush`.
class BrushReticle {
public:
    struct View {
        const VaelWorld& world;
        const Camera& camera;
        Vec2 head;               ///< width and depth, metres
        const GroundHit* ground; ///< where the outline lies; null unless the player aims at ground in reach
        Vec3 right;              ///< the direction of the head's width on that ground
        bool touching;           ///< the head is on the ground, so the outline must follow it without delay
        Colour colour;           ///< on the ground; the ring is white
        float opacity;
    };
    void Draw(const View& view);
    void Hide(); ///< when shown again, it begins as a ring

    bool Drawn() const; ///< whether it has been drawn in this frame

private:
    /// The outline has `Points` points, and `Rings` lines run round it. The first and the last are its soft
    /// edges.
    static constexpr int Points = 64, Rings = 4;
    using Line = std::array<Vec3, Points * Rings>;

    void Make();
    void LieDown(const View& view, float blend);
    void MatchRing(Vec2 pixels);
    Vec3 OnGround(const View& view, DVec3 spot, Vec3& normal) const;

    std::shared_ptr<Mesh> mesh;
    std::shared_ptr<Material> material;
    uint64_t frame = 0;
    Vec2 size{0};
    Vec3 right{0};
    Colour colour{1, 0.69f, 0.23f, 0.9f};
    float lying = 0; ///< 0 ring to 1 outline
    Line outline{};  ///< points in the picture with their distance, as `Camera::WorldToView` returns them
    // Where on the ring its first point is, as an angle in radians, and which way round the others follow, 1
    // or −1. Both match the outline, so that no points cross while the ring lies down.
    float firstAngle = 0, turn = 1;
};
