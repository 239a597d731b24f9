#include "play/culling/VaelHorizonCulling.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/ParticleEmitter.h"
#include "engine/maths/Scalar.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/numbers/HideReasons.h"
#include "services/settings/VaelGameSettings.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr double Interval = 0.25;   // seconds between two checks
constexpr float OverviewPixels = 1; // parts below this size are left out when the whole moon is in view

/// The renderers of an object, also inactive ones, but without those of `except` and of the objects under it.
std::vector<Renderer*> RenderersOf(const SceneObject& root, const SceneObject* except) {
    std::vector<Renderer*> all = root.AllInChildren<Renderer>();
    if (except) std::erase_if(all, [&](Renderer* renderer) { return renderer->Object().IsUnder(*except); });
    return all;
}

} // namespace

void VaelHorizonCulling::Track(VaelWorld& world, SceneObject& root, float reach, const SceneObject* except) {
    auto& culling = world.Object().GetOrAdd<VaelHorizonCulling>();
    View& view = culling.views[&root];
    ShowAll(view);
    view = {.root = root, .except = except, .reach = reach};
    for (Renderer* renderer : RenderersOf(root, except)) {
        if (renderer->Type().IsA(TypeOf<ParticleEmitter>())) continue;
        Bounds box = renderer->WorldBounds();
        float size = Length(box.Extents());
        view.reach = std::max(view.reach, Distance(box.Centre(), root.Position()) + size);
        view.parts.push_back({renderer, size});
    }
    auto eye = culling.Running() ? culling.Eye() : std::nullopt;
    SetHidden(view, eye && culling.Behind(view, *eye));
}

std::optional<Vec3> VaelHorizonCulling::Eye() const {
    const Camera* camera = Camera::Main();
    if (!camera) return std::nullopt;
    return Vec3(camera->Object().ExactPosition() - Object().ExactPosition());
}

// Whether the line of sight to the object's top runs below the ground.
bool VaelHorizonCulling::Behind(const View& view, Vec3 eye) const {
    Vec3 place = view.root->Position() - Object().Position(), up = Normalize(place);
    Vec3 aside = ProjectOnPlane(eye - place, up);
    Vec3 top = place + up * view.reach;
    if (LengthSquared(aside) > 1e-6f) top += Normalize(aside) * view.reach;

    Vec3 sight = top - eye;
    float along = -Dot(eye, sight) / std::max(LengthSquared(sight), 1e-6f);
    if (along <= 0 || along >= 1) return false; // the line is lowest at one end: no ground lies between
    Vec3 lowest = eye + sight * along;
    return Length(lowest) < WorldOf(*this)->ground.GroundFloorAt(lowest);
}

void VaelHorizonCulling::SetHidden(View& view, bool hide) {
    view.hidden = hide;
    if (hide) {
        for (Renderer* renderer : RenderersOf(*view.root, view.except)) view.switchedOff.push_back(renderer);
    }
    for (Renderer* renderer : view.switchedOff) {
        if (renderer) renderer->SetHidden(hide_reason::BelowHorizon, hide);
    }
    if (!hide) view.switchedOff.clear();
}

void VaelHorizonCulling::ShowAll(View& view) {
    SetHidden(view, false);
    HideSmall(view, {});
}

int VaelHorizonCulling::HideSmall(const View& view, const SmallParts& small) {
    int count = 0;
    for (const Part& part : view.parts) {
        if (!part.renderer) continue;
        double farthest = double(std::max(part.size / std::max(small.ratio, 1e-6f), small.nearest));
        bool hide =
            small.ratio > 0 && Distance(part.renderer->Object().ExactPosition(), small.eye) > farthest;
        part.renderer->SetHidden(hide_reason::TooSmall, hide);
        count += hide;
    }
    return count;
}

void VaelHorizonCulling::LateUpdate() {
    const VaelWalker* walker = LocalPlayer();
    bool nowOverview = walker && walker->world == WorldOf(*this) && walker->Overview();
    if (nowOverview == overview && Time::Unscaled() < next) return;
    overview = nowOverview;
    next = Time::Unscaled() + Interval;

    std::erase_if(views, [](auto& entry) { return !entry.second.root; });
    auto eye = Eye();
    SmallParts small{.ratio = VaelGameSettings::DetailCullRatio,
                     .nearest = VaelGameSettings::DetailCullDistance};
    if (const Camera* camera = Camera::Main()) {
        small.eye = camera->Object().ExactPosition();
        float pixel =
            std::tan(camera->fieldOfView * DegreesToRadians / 2) / float(std::max(camera->PixelSize().y, 1));
        if (overview) small.ratio = std::max(small.ratio, pixel * OverviewPixels);
    }
    hidden = smallHidden = 0;
    for (auto& [object, view] : views) {
        bool behind = eye && Behind(view, *eye);
        if (behind != view.hidden) SetHidden(view, behind);
        if (behind)
            hidden++;
        else if (eye)
            smallHidden += HideSmall(view, small);
    }
}

void VaelHorizonCulling::OnDisabled() {
    for (auto& [object, view] : views) ShowAll(view);
    hidden = smallHidden = 0;
}
