#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "services/text/VaelLoc.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

class IPrelude;

/// Switches between the program's two scenes, the menu and the game, and quits. Request such changes here,
/// instead of loading scenes directly. Main thread only.
class VaelSession {
public:
    static constexpr const char *MenuScene = "MainMenu", *GameScene = "VaelPrototype";

    static bool InGame();
    static bool InMenu();
    static bool Loading(); ///< whether a scene was requested and isn't running yet
    /// Whether a loading screen or the intro is running, even if it is hidden for now. If so, wait until it
    /// is gone before you show or say anything.
    static bool Covered();

    /// Plays this player's own world, usually that of the active save slot.
    static void StartShift();
    /// Plays a crewmate's world once the prelude has fetched it. False while something else is loading: try
    /// again later.
    static bool JoinCrewShift(std::shared_ptr<IPrelude> prelude);
    static void ReloadShift();
    /// Leaves crew and lobby, and loads the menu. The menu shows `message`, below a title passed in English.
    /// Save first, so that the player learns of a failure: the world also saves itself as it ends, but then a
    /// failure is only logged.
    static void ReturnToMenu(std::string message = {},
                             std::string_view title = VaelLoc::N("The shift has ended"));
    static void QuitGame();

    static Event<std::string_view>& LoadingStarted(); ///< passes the scene's name
    static Event<>& LoadingAbandoned();

    struct Message {
        std::string text; ///< empty when there is nothing to say
        std::string_view title;
    };
    /// Returns the message that `ReturnToMenu` has left for the menu, and forgets it.
    static Message TakeMessage();

    // For higher floors
    /// The loading screen. `show` loads the scene behind it, and returns false if it is already open.
    struct Curtain {
        bool (*show)(std::string scene, std::shared_ptr<IPrelude> prelude) = nullptr;
        bool (*shown)() = nullptr;
    };
    static void SetCurtain(Curtain curtain);
    /// Call this when the prelude has failed: the scene won't be loaded.
    static void LoadAbandoned(std::string_view scene);
    /// Sets the function that is called when the window is closed during play. If it returns true, it saves,
    /// and quits when that is done.
    static void SetCloseHandler(std::function<bool()> takesOver);

    static void ResetState();

private:
    static void Load(const char* scene);
    static bool MayQuit();
};
