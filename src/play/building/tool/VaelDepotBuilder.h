#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "play/building/tool/PlacingTool.h"
#include "play/building/tool/RemovalTool.h"
#include "rules/building/BuildCards.h"
#include "ui/screen/Screen.h"

#include <memory>
#include <optional>
#include <string>

class BeltTool;
struct VaelDepotSnapshot;
class VaelWalker;

/// The building tool in the player's hand: places pieces, lays belts, or removes either. The in-game display
/// shows its hints. Sits on the player's object.
class VaelDepotBuilder final : public Screen {
    COMPONENT(VaelDepotBuilder, Screen);
    VaelDepotBuilder();
    ~VaelDepotBuilder() override;

public:
    enum class Mode { Placing, Removing, Belts };

    /// Starts placing pieces of this kind, or laying belts for `structure::Belt`. Returns false if the player
    /// doesn't hold the tool, or can't build the kind.
    bool Place(int kind);
    bool TakeDown();
    bool LayBelts();
    /// Starts building another of what the player looks at, a piece or a belt. Returns false if that isn't
    /// possible.
    bool PickAimed();

    Mode Doing() const { return mode; }
    int Kind() const { return placing->Kind(); } ///< the kind that the player chose last for placing
    /// What pressing the use key does, why it can't do it, or what to do next.
    const std::string& Hint() const { return hint; }
    bool Ready() const { return ready; } ///< whether pressing the use key does what `Hint` says

    enum class Tone { Ready, Guide, Refused, Done };
    /// What the in-game display says while the tool is open.
    struct Line {
        const std::string& text; ///< shown in two parts, cut at the first "  ·  ", "  /  " or ".  "
        Tone tone;
    };
    Line Says() const;
    /// Shows for a moment what the player has just done.
    void Report(std::string_view done);
    const BuildCard& Card() const { return card; } ///< describes what the player is building
    VaelWorkshopKit::Hints Keys() const;
    bool TakesHeight() const;                ///< whether `Keys` includes those for height
    std::optional<Colour> Crosshair() const; ///< its colour for removing things; none in other modes

    const std::optional<StructurePlan>& Planned() const { return placing->Planned(); }

    /// Raised when the player asks for the build menu.
    Event<> MenuAsked;

    void Update();

protected:
    void OnCreated() override;
    void OnStart() override;
    void OnClosed() override { EndModes(); }
    void ReadKeys() override;
    void Animate() override;
    bool Lasts() override;

private:
    bool HoldsTool() const;
    bool Begin(Mode wanted);
    void EndModes();
    void StepOnto(const VaelDepotSnapshot* before, const VaelDepotSnapshot* built);
    void Withdraw(uint32_t action); ///< hides the last report, since the host has refused an action

    Ref<VaelWalker> walker;
    Mode mode = Mode::Placing;
    std::unique_ptr<PlacingTool> placing;
    std::unique_ptr<BeltTool> belts;
    std::unique_ptr<RemovalTool> removing;

    BuildCard card;
    std::string hint, report;
    Tone tone = Tone::Guide;
    bool ready = false;
    bool rides = false;     ///< whether the player is in a vehicle
    double reportUntil = 0; ///< by `Time::Unscaled`
    std::string nextStep;   ///< tells the player to lay the belts of a new machine
    double nextStepUntil = 0;
};
