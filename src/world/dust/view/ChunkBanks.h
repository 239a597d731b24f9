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
/// where it is cleaned, and a rounded edge along the holes near observers. There while something of the chunk
/// is clean.
struct ChunkBanks {
    Ref<MeshRenderer> sheet;
    Ref<SceneObject> holder;                ///< of the edges
    std::map<int, Ref<MeshRenderer>> edges; ///< by page

    uint64_t boundRevision = 0; ///< of the ground's values when the layers took them over

    DustPageSet active; ///< pages whose edges are shown
    int builtRevision = 0;
    double lastLook = -1; ///< unscaled time
    std::shared_ptr<VaelDustBankGeometry::Cache> cache = std::make_shared<VaelDustBankGeometry::Cache>();
    Task<VaelDustBankGeometry::Batch> job;
    VaelDustBankGeometry::Batch batch; ///< done, and shown page by page
    size_t shown = 0;                  ///< of the batch

    VaelCompletedDustField::States states; ///< for which `anyFinished` was found out
    bool anyFinished = false;              ///< a finished region reaches into the chunk
};
