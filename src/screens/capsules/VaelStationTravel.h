#pragma once
#include "engine/ui/Text.h"
#include "services/text/Answer.h"
#include "ui/screen/Screen.h"

class VaelNightSky;
class VaelWalker;

/// Teleports the player to a station that the crew has found, for a fee: the screen fades to black and back.
/// On the player's object.
class VaelStationTravel final : public Screen {
    COMPONENT(VaelStationTravel, Screen);

public:
    VaelStationTravel();
    void OnStart() override;

    /// Whether the player may travel now; if not, says why.
    static Answer CanGo(VaelWalker& player);
    /// Pays and begins; `station` is an index in the world's list.
    static Answer Go(VaelWalker& player, int station);

protected:
    void Build() override;
    void Animate() override;
    bool Back() override { return true; } ///< it can't be cancelled halfway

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
    uint32_t payment = 0; ///< the number of the action that pays
    float opacity = 0, progress = 0;
};
