#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "screens/hud/scanner/LastDust.h"
#include "screens/hud/scanner/SectorBorder.h"

class VaelWalker;
class VaelWorld;
namespace engine {
class Decimal;
} // namespace engine

/// Follows the sector under the player: how much of it is clean, and when it is finished. Until then, shows
/// its border and its last dust on the ground. Also shows the money earned for finished sectors; the compass
/// shows the rest. On the player's object.
class VaelRegionScanner final : public Component {
    COMPONENT(VaelRegionScanner);

public:
    bool Scanning = true; ///< whether the player wants to see the sector on the ground

    int FocusedRegion() const { return focused; }
    float FocusedProgress() const { return progress; } ///< 0 to 1
    bool FocusedComplete() const { return complete; }
    /// Rises from 0 to 1 and falls back right after the player's sector was completed.
    float CompletionPulse() const;

    void LateUpdate();

protected:
    void OnCreated() override;
    void OnDisabled() override;

private:
    void Follow(VaelWorld* world);

    void RefreshFocus();
    void PublishToGround() const;
    void LightGround();
    void OnRegionCompleted(int region);
    void OnSectionPaid(int region, const Decimal& dollars);
    Vec3 PlayerDirection() const;
    /// Metres from the middle of a region to the player.
    float DistanceTo(int region) const;

    Ref<VaelWalker> walker;
    Ref<VaelWorld> followed;

    SectorBorder border;
    LastDust lastDust;

    int focused = -1;
    float progress = 0;
    bool complete = false;
    float opacity = 0;        ///< of all that the scan shows on the ground, 0 to 1
    double nextFocus = 0;     ///< unscaled time
    double completedAt = -10; ///< when the player's sector was completed, unscaled time
    double effectsUntil = 0;  ///< game time 2.5 s after a sector nearby was finished; no shader reads it yet
};
