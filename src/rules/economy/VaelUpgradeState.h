#pragma once
#include "engine/core/Hash.h"

#include <map>
#include <string>

namespace engine {
class Reader;
class Writer;
} // namespace engine

/// All levels of one player, as crewmates exchange and compare them. Sorted, so that everybody writes and
/// hashes the same.
struct VaelUpgradeState {
    using Levels = std::map<std::string, int32_t>;

    int32_t inventoryTier = 0;
    Levels tools;      ///< the owned ones
    Levels containers; ///< tiers by tool, without those at 0
    Levels tree;       ///< by node, without those at 0

    bool Empty() const { return inventoryTier == 0 && tools.empty() && containers.empty() && tree.empty(); }
    /// Goes on from a running hash.
    engine::Fnv64 Hash(engine::Fnv64 hash = {}) const;

    void Write(engine::Writer& to) const;
    static VaelUpgradeState Read(engine::Reader& from);
};
