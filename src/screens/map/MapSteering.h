#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <functional>
#include <optional>

class MapView;

/// What the player does on the open map with mouse, finger, keys and pad. Places are pixels from the lower
/// left corner.
class MapSteering {
public:
    struct Wishes {
        Vec2 turn{0};                      ///< degrees, to the right and up
        float zoom = 1;                    ///< below 1 nearer
        std::optional<Vec2> click, remove; ///< what the player acts on
        int step = 0;                      ///< to the next waypoint, or the one before
        bool findMe = false;
    };

    /// A finger that is already down doesn't count until it is lifted.
    void Reset();
    Wishes Read(const MapView& view, const std::function<bool(Vec2)>& overPanel);

    Vec2 Pointer() const { return pointer; } ///< on a pad the window's middle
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
    float fingersApart = 0; ///< pixels; 0: no pinch
    double heldSince = -1;  ///< unscaled time; −1: this touch can't become a long one
};
