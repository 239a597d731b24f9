#pragma once
#include "rules/robots/GroundPlane.h"
#include "rules/robots/RobotStatus.h"
#include "services/crew/PlayerId.h"
#include "ui/screen/Screen.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <map>
#include <memory>
#include <span>

class VaelPolygonGraphic;
class VaelRobotDustMap;
class VaelUiGlyph;
class VaelWorld;
struct VaelDepotSnapshot;

/// The screen of a robot dock: what its robot is doing, how full dock and robot are, a map of the robot's
/// hexes and of all robots there, and the power switch. On the player's object.
class VaelRobotMenu final : public Screen {
    COMPONENT(VaelRobotMenu, Screen);

public:
    VaelRobotMenu();
    ~VaelRobotMenu() override;

    StructureId dock; ///< the dock that it shows; set it before opening

    /// Whether a player may open this screen for a structure: it must be their own dock, of a robot that
    /// keeps to an area.
    static bool Shows(const VaelWorld& world, StructureId dock, PlayerId player);
    /// "Robot vacuum dock  #2", numbered among the owner's docks of the same kind.
    static std::string Name(const VaelWorld& world, StructureId dock);

    void SetPower(bool on);

protected:
    void OnOpened() override;
    void OnClosed() override;
    void Build() override;
    void Refresh() override;
    void Animate() override;
    void ReadKeys() override;
    bool Lasts() override;

private:
    using Kit = VaelWorkshopKit;
    using Activity = RobotStatus::Activity;

    /// A number, and a bar that gradually moves to match it.
    struct Readout {
        Ref<engine::Text> value, sub;
        Ref<engine::Image> bar;
        float shown = 0, target = 0;
    };
    struct MapCell {
        int hex;
        Ref<VaelPolygonGraphic> shape;
        Ref<engine::Text> number;
        Ref<VaelUiGlyph> check;
    };
    struct Marker {
        Ref<VaelUiGlyph> glyph;
        Vec2 target{0};
    };

    void BuildStation(Kit& kit);
    void BuildDoing(Kit& kit);
    void BuildArea(Kit& kit);
    void BuildMap(Kit& kit, Element& socket);
    void AddCell(Kit& kit, int hex, std::span<const Vec2> outline);
    void BuildLegend(Kit& kit, Element& socket);
    Readout BuildReadout(Kit& kit, Element& plate, float x, std::string_view caption);
    Kit::Hints Keys() const;

    void RefreshDoing(const RobotStatus* status);
    void RefreshReadouts(const RobotStatus* status);
    void RefreshMap(const RobotStatus* status);
    void RefreshRobots();
    void RefreshHex(const RobotStatus* status);
    void RefreshBelt();
    void LayState(std::string_view word);
    void Follow(Readout& readout, Kit::Tone tone = {});

    const VaelDepotSnapshot* Structure() const;
    /// The robot's own map, or for a guest one that only this screen uses. Null while the robot isn't in the
    /// scene.
    VaelRobotDustMap* DustMap();
    Vec2 ToMap(Vec2 metres) const { return (metres - mapCentre) * mapScale; }

    Ref<engine::Text> model, number, stateWord, status, detail, hexFigure, hexesDone, belt, outOfRange;
    Ref<engine::Image> stateLabel, picture, hexBar;
    Ref<engine::Button> onButton, offButton;
    Readout area, bin, store;
    float hexShown = 0, hexTarget = 0;

    Ref<Element> mapArea;
    std::vector<MapCell> cells;
    std::vector<Marker> markers;
    GroundPlane plane;
    Vec2 mapCentre{0}, mapSize{0};
    float mapScale = 1;
    std::map<int, float> clean; ///< clean share of each hex
    std::unique_ptr<VaelRobotDustMap> guestMap;
};
