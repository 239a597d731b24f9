#pragma once
#include "rules/places/MoonPlace.h"
#include "ui/screen/Screen.h"

class Prompts;
class VaelWalker;

/// Lets the player choose a place for a station on trial, which is shown as a hologram where they look. On
/// the player's object.
class TrialPlacing final : public Screen {
    COMPONENT(TrialPlacing, Screen);

public:
    TrialPlacing() {
        takes = Share::Hands;
        closedBy = nullptr;
        shade = 0;
    }

    void Begin(int station);
    /// Offers to place the station. Call this once per frame, after `Prompts::Update`.
    void Offer(Prompts& prompts);

protected:
    void ReadKeys() override;
    bool Lasts() override;
    void OnClosed() override;

private:
    VaelWalker& Player() const;
    void Aim();

    int station = 0;
    float yaw = 0;
    MoonPlace place;
    bool fits = false;
    Ref<SceneObject> preview;
    std::shared_ptr<engine::Material> hologram;
};
