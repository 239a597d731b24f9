#pragma once
#include "play/building/belts/BeltAim.h"
#include "play/building/belts/BeltMarks.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <optional>
#include <string>
#include <vector>

class VaelWalker;

/// How the building tool lays belts: the player aims at a belt's one end and then at the other, sees the belt
/// that they would get, and builds it. Owned by the tool, which drives it while it is the mode.
class BeltTool {
public:
    explicit BeltTool(VaelWalker& walker) : walker(walker) {}

    bool Begin(); ///< false while there are no belts
    void End();
    /// Drops the end that the player has chosen; false when there is none.
    bool Back();
    void ReadKeys();
    /// Finds out what the player's press does, and shows it. Call it in every frame: what it draws is gone in
    /// the next.
    void Aim();

    /// What the player's press does, or why it can't.
    const std::string& Hint() const { return hint; }
    bool Guides() const { return guides; } ///< the hint only says what to do next
    VaelWorkshopKit::Hints Keys() const;

    // How far the player is
    bool HasFirst() const { return aim && aim->first; }
    bool Ready() const { return ready; } ///< the player's press will do it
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
    std::vector<Step> steps; ///< the last ones

    std::vector<WorldBelts::Port> ports; ///< near the player, the nearest first
    std::vector<BeltId> belts;           ///< near what the player looks at
    double nextLook = 0, nextCheck = 0;  ///< unscaled times
    bool pressed = false;                ///< in this frame
    bool onBelt = false;                 ///< the player looks at a belt's middle

    BeltPlan plan;                  ///< as the player aims now
    BeltPlan seen, checked, routed; ///< where their hand last moved; what verdict and route are about
    double restsAt = 0;             ///< unscaled time
    WorldBelts::Verdict verdict;
    bool wantsRoute = false;
    std::vector<BeltPlan> route; ///< a way round what is in the way

    std::optional<Vec3> snapped; ///< the port or lane for which the player has heard a click
    BeltAim::Shape heard = BeltAim::Shape::Any;
    std::string hint;
    bool guides = false, ready = false;
};
