#include "tools/inventory/WorldInventories.h"
#include "engine/core/NotBuiltYet.h"

#include <algorithm>

WorldInventories::WorldInventories(VaelWorld& world) : world(world) {}

double WorldInventories::Kilograms(std::string_view player) const {
    auto found = mass.find(player);
    return found == mass.end() ? 0 : found->second;
}

double WorldInventories::Capacity(std::string_view player) const {
    NOT_BUILT_YET("containers of tools");
    return 40;
}

double WorldInventories::Space(std::string_view player) const { return std::max(0.0, Capacity(player) - Kilograms(player)); }

double WorldInventories::Add(std::string_view player, double kilograms) {
    double taken = std::clamp(kilograms, 0.0, Space(player));
    if (taken > 0) mass[std::string(player)] += taken;
    return taken;
}

WorldInventories::Storage* WorldInventories::FindStorage(std::string_view id) {
    auto found = storages.find(id);
    return found == storages.end() ? nullptr : &found->second;
}
