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
        const GroundHit* ground; ///< under the head; none where it can't be
        Vec3 right;              ///< along the head's width there
        bool touching;           ///< the head is on the ground, where the outline mustn't trail behind
        Colour colour;           ///< on the ground; the ring is white
        float opacity;
    };
    void Draw(const View& view);
    void Hide(); ///< the next one begins as a ring again

    bool Drawn() const; ///< in this frame

private:
    static constexpr int Points = 64, Rings = 4; ///< of the outline; the outer rings are its soft edges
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
    Line outline{};  ///< on the picture, as the camera gives it
    // Where the ring begins, in radians, and which way round it runs, so that no point crosses over
    float firstAngle = 0, turn = 1;
};
