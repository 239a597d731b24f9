#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/graphics/Material.h"
#include "rules/records/Ids.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <memory>
#include <string>

class VaelWalker;

/// The building tool's mode for removing things. The structure or belt that the player looks at glows, a hint
/// names its refund, and pressing the use key removes it. Owned by `VaelDepotBuilder`.
class RemovalTool {
public:
    explicit RemovalTool(VaelWalker& walker) : walker(walker) {}

    /// The structure or belt that the player looks at; neither if they look at anything else.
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
    void Aim(); ///< shows what would be removed; call it in every frame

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
    // By `Time::Unscaled`: when the target was last checked, when the player began to aim at it, and when
    // they last removed something
    double looked = 0, aimed = 0, removed = -1;
    std::shared_ptr<Material> glow;
};
