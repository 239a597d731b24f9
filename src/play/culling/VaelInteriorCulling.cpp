#include "play/culling/VaelInteriorCulling.h"
#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/SkinnedRenderer.h"
#include "engine/physics/Body.h"
#include "play/capsules/stations/VaelCollector.h"
#include "play/culling/VaelCollectorInteriorGrade.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/numbers/HideReasons.h"
#include "rules/numbers/Layers.h"
#include "services/session/VaelSession.h"

#include <algorithm>

namespace {

constexpr double RescanSeconds = 20; // until all buildings have been searched again for things to hide
constexpr double WindowReach = 200;  // metres from a hall within which one can see into it
// Metres. A part named "(inside)" belongs to a room if its middle is at most `CentreMargin` outside the
// room's `outline`. Others may stick out of that by `WallMargin`, and above the ceiling by `CeilingMargin`.
constexpr float CentreMargin = 0.5f, WallMargin = 0.35f, CeilingMargin = 0.2f;

Ref<VaelInteriorCulling>& Instance() {
    static Ref<VaelInteriorCulling> instance;
    return instance;
}

SceneObject& BuildingOf(const VaelCollectorInteriorGrade& room) {
    SceneObject* top = &room.Object();
    for (SceneObject* object = top; object; object = object->Parent()) {
        if (object->Get<VaelCollector>()) return *object;
        top = object;
    }
    return *top;
}

/// Whether an object moves, or is part of something that does.
bool Moves(const SceneObject& object) {
    for (const SceneObject* at = &object; at; at = at->Parent()) {
        if (at->Get<Body>() || at->Get<Animator>() || at->Get<VaelWalker>()) return true;
    }
    return false;
}

bool BelongsInside(const VaelCollectorInteriorGrade& room, const Renderer& renderer) {
    const SceneObject& object = renderer.Object();
    const std::string& name = object.Name();
    bool mesh = renderer.Type().IsA(TypeOf<MeshRenderer>()) || renderer.Type().IsA(TypeOf<SkinnedRenderer>());
    if (object.Layer() == layer::OwnStage || !mesh || name.find("(outside)") != name.npos || Moves(object))
        return false;
    Bounds box = renderer.WorldBounds();
    if (box.Empty()) return false;
    if (name.find("(inside)") != name.npos && room.Covers(DVec3(box.Centre()), CentreMargin)) return true;
    for (int corner = 0; corner < 8; corner++) {
        Vec3 side(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
        DVec3 point(box.Centre() + box.Extents() * side);
        if (room.HeightOf(point) > room.ceilingY + CeilingMargin || !room.Covers(point, WallMargin))
            return false;
    }
    return true;
}

} // namespace

void VaelInteriorCulling::Boot() {
    if (Instance()) return;
    SceneObject& object = SceneObject::Create("Interior culling");
    object.SurviveSceneChanges();
    Instance() = object.Add<VaelInteriorCulling>();
}

int VaelInteriorCulling::HiddenCount() {
    int count = 0;
    if (!Instance()) return 0;
    for (const Station& station : Instance()->stations)
        count += station.hidden ? int(station.renderers.size()) : 0;
    return count;
}

void VaelInteriorCulling::LateUpdate() {
    const Camera* camera = Camera::Main();
    if (!camera || !VaelSession::InGame() || VaelSession::Loading()) {
        for (Station& station : stations) Show(station, true);
        return;
    }
    const auto& rooms = VaelCollectorInteriorGrade::All();
    bool same = std::ranges::equal(rooms, scanned, [](auto* room, auto& known) { return known == room; });
    if (!same) {
        Rescan();
    } else if (Time::Unscaled() >= rescanAt && !stations.empty()) {
        refreshed = (refreshed + 1) % stations.size();
        rescanAt = Time::Unscaled() + RescanSeconds / double(stations.size());
        Show(stations[refreshed], true);
        Collect(stations[refreshed]);
    }
    for (Station& station : stations) {
        if (station.room) Show(station, !Unseen(station, camera->Object().ExactPosition()));
    }
}

void VaelInteriorCulling::Rescan() {
    for (Station& station : stations) Show(station, true);
    stations.clear();
    scanned.clear();
    rescanAt = Time::Unscaled() + RescanSeconds;
    for (VaelCollectorInteriorGrade* room : VaelCollectorInteriorGrade::All()) {
        scanned.emplace_back(room);
        if (room->outline.size() < 3) continue;
        stations.push_back({.room = room});
        Collect(stations.back());
    }
}

void VaelInteriorCulling::Collect(Station& station) {
    station.renderers.clear();
    if (!station.room) return;
    SceneObject& building = BuildingOf(*station.room);
    for (Renderer* renderer : building.AllInChildren<Renderer>(false)) {
        if (BelongsInside(*station.room, *renderer)) station.renderers.emplace_back(renderer);
    }
}

// The halls have large windows, so only the distance counts.
bool VaelInteriorCulling::Unseen(const Station& station, DVec3 eye) {
    return Distance(station.room->Object().ExactPosition(), eye) > WindowReach;
}

void VaelInteriorCulling::Show(Station& station, bool shown) {
    if (station.hidden != shown) return;
    station.hidden = !shown;
    for (auto& renderer : station.renderers) {
        if (renderer) renderer->SetHidden(hide_reason::Indoors, !shown);
    }
}
