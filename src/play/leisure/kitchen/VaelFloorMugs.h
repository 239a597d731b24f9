#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/culling/VaelInteriorLit.h"
#include "services/crew/Machine.h"
#include "world/leisure/WorldMugs.h"

#include <array>
#include <memory>
#include <vector>

class VaelMugInteraction;
namespace engine {
class Body;
class Collider;
class StillThings;
struct StillLook;
} // namespace engine

/// Shows the mugs that lie about, lets dropped ones fly, and finds out where they come to rest. Only those
/// near the player can be picked up; the others are only drawn. On the world's object.
class VaelFloorMugs final : public Component {
    COMPONENT(VaelFloorMugs);

public:
    /// Lets the player's mug fly. It can't hit `thrower`.
    void Drop(const WorldMugs::Flight& flight, const SceneObject& thrower);
    int Flying() const { return int(flying.size()); }

    void PhysicsStep();
    void Update();

private:
    struct Flight {
        uint64_t id = 0;
        Ref<SceneObject> model;
        Ref<Body> body; ///< none once a crewmate has sent where the mug rests
        bool mine = false;
        double since = 0; ///< game time when it began to fly, or to glide to its resting place
        float quiet = 0;  ///< seconds for which it has lain still
        float speed = 0;  ///< m/s, in the last physics step
        DVec3 start{0};
        Quat startTurn{1, 0, 0, 0};
    };
    using Room = VaelInteriorLit::Room;
    struct Shown {
        uint64_t id;
        Room room;
    };

    void OnStart() override;
    void MakeLooks();

    void Fly(const WorldMugs::Flight& flight, const std::vector<Collider*>& thrower, bool mine);
    void FlyForCrewmate(const WorldMugs::Flight& flight, Machine thrower);
    bool Follow(Flight& mug); ///< returns false once the mug rests or has gone
    void Clack(const Flight& mug, float lost) const;
    bool Settles(Flight& mug) const;
    VaelFloorMug RestOf(const Flight& mug) const;
    void DropFromVehicles();

    void HearChange(uint64_t id);
    void Show(uint64_t id);
    void Hide(uint64_t id);
    void CheckRooms();
    void PlaceAims();

    std::vector<Flight> flying;
    std::vector<uint64_t> onVehicles; ///< mugs that this player has left on vehicles, or on robots
    std::vector<Shown> shown;
    size_t nextRoom = 0; ///< modulo `shown.size()`: index of the mug whose room is checked next
    Ref<StillThings> still;
    std::array<std::shared_ptr<const StillLook>, 4> looks; ///< of a mug in each kind of `Room`
    std::vector<Ref<VaelMugInteraction>> aims;
    double nextCheck = 0; ///< unscaled time of the next `CheckRooms` and `PlaceAims`
};
