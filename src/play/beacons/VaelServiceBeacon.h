#pragma once
#include "Game.h"
#include "engine/scene/Component.h"

/// Marks its object as a place that the compass points at, for as long as it is active. Whoever makes such a
/// place adds one.
class VaelServiceBeacon final : public Component {
    COMPONENT(VaelServiceBeacon);

public:
    enum class ServiceKind { DustStation, Player, Waypoint };
    ServiceKind kind = ServiceKind::DustStation;
};
