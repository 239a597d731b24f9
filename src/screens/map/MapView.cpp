#include "screens/map/MapView.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"
#include "play/map/MoonGlobe.h"
#include "rules/map/Bearing.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/VaelWorld.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr int MapLayer = 29; // the map's own: its camera draws nothing else
constexpr float FocusSeconds = 0.45f, ZoomRate = 9;
constexpr float Widish = 1.5f;        // width divided by height; narrower windows show the moon smaller
constexpr float OpensFrom = 1.3f;     // the view opens at this multiple of the zoom that it moves to
constexpr float HalfView = 0.249328f; // tangent of half the field of view
// A place counts as hidden if the cosine between its up direction and the direction to the camera is below
// this. At the moon's rim, the cosine is 0.
constexpr float LeastFacing = 0.06f;
constexpr Vec3 Lamp{-0.46f, 0.55f, -0.7f};        // where the light comes from, in the camera's space
constexpr float TilesFrom = 2.7f, TilesAt = 1.7f; // zooms between which sections turn into separate tiles
// A section is outlined only below this zoom. From farther away, it is a dot.
constexpr float OutlinedWithin = 3.2f;
// `OutlineWidth` is in radii of the moon, for a camera that is one radius above the ground. `OutlineLift`
// multiplies the line's distance from the moon's middle, so that it lies above the ground.
constexpr float OutlineWidth = 0.0016f, OutlineLift = 1.0025f;
constexpr Colour OutlineColour{1, 0.97f, 0.9f, 0.9f};

} // namespace

MapView::~MapView() {
    if (stage) stage->Destroy();
}

// What is shown

/// Makes the globe and its camera in the moon's middle, where nothing else is drawn.
void MapView::MakeStage() {
    stage = SceneObject::Create("Map stage");
    globe = SceneObject::Create("Map Vael", stage);
    moon = globe->Add<MeshRenderer>();

    SceneObject& eye = SceneObject::Create("Map camera", stage);
    camera = eye.Add<Camera>();
    camera->use = CameraUse::Preview;
    // The camera has no `target`, because drawing straight into the window costs less than a texture that the
    // interface would have to show.
    camera->order = 1;
    camera->fieldOfView = FieldOfView;
    camera->nearPlane = 0.05f;
    camera->farPlane = 40;
    camera->layers = 1u << MapLayer;
    camera->shadows = false;

    outline = SceneObject::Create("Section", globe).Add<LineRenderer>();
    outline->inWorld = false;
    outline->closed = true;
    outline->startColour = outline->endColour = OutlineColour;
    outline->SetMaterial(std::make_shared<Material>("Line"));
    stage->SetLayerOfTree(MapLayer);
}

void MapView::Open(VaelWorld& of, Vec3 towards) {
    if (!stage) MakeStage();
    world = of;
    MoonGlobe::Of(of).Refresh();
    MoonGlobe::Of(of).Dress(*moon, true);
    orientation = Facing(towards);
    turned = 1;
    Vec2 window = engine::Canvas::ScreenSize();
    // Panels cover the window's sides, so the moon is smaller in a narrow window.
    wantedZoom = StartZoom * std::max(1.0f, Widish * window.y / std::max(window.x, 1.0f));
    zoom = wantedZoom * OpensFrom;
    Outline(-1);
    Step(0);
    Show(false);
}

void MapView::Show(bool on) {
    if (stage) stage->SetActive(on);
}

void MapView::Outline(int region) {
    if (region == outlined && !outline->points.empty()) return;
    outlined = region;
    outline->points.clear();
    if (region < 0) return;
    for (Vec3 corner : world->sections.Regions()->Corners(region))
        outline->points.push_back(OnGlobe(corner) * OutlineLift);
}

// Steering, and how large the moon appears

/// Returns the globe's rotation that brings `direction` to the middle of the view, with north up.
Quat MapView::Facing(Vec3 direction) { return Inverse(Look(-direction, NorthAt(Normalize(direction)))); }

void MapView::Turn(Vec2 degrees) {
    if (degrees == Vec2(0)) return;
    turned = 1;
    orientation = Normalize(AxisTurn(Up, -degrees.x) * AxisTurn(Right, degrees.y) * orientation);
}

void MapView::Zoom(float factor) { wantedZoom = Clamp(wantedZoom * factor, NearZoom, FarZoom); }

void MapView::FocusOn(Vec3 direction) {
    from = orientation;
    to = Facing(direction);
    turned = 0;
}

void MapView::Step(float seconds) {
    if (turned < 1) {
        turned = std::min(turned + seconds / FocusSeconds, 1.0f);
        orientation = Slerp(from, to, Smoothstep(turned));
    }
    zoom += (wantedZoom - zoom) * Ease(ZoomRate, seconds);
    globe->SetLocalRotation(orientation);
    camera->Object().SetLocalPosition({0, 0, -zoom});
    outline->width = OutlineWidth * (zoom - 1);
    outline->SetEnabled(outlined >= 0 && zoom < OutlinedWithin);
    MoonGlobe::Light(*moon, Inverse(orientation) * Normalize(Lamp), Smoothstep(TilesFrom, TilesAt, zoom));
}

float MapView::Degrees() const { return (zoom - 1) * 2 * HalfView * RadiansToDegrees; }

float MapView::DegreesAPixel() const {
    float far = InverseLerp(NearZoom, FarZoom, zoom);
    return Degrees() / std::max(engine::Canvas::ScreenSize().y, 64.0f) * (1 + 0.7f * far);
}

float MapView::Radius() const { return std::tan(std::asin(1 / std::max(zoom, 1.0001f))) / HalfView; }

// Positions

Vec3 MapView::OnGlobe(Vec3 direction) const {
    return world->ground.Terrain()->Point(direction) / world->settings.radius;
}

std::optional<Vec2> MapView::Projected(Vec3 direction) const {
    Vec3 seen = camera->WorldToView(DVec3(orientation * OnGlobe(direction)));
    if (seen.z <= 0) return std::nullopt;
    return Vec2(seen) * engine::Canvas::ScreenSize();
}

std::optional<Vec2> MapView::ScreenOf(Vec3 direction) const {
    Vec3 place = orientation * OnGlobe(direction), toEye = Normalize(Vec3(0, 0, -zoom) - place);
    if (Dot(orientation * Normalize(direction), toEye) < LeastFacing) return std::nullopt;
    return Projected(direction);
}

float MapView::TurnOf(Vec3 direction, Vec3 ahead) const {
    Vec3 up = Normalize(direction), way = Normalize(ProjectOnPlane(ahead, up));
    std::optional<Vec2> here = ScreenOf(up), there = ScreenOf(Normalize(up + 0.02f * way));
    if (way == Vec3(0) || !here || !there || Distance(*here, *there) < 0.1f) return 0;
    Vec2 shown = *there - *here;
    return std::atan2(shown.y, shown.x) * RadiansToDegrees - 90;
}

/// Intersects the pointer's ray with a smooth ball first, then with balls as high as the ground at the last
/// hit, because mountains rise far above the smooth ball.
std::optional<Vec3> MapView::Pick(Vec2 pixel) const {
    Vec3 way = camera->RayThrough(pixel / glm::max(engine::Canvas::ScreenSize(), Vec2(1))).direction;
    Vec3 eye(0, 0, -zoom);
    std::optional<Vec3> found;
    float radius = 1;
    for (int i = 0; i < 8; i++) {
        float along = Dot(eye, way), inside = along * along - Dot(eye, eye) + radius * radius;
        if (inside < 0) return found;
        found = Normalize(Inverse(orientation) * (eye + way * (-along - std::sqrt(inside))));
        float height = Length(OnGlobe(*found));
        if (std::abs(height - radius) < 1e-5f) break;
        radius = height;
    }
    return found;
}

std::optional<Vec2> MapView::North() const {
    Vec3 middle = Inverse(orientation) * Vec3(0, 0, -1);
    Vec2 north(orientation * NorthAt(middle));
    if (Dot(north, north) < 1e-4f) return std::nullopt;
    return Normalize(north);
}
