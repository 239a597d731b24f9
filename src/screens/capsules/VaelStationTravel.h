#pragma once
#include "engine/ui/Text.h"
#include "services/text/Answer.h"
#include "ui/screen/Screen.h"

class VaelNightSky;
class VaelWalker;

/// Teleports the player to a station that the crew has found, for a fee: the screen fades to a night sky and
/// back. On the player's object.
class VaelStationTravel final : public Screen {
    COMPONENT(VaelStationTravel, Screen);

public:
    VaelStationTravel();
    void OnStart() override;

    /// Whether the player may travel now; if not, says why.
    static Answer CanGo(VaelWalker& player);
    /// Pays for the journey and begins it; `station` is an index in `WorldStations::All`.
    static Answer Go(VaelWalker& player, int station);

protected:
    void Build() override;
    void Animate() override;
    bool Back() override { return true; } ///< Escape doesn't cancel a journey

private:
    Routine Travel(int station);
    Routine HearAnswer();
    void Refuse(uint32_t action);
    Routine Fade(float to, double seconds);
    void SetOpacity(float value);
    Routine Arrive();

    Ref<VaelNightSky> sky;
    Ref<Group> cover;
    Ref<engine::Canvas> canvas;
    Ref<Text> caption;
    std::string line;
    bool going = false, refused = false;
    uint32_t payment = 0; ///< number of the action that pays; the host's answer refers to it
    float opacity = 0, progress = 0;
};
