#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "engine/core/Time.h"
#include "engine/graphics/Renderer.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Text.h"
#include "play/culling/VaelInteriorLit.h"
#include "play/vehicles/view/VaelVehicleAudio.h"
#include "play/vehicles/view/VaelVehicleLights.h"
#include "play/vehicles/view/VaelVehicleTracks.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"

namespace {

// Shares of their full speed that the brushes gain per second when they start, and lose when they stop.
constexpr float BrushStart = 3.4f, BrushStop = 1.8f;
// The brushes' full speed in degrees per second, and the rollers' share of it.
constexpr float BrushTurn = 900, RollerShare = 0.6f;
constexpr float FrontSteer = 26; // degrees at full steering, for front wheels that aren't in `wheelSteer`
// The body takes about `SwaySeconds` to tilt, and bobs up and down by at most `Bob` metres.
constexpr float SwaySeconds = 0.16f, Bob = 0.006f;
constexpr float SpeedGap = 0.016f; // seconds at least between two readings of the speed

float Turned(float degrees, float by) { return FloorMod(degrees + by, 360.0f); }

} // namespace

void VaelAuthoredVehicleView::ComeAlive(VaelWorld& world, int kind) {
    row = kind;
    SetUp();
    Object().GetOrAdd<VaelVehicleLights>();
    Object().GetOrAdd<VaelVehicleTracks>().world = world;
    Object().GetOrAdd<VaelVehicleAudio>();
    VaelInteriorLit::Track(Object());
}

Vec3 VaelAuthoredVehicleView::WheelRest(int wheel) const {
    return wheelRests.empty() ? wheels[size_t(wheel)]->LocalPosition() : wheelRests[size_t(wheel)].position;
}

void VaelAuthoredVehicleView::SetUp() {
    if (suspension) return;
    suspension = SceneObject::Create("Sprung visual assembly", &Object());
    auto rest = [](const SceneObject* part) {
        return part ? Rest{part->LocalPosition(), part->LocalRotation()} : Rest{Vec3(0), Quat(1, 0, 0, 0)};
    };
    auto carry = [&](SceneObject* part) {
        if (part) part->SetParent(suspension, Keep::WorldPose);
        return rest(part);
    };
    for (auto& wheel : wheels) wheelRests.push_back(rest(wheel));
    for (auto& axle : axles) axleRests.push_back(rest(axle));
    carry(Object().Find("Body"));
    for (auto& brush : brushes) brushRests.push_back(carry(brush));
    for (auto& roller : rollers) rollerRests.push_back(carry(roller));
    steeringRest = carry(steeringWheel);
    carry(dustVolume);
    surfaceRest = carry(dustSurface);
    if (readout) carry(&readout->Object());
    spins.resize(wheels.size());

    if (driveShaft && driveShaftFront && driveShaftRear) {
        shaftRest = rest(driveShaft);
        shaftWay = driveShaftRear->LocalPosition() - driveShaftFront->LocalPosition();
    }
    SetUpSeat();
    for (VehicleHose& hose : hoses) {
        carry(hose.part);
        hose.SetUp();
    }
}

/// Lets a driver who is seen sitting sway with the body, with their hands on the steering wheel. The grips of
/// a vehicle that is pushed sway with its body, too.
void VaelAuthoredVehicleView::SetUpSeat() {
    if (Seated()) {
        driverAnchor->SetParent(suspension, Keep::WorldPose);
        auto grip = [&](const char* name, Vec3 at) {
            SceneObject& made = SceneObject::Create(name, suspension);
            made.SetLocalPosition(DVec3(at));
            return &made;
        };
        Vec3 right = steeringGrip, left(2 * seatedHip.x - right.x, right.y, right.z);
        leftGrip = grip("Left steering grip", left);
        rightGrip = grip("Right steering grip", right);
    }
    for (SceneObject* grip : {leftGrip.Get(), rightGrip.Get()}) {
        if (grip) grip->SetParent(Seated() && steeringWheel ? steeringWheel : suspension, Keep::WorldPose);
    }
}

void VaelAuthoredVehicleView::Update() {
    ShowFill();
    if (AtRest()) return;
    TurnWheels();
    JoinAxles();
    TurnBrushes();
    Sway();
}

bool VaelAuthoredVehicleView::AtRest() const {
    float moving = Length(motion.velocity) + std::abs(motion.turnRate) + std::abs(motion.steering);
    return moving < 1e-3f && !motion.driven && !motion.cleaning && brushSpeed == 0 &&
           std::abs(pitch) + std::abs(roll) + std::abs(speedBefore) < 1e-2f;
}

void VaelAuthoredVehicleView::TurnWheels() {
    float yaw = motion.turnRate * DegreesToRadians;
    for (size_t i = 0; i < wheels.size(); i++) {
        SceneObject* wheel = wheels[i];
        if (!wheel) continue;
        const Rest& rest = wheelRests[i];
        float way = (motion.speed - yaw * rest.position.x) * Time::Delta();
        spins[i] = Turned(spins[i], way / std::max(wheelRadius, 0.01f) * RadiansToDegrees);
        bool front = wheel->Name().find("Front") != std::string::npos;
        float steer = i < wheelSteer.size() ? wheelSteer[i] : front ? FrontSteer : 0;
        float travel = rigid || i >= motion.travel.size() ? 0 : motion.travel[i];
        wheel->SetLocalPose(DVec3(rest.position + Up * travel), AxisTurn(Up, steer * motion.steering) *
                                                                    rest.rotation *
                                                                    AxisTurn(Right, spins[i]));
    }
    if (steeringWheel)
        steeringWheel->SetLocalRotation(AxisTurn(steeringAxis, steeringTurn * motion.steering) *
                                        steeringRest.rotation);
}

void VaelAuthoredVehicleView::JoinAxles() {
    for (size_t i = 0; i < axles.size() && i < axleWheels.size(); i++) {
        auto a = size_t(axleWheels[i].x), b = size_t(axleWheels[i].y);
        if (!axles[i] || a >= wheels.size() || b >= wheels.size() || !wheels[a] || !wheels[b]) continue;
        Vec3 from = wheels[a]->LocalPosition(), to = wheels[b]->LocalPosition(),
             restFrom = wheelRests[a].position, restTo = wheelRests[b].position;
        float lift = (from.y - restFrom.y + to.y - restTo.y) / 2;
        axles[i]->SetLocalPose(DVec3(axleRests[i].position + Up * lift),
                               FromTo(restTo - restFrom, to - from) * axleRests[i].rotation);
    }
    if (shaftWay == Vec3(0) || axles.empty()) return;
    Vec3 front = axles.front()->LocalPosition(), rear = axles.back()->LocalPosition(), way = rear - front;
    driveShaft->SetLocalPose(DVec3((front + rear) / 2.0f), FromTo(shaftWay, way) * shaftRest.rotation,
                             {1, 1, Length(way) / Length(shaftWay)});
}

void VaelAuthoredVehicleView::TurnBrushes() {
    brushSpeed = MoveTowards(brushSpeed, motion.cleaning ? 1 : 0,
                             (motion.cleaning ? BrushStart : BrushStop) * Time::Delta());
    if (brushSpeed == 0) {
        for (VehicleHose& hose : hoses) hose.Relax();
        return;
    }
    brushTurn = Turned(brushTurn, brushSpeed * BrushTurn * Time::Delta());
    pumped += brushSpeed * Time::Delta();
    for (size_t i = 0; i < brushes.size(); i++) // neighbours turn in opposite directions
        brushes[i]->SetLocalRotation(brushRests[i].rotation * AxisTurn(Up, i % 2 ? -brushTurn : brushTurn));
    for (size_t i = 0; i < rollers.size(); i++)
        rollers[i]->SetLocalRotation(rollerRests[i].rotation * AxisTurn(Right, rollerTurn));
    rollerTurn = Turned(rollerTurn, brushSpeed * BrushTurn * RollerShare * Time::Delta());
    for (VehicleHose& hose : hoses) hose.Pump(brushSpeed, pumped);
}

/// The body dips its nose when braking, leans into bends, and bobs slightly while driving.
void VaelAuthoredVehicleView::Sway() {
    float seconds = Time::Delta();
    if (rigid || seconds <= 0) return;
    // The speed changes in physics steps, and on fast displays most frames have none.
    sinceSpeed += seconds;
    if (sinceSpeed >= SpeedGap) {
        faster = (motion.speed - speedBefore) / sinceSpeed;
        speedBefore = motion.speed;
        sinceSpeed = 0;
    }
    travelled += std::abs(motion.speed) * seconds * 5;
    float yaw = motion.turnRate * DegreesToRadians;
    float nod = Clamp(-Clamp(faster, -12.0f, 8.0f) * (Heavy() ? 0.3f : 0.15f), -2.4f, 3.2f),
          lean = Clamp(-yaw * motion.speed * (Heavy() ? 0.7f : 0.3f), -2.0f, 2.0f);
    pitch = SmoothDamp(pitch, nod, pitchSpeed, SwaySeconds, seconds, 100);
    roll = SmoothDamp(roll, lean, rollSpeed, SwaySeconds, seconds, 100);
    float bob = std::min(std::abs(motion.speed), 1.0f) * std::sin(travelled) * Bob;
    suspension->SetLocalPose(DVec3(0, double(bob), 0), Euler({pitch, 0, roll}));
}

void VaelAuthoredVehicleView::ShowFill() {
    if (!dustVolume || !dustSurface) return;
    float fill = Clamp01(motion.fill);
    bool any = fill > 0.001f;
    // Ties the dust's pattern to the vehicle, so that it doesn't slide while the vehicle moves.
    if (any) {
        Mat4 space = Inverse(Body().WorldMatrix());
        for (SceneObject* part : {dustVolume.Get(), dustSurface.Get()}) {
            auto* renderer = part->Get<Renderer>();
            if (!renderer) continue;
            renderer->values.Set("_DustSpace", space);
            renderer->values.Set("_DustMapping", 1.0f);
        }
    }
    if (fill == shownFill) return;
    shownFill = fill;
    dustVolume->SetActive(any);
    dustSurface->SetActive(any);
    dustVolume->SetLocalScale({1, std::max(fill, 0.001f), 1});
    dustSurface->SetLocalPosition(DVec3(surfaceRest.position - Up * (dustHeight * (1 - fill))));
    if (readout) readout->SetText(VaelLoc::F("{0}%", int(fill * 100)));
}
