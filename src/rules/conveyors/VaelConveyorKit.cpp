#include "rules/conveyors/VaelConveyorKit.h"
#include "engine/resources/Resources.h"

#include <algorithm>

std::shared_ptr<const VaelConveyorKit> VaelConveyorKit::Load() {
    return Resources::Load<VaelConveyorKit>("Vael/ConveyorKit");
}

Decimal VaelConveyorKit::Price(float length) const {
    Decimal price = Decimal(length) * Decimal(pricePerMetre);
    return std::max(Decimal("0.01"), price.RoundHalfAway(2));
}
