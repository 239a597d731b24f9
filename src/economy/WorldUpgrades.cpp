#include "economy/WorldUpgrades.h"
#include "engine/core/NotBuiltYet.h"

WorldUpgrades::WorldUpgrades(VaelWorld& world) : world(world) {}
int WorldUpgrades::Level(std::string_view player, std::string_view node) const { return 0; }
float WorldUpgrades::Effect(std::string_view player, std::string_view node) const { return 0; }

float WorldUpgrades::MoveSpeedMultiplier(std::string_view player) const {
    return (1 + 0.07f * float(Level(player, "suit.stride"))) * (Level(player, "suit.exo") > 0 ? 1.08f : 1);
}
float WorldUpgrades::JumpMultiplier(std::string_view player) const {
    return (1 + 0.2f * float(Level(player, "suit.jump"))) * (Level(player, "suit.exo") > 0 ? 1.15f : 1);
}
int WorldUpgrades::JetpackBoosts(std::string_view player) const {
    int level = Level(player, "gear.jetpack");
    return level > 0 ? level + 1 : 0;
}
bool WorldUpgrades::HasGravityBoots(std::string_view player) const { return Level(player, "gear.boots") > 0; }
