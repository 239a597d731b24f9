#include "economy/WorldMoney.h"
#include "engine/core/NotBuiltYet.h"

WorldMoney::WorldMoney(VaelWorld& world) : world(world) {}
bool WorldMoney::TrySpend(const Decimal& price, std::string_view player) { return false; }
void WorldMoney::PaySection(int region, std::string_view player) { NOT_BUILT_YET("pay for sections"); }
