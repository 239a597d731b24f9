#pragma once
#include "screens/map/MapCard.h"
#include "screens/map/MapMarks.h"
#include "screens/map/MapPanels.h"
#include "screens/map/MapSteering.h"
#include "screens/map/MapView.h"
#include "ui/screen/Screen.h"

#include <set>

class VaelWalker;

/// The map of the whole moon: players turn it, see what is clean and where everybody is, set waypoints for
/// the crew and travel to stations. They open it at a station's desk. On the player's object.
class VaelMapScreen final : public Screen {
    COMPONENT(VaelMapScreen, Screen);

public:
    VaelMapScreen();

    MapView& View() { return view; }
    const MapMarks& Marks() const { return marks; }

protected:
    void OnCreated() override;
    void Build() override;
    void Refresh() override;
    void OnOpened() override;
    void OnClosed() override;
    void Animate() override;
    bool Lasts() override;

private:
    Vec3 Here() const; ///< the player's position, relative to the world's centre
    MapMark Player() const;

    void Steer();
    void Show();
    void ShowCard();

    // The player's actions
    void Click(Vec2 pixel);
    void ClickStation(int station, const MapMarks::Mark& mark);
    void AddWaypoint(Vec3 direction);
    void Remove(int32_t waypoint);
    void Select(int32_t waypoint);
    void StepOn(int step);
    int Armed() const; ///< the station to which another click takes the player; −1 for none

    // Called when the list of waypoints changes, here or on a crewmate's computer
    void FollowWaypoints();
    void Placed(int32_t waypoint, bool byPlayer);

    Ref<VaelWalker> walker;
    MapView view;
    MapSteering steering;
    MapMarks marks;
    MapPanels panels;
    MapCard card;
    Ref<Group> content;
    Ref<engine::Image> cover; ///< black, while opening and closing

    double seenAt = -1; ///< when the moon began to appear, in unscaled time; −1: not yet
    int station = -1;   ///< the station at which the player is; −1 for none
    int armed = -1;
    double armedAt = -10;
    int32_t selected = 0, dropped = 0; ///< waypoints: the chosen one, and the one added last; 0 for none
    double droppedAt = 0;
    int revision = -1;             ///< of the waypoints that were last shown
    std::set<int32_t> known, gone; ///< waypoints last seen in the list, and those that this player removed
    bool asked = false;            ///< waiting for the host's answer about a new waypoint
    int region = -1;               ///< the section under the pointer
    double nextWords = 0;
};
