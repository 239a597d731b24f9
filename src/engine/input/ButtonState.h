#pragma once

namespace engine {

/// How one key or button of any device stands in this frame. A press is never lost: one that began and ended
/// between two frames reads as pressed and held in one frame and as released in the next.
class ButtonState {
public:
    bool Held() const { return held; }
    bool Pressed() const { return pressed; }   ///< went down this frame
    bool Released() const { return released; } ///< went up this frame
    /// How long this press has lasted, or had when it ended: by the device's clock, so that a tap stays a tap
    /// however long a frame takes.
    float Seconds() const { return seconds; }

    // For `Input`; times in seconds.
    void Set(bool nowDown, double at) {
        if (nowDown == down) return;
        if (nowDown)
            since = at;
        else
            seconds = float(at - since);
        (nowDown ? wentDown : wentUp) = true;
        down = nowDown;
    }
    void Refresh(double now) {
        if (down) seconds = float(now - since);
        bool before = held;
        held = down || wentDown;
        pressed = wentDown;
        released = before && (wentUp || !held);
        wentDown = wentUp = false;
    }

private:
    bool held = false, pressed = false, released = false;
    bool down = false, wentDown = false, wentUp = false; // as the device said since the last frame
    float seconds = 0;
    double since = 0;
};

} // namespace engine
