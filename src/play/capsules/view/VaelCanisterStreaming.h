#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/VaelDroppedCanister.h"

#include <array>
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

/// Shows the capsules that lie about. Those nearest to each observer are objects that one can touch and aim
/// at; all others, thousands perhaps, are only drawn. Also shows what crewmates throw. On the world's object.
class VaelCanisterStreaming final : public Component {
    COMPONENT(VaelCanisterStreaming);

public:
    int ActiveViews() const { return int(views.size()); }
    int FarCapsules() const { return int(far.size()); }
    VaelDustCanisterView* Find(CapsuleId id) const; ///< none while it is far

    /// What capsules of a cargo look like from afar: the shell, and what lies in it.
    struct Looks {
        std::shared_ptr<const StillLook> shell, filling; ///< none: it is a block without a shell
        Vec3 fillingPlace{0};                            ///< in the shell; stretched upwards as it is full
    };
    Looks LooksOf(VaelCargo cargo) const;

    /// Chooses at once which capsules are near, instead of waiting: it does so four times a second.
    void Refresh();
    void Update();

    /// A copy of the capsule's model below the world's object, showing a capsule; none without a model.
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
    void HearChange(CapsuleId id);
    void Place(VaelDustCanisterView& view, const VaelDroppedCanister& capsule);
    void ShowNear(const VaelDroppedCanister& capsule);
    void HideNear(CapsuleId id);
    void ShowFar(const VaelDroppedCanister& capsule);
    void HideFar(CapsuleId id);
    void HearFlight(const CapsuleFlight& sample, const CrewSender& from);

    std::unordered_map<CapsuleId, Ref<VaelDustCanisterView>> views;
    std::vector<Ref<VaelDustCanisterView>> pool; ///< inactive
    std::unordered_set<CapsuleId> far, falling;  ///< drawn only; just set down
    std::unordered_map<CapsuleId, Ref<SceneObject>> flights;

    Ref<StillThings> still;
    std::vector<std::shared_ptr<StillLook>> looks; ///< all of these:
    std::shared_ptr<const StillLook> shell, dust, sand, stone;
    Vec3 dustPlace{0}; ///< in the capsule
    double nextRefresh = 0;
    bool onGround = false; ///< those that lay there at the start were placed
};
