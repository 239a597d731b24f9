#pragma once
#include "screens/economy/ShopPanel.h"
#include "services/text/Answer.h"

/// The suit's gear: belt slots, jetpack and gravity boots. The supply wall and `VaelUpgradeShop` both sell
/// it, with the same texts. `player` is the player's object.
namespace suit_shop {

ShopDetails Describe(const SceneObject& player, const VaelUpgradeTree::Node& gear);
/// Buys a piece of gear or its next level. Boots that the player already owns are switched on or off.
Answer Use(SceneObject& player, const VaelUpgradeTree::Node& gear);
/// Returns the path of the gear's sprite.
std::string Picture(const VaelUpgradeTree::Node& gear);

} // namespace suit_shop
