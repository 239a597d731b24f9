#include "play/robots/sweeper/VaelLaunches.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "play/building/views/VaelDepotConstruction.h"
#include "play/capsules/catcher/VaelCapsuleCatcher.h"
#include "play/robots/sweeper/VaelLaunchCapsule.h"
#include "services/audio/VaelOneShot.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {

// Seconds before and after an arrival for which the catcher has moving parts
constexpr double Before = 3.5, After = 12;
// The catcher is only given moving parts within this many metres, by `WorldGround::DistanceFromView`
constexpr float SeenWithin = 400;
constexpr float ShotVolume = 0.8f, ShotReach = 160;

} // namespace

void VaelLaunches::OnStart() {
    world = Object().Get<VaelWorld>();
    world->catchers.Fired.Add(this, &VaelLaunches::Show);
}

void VaelLaunches::Show(const WorldCatchers::Shot& shot) {
    auto model = Resources::Load<Template>("Vael/Robots/LaunchCapsule");
    if (!model) return;
    SceneObject& capsule = model->Create(&Object());
    capsule.SetName("O.R.V.E.L.T. capsule");
    flights.push_back({shot, world->catchers.FlightOf(shot), capsule.Get<VaelLaunchCapsule>(), {}});
    Fly(flights.back());
    if (auto sounds = VaelOneShot::Library())
        VaelOneShot::Play(sounds->launchShot, DVec3(shot.from), ShotVolume, 1, ShotReach);
}

void VaelLaunches::Update() {
    double now = Time::Now();
    for (Flight& flight : flights) {
        // Structures only have moving parts while a physics body is near them, so one is put at the catcher.
        Vec3 seat = flight.way.At(flight.shot.arrival).position;
        if (!flight.guest && now > flight.shot.arrival - Before &&
            world->ground.DistanceFromView(seat) < SeenWithin) {
            flight.guest = SceneObject::Create("Arrival", &Object());
            flight.guest->SetPosition(DVec3(seat));
            flight.guest->Add<Body>().SetKinematic(true);
        }
        if (now < flight.shot.arrival)
            Fly(flight);
        else if (!flight.landed)
            Land(flight);
    }
    std::erase_if(flights, [now](Flight& flight) {
        if (now < flight.shot.arrival + After) return false;
        if (flight.guest) flight.guest->Destroy();
        return true;
    });
}

void VaelLaunches::Fly(Flight& flight) {
    if (!flight.capsule) return;
    LaunchFlight::Pose pose = flight.way.At(Time::Now());
    flight.capsule->Object().SetPose(DVec3(pose.position), pose.rotation);
    flight.capsule->Show(flight.shot.kilograms, pose.flame);
}

/// Lets the catcher take in the capsule. If the catcher is gone, or too far away to have moving parts, the
/// capsule just disappears.
void VaelLaunches::Land(Flight& flight) {
    flight.landed = true;
    Fly(flight);
    SceneObject* view = Object().Get<VaelDepotConstruction>()->ViewOf(flight.shot.catcher);
    auto* catcher = view ? view->Get<VaelCapsuleCatcher>() : nullptr;
    if (catcher && flight.capsule) return catcher->Catch(flight.capsule->Object(), flight.shot.arrival);
    world->catchers.ForgetCatch(flight.shot.catcher, flight.shot.arrival);
    if (flight.capsule) flight.capsule->Object().Destroy();
}
