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

/// What the building tool does in the player's hand: it places pieces, lays belts, or takes things down. On
/// foot it fills the player's hands. The display shows what it says. On the player's object.
class VaelDepotBuilder final : public Screen {
    COMPONENT(VaelDepotBuilder, Screen);
    VaelDepotBuilder();
    ~VaelDepotBuilder() override;

public:
    enum class Mode { Placing, Removing, Belts };

    /// Begins to place a kind, also `structure::Belt`. False for one that can't be built.
    bool Place(int kind);
    bool TakeDown();
    bool LayBelts();
    /// Starts placing another piece of the kind that the player looks at; false when that can't be.
    bool PickAimed();

    Mode Doing() const { return mode; }
    int Kind() const { return placing->Kind(); } ///< the kind that the player builds, or built last
    /// Why it can't be built there, or what the player's press does.
    const std::string& Hint() const { return hint; }
    bool Ready() const { return ready; } ///< the player's press will do it

    // For the display, while it is open
    enum class Tone { Ready, Guide, Refused, Done };
    struct Line {
        const std::string& text; ///< what follows "  ·  " or ".  " matters less
        Tone tone;
    };
    Line Says() const;
    /// Shows for a moment what the player has just done.
    void Report(std::string_view done);
    const BuildCard& Card() const { return card; } ///< of what the player places
    VaelWorkshopKit::Hints Keys() const;
    bool TakesHeight() const;                ///< if so, one of the keys chooses it
    std::optional<Colour> Crosshair() const; ///< while the player takes things down

    const std::optional<StructurePlan>& Planned() const { return placing->Planned(); }

    /// The player wants to choose what to build.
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
    void Withdraw(uint32_t action); ///< the host refused it: what was reported isn't true

    Ref<VaelWalker> walker;
    Mode mode = Mode::Placing;
    std::unique_ptr<PlacingTool> placing;
    std::unique_ptr<BeltTool> belts;
    std::unique_ptr<RemovalTool> removing;

    BuildCard card;
    std::string hint, report;
    Tone tone = Tone::Guide;
    bool ready = false;
    bool rides = false;     ///< the player, in a vehicle
    double reportUntil = 0; ///< unscaled time
    std::string nextStep;   ///< what a new machine needs now, while its belts are laid
    double nextStepUntil = 0;
};
