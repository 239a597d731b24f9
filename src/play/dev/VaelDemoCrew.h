#pragma once
#include "engine/scene/Component.h"
#include "play/dev/FakeCrewmate.h"
#include "rules/records/VaelCargo.h"

#include <vector>

class VaelWalker;

/// Actors who show what the game looks like with a busy crew. Usually two sweep, one carries a capsule to and
/// fro, and one drives a sweeper. They really clean the ground. On the player's object, added when needed.
class VaelDemoCrew final : public Component {
    COMPONENT(VaelDemoCrew);

public:
    enum class Act { Stand, Clean, Walk, Carry, Drive, Jump };

    /// What an actor looks like and does.
    struct Role {
        const char* name = "";
        VaelAstronautLook look;
        const char* tool = ""; ///< its id
        Act act = Act::Stand;
        DVec3 from{0}, to{0}; ///< the ends of their path; if equal, they stay there
        Vec3 facing{0};       ///< the direction in which they look if they stay in one place
        float speed = 1.4f;   ///< m/s
        float capsuleFill = 0.75f;
        VaelCargo cargo = VaelCargo::Dust;
        int vehicle = 1; ///< its row in `VaelPrototypeCatalog::Vehicles`
        bool lights = false;
    };

    bool Active() const { return !members.empty(); }
    /// Puts four actors in front of the player, in place of any that are there.
    void StageAround();
    void Add(const Role& role);
    void Clear();

    void Update();

protected:
    void OnDisabled() override { Clear(); }

private:
    struct Member {
        Role role;
        FakeCrewmate body;
        float travelled = 0, jumped = 0; ///< metres along the path; seconds of jumping
    };
    void Dismiss(Member& member) const;
    void Step(Member& member, float seconds) const;
    void SweepWithTool(Member& member) const;
    void SweepWithVehicle(Member& member, const MoonPlace& place) const;

    std::vector<Member> members;
};
