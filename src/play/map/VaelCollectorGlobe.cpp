#include "play/map/VaelCollectorGlobe.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Rotation.h"
#include "play/map/MoonGlobe.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"

#include <array>
#include <cmath>

namespace {

// Degrees from the globe's top to the home station: so low that every viewer sees the station pass
constexpr float Tilt = 68;
constexpr double RefreshSeconds = 0.5;
constexpr size_t MostVehicles = 8;

} // namespace

void VaelCollectorGlobe::OnStart() {
    world = Object().InParents<VaelWorld>();
    renderer = Object().GetOrAdd<MeshRenderer>();
    renderer->values.Set("_Points", 1);
    VaelLoc::Changed().Add(this, &VaelCollectorGlobe::ShowNumbers);
}

void VaelCollectorGlobe::AimAt(DVec3 point) {
    aimedIn = Time::Frame();
    renderer->values.Set("_Aim", Vec4(Normalize(Object().PointToLocal(Vec3(point))), 1));
}

void VaelCollectorGlobe::Update() {
    if (!world || (!renderer->mesh && !MoonGlobe::Of(*world).Dress(*renderer))) return;
    angle = std::fmod(angle + float(Time::Delta()) * spinDegreesPerSecond, 360.0f);
    Object().SetLocalRotation(AxisTurn(Up, angle) * AxisTurn(Right, Tilt));
    MoonGlobe& moon = MoonGlobe::Of(*world);
    if (shown < 0) moon.Refresh(); // paints the globe before anybody comes
    if (aimedIn + 1 < Time::Frame()) renderer->values.Set("_Aim", Vec4(0));
    const Camera* eye = Camera::Main();
    if (!renderer->Seen() || !eye) return;
    Vec3 up = Object().Parent()->UpAxis(),
         viewer = Normalize(Vec3(eye->Object().ExactPosition() - Object().ExactPosition()));
    MoonGlobe::Light(*renderer, Normalize(Object().DirectionToLocal(up + 0.7f * viewer)), 0);
    if (Time::Unscaled() < nextRefresh) return;
    nextRefresh = Time::Unscaled() + RefreshSeconds;
    moon.Refresh();
    ShowPoints();
    if (moon.Sections().revision != shown) ShowNumbers();
}

void VaelCollectorGlobe::ShowPoints() {
    ListMarks(*world, marks);
    std::array<Vec4, MostVehicles> vehicles{};
    size_t count = 0;
    Vec4 waypoint(0);
    for (const MapMark& mark : marks) {
        Vec4 way(Vec3(Normalize(mark.place)), 1);
        if (mark.kind == MapMark::Kind::Waypoint) waypoint = way;
        bool moves = mark.kind == MapMark::Kind::Vehicle || mark.kind == MapMark::Kind::Crewmate;
        if (moves && count < MostVehicles) vehicles[count++] = way;
    }
    renderer->values.Set("_Waypoint", waypoint);
    renderer->values.Set("_Vehicles", vehicles);
}

void VaelCollectorGlobe::ShowNumbers() {
    const MoonGlobe::Counts& sections = MoonGlobe::Of(*world).Sections();
    if (!readout) return;
    shown = sections.revision;
    std::string words(VaelLoc::T("{0} SECTORS CLEAN"));
    constexpr std::string_view Small = "<size=45%><color=#F2EDE4DB>", End = "</color></size>";
    std::string figure = std::string(End) + VaelLoc::Number(sections.clean, "#,0") + std::string(Small);
    if (size_t at = words.find("{0}"); at != std::string::npos) words.replace(at, 3, figure);
    readout->SetText(std::string(Small) + words + std::string(End) + "\n<color=#FF9A48>" +
                     VaelLoc::Number(100.0 * sections.clean / sections.available, "0.000") + "%</color>");
}
