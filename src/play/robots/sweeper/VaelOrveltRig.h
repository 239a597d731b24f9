#pragma once
#include "play/robots/sweeper/SweeperHose.h"
#include "play/robots/sweeper/VaelLaunchCapsule.h"
#include "play/robots/sweeper/VaelOrveltMotion.h"
#include "world/capsules/WorldCatchers.h"

#include <memory>

class VaelRobotVacuum;
class VaelWorld;

/// The parts that only the big sweeper has: a sprung body, pads on hoses that sweep under it, and the capsule
/// that it fires. It shows what the robot does, but doesn't drive it. On the model's root; metres and
/// degrees.
class VaelOrveltRig final : public Component {
    COMPONENT(VaelOrveltRig);

public:
    static constexpr float DoorSeconds = 0.8f; ///< in which the launcher's doors open or close

    // The model sets these, except for the axes and angles of the doors
    Ref<SceneObject> body;
    Vec3 bodyRest{0};
    Ref<SceneObject> doorLeft, doorRight;
    Vec3 doorAxisLeft{0, 0, 1}, doorAxisRight{0, 0, 1};
    float doorOpenLeft = 118, doorOpenRight = -118;
    std::vector<Ref<SceneObject>> pads; ///< their origins are at their bottoms
    std::vector<Vec3> padRest;
    /// The control points of each pad's hose at rest.
    std::vector<std::array<Vec3, SweeperHose::Controls>> hoses;
    std::vector<Ref<SceneObject>> hoseBones; ///< one hose after the other
    std::shared_ptr<const VaelOrveltMotion> motion;
    float padSize = 0.88f, padHeight = 0.3f;

    Ref<VaelLaunchCapsule> boreCapsule;
    Vec3 seat{0}, raised{0}; ///< where the capsule stands in the body, and where it leaves

    // For the robot
    bool PadsDown() const { return work >= 1; }
    /// How fast it may drive while it sweeps; 0 until all pads are down.
    float SweepSpeed() const { return PadsDown() ? motion->Speed(track) : 0; }
    float PadCleanSize() const { return padSize + 0.04f; }
    Vec3 PadPoint(size_t pad) const { return pads[pad]->Position(); }
    Vec3 PadRight(size_t pad) const { return pads[pad]->RightAxis(); }
    /// How the pad below a point moves relative to the sweeper, for players who stand on it. Zero if there is
    /// no pad.
    Vec3 PadVelocity(Vec3 point) const;
    /// Where its capsules leave the launcher.
    Vec3 Muzzle() const { return body->PointToWorld(raised); }

    void Update();

private:
    /// Offset and speed of the body along or about one axis. It swings towards a goal.
    struct Swing {
        float at = 0, speed = 0;
        void Step(float goal, float pull, float damping, float seconds);
    };
    struct Pad {
        float ground = 0; ///< metres from its rest up to the ground
        Vec2 last{0};     ///< its offset in the last frame
        Vec3 velocity{0}; ///< relative to the sweeper
    };

    bool Begin();
    void Sweep(float seconds);
    void MovePads(float seconds);
    void FollowWheels(float seconds);
    float GroundUnder(Vec3 local) const;
    void MoveBody(float seconds);
    void MoveLauncher(float seconds);
    void MoveHoses();
    void Recoil(const WorldCatchers::Shot& shot);

    Ref<VaelWorld> world;
    Ref<VaelRobotVacuum> robot;
    float work = 0; ///< 0 while the pads rest, 1 while they sweep
    float track = 0, lift = 0, bob = 0;
    double clock = 0;                        ///< seconds since it appeared
    Vec3 lastPlace{0}, velocity{0}, pull{0}; ///< `pull`: the sweeper's acceleration, in its own space
    std::vector<Pad> padStates;
    std::vector<Vec3> wheelRest;
    std::vector<float> wheelGround;
    Swing aside, up, ahead, pitch, roll, yaw;
    std::vector<Vec3> restWays; ///< directions of the hoses' bones at rest
    float door = 0, rise = 0;   ///< the doors: 0 shut, 1 open; the capsule: 0 seated, 1 raised
    double nextGauge = 0;
};
