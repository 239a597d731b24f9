#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/graphics/Material.h"
#include "rules/records/Ids.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <memory>
#include <string>

class VaelWalker;

/// How the building tool takes things down: what the player looks at glows, says what it pays back, and goes
/// with a press. Owned by the tool, which drives it while it is the mode.
class RemovalTool {
public:
    explicit RemovalTool(VaelWalker& walker) : walker(walker) {}

    /// What the player looks at; neither for the ground.
    struct Target {
        StructureId structure;
        BeltId belt;
        Ref<SceneObject> view;
        bool operator==(const Target& other) const {
            return structure == other.structure && belt == other.belt;
        }
    };
    static Target LookAt(const VaelWalker& walker);

    void Begin() {
        known = {};
        looked = 0;
    }
    void ReadKeys();
    void Aim(); ///< for every frame

    const std::string& Hint() const { return hint; }
    bool Ready() const { return ready; }
    bool HasTarget() const { return known.structure || known.belt; }
    VaelWorkshopKit::Hints Keys() const;

private:
    void Judge();

    VaelWalker& walker;
    Target known;
    std::string name, hint;
    Decimal refund;
    bool ready = false;
    double looked = 0; ///< unscaled time
    std::shared_ptr<Material> glow;
};
