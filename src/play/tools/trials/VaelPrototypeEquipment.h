#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "services/text/Answer.h"

/// Equipment that the player tries for free: tools, vehicles, things worn on the suit, and stations. It
/// belongs to test mode, which no player can switch on. On the player's object, once somebody asks for it.
class VaelPrototypeEquipment final : public Component {
    COMPONENT(VaelPrototypeEquipment);

public:
    bool testing = false; ///< test mode: the shop offers everything for trial, and sells none of it
    Event<> ShopAsked;    ///< the player has used a station that opens the shop

    /// Starts the trial of a row of the equipment table, by the shop's categories: 0 tools, 1 vehicles,
    /// 2 what is worn, 3 stations.
    Answer Begin(int category, int row);
    void ClearTests(); ///< takes everything under trial away
};
