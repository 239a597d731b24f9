#include "economy/WorldUpgrades.h"
#include "engine/core/NotBuiltYet.h"

WorldUpgrades::WorldUpgrades(VaelWorld& world) : world(world) {}
int WorldUpgrades::Level(std::string_view player, std::string_view node) const { return 0; }
float WorldUpgrades::Effect(std::string_view player, std::string_view node) const { return 0; }
