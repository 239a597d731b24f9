#pragma once
#include "screens/economy/ShopPanel.h"
#include "services/text/Answer.h"

/// The suit's gear, which every shop sells in the same words: belt slots, jetpack and gravity boots. `player`
/// is the player's object.
namespace suit_shop {

ShopDetails Describe(const SceneObject& player, const VaelUpgradeTree::Node& gear);
/// Buys it or its next level; boots that the player owns are switched on or off.
Answer Use(SceneObject& player, const VaelUpgradeTree::Node& gear);
/// Path of its sprite.
std::string Picture(const VaelUpgradeTree::Node& gear);

} // namespace suit_shop
