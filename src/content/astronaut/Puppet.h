#pragma once
#include "content/astronaut/model/AstronautBody.h"
#include "engine/animation/Clip.h"

#include <functional>

/// A pose of the astronaut, described by where the feet are and how the arms are held. Lengths are in metres,
/// angles in degrees, and turns are Euler angles. All members are floats or made of floats, so that `Eased`
/// can blend them one by one.
struct Stance {
    Vec3 hips{0}; ///< offset from their place in the sculpted pose
    Vec3 hipsTurn{0};
    Vec3 back{0}; ///< turn of the chest relative to the hips
    Vec3 look{0}; ///< turn of the head relative to the chest

    struct Leg {
        Vec3 foot{0}; ///< offset of the ankle from its place in the sculpted pose; x points outwards
        float pitch = 0, yaw = 8; ///< how far the foot points down; how far outwards
        float toes = 0;           ///< how far the toes bend up
        float knee = 0;           ///< how far the knee turns outwards, beyond what `yaw` causes
    } right, left;

    struct Arm {
        float forward = 4, aside = 17; ///< how far the upper arm is raised; 0 hangs down
        float elbow = 18;              ///< how far the elbow is bent
        float turn = 0;                ///< way in which a hanging arm's elbow bends: 0 forwards, 90 inwards
        Vec3 hand{0};                  ///< turn relative to the forearm; the left hand mirrors it
        /// The wrist's place relative to the shoulder joint, along the chest's axes; x points outwards.
        /// Overrides the angles of upper arm and elbow unless it is zero.
        Vec3 reach{0};
    } rightArm, leftArm;
};

/// Returns a leg with its foot on the ground, `ahead` metres in front of its place in the sculpted pose. With
/// a positive pitch the foot rolls over its ball, with a negative one over its heel.
Stance::Leg Planted(float ahead, float pitch = 0);

struct StanceKey {
    float seconds;
    Stance stance;
};
/// Returns the pose at this time, blended smoothly between the keys, which must be in order of time. Between
/// two keys with the same pose the astronaut holds still.
Stance Eased(const std::vector<StanceKey>& keys, float seconds);

/// Makes a clip for the astronaut's skeleton from the poses that `at` returns.
std::shared_ptr<const Clip> Film(std::string name, float seconds, bool loops,
                                 const std::function<Stance(float seconds)>& at);
