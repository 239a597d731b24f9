#include "play/dev/FreeCamera.h"
#include "engine/core/Time.h"
#include "engine/graphics/Environment.h"
#include "engine/input/Input.h"
#include "engine/maths/Scalar.h"
#include "rules/settings/VaelSettings.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr float LowestEye = 1.7f;          // metres above the ground
constexpr float Speed = 6, FastSpeed = 60; // m/s near the ground; higher up it grows
constexpr float DegreesPerPixel = 0.1f;
constexpr Vec3 Start{-0.024f, 1, 0.004f}; // on the floor of the spawn crater, off its middle

} // namespace

void FreeCamera::OnCreated() {
    Fly(Start, LowestEye);
    Cursor::Set({CursorLock::Locked, false});
}

void FreeCamera::Fly(Vec3 to, float metres) {
    direction = Normalize(to);
    height = metres;
    LookTo(0, 0);
}

void FreeCamera::LookTo(float yaw, float newPitch) {
    Vec3 start = Normalize(ProjectOnPlane(Forward, direction));
    ahead = AxisTurn(direction, yaw) * (LengthSquared(start) > 0 ? start : Up);
    pitch = newPitch;
}

void FreeCamera::Update() {
    const Keyboard& keys = Input::Keyboard();
    auto view = [&](Key key, float metres, float newPitch) {
        if (!keys.Pressed(key)) return;
        Fly(Start, metres);
        LookTo(0, newPitch);
    };
    view(Key::Digit1, LowestEye, 0);
    view(Key::Digit2, 10, -15);
    view(Key::Digit3, 100, -20);
    view(Key::Digit4, 1000, -35);
    view(Key::Digit5, 4200, -90);

    Vec2 turn = Input::Mouse().movement * DegreesPerPixel;
    pitch = Clamp(pitch + turn.y, -90.0f, 90.0f);
    ahead = AxisTurn(direction, turn.x) * ahead;

    auto held = [&](Key key) { return keys.Held(key) ? 1.0f : 0.0f; };
    float speed = (keys.Held(Key::LeftShift) ? FastSpeed : Speed) * (1 + height / 40) * Time::UnscaledDelta();
    Vec3 right = Cross(direction, ahead);
    Vec3 step = ahead * (held(Key::W) - held(Key::S)) + right * (held(Key::D) - held(Key::A));
    height = std::max(height + (held(Key::Space) - held(Key::LeftCtrl)) * speed, LowestEye);
    direction = Normalize(direction + step * (speed / 2000));
    ahead = Normalize(ProjectOnPlane(ahead, direction));
    Place();
}

void FreeCamera::Place() {
    VaelWorld* world = FindFirst<VaelWorld>();
    float ground = world ? world->ground.MeshGround(direction) : 2000;
    Vec3 right = Cross(direction, ahead);
    Environment::Current().up = direction;
    Object().SetPose(DVec3(direction) * double(ground + height),
                     Look(AxisTurn(right, -pitch) * ahead, direction));
}
