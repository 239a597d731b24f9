#pragma once
#include "engine/ui/Text.h"
#include "ui/screen/Screen.h"

#include <memory>
#include <string>

class IPrelude;
class VaelNightSky;
class VaelWalker;
class VaelWorld;

/// Covers the way from one scene to the next: it fades in, loads the scene, waits until the player stands in
/// a world that runs smoothly, and fades away. The ring round its moon only ever fills up. `VaelSession`
/// shows it.
class VaelLoadingScreen final : public Screen {
    COMPONENT(VaelLoadingScreen, Screen);

public:
    VaelLoadingScreen(std::string scene, std::shared_ptr<IPrelude> prelude);

    /// False, and nothing happens, while one shows.
    static bool Show(std::string scene, std::shared_ptr<IPrelude> prelude);
    static bool Active();
    /// Leaves the scene behind a cover undrawn in this frame. Without a graphics card a picture of the moon
    /// takes long, and nobody sees it yet; a card gets all that is in it meanwhile.
    static void RestScene();
    /// Gives `VaelSession` its loading screen.
    static void Install();

protected:
    void Build() override;
    void Animate() override;
    void ReadKeys() override;
    bool Back() override;
    void OnDestroyed() override;

private:
    // The steps, in their order
    Routine Load();
    Routine FadeIn();
    Routine RunPrelude();
    Routine StepAside();
    Routine LoadScene();
    Routine AwaitWorld();
    Routine Settle();
    Routine FadeOut();

    void SetFade(float opacity);
    /// The next stretch of the bar: it goes on from `from`, and creeps towards `cap` while nothing is heard.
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
    float offset = 0; ///< the share of the bar that the prelude had
    float shown = 0, target = 0, creepCap = 0;
    float fade = 0;
    double startedAt = 0, activatedAt = 0;
};
