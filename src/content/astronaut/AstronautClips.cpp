#include "content/astronaut/AstronautClips.h"
#include "content/astronaut/Puppet.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "play/player/body/AstronautMotions.h"

namespace {

/// The moments and speeds that the clips must match.
const AstronautMotions& Timing() {
    static const AstronautMotions timing;
    return timing;
}

float Wave(float turns) { return std::sin(turns * 2 * Pi); }

// Standing: the astronaut breathes, shifts their weight and looks about

constexpr float IdleSeconds = 8;

Stance Idle(float seconds) {
    float t = seconds / IdleSeconds, breath = Wave(2 * t), sway = Wave(t);
    Stance stance;
    stance.hips = {0.014f * sway, -0.008f, -0.004f * breath};
    stance.hipsTurn = {0, 1.5f * sway, 1.2f * sway};
    stance.back = {1.5f - 0.9f * breath, -1 * sway, -2.0f * sway};
    stance.look = {1.5f + 0.8f * breath, 9 * Wave(t + 0.1f) * std::abs(Wave(t + 0.1f)), 0};
    stance.rightArm.forward += 1.2f * breath;
    stance.leftArm.forward += 1.2f * breath + 1;
    stance.rightArm.aside -= 1.0f * breath;
    stance.leftArm.aside -= 1.0f * breath;
    stance.right.foot.z = -0.02f;
    stance.left.foot.z = 0.03f;
    return stance;
}

// Walking: long, floating strides, as people make where they weigh little

constexpr float WalkSeconds = 1.16f;
// Where a foot comes down and where it leaves the ground, in metres ahead of its place in the sculpted pose
constexpr float StepFrom = 0.31f, StepTo = -0.4f;

Stance::Leg WalkingLeg(float phase) {
    phase = FloorMod(phase, 1.0f);
    // The share of a stride that the foot spends on the ground.
    const float down = (StepFrom - StepTo) / (Timing().walkStrideSpeed * WalkSeconds);
    if (phase < down) {
        float t = phase / down;
        float roll = Lerp(-14, 0, t / 0.25f) + 42 * Smoothstep(0.45f, 1, t);
        return Planted(Lerp(StepFrom, StepTo, t), roll);
    }
    Stance behind, folded, passing, reaching, landing;
    behind.right = Planted(StepTo, 42);
    folded.right = {.foot = {0, 0.3f, -0.42f}, .pitch = 62, .toes = 12};
    passing.right = {.foot = {0.01f, 0.27f, 0.02f}, .pitch = 22};
    reaching.right = {.foot = {0, 0.14f, 0.36f}, .pitch = -14};
    landing.right = Planted(StepFrom, -14);
    float swing = 1 - down;
    static const std::vector<StanceKey> keys = {
        {down - 0.02f, behind},           {down, behind},
        {down + swing * 0.26f, folded},   {down + swing * 0.58f, passing},
        {down + swing * 0.85f, reaching}, {1, landing}};
    return Eased(keys, phase).right;
}

Stance Walk(float seconds) {
    float t = seconds / WalkSeconds; // at 0 the right foot comes down
    float step = Wave(2 * t - 0.28f), swing = std::cos(2 * Pi * (t - 0.05f));
    Stance stance;
    stance.right = WalkingLeg(t);
    stance.left = WalkingLeg(t + 0.5f);
    stance.hips = {0.012f * Wave(t + 0.2f), -0.062f + 0.032f * step, 0};
    stance.hipsTurn = {7, -7 * swing, 1.5f * Wave(t + 0.2f)};
    stance.back = {5 + 1.5f * step, 13 * swing, -1.5f * Wave(t + 0.2f)};
    stance.look = {-7, -6 * swing, 0};
    stance.rightArm = {.forward = -2 - 27 * swing, .aside = 19, .elbow = 48 - 14 * swing, .turn = 22};
    stance.leftArm = {.forward = -2 + 27 * swing, .aside = 19, .elbow = 48 + 14 * swing, .turn = 22};
    return stance;
}

// Jumping: crouch, float, and catch the landing with the knees

constexpr float JumpSeconds = 4.3f;

Stance Jump(float seconds) {
    Stance stand = Idle(0), crouch, leave, rise, top, fall, touch, catching;
    crouch.hips = {0, -0.2f, -0.06f};
    crouch.hipsTurn = {18, 0, 0};
    crouch.back = {12, 0, 0};
    crouch.look = {-20, 0, 0};
    crouch.rightArm = crouch.leftArm = {.forward = -38, .aside = 22, .elbow = 24};
    leave.hips = {0, 0.05f, 0.02f};
    leave.hipsTurn = {4, 0, 0};
    leave.back = {-4, 0, 0};
    leave.right = Planted(-0.02f, 30);
    leave.left = Planted(0.02f, 30);
    leave.rightArm = leave.leftArm = {.forward = 34, .aside = 28, .elbow = 40};
    rise = leave;
    rise.right = {.foot = {0, 0.09f, -0.16f}, .pitch = 38};
    rise.left = {.foot = {0, 0.15f, 0.04f}, .pitch = 24};
    rise.rightArm = rise.leftArm = {.forward = 26, .aside = 46, .elbow = 42};
    top.hipsTurn = {6, 0, 0};
    top.back = {6, 0, 0};
    top.look = {4, 0, 0};
    top.right = {.foot = {0.02f, 0.17f, -0.13f}, .pitch = 30};
    top.left = {.foot = {0.02f, 0.27f, 0.14f}, .pitch = 10};
    top.rightArm = top.leftArm = {.forward = 12, .aside = 56, .elbow = 38};
    fall = top;
    fall.look = {12, 0, 0};
    fall.right = {.foot = {0, 0.05f, 0.0f}, .pitch = 8};
    fall.left = {.foot = {0, 0.07f, 0.09f}, .pitch = 2};
    fall.rightArm = fall.leftArm = {.forward = 10, .aside = 48, .elbow = 30};
    touch = fall;
    touch.hips = {0, -0.02f, 0};
    touch.right = Planted(-0.03f);
    touch.left = Planted(0.05f);
    catching = touch;
    catching.hips = {0, -0.19f, -0.05f};
    catching.hipsTurn = {16, 0, 0};
    catching.back = {12, 0, 0};
    catching.look = {-14, 0, 0};
    catching.rightArm = catching.leftArm = {.forward = 6, .aside = 34, .elbow = 46};

    const std::vector<StanceKey> keys = {
        {0, stand},          {0.62f, crouch}, {Timing().jumpTakeoffTime, leave},   {1.4f, rise},
        {2.2f, top},         {3.0f, fall},    {Timing().jumpTouchdownTime, touch}, {3.55f, catching},
        {JumpSeconds, stand}};
    return Eased(keys, seconds);
}

// Cleaning. The arms follow the tool; the rest of the astronaut moves with it.

constexpr float SweepSeconds = 1.7f, ScrubSeconds = 0.85f;

Stance Sweep(float seconds) {
    // Where the tool is in its stroke: −1 at the left, 1 at the right. The hips follow a little later.
    float swing = Wave(seconds / SweepSeconds), late = Wave(seconds / SweepSeconds - 0.06f);
    Stance stance;
    stance.right = Planted(-0.14f);
    stance.left = Planted(0.17f);
    stance.right.yaw = 28;
    stance.right.foot.x = 0.05f;
    stance.left.yaw = 4;
    stance.left.foot.x = 0.03f;
    stance.hips = {0.03f * late, -0.075f - 0.008f * std::abs(swing), 0.01f};
    stance.hipsTurn = {6, 4 + 5 * late, -1.5f * late};
    stance.back = {13, 7 * swing, 0};
    stance.look = {9, 5 * swing, 0};
    stance.rightArm = {.forward = 30, .aside = 20, .elbow = 40, .turn = 30};
    stance.leftArm = {.forward = 40, .aside = 14, .elbow = 50, .turn = 40};
    return stance;
}

Stance Kneel(float seconds) {
    float ahead = std::cos(seconds / ScrubSeconds * 2 * Pi), aside = Wave(seconds / ScrubSeconds);
    Stance stance;
    // On both knees, sitting back a little; the left hand rests on the thigh.
    stance.right =
        stance.left = {.foot = {0.02f, -0.035f, -0.3f}, .pitch = 68, .yaw = 4, .toes = 62, .knee = 12};
    stance.hips = {0.012f * aside, -0.485f, -0.12f + 0.012f * ahead};
    stance.hipsTurn = {24, -6, 0};
    stance.back = {22 + 1.5f * ahead, -8 + 2 * aside, -2};
    stance.look = {-12, 8, 0};
    stance.rightArm = {.forward = 70, .aside = 20, .elbow = 20};
    stance.leftArm = {.forward = 24, .aside = 26, .elbow = 62, .turn = 35};
    return stance;
}

// Climbing: two rungs of a ladder in a cycle

constexpr float ClimbSeconds = 1;

Stance Climb(float seconds) {
    const float rise = Timing().climbRiseSpeed * ClimbSeconds;
    // Returns the height of a hand or foot above the middle of its path. It holds on to the ladder for most
    // of the cycle.
    auto height = [&](float phase) {
        constexpr float Holds = 0.64f;
        phase = FloorMod(phase, 1.0f);
        return phase < Holds
                   ? rise * (Holds / 2 - phase)
                   : Lerp(-rise * Holds / 2, rise * Holds / 2, Smoothstep((phase - Holds) / (1 - Holds)));
    };
    // How far a hand or foot is off the ladder, from 0 to 1: it lets go only to move up.
    auto lifted = [&](float phase) {
        phase = FloorMod(phase, 1.0f);
        return phase < 0.64f ? 0 : std::sin((phase - 0.64f) / 0.36f * Pi);
    };
    float t = seconds / ClimbSeconds;
    auto leg = [&](float phase) {
        return Stance::Leg{.foot = {-0.03f, 0.24f + height(phase), 0.17f - 0.07f * lifted(phase)},
                           .pitch = -4 + 16 * lifted(phase),
                           .yaw = 5,
                           .knee = 14};
    };
    auto arm = [&](float phase) {
        return Stance::Arm{.reach = {-0.04f, 0.1f + height(phase), 0.4f - 0.06f * lifted(phase)}};
    };
    Stance stance;
    stance.right = leg(t);
    stance.left = leg(t + 0.5f);
    stance.rightArm = arm(t + 0.5f);
    stance.leftArm = arm(t);
    stance.hips = {0.02f * Wave(t + 0.1f), 0, -0.07f};
    stance.hipsTurn = {4, 0, 3 * Wave(t + 0.1f)};
    stance.back = {4, 0, -4 * Wave(t + 0.1f)};
    stance.look = {-16, 0, 0};
    return stance;
}

} // namespace

void RegisterAstronautClips() {
    Resources::Register<AstronautMotions>("Vael/Astronaut", [] {
        AstronautMotions motions = Timing();
        motions.idle = Film("idle", IdleSeconds, true, Idle);
        motions.walk = Film("walk", WalkSeconds, true, Walk);
        motions.jump = Film("jump", JumpSeconds, false, Jump);
        motions.sweep = Film("sweep", SweepSeconds, true, Sweep);
        motions.kneel = Film("kneel", ScrubSeconds, true, Kneel);
        motions.climb = Film("climb", ClimbSeconds, true, Climb);
        return std::make_shared<AstronautMotions>(std::move(motions));
    });
}
