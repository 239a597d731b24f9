#pragma once
#include "Game.h"
#include "engine/graphics/StillThings.h"
#include "rules/records/Ids.h"

#include <unordered_map>
#include <vector>

class VaelWorld;
struct VaelDepotSnapshot;

/// A lamp on each packager, pressure chamber and stone press. It shows from afar whether the machine works,
/// idles or is stuck. A component of the world's object.
class VaelMachineLamps final : public Component {
    COMPONENT(VaelMachineLamps);

public:
    void Update();

protected:
    void OnStart() override;

private:
    enum class Shows : uint8_t { Nothing, Idle, Works, Stuck };
    void HearChange(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after);
    void Show(StructureId id);
    Shows StateOf(StructureId id) const;

    Ref<VaelWorld> world;
    Ref<StillThings> still;
    std::shared_ptr<const StillLook> lamp;
    std::vector<StructureId> machines;
    std::unordered_map<StructureId, Shows> shown;
    size_t next = 0;
    float due = 0; ///< how many machines are due for a check
};
