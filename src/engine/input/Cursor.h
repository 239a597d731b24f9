#pragma once

namespace engine {

enum class CursorLock { None = 0, Locked = 1, Confined = 2 };

struct CursorMode {
    CursorLock lock = CursorLock::None;
    bool visible = true;
    bool operator==(const CursorMode&) const = default;
};

/// Whether the mouse cursor is held and shown. A rule of play, not only of looks: tools and mouse look work
/// while it reads as locked. It is a plain value, so it also "locks" on a touch screen and without a window;
/// the platform follows it. A screen keeps `Mode()` when it opens and sets it again when it closes.
class Cursor {
public:
    static CursorMode Mode();
    static void Set(CursorMode mode);
    static bool Locked() { return Mode().lock == CursorLock::Locked; }
};

} // namespace engine
