#pragma once
#include "engine/maths/Vector.h"

#include <string>
#include <vector>

struct SDL_Window;

namespace engine {

enum class WindowMode { Windowed, Borderless, Exclusive };

/// The game's only window and its OpenGL context. Without a window there is still a screen size, which tests
/// can set. Main thread only.
class Window {
public:
    struct Options {
        std::string title;
        int width = 0, height = 0; ///< 0: suits the screen, or 1280 × 720 if `hidden`
        WindowMode mode = WindowMode::Windowed;
        bool hidden = false; ///< draws into memory; no display is needed
    };
    /// False, with the reason in the log, when there is no display or no driver that can draw the game.
    static bool Open(const Options& options);
    static void Close();
    /// The player no longer sees the window, but it can still be drawn into.
    static void Hide();
    static bool IsOpen() { return Handle() != nullptr; }
    static SDL_Window* Handle();

    static bool Minimised();

    /// The size of the picture, in pixels.
    static IVec2 Size();
    static void SetSize(IVec2 size); ///< in pixels; without a window, sets what `Size` returns

    struct Display {
        int width = 0, height = 0;
        WindowMode mode = WindowMode::Windowed;
        int monitor = -1; ///< the one to fill, from 0; if it doesn't exist, the one that the window is on
        bool operator==(const Display&) const = default;
    };
    static Display Current();
    static void SetDisplay(const Display& display);
    /// The sizes that the display can show, largest first.
    static std::vector<IVec2> DisplaySizes();

    static void SetVerticalSync(bool on);
    static void Present();
};

} // namespace engine
