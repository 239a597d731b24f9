#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <functional>
#include <optional>

class MapView;

/// Reads what the player does on the open map with mouse, finger, keys and pad. Positions are pixels from the
/// lower left corner.
class MapSteering {
public:
    struct Wishes {
        Vec2 turn{0};                      ///< degrees, to the right and up
        float zoom = 1;                    ///< below 1 moves nearer
        std::optional<Vec2> click, remove; ///< where the player clicks, and where they remove a waypoint
        int step = 0;                      ///< 1 to the next waypoint, −1 to the previous one
        bool findMe = false;
    };

    /// Begins anew. A finger that is already down is ignored until it is lifted or another one joins it.
    void Reset();
    Wishes Read(const MapView& view, const std::function<bool(Vec2)>& overPanel);

    Vec2 Pointer() const { return pointer; } ///< with a pad, the window's middle
    bool OverPanel() const { return overPanel; }
    bool Dragging() const { return pressing && dragging; }

private:
    void ReadMouse(Wishes& wishes);
    void ReadKeys(Wishes& wishes) const;
    void ReadPad(Wishes& wishes) const;
    void ReadFingers(Wishes& wishes);
    void Pinch(Vec2 first, Vec2 second, Wishes& wishes);
    void Follow(Vec2 finger, Wishes& wishes);

    static constexpr int NoFinger = 0, AfterPinch = -1, DownAtOpening = -2;

    std::function<bool(Vec2)> isPanel;
    float degreesAPixel = 0, viewDegrees = 0;
    Vec2 pointer{0}, pressedAt{0}, fingerAt{0};
    bool overPanel = false, pressing = false, dragging = false;
    int finger = NoFinger;
    float fingersApart = 0; ///< pixels; 0 without a pinch
    double heldSince = -1;  ///< unscaled time; −1 if this touch can't become a long one
};
