#include "play/tools/hand/BrushReticle.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "rules/tools/VaelToolFootprint.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"

namespace {

// Per second: how fast the outline takes on the head's size, and how fast the ring lies down
constexpr float SizeRate = 1 / 0.075f, LieRate = 1 / 0.065f;
// The radii of the ring's lines, in pixels of a picture up to 1080 rows high
constexpr float RingPixels[] = {3.95f, 4.55f, 5.95f, 6.55f};
// The same lines on the ground: their distances from the outline, in half line widths
constexpr float LineWidths[] = {-1.65f, -1, 1, 1.65f};
// Half the width of a line on the ground, in pixels of a picture up to 1080 rows high, and its limit as a
// share of the head's smaller side.
constexpr float LinePixels = 1.15f, ThickestLine = 0.08f;
constexpr float RingAlpha = 0.85f;
// When no ground is in reach and `lying` has fallen below this, the reticle is hidden. The display then draws
// the ring instead, which looks sharper.
constexpr float Upright = 0.01f;
constexpr int Probed = 4; // the ground is probed at every fourth point of the outline
// Metres: how far above the outline a probe for the ground begins, how long the probe is, and how far above
// the ground the outline lies
constexpr float ProbeAbove = 0.6f, ProbeLength = 1.4f, Lift = 0.006f;
constexpr float Flat = 0.01f;    // squared length; shorter directions along the ground are ignored
constexpr float Steepest = 0.3f; // cosine of the steepest slope that the outline follows

float PixelScale(const Camera& camera) { return std::max(1.0f, float(camera.PixelSize().y) / 1080); }

/// Returns a point of the head's outline. Half of all points lie round the corners, half along the sides, so
/// that long sides follow the ground.
Vec2 EdgePoint(Vec2 head, int index, int points, Vec2& outward) {
    int each = points / 8, corner = index / (2 * each), along = index % (2 * each);
    auto round = [&](int i, Vec2& out) {
        return VaelToolFootprint::BoundaryPoint(head.x, head.y, i % (4 * each), each, out);
    };
    Vec2 last = round(corner * each + std::min(along, each - 1), outward), sameWay;
    if (along < each) return last;
    return Lerp(last, round((corner + 1) * each, sameWay), float(along - each + 1) / float(each + 1));
}

/// Converts a point of the picture, with its distance as z, to the camera's own space.
Vec3 InCameraSpace(const Camera& camera, Vec3 seen) {
    float half = std::tan(camera.fieldOfView / 2 * DegreesToRadians) * seen.z;
    return {(seen.x * 2 - 1) * half * camera.Aspect(), (seen.y * 2 - 1) * half, seen.z};
}

} // namespace

bool BrushReticle::Drawn() const { return frame == Time::Frame(); }

void BrushReticle::Hide() {
    lying = 0;
    right = Vec3(0);
    size = Vec2(0);
    frame = 0;
}

void BrushReticle::Make() {
    MeshData data;
    data.positions.resize(Points * Rings);
    for (int i = 0; i < Points * Rings; i++) data.colours.push_back(Vec4(1, 1, 1, i % Rings % 3 ? 1 : 0));
    for (uint32_t i = 0; i < Points; i++) {
        uint32_t a = i * Rings, b = (i + 1) % Points * Rings;
        for (uint32_t k = 0; k < Rings - 1; k++)
            data.indices.insert(data.indices.end(), {a + k, b + k, b + k + 1, a + k, b + k + 1, a + k + 1});
    }
    mesh = std::make_shared<Mesh>("Dynamic brush footprint", std::move(data));
    material = std::make_shared<Material>("Vael/BrushReticle");
}

void BrushReticle::Draw(const View& view) {
    if (!mesh) Make();
    float seconds = std::min(Time::UnscaledDelta(), 0.05f), blend = Ease(SizeRate, seconds);
    size = size == Vec2(0) ? view.head : Lerp(size, view.head, blend);
    lying = Lerp(lying, view.ground ? 1 : 0, Ease(LieRate, seconds));
    if (!view.ground && lying < Upright) return Hide();
    if (view.ground) LieDown(view, blend);

    const Camera& camera = view.camera;
    Vec2 pixels(camera.PixelSize());
    std::vector<Vec3> points(Points * Rings);
    for (int i = 0; i < Points * Rings; i++) {
        float angle = firstAngle + turn * float(i / Rings) * (2 * Pi / Points);
        Vec2 ring = Vec2(std::cos(angle), std::sin(angle)) * (RingPixels[i % Rings] * PixelScale(camera));
        Vec3 onRing(Vec2(0.5f) + ring / pixels, camera.nearPlane + 0.01f);
        points[size_t(i)] = InCameraSpace(camera, Lerp(onRing, outline[size_t(i)], lying));
    }
    mesh->SetPositions(std::move(points));
    mesh->RecalculateBox();

    Colour shown = Lerp(Colour{1, 1, 1, RingAlpha}, colour, lying);
    ShaderValues values;
    values.Set("_Color", shown.WithAlpha(shown.a * view.opacity));
    const SceneObject::WorldPose& eyes = camera.Object().World();
    DMat4 place(DMat4(glm::mat4_cast(eyes.rotation)));
    place[3] = DVec4(eyes.position, 1);
    DrawMesh(mesh, 0, material, place, {.castShadows = CastShadows::Off}, &values, &camera);
    frame = Time::Frame();
}

void BrushReticle::LieDown(const View& view, float blend) {
    const GroundHit& ground = *view.ground;
    const Camera& camera = view.camera;
    colour = Lerp(colour, view.colour, blend);

    Vec3 up(Normalize(ground.point - view.world.Object().ExactPosition()));
    Vec3 side = ProjectOnPlane(view.right, up);
    side = Normalize(LengthSquared(side) < Flat ? ProjectOnPlane(camera.Object().RightAxis(), up) : side);
    right = Normalize(ProjectOnPlane(right, up));
    if (right == Vec3(0) || view.touching) right = side;
    // The outline looks the same when turned by 180°, so it turns the shorter way.
    right = Slerp(right, Dot(right, side) < 0 ? -side : side, blend);
    Vec3 ahead = Cross(right, up);

    float metresToPixel =
        2 * std::tan(camera.fieldOfView / 2 * DegreesToRadians) / float(camera.PixelSize().y);
    float distance = std::max(float(Distance(camera.Object().ExactPosition(), ground.point)), 0.1f);
    float line = std::min(ThickestLine * std::min(size.x, size.y),
                          LinePixels * PixelScale(camera) * metresToPixel * distance);

    // Spots are moved onto the slope first, or the ends of a wide head would lie too far above or below the
    // ground to find it.
    auto onSlope = [&](Vec3 level) {
        return level - up * (Dot(level, ground.normal) / std::max(Dot(up, ground.normal), Steepest));
    };
    Vec3 across = onSlope(right), along = onSlope(ahead);
    DVec3 spots[Points];
    Vec3 shifts[Points], normals[Points], outwards[Points];
    for (int i = 0; i < Points; i++) {
        Vec2 outward;
        Vec2 edge = EdgePoint(size, i, Points, outward);
        spots[i] = ground.point + DVec3(across * edge.x + along * edge.y);
        outwards[i] = right * outward.x + ahead * outward.y;
        if (i % Probed) continue;
        normals[i] = ground.normal;
        shifts[i] = OnGround(view, spots[i], normals[i]);
    }
    for (int i = 0; i < Points; i++) {
        int before = i - i % Probed, after = (before + Probed) % Points;
        float between = float(Distance(spots[i], spots[before]) / Distance(spots[after], spots[before]));
        Vec3 normal = Slerp(normals[before], normals[after], between);
        DVec3 point = spots[i] + DVec3(Lerp(shifts[before], shifts[after], between) + normal * Lift);
        Vec3 outward = Normalize(ProjectOnPlane(outwards[i], normal)) * line;
        for (int k = 0; k < Rings; k++)
            outline[size_t(i * Rings + k)] = camera.WorldToView(point + DVec3(outward * LineWidths[k]));
    }
    MatchRing(Vec2(camera.PixelSize()));
}

/// Returns the vector from a spot of the outline to the visible ground, and sets `normal` to the ground's if
/// there is ground.
Vec3 BrushReticle::OnGround(const View& view, DVec3 spot, Vec3& normal) const {
    Vec3 up(Normalize(spot - view.world.Object().ExactPosition()));
    auto hit = FindGround(view.world, spot + DVec3(up * ProbeAbove), -up, ProbeLength);
    DVec3 point = spot;
    if (hit && hit->terrain) {
        point = hit->point;
        normal = hit->normal;
    }
    if (!view.world.settings.dustAffectsCollision)
        point += DVec3(normal * view.world.dust.VisibleHeight(Vec3(point)));
    return Vec3(point - spot);
}

void BrushReticle::MatchRing(Vec2 pixels) {
    auto at = [&](int i) { return Vec2(outline[size_t(i % Points * Rings + 1)]) * pixels; };
    Vec2 middle(0);
    for (int i = 0; i < Points; i++) middle += at(i) / float(Points);
    float area = 0;
    for (int i = 0; i < Points; i++) {
        Vec2 a = at(i) - middle, b = at(i + 1) - middle;
        area += a.x * b.y - a.y * b.x;
    }
    turn = area < 0 ? -1.0f : 1.0f;
    Vec2 first = at(0) - middle;
    firstAngle = std::atan2(first.y, first.x);
}
