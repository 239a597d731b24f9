#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/maths/Vector.h"
#include "engine/scene/Component.h"
#include <optional>
#include <string>

class SettingsRows;
class VaelWalker;
namespace engine {
class Text;
}

/// The settings page with tools for developers: money, flying, time of day, clean and dusty ground. It is in
/// English only. If these tools are enabled, the pause menu adds this component to the player's object; the
/// main menu's settings have no such page.
class VaelDevPage final : public Component {
    COMPONENT(VaelDevPage);

public:
    void Update();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Fill(SettingsRows& rows);
    void AddMoves(SettingsRows& rows);
    void AddSky(SettingsRows& rows);
    void AddWorld(SettingsRows& rows);

    void Say(std::string text); ///< shows a text in the status line
    void Give(const Decimal& dollars);
    void CleanHexes(int rings);
    void RefillTools();
    void SetDust(bool full);
    void GoToSpawn();
    void GoToAim();
    void Save();
    void ResetDust();
    void PlayEnding();
    void FinishAllButOne();
    void ToggleDemoCrew();
    void AddTestPlayer();
    void RemoveTestPlayers();

    bool Mounted(); ///< whether the player is in a vehicle; if so, says that they must leave it first
    bool Hosts();   ///< whether this player is the host; if not, says that only the host can do that
    void Resume();
    std::optional<DVec3> Aimed() const;
    VaelWalker& Player() const;

    Ref<Text> balance, status;
    double resetArmedUntil = -1; ///< until then, in unscaled seconds, a second click resets the dust
};
