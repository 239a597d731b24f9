#pragma once
#include "Game.h"
#include "services/crew/PlayerId.h"

#include <string>
#include <vector>

struct VaelTreeNodeSnapshot {
    std::string id;
    int32_t level = 0;

    template <class V> void Visit(V& v) {
        v(id, level);
        v.Check(!id.empty() && id.size() <= 64 && level >= 0 && level <= 64, "Upgrade tree node");
    }
};

/// The levels that a player has bought in the upgrade tree.
struct VaelPlayerTreeSnapshot {
    PlayerId player;
    std::vector<VaelTreeNodeSnapshot> nodes;

    template <class V> void Visit(V& v) {
        v(player);
        v.Check(bool(player), "Upgrade tree player");
        v.List(nodes, 1000, "Upgrade tree player");
        v.Unique(nodes, &VaelTreeNodeSnapshot::id, "Upgrade tree node");
    }
};
