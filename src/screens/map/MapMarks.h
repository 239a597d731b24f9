#pragma once
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "play/map/MapMark.h"
#include "ui/key/VaelUiKey.h"

#include <array>
#include <optional>
#include <vector>

class MapView;
class VaelWorld;

/// Everything that is marked on the open map: the player, crewmates, stations, vehicles, waypoints, raised
/// flags and surveyed sites. Players, vehicles and waypoints on the far side are shown at the moon's rim, or
/// as near to it as the panels allow. Labels make room for more important ones. Positions are in units from
/// the window's middle.
class MapMarks {
public:
    struct Mark {
        MapMark what;
        bool you = false;
        int number = 0;          ///< of a waypoint, from 1
        std::string name, label; ///< for sentences, and for the text beside the symbol; empty for waypoints
        Vec2 at{0};
        bool far = false;   ///< on the far side, or too far from the middle: drawn small and pale at the edge
        bool found = false; ///< a station that the crew has found
        bool lit = false;   ///< a chosen station or waypoint, or a waypoint that is pointed at
        float turn = 0, grown = 1, alpha = 1;

        Vec3 Direction() const { return Vec3(Normalize(what.place)); }
    };
    struct Flag {
        int landmark = 0;
        Vec2 at{0};
    };
    /// The state of the map's screen that affects the marks.
    struct Hints {
        /// Waypoints: the chosen one, and the one pointed at in the list.
        int32_t selected = 0, pointedRow = 0;
        int32_t dropped = 0;         ///< the waypoint that was just set
        float droppedFor = 0;        ///< seconds since then
        int armed = -1;              ///< the station to which another click takes the player
        float age = 0;               ///< seconds since the moon began to appear
        std::optional<Vec2> pointer; ///< in pixels; none over a panel or during a drag
    };

    void Build(UiParent root, float frameScale);
    /// Call this every frame.
    void Show(VaelWorld& world, const MapView& view, const MapMark& player, const Hints& hints);
    /// Call this a few times per second to update names and raised flags.
    void Refresh() { namesOld = true; }

    /// The mark under the pointer; none if nothing is near.
    const Mark* Pointed() const { return pointed >= 0 ? &marks[size_t(pointed)] : nullptr; }
    int PointedLandmark() const; ///< −1 for none
    const Mark* At(Vec2 pixel) const;
    /// For a while, this point of the screen keeps meaning the mark that was clicked there, even though the
    /// moon turns away under the pointer.
    void Keep(const Mark& mark, Vec2 pixel, double seconds);
    void LetGo() { keptUntil = 0; }
    const std::vector<Mark>& All() const { return marks; }
    Vec2 ToUnits(Vec2 pixel) const { return layer->FromScreen(pixel); }

private:
    class Layer;
    struct Label {
        Ref<Text> name, number;
    };

    void Place(const MapView& view, MapMark what, const Hints& hints, bool you = false);
    void NameMarks();
    void PlaceFlags(const VaelWorld& world, const MapView& view);
    float EdgeLimit(Vec2 at) const;
    float Rim(const MapView& view) const; ///< distance from the middle to the moon's rim
    void ShowCompass(const MapView& view);
    void AddLabel();
    void ShowLabels();
    static int WeightOf(const Mark& mark); ///< priority of its label: 0 comes first
    static void ShowNumber(const Mark& mark, Text& number);
    void ShowName(const Mark& mark, Text& name);

    Ref<VaelWorld> world;
    Ref<Element> layer;
    Ref<Layer> drawing;
    std::array<Ref<Text>, 4> winds;
    std::vector<Label> labels; ///< at least one for each mark
    float frameScale = 1;

    std::vector<MapMark> listed;
    std::vector<Mark> marks, last; ///< in this frame, and in the last one
    std::vector<int> raised;       ///< indices of raised flags and surveyed sites
    std::vector<Flag> flags;
    std::vector<engine::Rect> taken; ///< labels shown so far, and what they shouldn't cover
    int pointed = -1;
    Vec2 pointer{1e6f};   ///< units
    MapMark kept{};       ///< the mark that was clicked last; see `Keep`
    Vec2 keptAt{0};       ///< where it was clicked, in units
    double keptUntil = 0; ///< unscaled time
    bool namesOld = true;
};
