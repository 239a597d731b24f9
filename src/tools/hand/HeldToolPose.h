#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"
#include "tools/data/VaelToolDefinition.h"

#include <optional>

class HeldToolModel;
namespace engine {
class SceneObject;
}

/// How the tool moves in the player's hand: carried before him, swung to the ground and back, raised after a
/// change, kicked by a shot. Owned by `VaelBrush`.
class HeldToolPose {
public:
    /// The head on the ground: where its bristles touch, and how it stands there.
    struct Contact {
        DVec3 point;
        Quat rotation;
    };

    /// Carried again, at once.
    void Reset(const VaelToolDefinition& tool, HeldToolModel& model);
    void Raise() { raised = 0; } ///< the tool comes up into the view
    void Kick() { kick = 1; }

    /// Moves on by a frame: to the ground while the player cleans, else back. Without a new contact the last
    /// one counts.
    void Move(const VaelToolDefinition& tool, HeldToolModel& model, const SceneObject& eyes, bool cleaning,
              const std::optional<Contact>& newContact, float seconds);

    float Use() const; ///< 0 carried to 1 on the ground, eased
    bool Down() const { return use >= 1; }

private:
    struct Pose {
        Vec3 position;
        Quat rotation;
    };
    Pose Carried(const VaelToolDefinition& tool) const;
    /// Towards the player's hand.
    Quat LeaningHandle(const SceneObject& eyes) const;

    float use = 0, raised = 1, kick = 0;
    std::optional<Contact> contact;
    Quat lean{1, 0, 0, 0}; ///< of the handle on the ground
};
