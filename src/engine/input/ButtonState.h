#pragma once

namespace engine {

/// The state of one key or button of any device in this frame. A short press isn't lost: one that began and
/// ended between two frames reads as pressed and held in one frame and as released in the next.
class ButtonState {
public:
    bool Held() const { return held; }
    bool Pressed() const { return pressed; }   ///< went down this frame
    bool Released() const { return released; } ///< went up this frame
    /// How long the current press has lasted, or the last one did. Where the system reports the times of key
    /// presses, a tap stays short however long a frame takes.
    float Seconds() const { return seconds; }

    // For `Input`. Times are in seconds.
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
    // `down` is the last state that the device reported; the others say what it reported since the last
    // frame.
    bool down = false, wentDown = false, wentUp = false;
    float seconds = 0;
    double since = 0;
};

} // namespace engine
