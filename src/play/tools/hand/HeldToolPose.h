#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"
#include "rules/tools/VaelToolDefinition.h"

#include <optional>

class HeldToolModel;
namespace engine {
class SceneObject;
}

/// How the tool moves in the player's hand: carried in front of them, swung to the ground and back, raised
/// when they take it, kicked when it has built something. Owned by `VaelBrush`.
class HeldToolPose {
public:
    /// The head on what it cleans: where its bristles touch, and how it is turned.
    struct Contact {
        DVec3 point;
        Quat rotation;
    };

    /// Puts the tool back to being carried, at once.
    void Reset(const VaelToolDefinition& tool, HeldToolModel& model);
    void Raise() { raised = 0; } ///< the tool comes up into the view
    void Kick() { kick = 1; }
    void Leap(); ///< the next contact isn't where the last one was: the head needs a moment to get there

    /// Moves on by a frame: to the ground while there is a contact, else back.
    void Move(const VaelToolDefinition& tool, HeldToolModel& model, const SceneObject& eyes,
              const std::optional<Contact>& contact, float seconds);

    float Use() const; ///< 0 carried to 1 on the ground, eased
    bool Down() const { return use >= 1 && leapt >= 1; }

private:
    /// In the eyes' space, except for the handle's lean, which is in the head's.
    struct Pose {
        Vec3 position{0};
        Quat rotation{1, 0, 0, 0}, handle{1, 0, 0, 0};
    };
    static Pose Between(const Pose& a, const Pose& b, float t);
    Pose Carried(const VaelToolDefinition& tool) const;
    static Pose Touching(const Contact& contact, const SceneObject& eyes);

    float use = 0, raised = 1, kick = 0;
    bool touched = false;
    Pose used;       ///< the tool's pose on the ground at the last contact
    float leapt = 1; ///< progress of the head's last leap, 0 to 1
};
