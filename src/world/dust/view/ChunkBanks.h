#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "engine/tasks/Task.h"
#include "world/dust/banks/VaelDustBankGeometry.h"

#include <map>
#include <memory>

namespace engine {
class MeshRenderer;
class SceneObject;
} // namespace engine

/// How one chunk shows its dust as a layer on the bare ground: a sheet at the top of the dust with holes
/// where it is cleaned, and a rounded edge along the holes near observers. The layer exists only while some
/// of the chunk is clean.
struct ChunkBanks {
    Ref<MeshRenderer> sheet;
    Ref<SceneObject> holder;                ///< the parent of the edges
    std::map<int, Ref<MeshRenderer>> edges; ///< by page

    uint64_t boundRevision = 0; ///< revision of the ground's shader values that the layers have copied

    DustPageSet active; ///< the pages for which the last job was started
    int builtRevision = 0;
    double lastLook = -1; ///< when its edges were last checked, in unscaled time
    std::shared_ptr<VaelDustBankGeometry::Cache> cache = std::make_shared<VaelDustBankGeometry::Cache>();
    Task<VaelDustBankGeometry::Batch> job;
    VaelDustBankGeometry::Batch batch; ///< the last job's result, which is shown page by page
    size_t shown = 0;                  ///< how many pages of `batch` are shown

    VaelCompletedDustField::States states; ///< the sections' states for which `anyFinished` was worked out
    bool anyFinished = false;              ///< a finished region reaches into the chunk
};
