#pragma once

namespace engine {

enum class CursorLock { None = 0, Locked = 1, Confined = 2 };

struct CursorMode {
    CursorLock lock = CursorLock::None;
    bool visible = true;
    bool operator==(const CursorMode&) const = default;
};

/// Whether the mouse cursor is locked and visible. The game depends on it, too: for example, the mouse turns
/// the player's head only while `Locked()` is true. It's a plain value, so it can be locked on a touch screen
/// or without a window, too; the system's cursor follows it. To change it for a while, store `Mode()` and set
/// it again afterwards.
class Cursor {
public:
    static CursorMode Mode();
    static void Set(CursorMode mode);
    static bool Locked() { return Mode().lock == CursorLock::Locked; }
};

} // namespace engine
