#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "services/text/VaelLoc.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

class IPrelude;

/// The way between the program's two scenes, the menu and the game, and out of the program. Every change goes
/// through here. Main thread only.
class VaelSession {
public:
    static constexpr const char *MenuScene = "MainMenu", *GameScene = "VaelPrototype";

    static bool InGame();
    static bool InMenu();
    static bool Loading(); ///< a scene was asked for and doesn't play yet
    /// A loading screen covers everything: whoever has something to show or say waits for its end.
    static bool Covered();

    /// Plays the world of the active save slot.
    static void StartShift();
    /// Plays a crewmate's world once the prelude has brought it here. False while something else is loading:
    /// ask again.
    static bool JoinCrewShift(std::shared_ptr<IPrelude> prelude);
    static void ReloadShift();
    /// Leaves crew and lobby. Saving comes first, and is the caller's. `message` is shown in the menu, below
    /// a title that comes in English.
    static void ReturnToMenu(std::string message = {},
                             std::string_view title = VaelLoc::N("The shift has ended"));
    static void QuitGame();

    static Event<std::string_view>& LoadingStarted(); ///< the scene's name
    static Event<>& LoadingAbandoned();

    struct Message {
        std::string text; ///< empty when there is nothing to say
        std::string_view title;
    };
    /// What the last shift ended with, once.
    static Message TakeMessage();

    // From above
    /// The loading screen. `show` loads the scene behind it, and answers no while it shows already.
    struct Curtain {
        bool (*show)(std::string scene, std::shared_ptr<IPrelude> prelude) = nullptr;
        bool (*shown)() = nullptr;
    };
    static void SetCurtain(Curtain curtain);
    /// The prelude failed: the scene won't come.
    static void LoadAbandoned(std::string_view scene);
    /// Asked when somebody closes the window during play. True: it saves, and quits when that is done.
    static void SetCloseHandler(std::function<bool()> takesOver);

    static void ResetState();

private:
    static void Load(const char* scene);
    static bool MayQuit();
};
