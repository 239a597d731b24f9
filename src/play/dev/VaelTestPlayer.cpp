#include "play/dev/VaelTestPlayer.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelRunOver.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr uint64_t FirstId = 76561190000000901;    // no real player has such an id
constexpr float WalkSpeed = 1.4f, TurnSpeed = 360; // m/s, degrees per second
constexpr double WaitSeconds = 2.4;                // between getting up and walking home
// Metres: within `AtHome` of their home, test players have arrived; new ones are placed `Apart` from each
// other
constexpr float AtHome = 0.3f, Apart = 2.2f;

} // namespace

VaelTestPlayer* VaelTestPlayer::Add(VaelWalker& player, float ahead) {
    if (!player.world || !player.world->ground.Ready()) return nullptr;
    static uint64_t next = FirstId; // each id is used once, since the world joins strokes with the same id
    VaelWorld& world = *player.world;
    int others = int(FindAll<VaelTestPlayer>().size());
    std::string name = others == 0 ? "Test player" : Format("Test player {}", others + 1);
    FakeCrewmate body(world, next++, name, FakeCrewmate::Look(3, 0, 4));

    Vec3 seen = player.viewCamera ? player.viewCamera->Object().ForwardAxis() : player.Heading();
    MoonPlace from(player.Object().ExactPosition(), seen);
    float aside = float((others + 1) / 2) * (others % 2 ? Apart : -Apart);
    auto& test = body.Avatar()->Object().Add<VaelTestPlayer>();
    test.player = player;
    test.here = FakeCrewmate::Ground(world, from.Offset({aside, 0, ahead}), -from.ahead);
    test.home = test.here.position;
    test.body = std::move(body);
    VaelRunOver::Of(test.Object()).simulated = true;
    test.Stand();
    return &test;
}

int VaelTestPlayer::Clear() {
    std::vector<VaelTestPlayer*> all = FindAll<VaelTestPlayer>();
    for (VaelTestPlayer* test : all) test->Object().Destroy();
    return int(all.size());
}

void VaelTestPlayer::Update() {
    if (!player || !player->world) return Object().Destroy();
    const VaelRunOver& fall = VaelRunOver::Of(Object());
    if (fall.Down()) {
        here = FakeCrewmate::Ground(*player->world, fall.BodyAt(), here.ahead);
        walkAfter = Time::Now() + WaitSeconds;
    }
    if (fall.Flat()) return Lie(fall.BodyAt(), fall.BodyVelocity());
    Stand();
}

void VaelTestPlayer::Lie(DVec3 at, Vec3 velocity) {
    body->pose.flags = CrewPose::Flattened;
    body->pose.position = Vec3(at);
    body->pose.velocity = velocity;
    body->Tell();
}

/// Stands and looks at the player, or walks home.
void VaelTestPlayer::Stand() {
    Vec3 toHome = ProjectOnPlane(Vec3(home - here.position), here.up);
    bool walks = Time::Now() >= walkAfter && Length(toHome) > AtHome;
    Vec3 wanted = walks ? toHome : Vec3(player->Object().ExactPosition() - here.position);
    MoonPlace facing = here;
    facing.Face(wanted);
    here.ahead = RotateTowards(here.Rotation(), facing.Rotation(), TurnSpeed * Time::Delta()) * Forward;
    Vec3 velocity = walks ? Normalize(toHome) * WalkSpeed : Vec3(0);
    if (walks)
        here =
            FakeCrewmate::Ground(*player->world, here.position + DVec3(velocity * Time::Delta()), here.ahead);
    body->pose.flags = CrewPose::Grounded;
    body->Stand(here, velocity);
    body->Tell();
}
