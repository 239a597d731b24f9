#pragma once

namespace engine {

/// How one key or button of any device stands in this frame. A press is never lost: one that began and ended
/// between two frames reads as pressed and held in one frame and as released in the next.
class ButtonState {
public:
    bool Held() const { return held; }
    bool Pressed() const { return pressed; }   ///< went down this frame
    bool Released() const { return released; } ///< went up this frame

    // For `Input`.
    void Set(bool nowDown) {
        if (nowDown == down) return;
        (nowDown ? wentDown : wentUp) = true;
        down = nowDown;
    }
    void Refresh() {
        bool before = held;
        held = down || wentDown;
        pressed = wentDown;
        released = before && (wentUp || !held);
        wentDown = wentUp = false;
    }

private:
    bool held = false, pressed = false, released = false;
    bool down = false, wentDown = false, wentUp = false; // as the device said since the last frame
};

} // namespace engine
