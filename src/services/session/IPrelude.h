#pragma once
#include "Game.h"

#include <string>

/// Work that the loading screen shows before it loads a scene: for a crew's guest, fetching the host's world.
/// The code that opens the loading screen also keeps it.
class IPrelude {
public:
    virtual ~IPrelude() = default;

    virtual float Progress() const = 0; ///< 0 to 1
    virtual bool Ready() const = 0;     ///< the scene may be loaded
    virtual bool Failed() const = 0;    ///< failed or was cancelled: nothing is loaded
    /// The player must first do something in the menu: the loading screen hides as long as this is true.
    virtual bool Aside() const { return false; }
    virtual std::string Caption() const { return {}; } ///< translated
    virtual void Cancel() = 0;                         ///< `Failed` becomes true
};
