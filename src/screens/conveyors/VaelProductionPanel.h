#pragma once
#include "Game.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "rules/records/Ids.h"

#include <array>

class VaelWorld;
struct VaelProductionState;

/// What a machine or solar panel holds, makes and lacks. Shown to the left of the screen's middle while the
/// player looks at it; for solar panels, only with the building tool in hand. On the player's object.
class VaelProductionPanel final : public Component {
    COMPONENT(VaelProductionPanel);

public:
    /// Shows the panel in this frame. `building` is whether the building tool is in the player's hand: if so,
    /// a machine's panel also has a row about power.
    void Show(const VaelWorld& world, const VaelProductionState& state, bool building);

    void LateUpdate();

protected:
    void OnCreated() override;

private:
    static constexpr int MostRows = 4;
    struct Row {
        Ref<Element> root;
        Ref<Text> label, value;
        Ref<Image> bar;
    };
    void Build();
    void ShowMachine(const VaelWorld& world, const VaelProductionState& state, bool building);
    void ShowSolar(const VaelWorld& world, const VaelProductionState& state);
    void Head(std::string_view small, std::string_view large, std::string_view doing, const Colour& colour);
    void Add(std::string_view label, float share, std::string_view value, const Colour& colour);
    void AddStore(const VaelProductionState& state, int slot, int batch = -1);
    void AddInputs(const VaelProductionState& state);

    Ref<Canvas> canvas;
    Ref<Element> plate;
    Ref<Text> kicker, title, status;
    std::array<Row, MostRows> rows;
    size_t used = 0;      ///< rows filled so far
    uint64_t shown = 0;   ///< the last frame in which `Show` was called
    StructureId id;       ///< the machine or solar panel that it describes
    double refreshAt = 0; ///< unscaled time
};
