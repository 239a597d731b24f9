#pragma once
#include "Game.h"

#include <string>

/// Work that is done behind the loading screen before a scene is loaded: for a crew's guest, fetching the
/// host's world. The screen only shows it; the code that opened the screen carries it out.
class IPrelude {
public:
    virtual ~IPrelude() = default;

    virtual float Progress() const = 0; ///< 0 to 1
    virtual bool Ready() const = 0;     ///< whether the scene may be loaded
    virtual bool Failed() const = 0;    ///< whether it failed or was cancelled: then nothing is loaded
    /// Whether the player must do something in the menu first. The loading screen hides as long as this is
    /// true.
    virtual bool Aside() const { return false; }
    virtual std::string Caption() const { return {}; } ///< translated
    virtual void Cancel() = 0; ///< makes `Failed` return true, unless `Ready` already does
};
