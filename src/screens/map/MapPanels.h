#pragma once
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "ui/workshop/VaelWorkshopPop.h"
#include "world/map/WorldWaypoints.h"

#include <array>
#include <functional>
#include <vector>

class VaelWorld;

/// The panels beside the moon on the map: the station nearest to the player, how much of the moon is clean
/// and what the colours mean, and the list of waypoints.
class MapPanels {
public:
    std::function<void(int32_t waypoint)> select, remove;

    /// Builds the panels in the window's corners. `scale` is that of the screen's stage.
    void Build(UiParent root, float scale);
    /// Lets the panels glide in; `age` is in seconds since the moon began to appear.
    void Enter(float age) const;
    void ShowStation(std::string_view name); ///< the station nearest to the player
    /// Updates the numbers. They count up from 0 when the map appears.
    void ShowNumbers(VaelWorld& world, float age);
    void ShowList(const VaelWorld& world, Vec3 player, int32_t selected);

    bool Under(Vec2 pixel) const;
    /// The waypoint whose row is pointed at; 0 for none.
    int32_t PointedWaypoint() const;

private:
    using Kit = VaelWorkshopKit;
    struct Panel {
        Ref<Element> rect;
        Ref<Group> group;
        Vec2 home{0};
        /// `delay`: seconds until the panel begins to glide in; `from`: its distance to the right of `home`
        /// then.
        float delay = 0, from = 0;
    };
    struct Row {
        int32_t id = 0;
        Ref<Element> place;
        Ref<engine::Image> label, disc;
        Ref<engine::Text> number, words, cross;
        Ref<VaelWorkshopHover> hover, crossHover;
        Ref<VaelWorkshopPop> pop;
        bool chosen = false;
    };

    void Add(Element& plate, float delay, float from);
    void BuildNumbers(Kit& kit, Element& stage);
    void BuildLegendRow(Kit& kit, Element& plate, int index);
    void BuildList(Kit& kit, Element& stage);
    void BuildRow(Kit& kit, int index);

    std::array<Panel, 3> panels;
    size_t panelCount = 0;
    Ref<engine::Text> station, percent, detail, listCount, empty;
    Ref<engine::Image> clean, begun;
    std::vector<Ref<engine::Text>> counts; ///< the numbers in the legend
    Ref<Element> list, socket;
    std::array<Row, WorldWaypoints::MaxWaypoints> rows;
    int shownNumbers = -1;
    /// The numbers, and the distances to waypoints, are updated at these unscaled times at the latest.
    double nextNumbers = 0, nextWays = 0;
};
