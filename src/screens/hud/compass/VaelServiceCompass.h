#pragma once
#include "play/map/MapMark.h"
#include "screens/hud/compass/CompassSectorCard.h"

#include <array>
#include <optional>

class VaelCompassRibbon;
class VaelCompassServiceIcon;
class VaelWalker;

/// The tape at the top of the screen that turns with the player's view. It shows where the nearest dust
/// station, the crewmates and the newest waypoint are, and how far away. To its right is the sector under the
/// player. On the player's object.
class VaelServiceCompass final : public Component {
    COMPONENT(VaelServiceCompass);

public:
    static constexpr Colour Amber = Colour::Bytes(251, 177, 57), Silver{0.78f, 0.83f, 0.9f, 1};

    struct Navigation {
        float bearing = 0;  ///< degrees to the right of `forward`, -180 to 180
        float distance = 0; ///< metres along the ground, if the moon were smooth
    };
    /// Positions are relative to the moon's middle.
    static Navigation GetNavigation(DVec3 position, DVec3 target, Vec3 forward, float radius);

    /// Adds a text in the compass's look. It shrinks if it is too long for `size`.
    static Text& AddReadout(UiParent parent, Vec2 position, Vec2 size, float fontSize);

    /// The height in pixels below which neither the compass nor, on phones, the money next to it covers
    /// anything.
    static float Foot();
    float HeadingDegrees() const; ///< of the player's view, clockwise from north

    void LateUpdate();

protected:
    void OnCreated() override;

private:
    static constexpr size_t Station = 0, Waypoint = 1, FirstTeammate = 2, MaxTeammates = 15,
                            MaxMarkers = FirstTeammate + MaxTeammates;

    struct Marker {
        std::optional<MapMark> mark;
        Ref<VaelCompassServiceIcon> icon; ///< made when first needed
        Ref<Text> range;
        float bearing = 0, distance = 0;
        bool placed = false; ///< it already has a bearing, and glides to the next instead of jumping
    };

    void FollowMarks();
    void Show(Marker& marker, Vec3 forward, bool writeRange) const;
    void AddIcon(Marker& marker) const;
    void HideCovered() const;

    Ref<VaelWalker> player;
    Ref<Canvas> canvas;
    Ref<Element> strip; ///< the element of the ribbon's canvas
    Ref<VaelCompassRibbon> ribbon;
    CompassSectorCard sector;
    std::vector<MapMark> marks; ///< what `ListMarks` found in the last update
    std::array<Marker, MaxMarkers> markers;
    double nextRanges = 0; ///< when the distances are next updated, in unscaled time
};
