#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/graphics/Material.h"
#include "engine/ui/Text.h"
#include "rules/building/BuiltBase.h"
#include "rules/records/Ids.h"
#include "ui/screen/Screen.h"

#include <memory>
#include <optional>
#include <string>

class BeltSnap;
class BeltTool;
class VaelWalker;

/// What the building tool does in the player's hand: a preview stands where he looks until he builds it, or
/// he takes things down. It takes his hands while he walks about. On the player's object.
class VaelDepotBuilder final : public Screen {
    COMPONENT(VaelDepotBuilder, Screen);
    VaelDepotBuilder();
    ~VaelDepotBuilder() override;

public:
    enum class Mode { Placing, Removing, Belts };

    /// Also `structure::Belt`. False for a kind that can't be built.
    bool Place(int kind);
    void TakeDown();
    bool LayBelts();

    Mode Doing() const { return mode; }
    int Kind() const { return kind; } ///< that he builds, or built last
    /// Why it can't be built there, or what his press does.
    const std::string& Hint() const { return hint; }
    bool Ready() const { return ready; } ///< his press will do it
    const std::optional<StructurePlan>& Planned() const { return plan; }

    /// He wants to choose what to build.
    Event<> MenuAsked;

    void Update();

protected:
    void OnCreated() override;
    void Build() override;
    void OnClosed() override;
    void ReadKeys() override;
    void Animate() override;
    bool Lasts() override;

private:
    bool HoldsTool() const;
    void ReadTurns();
    void Aim();
    bool InTheWay() const;
    void Preview();
    void Act();
    void StepOnto(const StructurePlan& built);

    Ref<VaelWalker> walker;
    Mode mode = Mode::Placing;
    int kind = 0;
    float yaw = 0, lift = 0;
    int turn = 0;
    bool free = false;

    std::unique_ptr<BeltTool> belts;
    std::unique_ptr<BeltSnap> snap; ///< of machines to belts
    std::optional<StructurePlan> plan;
    StructureId aimed; ///< what he would take down
    std::string hint;
    bool ready = false;

    Vec3 lookedAt{0};
    double looked = 0; ///< unscaled time
    Ref<SceneObject> ghost;
    std::string ghostKey;                     ///< what it looks like
    std::shared_ptr<Material> hologram, glow; ///< of the preview; of what he would take down
    Ref<Text> text;
};
