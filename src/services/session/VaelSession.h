#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "services/text/VaelLoc.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

class IPrelude;

/// Switches between the program's two scenes, the menu and the game, and quits. Every such change goes
/// through here. Main thread only.
class VaelSession {
public:
    static constexpr const char *MenuScene = "MainMenu", *GameScene = "VaelPrototype";

    static bool InGame();
    static bool InMenu();
    static bool Loading(); ///< a scene was requested and isn't running yet
    /// A loading screen covers everything: wait for its end before you show or say anything.
    static bool Covered();

    /// Plays the world of the active save slot.
    static void StartShift();
    /// Plays a crewmate's world once the prelude has fetched it. False while something else is loading: try
    /// again later.
    static bool JoinCrewShift(std::shared_ptr<IPrelude> prelude);
    static void ReloadShift();
    /// Leaves crew and lobby. Save first: this doesn't. The menu shows `message`, below a title passed in
    /// English.
    static void ReturnToMenu(std::string message = {},
                             std::string_view title = VaelLoc::N("The shift has ended"));
    static void QuitGame();

    static Event<std::string_view>& LoadingStarted(); ///< the scene's name
    static Event<>& LoadingAbandoned();

    struct Message {
        std::string text; ///< empty when there is nothing to say
        std::string_view title;
    };
    /// Why the last shift ended. Returned only once.
    static Message TakeMessage();

    // Provided by higher floors
    /// The loading screen. `show` loads the scene behind it, and returns false if it is already open.
    struct Curtain {
        bool (*show)(std::string scene, std::shared_ptr<IPrelude> prelude) = nullptr;
        bool (*shown)() = nullptr;
    };
    static void SetCurtain(Curtain curtain);
    /// Call this when the prelude has failed: the scene won't be loaded.
    static void LoadAbandoned(std::string_view scene);
    /// Called when the window is closed during play. If it returns true, it saves, and quits when that is
    /// done.
    static void SetCloseHandler(std::function<bool()> takesOver);

    static void ResetState();

private:
    static void Load(const char* scene);
    static bool MayQuit();
};
