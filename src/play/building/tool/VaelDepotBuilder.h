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

/// What the building tool does in the player's hand: he places pieces, lays belts, or takes things down. It
/// takes his hands while he walks about. The display shows what it says. On the player's object.
class VaelDepotBuilder final : public Screen {
    COMPONENT(VaelDepotBuilder, Screen);
    VaelDepotBuilder();
    ~VaelDepotBuilder() override;

public:
    enum class Mode { Placing, Removing, Belts };

    /// Also `structure::Belt`. False for a kind that can't be built.
    bool Place(int kind);
    bool TakeDown();
    bool LayBelts();
    /// Places what he looks at once more; false when that can't be.
    bool PickAimed();

    Mode Doing() const { return mode; }
    int Kind() const { return placing->Kind(); } ///< that he builds, or built last
    /// Why it can't be built there, or what his press does.
    const std::string& Hint() const { return hint; }
    bool Ready() const { return ready; } ///< his press will do it

    // For the display, while it is open
    enum class Tone { Ready, Guide, Refused, Done };
    struct Line {
        const std::string& text; ///< what comes behind "  ·  " or ".  " matters less
        Tone tone;
    };
    Line Says() const;
    /// Shows for a moment what he has just done.
    void Report(std::string_view done);
    const BuildCard& Card() const { return card; } ///< of what he places
    VaelWorkshopKit::Hints Keys() const;
    std::optional<Colour> Crosshair() const; ///< while he takes things down

    const std::optional<StructurePlan>& Planned() const { return placing->Planned(); }

    /// He wants to choose what to build.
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

    Ref<VaelWalker> walker;
    Mode mode = Mode::Placing;
    std::unique_ptr<PlacingTool> placing;
    std::unique_ptr<BeltTool> belts;
    std::unique_ptr<RemovalTool> removing;

    BuildCard card;
    std::string hint, report;
    Tone tone = Tone::Guide;
    bool ready = false;
    double reportUntil = 0; ///< unscaled time
};
