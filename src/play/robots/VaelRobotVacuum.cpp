#include "play/robots/VaelRobotVacuum.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Time.h"
#include "engine/graphics/MeshData.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/MeshCollider.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "play/robots/cleaning/RobotWork.h"
#include "play/robots/sweeper/SweeperWork.h"
#include "play/robots/sweeper/VaelOrveltRig.h"
#include "play/tools/hand/VaelBrushDust.h"
#include "rules/numbers/Layers.h"
#include "services/audio/VaelOneShot.h"
#include "services/settings/VaelUserSettings.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/dust/strokes/CrewStroke.h"
#include "world/ground/WorldGround.h"
#include "world/robots/WorldRobots.h"
#include "world/tools/WorldStorages.h"

#include <map>

namespace {

// The distance between two cells of the dust map: a share of the cleaning width, but at most this many metres
constexpr float CellShare = 0.6f, LargestCell = 1.2f;
constexpr int EllipseSides = 24;
// Metres above the ground: the bottom of the collision shape, and the least height of its top.
constexpr float Bottom = 0.03f, LeastHeight = 0.1f;
// Metres in a frame. A longer move doesn't turn the wheels, since the robot was placed there.
constexpr float Jump = 2;
constexpr float SpinUp = 1.5f; // share of the brushes' full speed that they gain per second
constexpr float Animated = 80; // metres from the view; farther away, its wheels and brushes don't turn
constexpr float FillRate = 4, LeastFill = 0.002f;
constexpr int Puffs = 3;
constexpr float HumReach = 22, HumVolume = 0.16f, HumFade = 0.4f; // metres; loudness; loudness per second
constexpr float LowestPitch = 0.85f, HighestPitch = 1.15f, DockVolume = 0.35f;

std::vector<Vec2> Ellipse(float x, float z, int sides) {
    std::vector<Vec2> outline;
    for (int i = 0; i < sides; i++) {
        float turn = 2 * Pi * float(i) / float(sides);
        outline.emplace_back(std::cos(turn) * x, std::sin(turn) * z);
    }
    return outline;
}

CollisionShape::Pointer Prism(std::span<const Vec2> outline, float scale, float bottom, float top) {
    MeshData points;
    for (float height : {bottom, top}) {
        for (Vec2 at : outline) points.positions.push_back({at.x * scale, height, at.y * scale});
    }
    return CollisionShape::Hull(points);
}

} // namespace

VaelRobotVacuum::VaelRobotVacuum() = default;
VaelRobotVacuum::~VaelRobotVacuum() = default;

void VaelRobotVacuum::Setup(VaelWorld& of, const RobotHome& where) {
    world = of;
    dock = where.id;
    home = std::make_unique<RobotHome>(where);
    Object().SetName("Robot of dock " + std::to_string(dock.value));
    Object().GetOrAdd<StructureMark>(dock);
    Object().GetOrAdd<VaelBrushDust>().puffsPerContact = Puffs;
    BuildBody();
    brushAngles.assign(brushes.size(), 0);
    wheelPlaces.assign(wheels.size(), {});
    Place(DVec3(home->DockPoint()), home->rotation);
}

void VaelRobotVacuum::TakeUpWork() {
    if (work) return;
    if (auto* rig = Object().Get<VaelOrveltRig>())
        work = std::make_unique<SweeperWork>(*world, *this, *home, *rig);
    else
        work = std::make_unique<RobotWork>(*world, *this, *home);
}

std::unique_ptr<VaelRobotDustMap> VaelRobotVacuum::MakeMap() const {
    return std::make_unique<VaelRobotDustMap>(
        *world, MoonPlace(DVec3(home->position), home->Ahead()), world->robots.AreaOf(dock),
        std::min(cleaningWidth * CellShare, LargestCell), bodyHeight, 1.4f * Radius(), dock);
}

/// Makes the robot's colliders. They are on the layer that ordinary rays ignore, so that these rays reach the
/// ground below the robot.
void VaelRobotVacuum::BuildBody() {
    // Robots of the same kind share their shapes.
    static std::map<std::vector<float>, std::pair<CollisionShape::Pointer, CollisionShape::Pointer>> shapes;
    std::vector<float> key{halfLength, halfWidth, bodyHeight, deckHeight, domeShare, float(footprint.size())};
    auto& [hull, dome] = shapes[key];
    if (!hull) {
        std::vector<Vec2> outline =
            footprint.size() < 3 ? Ellipse(halfWidth, halfLength, EllipseSides) : footprint;
        hull = Prism(outline, 1, Bottom, std::max(underside > 0 ? bodyHeight : Deck(), LeastHeight));
        if (Deck() < bodyHeight - 0.02f && domeShare > 0.05f)
            dome = Prism(outline, domeShare, underside > 0 ? underside : Deck() - 0.02f, bodyHeight);
    }
    body = Object().GetOrAdd<Body>();
    body->SetKinematic(true);
    auto add = [&](const char* name, const CollisionShape::Pointer& shape) -> Collider& {
        SceneObject& part = SceneObject::Create(name, &Object());
        part.SetLayer(layer::NeverHit);
        return part.Add<MeshCollider>(shape);
    };
    solid = add("Body", hull);
    if (dome) add("Raised middle", dome);
    if (underside <= 0) return;
    solid->SetTrigger(true); // doesn't collide; `RobotDrive` uses its shape to keep clear of obstacles
    for (const auto& wheel : wheels) {
        SceneObject& part = SceneObject::Create("Solid wheel", &Object());
        part.SetLayer(layer::NeverHit);
        part.SetLocalPosition(DVec3(wheel->LocalPosition()));
        part.Add<BoxCollider>(Vec3(0), Vec3(0.7f, 1.8f, 1.8f) * wheelRadius);
    }
}

void VaelRobotVacuum::Move(DVec3 position, Quat rotation, float seconds) {
    from = body->ExactPosition();
    turnFrom = body->Rotation();
    to = position;
    turnTo = rotation;
    waySeconds = seconds;
    driven = 0;
}

void VaelRobotVacuum::Glide() {
    if (driven >= waySeconds || (from == to && turnFrom == turnTo)) return;
    driven += Time::PhysicsDelta();
    float share = driven < waySeconds - 1e-4f ? driven / waySeconds : 1;
    body->MoveTo(from + (to - from) * double(share), Slerp(turnFrom, turnTo, share));
}

void VaelRobotVacuum::Place(DVec3 position, Quat rotation) {
    Object().SetPose(position, rotation);
    from = to = shownAt = position;
    turnFrom = turnTo = rotation;
    waySeconds = 0;
    // If a player stands here, lifts them on top of the robot.
    VaelWalker* player = LocalPlayer();
    if (!player || !player->Arrived() || player->Mounted() || !world->ground.Ready()) return;
    Vec3 away(player->Object().ExactPosition() - position);
    float above = Dot(away, player->Up());
    if (above > 0 && above < 1 + bodyHeight && Length(ProjectOnPlane(away, player->Up())) < Radius() + 0.3f)
        player->Teleport(player->Object().ExactPosition() + DVec3(player->Up() * (1 + bodyHeight - above)),
                         false);
}

/// Returns how the robot's surface moves at a point, so that players on it keep their place even while it
/// turns.
Vec3 VaelRobotVacuum::VelocityAt(Vec3 point) const {
    auto* rig = Object().Get<VaelOrveltRig>();
    Vec3 pad = rig ? rig->PadVelocity(point) : Vec3(0);
    if (waySeconds <= 0) return pad;
    Vec3 off(DVec3(point) - from);
    return pad + (Vec3(to - from) + turnTo * (Inverse(turnFrom) * off) - off) / waySeconds;
}

// Its moving parts, sounds and dust

void VaelRobotVacuum::Update() {
    if (!world) return; // only a model, as in the `gallery` program
    DVec3 here = Object().ExactPosition();
    float metres = Dot(Vec3(here - std::exchange(shownAt, here)), Object().ForwardAxis());
    if (world->ground.DistanceFromView(Vec3(here)) > Animated) return;
    float seconds = Time::Delta();
    Hum(seconds > 0 && std::abs(metres) < Jump ? std::abs(metres) / seconds : 0);
    TurnWheels();
    brushSpin = MoveTowards(brushSpin, cleaning ? 1 : 0, SpinUp * seconds);
    for (size_t i = 0; brushSpin > 0 && i < brushes.size(); i++) {
        float direction = i < brushDirections.size() ? brushDirections[i] : 1;
        brushAngles[i] = FloorMod(brushAngles[i] + brushSpin * direction * brushRpm * 6 * seconds, 360.0f);
        if (brushes[i]) brushes[i]->SetLocalRotation(AxisTurn(Up, brushAngles[i]));
    }
    if (!dustFill) return;
    StorageId bin = StorageId::Robot(dock);
    float fill =
        Clamp01(float(world->storages.Kilograms(bin) / std::max(world->storages.Capacity(bin), 0.001)));
    if (shownFill >= 0) fill = Lerp(shownFill, fill, Ease(FillRate, seconds));
    if (std::abs(fill - shownFill) < 1e-4f) return;
    shownFill = fill;
    dustFill->SetActive(fill > LeastFill);
    dustFill->SetLocalScale({1, std::max(0.001f, fill / dustModelledFraction), 1});
}

/// The robot hums while it drives or brushes, higher the faster it is.
void VaelRobotVacuum::Hum(float speed) {
    if (!hum) {
        std::shared_ptr<VaelAudioLibrary> sounds = VaelOneShot::Library();
        if (speed <= 0 || !sounds || !sounds->robotHum) return;
        hum = Object().Add<AudioSource>();
        VaelOneShot::Configure(*hum, 0, HumReach);
        hum->SetClip(sounds->robotHum);
        hum->loop = true;
    }
    float drives = Clamp01(speed / travelSpeed), wanted = std::max(drives, cleaning ? 0.6f : 0);
    hum->volume = MoveTowards(hum->volume, wanted * HumVolume * VaelUserSettings::Current().effectsVolume,
                              HumFade * Time::Delta());
    hum->pitch = Lerp(hum->pitch, Lerp(LowestPitch, HighestPitch, drives), Ease(FillRate, Time::Delta()));
    VaelOneShot::Hum(*hum, hum->volume > 0);
}

void VaelRobotVacuum::PlayDocked() {
    if (auto sounds = VaelOneShot::Library())
        VaelOneShot::Play(sounds->robotDock, Object().ExactPosition(), DockVolume, 1, HumReach);
}

/// Turns each wheel as far as it has rolled. While the robot turns on the spot, its left and right wheels
/// turn in opposite directions.
void VaelRobotVacuum::TurnWheels() {
    for (size_t i = 0; i < wheels.size(); i++) {
        if (!wheels[i]) continue;
        DVec3 here = wheels[i]->ExactPosition();
        float metres = Dot(Vec3(here - std::exchange(wheelPlaces[i], here)), Object().ForwardAxis());
        if (metres == 0 || std::abs(metres) >= Jump) continue;
        Quat turn = AxisTurn(Right, metres / wheelRadius * RadiansToDegrees);
        wheels[i]->SetLocalRotation(Normalize(wheels[i]->LocalRotation() * turn));
    }
}

void VaelRobotVacuum::Puff(const CrewStroke& strip) const {
    Object().Get<VaelBrushDust>()->EmitContact(strip.to, Normalize(strip.to), strip.toRight, strip.push,
                                               strip.width, strip.depth);
}
