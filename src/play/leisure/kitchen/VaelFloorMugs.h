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

/// Shows the mugs that lie about, lets dropped ones fly, and finds out where they come to rest. Only the
/// nearest can be picked up; all others are only drawn, and cost nothing else. On the world's object.
class VaelFloorMugs final : public Component {
    COMPONENT(VaelFloorMugs);

public:
    /// The player's mug leaves the hand; it doesn't bump into whoever threw it.
    void Drop(const WorldMugs::Flight& flight, const SceneObject& thrower);
    int Flying() const { return int(flying.size()); }

    void PhysicsStep();
    void Update();

private:
    struct Flight {
        uint64_t id = 0;
        Ref<SceneObject> model;
        Ref<Body> body; ///< none once it only glides to where its owner says that it lies
        bool mine = false;
        double since = 0; ///< game time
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
    bool Follow(Flight& mug); ///< false once it has ended
    void Clack(const Flight& mug, float lost) const;
    bool Settles(Flight& mug) const;
    VaelFloorMug RestOf(const Flight& mug) const;

    void HearChange(uint64_t id);
    void Show(uint64_t id);
    void Hide(uint64_t id);
    void CheckRooms();
    void PlaceAims();

    std::vector<Flight> flying;
    std::vector<Shown> shown;
    size_t nextRoom = 0; ///< in `shown`: whose room is looked at next
    Ref<StillThings> still;
    std::array<std::shared_ptr<const StillLook>, 4> looks; ///< by room
    std::vector<Ref<VaelMugInteraction>> aims;
    double nextCheck = 0; ///< unscaled time
};
