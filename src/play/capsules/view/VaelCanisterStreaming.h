#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/VaelDroppedCanister.h"

#include <array>
#include <map>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <vector>

class VaelDustCanisterView;
class VaelWorld;
struct CapsuleFlight;
struct CrewSender;
namespace engine {
class StillThings;
struct StillLook;
} // namespace engine

/// Shows the capsules that lie about. Those nearest to each player are objects that one can touch and aim at;
/// all others, thousands perhaps, are only drawn. Also shows capsules that crewmates have thrown or knocked
/// aside. A component of the world's object.
class VaelCanisterStreaming final : public Component {
    COMPONENT(VaelCanisterStreaming);

public:
    int ActiveViews() const { return int(views.size()); }
    /// The lying capsules that are only drawn, and where.
    const std::map<CapsuleId, DVec3>& FarCapsules() const { return far; }
    /// Returns the object that shows a capsule; null while the capsule is only drawn, carried or flying.
    VaelDustCanisterView* Find(CapsuleId id) const;

    /// What capsules of a cargo look like from afar: the shell, and what lies in it.
    struct Looks {
        std::shared_ptr<const StillLook> shell, filling; ///< `shell` is null for a block of stone
        Vec3 fillingPlace{0}; ///< in the shell; the filling is stretched upwards by how full it is
    };
    Looks LooksOf(VaelCargo cargo) const;

    /// Chooses at once which capsules are objects. `Update` also does so, several times per second.
    void Refresh();
    void Update();

    /// Returns a new copy of the capsule's model, as a child of the world's object, that shows a capsule;
    /// null without a model.
    static VaelDustCanisterView* NewView(VaelWorld& world, CapsuleId id, std::string name);

protected:
    void OnStart() override;

private:
    struct Pose {
        DVec3 position;
        Quat rotation;
    };
    /// Where a capsule lies. `down` is how far it has dropped from a hand, 0 to 1.
    Pose Rest(const VaelDroppedCanister& capsule, float down = 1) const;

    void MakeLooks();
    void ReachFar();
    std::vector<CapsuleId> Wanted() const;
    void HearChange(CapsuleId id);
    void Place(VaelDustCanisterView& view, const VaelDroppedCanister& capsule);
    void ShowNear(const VaelDroppedCanister& capsule);
    void HideNear(CapsuleId id);
    void ShowFar(const VaelDroppedCanister& capsule);
    void HideFar(CapsuleId id);
    void LowerFar();
    void Loosen(CapsuleId taken);
    void DropLoose();
    void HearFlight(const CapsuleFlight& sample, const CrewSender& from);

    std::unordered_map<CapsuleId, Ref<VaelDustCanisterView>> views;
    std::vector<Ref<VaelDustCanisterView>> pool; ///< inactive views, to be used again
    std::map<CapsuleId, DVec3> far;              ///< see `FarCapsules`
    CapsuleId lastLowered;                       ///< the one that `LowerFar` checked last
    std::unordered_set<CapsuleId> dropping;      ///< capsules that are dropping from a hand
    std::unordered_set<CapsuleId> loose;         ///< capsules that leaned on one which was taken
    std::unordered_map<CapsuleId, Ref<SceneObject>> flights;

    Ref<StillThings> still;
    std::vector<std::shared_ptr<StillLook>> looks; ///< `shell`, `dust`, `sand` and `stone`, as a list
    std::shared_ptr<const StillLook> shell, dust, sand, stone;
    Vec3 dustPlace{0}; ///< in the capsule
    double nextRefresh = 0;
    bool onGround = false; ///< whether the capsules of a loaded world have been put on the ground
};
