#pragma once
#include "engine/scene/Component.h"
#include "play/dev/FakeCrewmate.h"
#include "rules/records/VaelCargo.h"

#include <vector>

class VaelWalker;

/// A crew of actors, to show the game with a busy one: two sweep, one carries a capsule to and fro, one
/// drives a sweeper. What they clean is clean. On the player's object, once somebody asks for it.
class VaelDemoCrew final : public Component {
    COMPONENT(VaelDemoCrew);

public:
    enum class Act { Stand, Clean, Walk, Carry, Drive, Jump };

    /// Whom an actor plays.
    struct Role {
        const char* name = "";
        VaelAstronautLook look;
        const char* tool = ""; ///< its id
        Act act = Act::Stand;
        DVec3 from{0}, to{0}; ///< the ends of their way; the same: they stay
        Vec3 facing{0};       ///< of one who stays
        float speed = 1.4f;   ///< m/s
        float capsuleFill = 0.75f;
        VaelCargo cargo = VaelCargo::Dust;
        int vehicle = 1; ///< its row in the equipment table
        bool lights = false;
    };

    bool Active() const { return !members.empty(); }
    /// Puts four of them in front of the player, in place of those who are there.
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
        float travelled = 0, jumped = 0; ///< metres along the way, seconds
    };
    void Dismiss(Member& member) const;
    void Step(Member& member, float seconds) const;
    void SweepWithTool(Member& member) const;
    void SweepWithVehicle(Member& member, const MoonPlace& place) const;

    std::vector<Member> members;
};
