#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/conveyors/BeltTraffic.h"
#include "rules/onboarding/AchievementRecord.h"
#include "services/crew/PlayerId.h"
#include "world/economy/WorldPurchases.h"

#include <unordered_map>

class VaelWorld;
struct ToolStroke;
struct VaelConveyorSnapshot;
struct VaelDepotSnapshot;

/// Counts what the player at this computer does, and the sections that are finished in the world where they
/// play, and stores both with their settings. Shows nothing, and sends nothing. On the player's object.
class VaelAchievements final : public Component {
    COMPONENT(VaelAchievements);

public:
    /// Takes a change of the player's money out of the counters again, because they have neither earned nor
    /// spent it, such as a developer's gift.
    static void NotEarned(PlayerId player, const Decimal& change);

    const AchievementRecord& Record() const { return record; }
    std::string Report() const { return record.Report(account); }
    void Forget(); ///< deletes the record; for developers

    void Update();

protected:
    void OnCreated() override;
    void OnDisabled() override;

private:
    using Counter = AchievementRecord::Counter;

    void Attach();
    void CountWorld();
    void Store();
    std::string Key() const;
    bool Mine(PlayerId player) const;
    void Add(Counter counter, double amount);
    void RaiseTo(Counter counter, double value);
    void Unlock(std::string_view id);

    // Events of the world
    void HearMoney(PlayerId player, const Decimal& change);
    void HearRefund(PlayerId player, const Decimal& change);
    void HearDeposit(PlayerId player);
    void HearLaunch(PlayerId player, const Decimal& pay);
    void HearSection(int region);
    void HearPurchase(WorldPurchases::Kind kind, std::string_view id, int level);
    void HearStroke(const ToolStroke& stroke, double kilograms);
    void HearStructure(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after);
    void HearBelt(const VaelConveyorSnapshot* before, const VaelConveyorSnapshot* after);
    void HearRider(CapsuleId capsule, BeltWay from, BeltWay to);

    Ref<VaelWorld> world; ///< none until its ground is ready
    std::string account;
    AchievementRecord record;
    bool changed = false, storeSoon = false;
    double nextLook = 0, nextStore = 0; ///< unscaled times of the next check for goals, and of storing
    /// The belts that each capsule has ridden without a break.
    std::unordered_map<CapsuleId, std::vector<BeltId>> ridden;
};
