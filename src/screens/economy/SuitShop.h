#pragma once
#include "screens/economy/ShopPanel.h"
#include "services/text/Answer.h"

/// The suit's gear, which all shops sell with the same texts: belt slots, jetpack and gravity boots. `player`
/// is the player's object.
namespace suit_shop {

ShopDetails Describe(const SceneObject& player, const VaelUpgradeTree::Node& gear);
/// Buys a piece of gear or its next level. Boots that the player already owns are switched on or off.
Answer Use(SceneObject& player, const VaelUpgradeTree::Node& gear);
/// The path of its sprite.
std::string Picture(const VaelUpgradeTree::Node& gear);

} // namespace suit_shop
