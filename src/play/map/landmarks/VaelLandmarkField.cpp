#include "play/map/landmarks/VaelLandmarkField.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"
#include "play/culling/VaelHorizonCulling.h"
#include "play/map/landmarks/IVaelLandmarkView.h"
#include "play/map/landmarks/VaelLandmarkInteraction.h"
#include "play/player/LocalPlayer.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/tricks/VaelConfetti.h"
#include "play/vehicles/tricks/VaelTrickEffects.h"
#include "rules/map/VaelLandmarks.h"
#include "services/audio/VaelOneShot.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"
#include "world/map/WorldLandmarks.h"

struct BakedModel; // a worker loads a landmark's model, so that it is ready when `Create` needs it

namespace {

constexpr double EverySeconds = 0.5;
// Landmarks appear within these metres of the view (see `WorldGround::DistanceFromView`), and disappear
// `HidesBeyond` metres farther away.
constexpr float FlagShows = 260, SiteShows = 420, HidesBeyond = 60;
constexpr float LoadsBefore = 100; // how many metres farther away their models are already loaded
constexpr float CelebratedWithin = 120;
// If a landmark is raised while its model isn't shown, confetti appears this many metres above its foot.
constexpr float HighHead = 2;

std::span<const VaelLandmark> All() { return VaelLandmarks::All(); }

std::string ModelOf(const VaelLandmark& landmark) {
    return landmark.IsSite() ? std::string(VaelLandmarks::SiteModelPath) + landmark.model
                             : VaelLandmarks::FlagModelPath;
}

void PlayLanded(std::optional<DVec3> at, float volume) {
    constexpr float Heard = 60; // metres up to which the sound is heard
    if (auto library = VaelOneShot::Library()) VaelOneShot::Play(library->trickLanded, at, volume, 1, Heard);
}

} // namespace

void VaelLandmarkField::OnStart() {
    WorldLandmarks& landmarks = Object().Get<VaelWorld>()->landmarks;
    landmarks.Raised.Add(this, &VaelLandmarkField::Celebrate);
    landmarks.Lowered.Add(this, &VaelLandmarkField::Lowered);
}

IVaelLandmarkView* VaelLandmarkField::ViewOf(int landmark) const {
    auto found = views.find(landmark);
    return found == views.end() || !found->second.object ? nullptr
                                                         : found->second.object->Get<IVaelLandmarkView>();
}

void VaelLandmarkField::Update() {
    if (Time::Unscaled() < next || !Object().Get<VaelWorld>()->ground.Ready()) return;
    next = Time::Unscaled() + EverySeconds;
    for (int i = 0; i < int(All().size()); i++) Refresh(i);
}

void VaelLandmarkField::Refresh(int landmark) {
    VaelWorld& world = *Object().Get<VaelWorld>();
    const VaelLandmark& which = All()[size_t(landmark)];
    float shows = which.IsSite() ? SiteShows : FlagShows;
    float away = world.ground.DistanceFromView(world.landmarks.Place(landmark));
    auto found = views.find(landmark);
    if (!world.landmarks.IsThere(landmark) || away > shows + std::max(HidesBeyond, LoadsBefore)) {
        if (found == views.end()) return;
        if (found->second.object) found->second.object->Destroy();
        views.erase(found);
    } else if (found != views.end()) {
        View& view = found->second;
        if (view.object && away > shows + HidesBeyond) {
            view.object->Destroy();
            view.object = {};
        }
        if (!view.object && away < shows && view.loading.Done()) Create(landmark, view);
    } else if (away < shows + LoadsBefore) {
        views[landmark].loading = RunTask([&which] {
            Resources::Load<BakedModel>(ModelOf(which));
            if (!which.IsSite()) Resources::Load<Texture>(VaelLandmarks::FlagTexturePath + which.code);
        });
    }
}

void VaelLandmarkField::Create(int landmark, View& view) {
    VaelWorld& world = *Object().Get<VaelWorld>();
    SceneObject& object = Resources::Load<Template>(ModelOf(All()[size_t(landmark)]))->CreateInactive();
    object.SetName(All()[size_t(landmark)].id);
    auto& interaction = *object.Get<VaelLandmarkInteraction>();
    interaction.world = world;
    interaction.landmark = landmark;
    object.Get<IVaelLandmarkView>()->SetUp(world, landmark);
    object.SetActive(true);
    VaelHorizonCulling::Track(world, object);
    view.object = object;
}

// Celebrating

void VaelLandmarkField::Celebrate(std::string_view id, PlayerId player) {
    const VaelLandmark* landmark = VaelLandmarks::Find(id);
    if (!landmark) return; // a station was found
    const VaelWorld& world = *Object().Get<VaelWorld>();
    Vec3 place = world.landmarks.Place(landmark->index);
    DVec3 head(place + Normalize(place) * HighHead);
    if (IVaelLandmarkView* view = ViewOf(landmark->index)) {
        view->Raise();
        head = view->Head();
    }
    if (world.crew.IsLocal(player))
        CelebrateOwn(landmark->index, head);
    else
        CelebrateCrewmate(landmark->index, head);
}

void VaelLandmarkField::CelebrateOwn(int landmark, DVec3 head) const {
    const VaelLandmark& which = All()[size_t(landmark)];
    const WorldLandmarks& landmarks = Object().Get<VaelWorld>()->landmarks;
    std::string money = WorldMoney::FormatMoney(WorldLandmarks::Reward(which.kind));
    int raised = landmarks.RaisedCount(which.kind), all = WorldLandmarks::Count(which.kind);
    std::string pay = which.IsSite()
                          ? VaelLoc::F("+{0}   site {1} of {2}   ·   {3}", money, raised, all, which.Year())
                          : VaelLoc::F("+{0}   flag {1} of {2}", money, raised, all);
    PlayLanded({}, 0.6f);
    VaelConfetti::Burst(head, Normalize(Vec3(head)), 110);
    if (VaelWalker* player = LocalPlayer())
        player->Object().Get<VaelTrickEffects>()->Announced(
            {.words = which.Name(), .money = pay, .landed = true});
}

void VaelLandmarkField::CelebrateCrewmate(int landmark, DVec3 head) const {
    constexpr float NameAbove = 0.6f;
    const Camera* camera = Camera::Main();
    if (!camera || Distance(camera->Object().ExactPosition(), head) > double(CelebratedWithin)) return;
    Vec3 up = Normalize(Vec3(head));
    PlayLanded(head, 0.75f);
    VaelConfetti::Burst(head, up, 80);
    if (VaelWalker* player = LocalPlayer())
        player->Object().Get<Prompts>()->Gained(head + DVec3(up * NameAbove), All()[size_t(landmark)].Name(),
                                                false);
}

void VaelLandmarkField::Lowered(std::string_view id) {
    const VaelLandmark* landmark = VaelLandmarks::Find(id);
    IVaelLandmarkView* view = landmark ? ViewOf(landmark->index) : nullptr;
    if (view) view->Lower();
}
