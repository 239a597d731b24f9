#include "content/scenes/CrewScene.h"
#include "content/astronaut/Astronaut.h"
#include "content/scenes/GameScene.h"
#include "engine/animation/Animator.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "engine/scene/Scenes.h"
#include "play/dev/FreeCamera.h"
#include "play/player/body/VaelHelmetLamp.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/look/VaelAstronautAppearance.h"
#include "play/vehicles/VaelVehiclePassenger.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "rules/places/MoonPlace.h"
#include "rules/tools/GameTools.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "rules/vehicles/VaelVehicleSeats.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"
#include "world/ground/WorldGround.h"

namespace {

enum class Does : uint8_t { Stands, Walks, Cleans, Jumps, Flies, Carries };

struct Member {
    float right, ahead, facing; // metres from the camera; degrees: at 180 the camera sees the face
    Does does;
    int tool; // index in `GameTools`; −1: none
    int eyes, suit;
};
constexpr Member Crew[] = {
    {-0.7f, 3.1f, 172, Does::Stands, 4, 0, 0}, {0.85f, 3.6f, 205, Does::Carries, -1, 1, 5},
    {2.3f, 4.6f, 240, Does::Cleans, 0, 8, 2},  {-2.6f, 4.8f, 130, Does::Cleans, 4, 3, 1},
    {-4.6f, 7, 95, Does::Cleans, 5, 0, 3},     {4.8f, 7.5f, 265, Does::Walks, 4, 4, 4},
    {0.2f, 7.8f, 185, Does::Flies, -1, 9, 7},  {-1.9f, 9.5f, 150, Does::Cleans, 1, 11, 6},
    {2.8f, 10, 200, Does::Stands, 6, 10, 9},   {6.4f, 11, 215, Does::Cleans, 6, 5, 0},
    {-6.8f, 11.5f, 80, Does::Walks, 2, 2, 8},  {-3.8f, 13.5f, 160, Does::Jumps, -1, 4, 2},
    {0.6f, 14, 190, Does::Cleans, 4, 13, 5},   {4.4f, 15, 250, Does::Carries, -1, 7, 1},
    {8.8f, 16, 230, Does::Cleans, 2, 12, 3},   {-9.5f, 17, 110, Does::Stands, 5, 14, 4},
};

constexpr Member Sweeper[] = {{1, 4.4f, 205, Does::Cleans, 6, 0, 0}};

// The direction from the pole to the camera, in degrees from +z. The camera also looks that way, and has the
// Earth in view.
constexpr float Towards = 194;
constexpr float OutsideTheDoor = 57; // metres from the pole to the camera, in front of the home station

/// Adds the crew as soon as the ground is ready.
class CrewGallery final : public Component {
    COMPONENT(CrewGallery);

public:
    Ref<VaelWorld> world;
    std::span<const Member> crew;
    float away = 0; ///< metres from the camera to the pole

protected:
    void OnStart() override { Run(Arrive()); }

private:
    Routine Arrive() {
        while (!world->ground.Ready()) co_await NextFrame{};
        for (const Member& member : crew) Add(member);
        if (auto* eye = FindFirst<FreeCamera>()) {
            eye->Fly(Place(0, 0), 1.5f);
            eye->LookTo(Towards, 3);
        }
    }

    Vec3 Place(float right, float ahead) const {
        return AxisTurn(Up, Towards) * Vec3(right, world->settings.radius, away + ahead);
    }

    void Add(const Member& member) {
        Vec3 normal, ground = world->dust.BedrockPoint(Place(member.right, member.ahead), normal);
        Vec3 up = Normalize(ground);
        SceneObject& body = SceneObject::Create("Crewmate");
        float lift = member.does == Does::Flies ? 1.1f : member.does == Does::Jumps ? 0.5f : 0;
        body.SetPose(DVec3(ground + up * (1.01f + lift)),
                     Look(AxisTurn(up, member.facing + Towards) * Forward, up));
        VaelPlayerVisual& visual = AddAstronaut(body);
        visual.world = world;
        body.Add<VaelHelmetLamp>().Receive(true, 2, 14);

        AstronautState& state = visual.state;
        if (member.tool >= 0)
            state.tool = std::make_shared<VaelToolDefinition>(GameTools()[size_t(member.tool)]);
        state.toolFill = 0.6f;
        state.grounded = lift == 0;
        state.cleaning = member.does == Does::Cleans;
        state.carrying = member.does == Does::Carries;
        if (member.does == Does::Walks) state.velocity = body.ForwardAxis() * 4.0f;
        state.jetpackWorn = member.suit % 2 == 1 || member.does == Does::Flies;
        state.thrusting = member.does == Does::Flies;
        state.boostsLeft = 3;
        state.bootsWorn = state.bootsOn = member.suit % 3 == 0;

        VaelAstronautLook look{member.eyes, VaelAstronautLook::EyePresets[size_t(member.suit)],
                               VaelAstronautLook::SuitPresets[size_t(member.suit)]};
        visual.animator->Object().Get<VaelAstronautAppearance>()->ShowCrewmate(&look);
    }
};

void Build(std::span<const Member> crew, float away) {
    VaelWorld& world = AddMoon();
    AddFreeCamera(world);
    auto& gallery = world.Object().Add<CrewGallery>();
    gallery.world = world;
    gallery.crew = crew;
    gallery.away = away;
}
/// Shows astronauts in and behind vehicles, as their crewmates see them. The vehicles stand still, but the
/// astronaut who pushes one moves their legs.
class RidersGallery final : public Component {
    COMPONENT(RidersGallery);

public:
    Ref<VaelWorld> world;

protected:
    void OnStart() override { Run(Arrive()); }

private:
    // Metres from the pole to the vehicles, and from one vehicle to the next
    static constexpr float Away = OutsideTheDoor + 9, Gap = 5;

    Routine Arrive() {
        while (!world->ground.Ready()) co_await NextFrame{};
        float aside = -1.5f * Gap;
        for (int row : {VaelPrototypeCatalog::PushSweeper, VaelPrototypeCatalog::RideOnSweeper,
                        VaelPrototypeCatalog::CrewTransport, VaelPrototypeCatalog::LunarSweeper}) {
            AddVehicle(row, aside);
            aside += Gap;
        }
        auto& eye = *FindFirst<FreeCamera>();
        eye.Fly(AxisTurn(Up, Towards) * Vec3(0, world->settings.radius, OutsideTheDoor), 2);
        eye.LookTo(Towards, 8);
    }

    void AddVehicle(int row, float aside) {
        Vec3 normal, at = world->dust.BedrockPoint(
                         AxisTurn(Up, Towards) * Vec3(aside, world->settings.radius, Away), normal);
        MoonPlace place(DVec3(at), AxisTurn(Up, Towards + 130) * Forward);
        SceneObject& vehicle = Resources::Load<Template>(VaelPrototypeCatalog::AuthoredPrefab(row))->Create();
        vehicle.SetPose(place.position, place.Rotation());
        auto& view = *vehicle.Get<VaelAuthoredVehicleView>();
        view.row = row;
        AstronautState& driver = AddRider(view.driverAnchor->ExactPosition(), view.driverAnchor->Rotation());
        driver.vehicle = view;
        driver.inCab = view.enclosedCab;
        driver.pushSpeed = 1.5f;
        for (int i = 1; i < VaelVehicleSeats::Count(row); i++) {
            auto [position, rotation] = VaelVehiclePassenger::PlaceOf(view, i);
            SceneObject& seat = SceneObject::Create("Seat");
            seat.SetPose(position, rotation);
            AddRider(position, rotation).seat = seat;
        }
    }

    AstronautState& AddRider(DVec3 position, Quat rotation) {
        SceneObject& body = SceneObject::Create("Crewmate");
        body.SetPose(position, rotation);
        VaelPlayerVisual& visual = AddAstronaut(body);
        visual.world = world;
        visual.state.mounted = visual.state.grounded = true;
        size_t colour = size_t(riders++) % VaelAstronautLook::SuitPresets.size();
        VaelAstronautLook look{int(colour), VaelAstronautLook::EyePresets[colour],
                               VaelAstronautLook::SuitPresets[colour]};
        visual.animator->Object().Get<VaelAstronautAppearance>()->ShowCrewmate(&look);
        return visual.state;
    }

    int riders = 0;
};

Routine BuildRiders(SceneLoad&) {
    VaelWorld& world = AddMoon();
    AddFreeCamera(world);
    world.Object().Add<RidersGallery>().world = world;
    co_return;
}
Routine BuildCrew(SceneLoad&) {
    Build(Crew, OutsideTheDoor);
    co_return;
}
Routine BuildSweeper(SceneLoad&) {
    Build(Sweeper, OutsideTheDoor);
    co_return;
}

} // namespace

void RegisterCrewScene() {
    Scenes::Register("Gallery/Crew", BuildCrew);
    Scenes::Register("Gallery/Sweeper", BuildSweeper);
    Scenes::Register("Gallery/Riders", BuildRiders);
}
