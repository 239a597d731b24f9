#pragma once
#include "play/building/belts/BeltAim.h"
#include "play/building/belts/BeltMarks.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <optional>
#include <string>
#include <vector>

class VaelWalker;

/// The building tool's mode for laying belts: the player sets one end, aims at the other, sees a preview of
/// the belt, and builds it. Owned by `VaelDepotBuilder`.
class BeltTool {
public:
    explicit BeltTool(VaelWalker& walker) : walker(walker) {}

    bool Begin(); ///< returns false if the game has no belt kit
    void End();
    /// Takes back the first end that the player has set. Returns false if there is none.
    bool Back();
    void ReadKeys();
    /// Shows what pressing the use key would do, and does it if the player has pressed it. Call it in every
    /// frame, since the preview lasts for only one.
    void Aim();

    /// What pressing the use key does, why it can't do it, or what to do next.
    const std::string& Hint() const { return hint; }
    bool Guides() const { return guides; } ///< whether the hint only says what to do next
    VaelWorkshopKit::Hints Keys() const;

    /// Whether one end of the belt is set.
    bool HasFirst() const { return aim && aim->first; }
    bool Ready() const { return ready; } ///< whether pressing the use key sets an end or builds the belt
    /// The ports near the player, the nearest first.
    const std::vector<WorldBelts::Port>& Ports() const { return ports; }

private:
    /// What one press has built, so that it can be undone.
    struct Step {
        std::vector<BeltId> belts;
        std::optional<BeltAnchor> first;
        bool reversed;
    };

    void LookRound();
    std::optional<BeltAnchor> FindEnd();
    void ShowStub(const BeltAnchor& end);
    void ShowStart(const BeltAnchor& end);
    void ShowBegun();
    void ShowBelt(const BeltAnchor& end);
    void Check(bool now);
    BeltPlan PlanTo(const BeltAnchor& end) const;
    std::string Notes(const BeltAnchor& end) const;
    void ShowPorts(const BeltAnchor* end);
    void Press(const BeltAnchor& end);
    void Build(const BeltAnchor& end);
    void TakeBack();
    void Forget();
    void Say(std::string text);
    void Guide(std::string_view text);
    void Sound(const std::optional<BeltAnchor>& end);

    VaelWalker& walker;
    std::shared_ptr<const VaelConveyorKit> kit;
    std::optional<BeltAim> aim;
    std::optional<BeltMarks> marks;
    std::vector<Step> steps; ///< the latest ones, oldest first

    std::vector<WorldBelts::Port> ports; ///< near the player, the nearest first
    std::vector<BeltId> belts;           ///< near what the player looks at
    /// By `Time::Unscaled`: when to look for ports again, and when to check a changed plan again.
    double nextLook = 0, nextCheck = 0;
    bool pressed = false; ///< the player has pressed the use key in this frame
    bool onBelt = false;  ///< the player looks at a belt

    BeltPlan plan; ///< the direct belt between the two ends
    /// The plan when the player's aim last moved, when `verdict` was found, and when `route` was found.
    BeltPlan seen, checked, routed;
    double restsAt = 0; ///< by `Time::Unscaled`: when the player's aim counts as steady
    WorldBelts::Verdict verdict;
    bool wantsRoute = false;
    std::vector<BeltPlan> route; ///< two belts that make a detour, if a direct one doesn't fit

    std::optional<Vec3> snapped; ///< where the end has snapped to a port or beside a belt
    BeltAim::Shape heard = BeltAim::Shape::Any;
    std::string hint;
    bool guides = false, ready = false;
};
