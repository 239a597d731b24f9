#pragma once
#include "engine/ui/Text.h"
#include "ui/screen/Screen.h"

#include <memory>
#include <string>

class IPrelude;
class VaelNightSky;
class VaelWalker;
class VaelWorld;

/// Covers the change from one scene to the next: it fades in, loads the scene, and fades out. Before a shift,
/// it also waits until the player is in a world that runs smoothly. The ring round its moon is the progress
/// bar, which never goes backwards. `VaelSession` opens it.
class VaelLoadingScreen final : public Screen {
    COMPONENT(VaelLoadingScreen, Screen);

public:
    VaelLoadingScreen(std::string scene, std::shared_ptr<IPrelude> prelude);

    /// Returns false and does nothing if one is already open.
    static bool Show(std::string scene, std::shared_ptr<IPrelude> prelude);
    static bool Active();
    /// Skips drawing the covered scene in this frame if there is no graphics card, or a slow one: drawing the
    /// moon would take long, as would making its shader programs one by one, and nobody sees it yet. With
    /// other cards it is drawn, so that the card receives everything in it meanwhile.
    static void RestScene();
    /// Registers the loading screen with `VaelSession`.
    static void Install();

protected:
    void Build() override;
    void Animate() override;
    void ReadKeys() override;
    bool Back() override;
    void OnDestroyed() override;

private:
    // The steps, in order
    Routine Load();
    Routine FadeIn();
    Routine RunPrelude();
    Routine StepAside();
    Routine LoadScene();
    Routine AwaitWorld();
    Routine Settle();
    Routine FadeOut();

    void SetFade(float opacity);
    /// Starts the next section of the bar, which begins at `from`. The bar then creeps towards `cap`, until
    /// `Reach` moves it on. Both are from 0 to 1, and 0 is where the prelude's share ends.
    void Phase(float from, float cap);
    void Reach(float value);
    void StepBar();
    bool PlayerArrived();

    std::string scene;
    std::shared_ptr<IPrelude> prelude;
    Ref<VaelNightSky> sky;
    Ref<engine::Canvas> canvas;
    Ref<Group> cover;
    Ref<Text> caption, cancelHint;
    bool abandoned = false, leaving = false, cancelOffered = false;
    float offset = 0; ///< the share of the bar used by the prelude
    float shown = 0, target = 0, creepCap = 0;
    float fade = 0;
    double startedAt = 0, activatedAt = 0;
};
