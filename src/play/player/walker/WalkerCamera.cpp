#include "play/player/walker/WalkerCamera.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/culling/VaelInteriorLit.h"
#include "play/player/walker/VaelWalker.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {

// Metres and degrees, unless stated otherwise

// The third-person camera keeps this distance from a point which lies `ThirdPersonFocus` above the player's
// middle.
constexpr float ThirdPersonDistance = 4.5f, ThirdPersonFocus = 0.5f;
// The camera of a resting player: distance, pitch at first, highest pitch, and how far it turns to each side.
constexpr float RestDistance = 2.6f, RestPitch = 15, HighestRest = 35, WidestRest = 75;
constexpr float HighestLook = 85;                   // pitch of the first person, up and down
constexpr float LowestOrbit = 5, HighestOrbit = 65; // pitch of the third person's camera
// The camera of the survey view is above and behind the player, and looks at a point ahead of them.
constexpr float SurveyHeight = 100, SurveyBack = 115, SurveyAhead = 65;
constexpr float SurveyClearance = 20;     // metres that the survey view's camera keeps above hills
constexpr float OverviewDistance = 3.25f; // from the moon's centre, in radii of the moon
constexpr float CloseUpHeight = 1.5f, CloseUpNearest = 1.3f, CloseUpFarthest = 3.2f, CloseUpPitch = 4;
// How far the player stands to the side of a close-up, as a share of half the picture's width: the look
// editor needs the room beside them.
constexpr float CloseUpAside = 0.38f;
constexpr float NearlyAtEyes = 1.2f;
constexpr float OrbitRate = 4; // per second, of the camera returning to its full distance
// How far the eyes may lag behind a step, and the rate per second at which they catch up.
constexpr float MostSunk = 0.65f, RiseRate = 12;
constexpr float BlendSeconds = 0.5f;
// Seconds that must have passed since the last change to or from a map view before the camera flies again
constexpr double FliesAfter = 1.5;
constexpr float BlendArrives = 0.6f; // metres from the eyes at which a blend into them ends

float HalfView(const Camera& camera) { return std::tan(camera.fieldOfView / 2 * DegreesToRadians); }

/// Returns a heading that is tilted down by `pitch` degrees.
Vec3 Along(Vec3 heading, Vec3 up, float pitch) {
    float angle = pitch * DegreesToRadians;
    return heading * std::cos(angle) - up * std::sin(angle);
}

} // namespace

void WalkerCamera::Tilt(float degrees) {
    if (walker.Resting())
        pitch = Clamp(pitch + degrees, 0.0f, HighestRest);
    else if (view == WalkerView::FirstPerson)
        pitch = Clamp(pitch + degrees, -HighestLook, HighestLook);
    else
        thirdPersonPitch = Clamp(thirdPersonPitch + degrees, LowestOrbit, HighestOrbit);
}

void WalkerCamera::CycleView() {
    view = view == WalkerView::FirstPerson       ? WalkerView::ThirdPersonBack
           : view == WalkerView::ThirdPersonBack ? WalkerView::ThirdPersonFront
                                                 : WalkerView::FirstPerson;
    Cut();
}

void WalkerCamera::Cut() {
    sunk = 0;
    orbit = ThirdPersonDistance;
    lastPosition = walker.Object().ExactPosition();
    survey = overview = false;
    blend = 1;
}

void WalkerCamera::CycleMapView() {
    BlendMapView();
    bool nothing = !MapView();
    overview = survey;
    survey = nothing;
}

void WalkerCamera::SwitchMapView() {
    BlendMapView();
    overview = survey;
    survey = !survey;
}

void WalkerCamera::CloseMapView() {
    if (!MapView()) return;
    BlendMapView();
    survey = overview = false;
}

/// Like `StartBlend`, but changes the view at once if the player is in a room, or has just changed it. On its
/// way through the roof, or up and down in quick succession, the camera would see light and dark surfaces
/// flash past, more than three within a second. That can cause epileptic seizures.
void WalkerCamera::BlendMapView() {
    StartBlend();
    double now = Time::Unscaled();
    bool again = now - std::exchange(mapViewChanged, now) < FliesAfter;
    if (again || VaelInteriorLit::RoomAt(walker.Object().ExactPosition()) != VaelInteriorLit::Room::None)
        blend = 1;
}

void WalkerCamera::BeginCloseUp(Vec3 facing) {
    if (closeUp || walker.Mounted() || !walker.viewCamera) return;
    normalView = view;
    normalHeading = walker.heading;
    normalPitch = thirdPersonPitch;
    StartBlend();
    survey = overview = false;
    closeUp = true;
    view = WalkerView::ThirdPersonFront;
    thirdPersonPitch = CloseUpPitch;
    walker.TurnTo(facing);
}

void WalkerCamera::EndCloseUp() {
    if (!closeUp) return;
    StartBlend();
    closeUp = false;
    view = normalView;
    walker.heading = normalHeading;
    thirdPersonPitch = normalPitch;
}

bool WalkerCamera::AtEyes() const {
    return walker.viewCamera && walker.world &&
           Distance(walker.viewCamera->Object().ExactPosition(), FirstPerson().position) <
               double(NearlyAtEyes);
}

void WalkerCamera::Place() {
    Camera* camera = walker.viewCamera;
    if (!camera) return;
    SoftenSteps();
    if (walker.Mounted() && !MapView()) {
        auto [position, rotation] =
            walker.SeatedFirstPerson() ? walker.seat.FirstPerson() : walker.seat.Behind();
        blend = 1;
        camera->nearPlane = Eye().nearPlane;
        camera->Object().SetPose(position, rotation);
        return;
    }
    Eye eye = Blend(survey                            ? Survey()
                    : overview                        ? Overview()
                    : walker.Resting()                ? Bedside()
                    : view == WalkerView::FirstPerson ? FirstPerson()
                                                      : ThirdPerson());
    camera->nearPlane = eye.nearPlane;
    camera->Object().SetPose(eye.position, eye.rotation);
}

// The body climbs a step almost at once. The eyes follow it more slowly.
void WalkerCamera::SoftenSteps() {
    DVec3 position = walker.Object().ExactPosition();
    float risen = Dot(Vec3(position - lastPosition), walker.up);
    lastPosition = position;
    if (walker.motion.Stepping()) sunk = Clamp(sunk + risen, 0.0f, MostSunk);
    sunk -= sunk * Ease(RiseRate, Time::Delta());
}

DVec3 WalkerCamera::Middle() const { return walker.Object().ExactPosition() - DVec3(walker.up * sunk); }

WalkerCamera::Eye WalkerCamera::FirstPerson() const {
    Vec3 up = walker.DrawnUp();
    return {Middle() + DVec3(up * walker.eyeOffset), Look(Along(walker.HeadingAcross(up), up, pitch), up)};
}

WalkerCamera::Eye WalkerCamera::ThirdPerson() {
    Vec3 up = walker.DrawnUp(), heading = walker.HeadingAcross(up);
    float distance = ThirdPersonDistance;
    DVec3 focus = Middle();
    if (closeUp) {
        const Camera& camera = *walker.viewCamera;
        float half = HalfView(camera);
        distance = Clamp(CloseUpHeight / half, CloseUpNearest, CloseUpFarthest);
        focus += DVec3(up * 0.05f + Cross(up, heading) * (distance * CloseUpAside * half * camera.Aspect()));
    } else {
        focus += DVec3(up * ThirdPersonFocus);
    }
    Vec3 away =
        Normalize(-Along(view == WalkerView::ThirdPersonBack ? heading : -heading, up, thirdPersonPitch));
    // The camera moves in at once but out gently, so that it doesn't jump back and forth when the player
    // passes rocks.
    orbit = std::min(FreeDistance({0.22f, 0.08f, 0.1f}, focus, away, distance),
                     Lerp(orbit, distance, Ease(OrbitRate, Time::UnscaledDelta())));
    return {focus + DVec3(away * orbit), Look(-away, up)};
}

float WalkerCamera::FreeDistance(const Ball& ball, DVec3 focus, Vec3 direction, float distance) {
    RayHit hit;
    bool met = ShapeCast(QueryShape::Sphere(focus, ball.radius), direction, distance, hit, {.layers = 1});
    return met ? std::max(hit.distance - ball.gap, ball.least) : distance;
}

void WalkerCamera::BeginRest() {
    StartBlend();
    restLook = walker.heading;
    pitch = RestPitch;
}

WalkerCamera::Eye WalkerCamera::Bedside() {
    Vec3 up = walker.DrawnUp();
    float aside = SignedAngle(restLook, walker.heading, up);
    if (std::abs(aside) > WidestRest)
        walker.heading = AxisTurn(up, std::copysign(WidestRest, aside)) * restLook;
    DVec3 focus = walker.Object().ExactPosition();
    Vec3 away = Along(walker.heading, up, -pitch);
    float distance = FreeDistance({0.15f, 0.05f, 0.4f}, focus, away, RestDistance);
    return {focus + DVec3(away * distance), Look(-away, up)};
}

WalkerCamera::Eye WalkerCamera::Survey() const {
    Vec3 up = walker.DrawnUp(), heading = walker.HeadingAcross(up);
    DVec3 centre = walker.world->Object().ExactPosition(), position = walker.Object().ExactPosition();
    DVec3 from = position + DVec3(up * SurveyHeight - heading * SurveyBack) - centre;
    double lowest = walker.world->ground.MeshGround(Normalize(Vec3(from))) + SurveyClearance;
    if (Length(from) < lowest) from = Normalize(from) * lowest;
    DVec3 target = position + DVec3(heading * SurveyAhead) - centre;
    return {centre + from, Look(Vec3(target - from), up), 0.5f};
}

WalkerCamera::Eye WalkerCamera::Overview() const {
    Vec3 up = walker.DrawnUp(), heading = walker.HeadingAcross(up);
    Vec3 out = Normalize(up - heading * 0.8f);
    DVec3 centre = walker.world->Object().ExactPosition();
    return {centre + DVec3(out * (walker.world->settings.radius * OverviewDistance)), Look(-out, heading), 5};
}

void WalkerCamera::StartBlend() {
    if (!walker.viewCamera) return;
    const SceneObject& camera = walker.viewCamera->Object();
    blendFrom = {camera.ExactPosition(), camera.Rotation(), walker.viewCamera->nearPlane};
    blend = 0;
}

// The camera's distance from the player's eyes is blended on a logarithmic scale, so that the flight to the
// overview of the moon and back looks even.
WalkerCamera::Eye WalkerCamera::Blend(const Eye& target) {
    if (blend >= 1) return target;
    blend = std::min(blend + Time::UnscaledDelta() / BlendSeconds, 1.0f);
    float s = Smoothstep(blend);
    DVec3 eyes = FirstPerson().position;
    Vec3 from(blendFrom.position - eyes), to(target.position - eyes);
    float fromLength = Length(from), toLength = Length(to);
    Vec3 direction = fromLength < 0.01f ? Normalize(to)
                     : toLength < 0.01f ? from / fromLength
                                        : Slerp(from / fromLength, to / toLength, s);
    float length = std::exp(Lerp(std::log(fromLength + 1), std::log(toLength + 1), s)) - 1;

    Eye eye{eyes + DVec3(direction * length), Slerp(blendFrom.rotation, target.rotation, s), 0};
    bool intoEyes = !MapView() && view == WalkerView::FirstPerson;
    if (intoEyes && Distance(eye.position, target.position) < double(BlendArrives)) blend = 1;
    if (blend >= 1) return target;
    eye.nearPlane =
        std::exp(Lerp(std::log(std::max(blendFrom.nearPlane, 0.01f)), std::log(target.nearPlane), s));
    return eye;
}
