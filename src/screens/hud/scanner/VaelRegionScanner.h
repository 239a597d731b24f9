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

/// Follows the sector under the player: how much of it is clean, and when it is finished. Shows its border
/// and its last dust on the ground, and the money earned for finished sectors; the compass shows the rest. On
/// the player's object.
class VaelRegionScanner final : public Component {
    COMPONENT(VaelRegionScanner);

public:
    bool Scanning = true; ///< whether the player wants to see the sector on the ground

    int FocusedRegion() const { return focused; }
    float FocusedProgress() const { return progress; } ///< 0 to 1
    bool FocusedComplete() const { return complete; }
    /// Jumps to 1 and back right after the player's sector was completed.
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
    float opacity = 0;        ///< of the scan
    double nextFocus = 0;     ///< unscaled time, like all except `effectsUntil`
    double completedAt = -10; ///< of the player's own sector
    double effectsUntil = 0;  ///< game time
};
