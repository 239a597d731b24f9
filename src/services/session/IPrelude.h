#pragma once
#include "Game.h"

#include <string>

/// Work that the loading screen shows before it loads a scene: for a crew's guest the way of the host's world
/// to this machine. Whoever asks for the loading screen owns it, too.
class IPrelude {
public:
    virtual ~IPrelude() = default;

    virtual float Progress() const = 0; ///< 0 to 1
    virtual bool Ready() const = 0;     ///< the scene may be loaded
    virtual bool Failed() const = 0;    ///< or was cancelled: nothing is loaded
    /// The player has something to do in the menu first: the screen steps aside as long as this holds.
    virtual bool Aside() const { return false; }
    virtual std::string Caption() const { return {}; } ///< translated
    virtual void Cancel() = 0;                         ///< `Failed` follows
};
