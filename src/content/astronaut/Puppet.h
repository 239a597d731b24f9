#pragma once
#include "content/astronaut/model/AstronautBody.h"
#include "engine/animation/Clip.h"

#include <functional>

/// The astronaut as an animator poses them: by where their feet and hands are. Lengths in metres, angles in
/// degrees, turns as `Euler` takes them. All values are floats, so that poses can be eased part by part.
struct Stance {
    Vec3 hips{0}; ///< offset from where they are when the astronaut stands
    Vec3 hipsTurn{0};
    Vec3 back{0}; ///< from the hips to the shoulders
    Vec3 look{0}; ///< from the shoulders to the head

    struct Leg {
        Vec3 foot{0};             ///< offset of the ankle from where it stands; x to the astronaut's own side
        float pitch = 0, yaw = 8; ///< toes down, toes out
        float toes = 0;           ///< bent up
        float knee = 0;           ///< turned out
    } right, left;

    struct Arm {
        float forward = 4, aside = 17; ///< of the upper arm; 0 hangs down
        float elbow = 18;              ///< bent
        float turn = 0;                ///< of the elbow's hinge, inwards
        Vec3 hand{0};                  ///< turned on the forearm, as on the right side
        /// The wrist's place from the shoulder, along the chest's axes, x to the astronaut's own side. Zero
        /// leaves it where the angles put it.
        Vec3 reach{0};
    } rightArm, leftArm;
};

/// A leg with its sole on the ground; the sole's middle is `ahead` metres in front of where the astronaut
/// stands. With a pitch, the foot rolls over its ball or its heel.
Stance::Leg Planted(float ahead, float pitch = 0);

struct StanceKey {
    float seconds;
    Stance stance;
};
/// The pose at this time, eased between the given ones, which must be in order of time. Holds still between
/// two that are alike.
Stance Eased(const std::vector<StanceKey>& keys, float seconds);

/// A clip of the skeleton, in the pose that the function returns for each moment.
std::shared_ptr<const Clip> Film(std::string name, float seconds, bool loops,
                                 const std::function<Stance(float seconds)>& at);
