#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/scene/Component.h"
#include "rules/tools/VaelToolDefinition.h"
#include "services/crew/PlayerId.h"

#include <string>

class VaelWalker;

/// What the world keeps for the player at this machine: their dust, their tool and the crew's money. It holds
/// nothing but their id, and asks the world each time. On the player's object.
class VaelDustInventory final : public Component {
    COMPONENT(VaelDustInventory);

public:
    PlayerId playerId = PlayerId::Host(); ///< under which the world knows the player

    // The container of the tool in hand
    double Kilograms() const;
    double CapacityKg() const;
    bool IsFull() const;
    bool HasContainer() const;
    float HeldFill() const; ///< 0 to 1

    ToolPtr HeldTool() const;         ///< none for empty hands
    Decimal Money() const;            ///< the crew's, in dollars
    Decimal PendingDepositKg() const; ///< delivered, and paid for at the next launch

    // For the player, in their language
    std::string ContainerName() const;
    std::string EmptyMessage() const; ///< why there is no dust to take out
    std::string FullMessage() const;  ///< why no more dust goes in

protected:
    void OnCreated() override;
};
