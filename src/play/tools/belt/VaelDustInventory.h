#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/scene/Component.h"
#include "rules/tools/VaelToolDefinition.h"
#include "services/crew/PlayerId.h"

#include <string>

class VaelWalker;

/// What the world stores for the player at this computer: their dust, their tool and the crew's money. This
/// component stores only their id, and reads the rest from the world each time. On the player's object.
class VaelDustInventory final : public Component {
    COMPONENT(VaelDustInventory);

public:
    PlayerId playerId = PlayerId::Host();

    // The container of the tool in hand
    double Kilograms() const;
    double CapacityKg() const;
    bool IsFull() const;
    bool HasContainer() const;
    float HeldFill() const; ///< 0 to 1

    ToolPtr HeldTool() const;         ///< null for empty hands
    Decimal Money() const;            ///< the crew's, in dollars
    Decimal PendingDepositKg() const; ///< delivered, but not yet launched and paid for

    // Texts for the player, in their language
    std::string ContainerName() const;
    std::string EmptyMessage() const; ///< why there is no dust to take out
    std::string FullMessage() const;  ///< why no more dust goes in

protected:
    void OnCreated() override;
};
