#include "play/robots/sweeper/VaelOrveltRig.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/BoxCollider.h"
#include "play/robots/VaelRobotVacuum.h"
#include "rules/numbers/Layers.h"
#include "services/crew/VaelSharedClock.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/ground/WorldGround.h"
#include "world/robots/WorldRobots.h"
#include "world/tools/WorldStorages.h"

namespace {

// Seconds in which the pads change between rest and sweeping
constexpr float DeploySeconds = 1.3f;
// Metres by which the pads are raised while they change between rest and sweeping, and while the sweeper
// drives without sweeping. In the second case they rise by the share `LiftRate` of that per second.
constexpr float PadLift = 0.08f, LiftRate = 1.2f;
// Metres by which pads and wheels follow the ground at most, and the rate at which they do it, for `Ease`
constexpr float GroundReach = 0.5f, GroundRate = 10;
constexpr float FastestMove = 10; // m/s; if it seems faster, it was placed elsewhere
// Rate per second at which its smoothed speed follows the measured one, and the greatest acceleration that
// the body feels, in m/s²
constexpr float SmoothRate = 8, MostPull = 2;
// A sweeper's pads begin their loop at this many seconds times the id of its dock, so that sweepers don't
// move alike
constexpr float DockPhase = 7.31f;
constexpr float TrackApart = 0.3f; // seconds by which a loop may differ from the crew's shared clock
// Up to this many metres by `DistanceFromView`, the body, wheels, hoses and launcher move, too; farther away,
// only the pads do
constexpr float SeenWithin = 200;
constexpr float FeetBeside = 0.2f, FeetAbove = 0.4f; // feet this far beside and above a pad are still on it

// How the body follows its pads: `Shift` and `Lift` are shares of their mean offset, `Lean` is in degrees per
// metre of it. `Bob` is in metres per m/s of their speed, and `Yaw` in degrees per radian per second by which
// they turn about the sweeper's middle.
// How it gives way to the sweeper's acceleration: `Lag` is in metres per m/s², `Pitch` in degrees per m/s².
// How far it sways without any cause: the last two.
constexpr float Shift = 0.12f, Lean = 4, Lag = 0.15f, Pitch = 6, Yaw = 2.5f, Lift = 0.5f, Bob = 0.022f,
                DriftMetres = 0.006f, DriftDegrees = 0.35f;
// The most that the body moves, in metres and degrees
constexpr float MostAside = 0.08f, MostUp = 0.05f, MostDegrees = 3.5f;
// Springs that move and turn the body; the frequencies are those without damping
constexpr float MovePull = 66.71852f, MoveDamping = 7.351326f;   // 1.3 Hz
constexpr float TurnPull = 101.06476f, TurnDamping = 8.0424776f; // 1.6 Hz
constexpr float StepsASecond = 192;

// How much each control point of a hose follows the body, and follows its pad horizontally and vertically
constexpr std::array<float, SweeperHose::Controls> BodyWeight{1, 0.85f, 0.55f, 0.3f, 0.12f, 0, 0},
    PadAcross{0, 0, 0.3f, 0.75f, 0.95f, 1, 1}, PadUp{0, 0, 0, 0, 1, 1, 1};

// Seconds: how long before a shot its capsule begins to rise, and its engine to burn; how often the capsule's
// gauge is updated until the doors open; and how long the capsule rises
constexpr double Rises = 1.1, FlameBefore = 0.5, GaugeEvery = 0.5;
constexpr float RiseSeconds = 0.9f;
// How fast a shot pushes the body down and tilts it, in metres and degrees per second
constexpr float RecoilSpeed = 0.35f, RecoilTurn = 9;

/// Returns a slow movement from −1 to 1 that repeats only after ten minutes.
float Drift(double time, double seed) {
    return float(0.5 * std::sin(0.71 * time + seed) + 0.3 * std::sin(1.37 * time + 2.3 * seed) +
                 0.2 * std::sin(2.21 * time + 4.1 * seed));
}
float Soft(float value, float most) { return most * std::tanh(value / most); }

} // namespace

void VaelOrveltRig::Swing::Step(float goal, float pull, float damping, float seconds) {
    speed += seconds * (pull * (goal - at) - damping * speed);
    at += speed * seconds;
}

bool VaelOrveltRig::Begin() {
    robot = Object().Get<VaelRobotVacuum>();
    if (!robot || !robot->Dock() || !body) return false; // only a model, as in the `gallery` program
    world = FindFirst<VaelWorld>();
    world->catchers.Fired.Add(this, &VaelOrveltRig::Recoil);
    lastPlace = Object().Position();
    padStates.resize(pads.size());
    for (const auto& pad : pads) {
        SceneObject& bumper = SceneObject::Create("Bumper", pad.Get());
        bumper.SetLayer(layer::NeverHit);
        bumper.Add<BoxCollider>(Up * (padHeight / 2 + 0.01f), Vec3(padSize, padHeight, padSize));
    }
    for (auto& wheel : robot->wheels) wheelRest.push_back(wheel->LocalPosition());
    wheelGround.resize(wheelRest.size());
    for (auto& hose : hoses) {
        for (Vec3 way : SweeperHose(hose).ways) restWays.push_back(way);
    }
    track = FloorMod(float(robot->Dock().value) * DockPhase, motion->Seconds());
    return true;
}

void VaelOrveltRig::Update() {
    if (!world && !Begin()) return;
    float seconds = Time::Delta();
    if (seconds <= 0) return;
    clock += double(seconds);
    Sweep(seconds);
    Vec3 here = Object().Position(), moved = (here - std::exchange(lastPlace, here)) / seconds;
    if (Length(moved) > FastestMove) moved = Vec3(0);
    Vec3 before = velocity;
    velocity = Lerp(velocity, moved, Ease(SmoothRate, seconds));
    pull = Object().DirectionToLocal((velocity - before) / seconds);
    if (Length(pull) > MostPull) pull = Normalize(pull) * MostPull;
    MovePads(seconds); // also far from the camera, since the pads clean
    if (world->ground.DistanceFromView(here) > SeenWithin) return;
    FollowWheels(seconds);
    MoveBody(seconds);
    MoveLauncher(seconds);
    MoveHoses();
}

void VaelOrveltRig::Sweep(float seconds) {
    using State = RobotStatus::State;
    const WorldRobots::Robot* told = world->robots.Find(robot->Dock());
    State state = told ? told->status.state : State::Docked;
    bool drives = state == State::Leaving || state == State::Travel || state == State::Aligning ||
                  (state >= State::Returning && state <= State::Entering);
    work = MoveTowards(work, robot->cleaning ? 1 : 0, seconds / DeploySeconds);
    lift = MoveTowards(lift, drives && !robot->cleaning ? 1 : 0, LiftRate * seconds);
    if (!robot->cleaning) return;
    float loop = motion->Seconds();
    track = FloorMod(track + seconds, loop);
    if (!world->crew.Connected()) return;
    // All computers follow the crew's shared clock, so that guests see the pads where the host has them.
    auto shared = float(
        FloorMod(VaelSharedClock::Now() + double(robot->Dock().value) * double(DockPhase), double(loop)));
    float apart = std::abs(shared - track);
    if (std::min(apart, loop - apart) > TrackApart) track = shared;
}

/// Metres from a point in the sweeper's space up to the ground, at most `GroundReach` up or down.
float VaelOrveltRig::GroundUnder(Vec3 local) const {
    Vec3 point = Object().PointToWorld(local), normal;
    float away = Length(world->ground.Bedrock(Normalize(point), normal)) - Length(point);
    return Clamp(away, -GroundReach, GroundReach);
}

void VaelOrveltRig::MovePads(float seconds) {
    bool follows = LengthSquared(velocity) > 1e-4f || work > 0 || clock < 1;
    float swing = Smoothstep(work), raise = PadLift * std::max(std::sin(work * Pi), lift);
    for (size_t i = 0; i < pads.size(); i++) {
        Vec3 offset = motion->Pad(int(i), track) * swing, place = padRest[i] + Vec3(offset.x, 0, offset.z);
        float& ground = padStates[i].ground;
        if (follows) ground = Lerp(ground, GroundUnder(place), Ease(GroundRate, seconds));
        place += Up * (ground + raise);
        padStates[i].velocity = (place - pads[i]->LocalPosition()) / seconds;
        pads[i]->SetLocalPose(DVec3(place), AxisTurn(Up, offset.y));
    }
}

Vec3 VaelOrveltRig::PadVelocity(Vec3 point) const {
    float reach = padSize / 2 + FeetBeside;
    for (size_t i = 0; i < padStates.size(); i++) {
        Vec3 at = pads[i]->PointToLocal(point);
        if (std::abs(at.x) <= reach && std::abs(at.z) <= reach && at.y >= 0 && at.y <= padHeight + FeetAbove)
            return Object().DirectionToWorld(padStates[i].velocity);
    }
    return Vec3(0);
}

void VaelOrveltRig::FollowWheels(float seconds) {
    for (size_t i = 0; i < wheelRest.size(); i++) {
        Vec3 foot = wheelRest[i] - Up * robot->wheelRadius;
        wheelGround[i] = Lerp(wheelGround[i], GroundUnder(foot), Ease(GroundRate, seconds));
        robot->wheels[i]->SetLocalPosition(DVec3(wheelRest[i] + Up * wheelGround[i]));
    }
}

void VaelOrveltRig::MoveBody(float seconds) {
    Vec3 offset(0);
    float turn = 0, speed = 0;
    for (size_t i = 0; i < pads.size(); i++) {
        Vec3 at = pads[i]->LocalPosition(), away = at - padRest[i];
        Vec2 now(away.x, away.z), step = now - std::exchange(padStates[i].last, now);
        offset += away / float(pads.size());
        turn += (at.x * step.y - at.z * step.x) / std::max(at.x * at.x + at.z * at.z, 0.5f);
        speed += Length(step);
    }
    turn /= seconds * float(pads.size());
    speed = std::min(speed / (seconds * float(pads.size())), 1.3f);
    bob = FloorMod(bob + (0.5f * speed + 0.7f) * 2 * Pi * seconds, 4 * Pi);

    auto drift = [&](double seed, float most) { return most * Drift(clock, seed); };
    float goalAside = Shift * offset.x - Lag * pull.x + drift(1, DriftMetres),
          goalUp = Lift * offset.y + Bob * speed * std::sin(bob) + drift(3, 0.6f * DriftMetres),
          goalAhead = Shift * offset.z - Lag * pull.z + drift(2, DriftMetres),
          goalPitch = -Pitch * pull.z + Lean * offset.z + drift(4, DriftDegrees) +
                      0.6f * speed * std::sin(0.5f * bob + 0.8f),
          goalRoll = Pitch * pull.x - Lean * offset.x + drift(5, DriftDegrees) +
                     0.6f * speed * std::sin(0.5f * bob + 2.4f),
          goalYaw = Yaw * Clamp(turn, -2.0f, 2.0f) + drift(6, DriftDegrees);
    int steps = Clamp(int(std::ceil(StepsASecond * seconds)), 1, 10);
    float part = std::min(seconds, 0.1f) / float(steps);
    for (int i = 0; i < steps; i++) {
        aside.Step(goalAside, MovePull, MoveDamping, part);
        up.Step(goalUp, MovePull, MoveDamping, part);
        ahead.Step(goalAhead, MovePull, MoveDamping, part);
        pitch.Step(goalPitch, TurnPull, TurnDamping, part);
        roll.Step(goalRoll, TurnPull, TurnDamping, part);
        yaw.Step(goalYaw, TurnPull, TurnDamping, part);
    }
    Vec3 sways(Soft(aside.at, MostAside), Soft(up.at, MostUp), Soft(ahead.at, MostAside));
    body->SetLocalPose(DVec3(bodyRest + sways), AxisTurn(Up, Soft(yaw.at, MostDegrees)) *
                                                    AxisTurn(Forward, Soft(roll.at, MostDegrees)) *
                                                    AxisTurn(Right, Soft(pitch.at, MostDegrees)));
}

void VaelOrveltRig::MoveLauncher(float seconds) {
    const WorldCatchers::Shot* shot = world->catchers.NextShot(robot->Dock());
    double now = Time::Now(), left = shot ? shot->launch - now : 1e9;
    bool opens = left < WorldCatchers::PrepareTime;
    door = MoveTowards(door, opens ? 1 : 0, seconds / DoorSeconds);
    rise = opens ? Clamp01(float(Rises - left) / RiseSeconds) : 0;
    float open = Smoothstep(door);
    if (doorLeft) doorLeft->SetLocalRotation(AxisTurn(doorAxisLeft, open * doorOpenLeft));
    if (doorRight) doorRight->SetLocalRotation(AxisTurn(doorAxisRight, open * doorOpenRight));

    if (!boreCapsule) return;
    SceneObject& capsule = boreCapsule->Object();
    if (door <= 0) capsule.SetActive(true); // the next capsule, loaded behind shut doors
    capsule.SetLocalPosition(DVec3(Lerp(seat, raised, Smoothstep(rise))));
    if (!opens && now < nextGauge) return;
    nextGauge = now + GaugeEvery;
    double load = world->storages.Kilograms(StorageId::Robot(robot->Dock()));
    boreCapsule->Show(std::min(load, WorldCatchers::ShotKg), left < FlameBefore ? 1 : 0);
}

void VaelOrveltRig::Recoil(const WorldCatchers::Shot& shot) {
    if (shot.dock != robot->Dock()) return;
    up.speed -= RecoilSpeed;
    pitch.speed += RecoilTurn;
    // Counts the doors as open, even if the camera was too far away for them to move: the next capsule
    // appears only once they are shut.
    door = std::max(door, 0.01f);
    if (boreCapsule) boreCapsule->Object().SetActive(false);
}

void VaelOrveltRig::MoveHoses() {
    Vec3 place = body->LocalPosition();
    Quat turn = body->LocalRotation();
    size_t bone = 0;
    for (size_t i = 0; i < hoses.size(); i++) {
        Vec3 moved = pads[i]->LocalPosition() - padRest[i];
        auto controls = hoses[i];
        for (size_t j = 0; j < controls.size(); j++) {
            Vec3 rest = controls[j], onBody = place + turn * (rest - bodyRest);
            controls[j] += BodyWeight[j] * (onBody - rest) +
                           Vec3(PadAcross[j] * moved.x, PadUp[j] * moved.y, PadAcross[j] * moved.z);
        }
        SweeperHose hose(controls);
        for (size_t j = 0; j < hose.places.size(); j++, bone++)
            hoseBones[bone]->SetLocalPose(DVec3(hose.places[j]), FromTo(restWays[bone], hose.ways[j]));
    }
}
