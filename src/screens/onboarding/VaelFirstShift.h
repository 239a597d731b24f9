#pragma once
#include "engine/ui/Group.h"
#include "play/onboarding/FirstShiftBarrier.h"
#include "screens/hud/prompt/VaelActionPromptCard.h"

#include <optional>

class VaelHowToPlay;
class VaelSupplyWall;
class VaelWalker;

/// Guides new players through their first minutes: they open the field manual, then hang their toothbrush on
/// their belt. Until then, a wall of light in the doorway keeps them inside. Players who leave the game
/// halfway continue with the toothbrush. This component of the player's object removes itself at the end.
class VaelFirstShift final : public Component {
    COMPONENT(VaelFirstShift);

public:
    enum class Step : uint8_t { Waking, Manual, Toothbrush, Done };
    Step Now() const { return step; }

    /// Ends the lessons as if the player had finished them, for tests and screenshots.
    static void Skip(VaelWalker& player);

    void Update();
    void LateUpdate(); ///< places the marker, after the camera has moved

private:
    void OnCreated() override;
    void OnDestroyed() override;

    void BringMorning();
    void Begin();
    void Go(Step next);
    void Advance();
    bool HasTool() const; ///< whether the toothbrush is on the player's belt
    bool LeftHalfway() const;
    void KeepInside();
    void ShowCard();
    void BuildMarker();
    void FindWall();

    Ref<VaelWalker> walker;
    Ref<VaelHowToPlay> manual;
    Ref<FirstShiftBarrier> barrier;
    Ref<VaelSupplyWall> wall; ///< the supply wall nearest to the player
    std::optional<VaelActionPromptCard> card;
    Ref<engine::Canvas> canvas;
    Ref<Element> marker;

    Step step = Step::Waking;
    /// In unscaled time. `readyAt` is when the player began to see the world, or below 0 while it is covered.
    /// `pulsedAt` is when they were last put back inside.
    double since = 0, readyAt = -1, pulsedAt = -10, nextLook = 0;
    bool manualSeen = false, morning = false;
    std::optional<DVec3> inside; ///< where the player last was well inside the collector
};
