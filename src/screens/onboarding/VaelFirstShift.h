#pragma once
#include "engine/ui/Group.h"
#include "play/onboarding/FirstShiftBarrier.h"
#include "screens/hud/prompt/VaelActionPromptCard.h"

#include <optional>

class VaelHowToPlay;
class VaelSupplyWall;
class VaelWalker;

/// Guides new players from their bunk to their toothbrush: first they open the field manual, then they put
/// the tool on their belt; until then the collector's door stays closed. Players who leave halfway continue
/// there. It removes itself afterwards. On the player's object.
class VaelFirstShift final : public Component {
    COMPONENT(VaelFirstShift);

public:
    enum class Step : uint8_t { Waking, Manual, Toothbrush, Done };
    Step Now() const { return step; }

    /// For games played by programs: as if the player had done all that.
    static void Skip(VaelWalker& player);

    void Update();
    void LateUpdate(); ///< the marker follows the camera

private:
    void OnCreated() override;
    void OnDestroyed() override;

    void BringMorning();
    void Begin();
    void Go(Step next);
    void Advance();
    bool HasTool() const; ///< whether there is one on the belt
    bool LeftHalfway() const;
    void KeepInside();
    void ShowCard();
    void BuildMarker();
    void FindWall();

    Ref<VaelWalker> walker;
    Ref<VaelHowToPlay> manual;
    Ref<FirstShiftBarrier> barrier;
    Ref<VaelSupplyWall> wall; ///< the nearest one
    std::optional<VaelActionPromptCard> card;
    Ref<engine::Canvas> canvas;
    Ref<Element> marker;

    Step step = Step::Waking;
    double since = 0, readyAt = -1, pulsedAt = -10, nextLook = 0; ///< unscaled time
    bool manualSeen = false, morning = false;
    std::optional<DVec3> inside; ///< where the player last was well inside the collector
};
