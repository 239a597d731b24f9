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
/// flags and surveyed sites. Marks for the far side are shown at the moon's rim. Labels make room for more
/// important ones. Positions are in units from the window's middle.
class MapMarks {
public:
    struct Mark {
        MapMark what;
        bool you = false;
        int number = 0;          ///< of a waypoint, from 1
        std::string name, label; ///< for sentences, and for beside its symbol; empty for waypoints
        Vec2 at{0};
        bool far = false;   ///< on the far side: only a hint at the rim
        bool found = false; ///< a station that can be travelled to
        bool lit = false;   ///< chosen or pointed at
        float turn = 0, grown = 1, alpha = 1;

        Vec3 Direction() const { return Vec3(Normalize(what.place)); }
    };
    struct Flag {
        int landmark = 0;
        Vec2 at{0};
    };
    /// What the map's screen knows about the marks.
    struct Hints {
        int32_t selected = 0, pointedRow = 0; ///< waypoints; the second one is pointed at in the list
        int32_t dropped = 0;                  ///< the waypoint that was just set, and how many seconds ago
        float droppedFor = 0;
        int armed = -1;              ///< the station to which another click takes the player
        float age = 0;               ///< seconds since the map opened
        std::optional<Vec2> pointer; ///< pixels
    };

    void Build(UiParent root, float frameScale);
    /// Call this every frame.
    void Show(VaelWorld& world, const MapView& view, const MapMark& player, const Hints& hints);
    /// Call this a few times a second to update names and raised flags.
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
    std::vector<Label> labels; ///< one for each mark
    float frameScale = 1;

    std::vector<MapMark> listed;
    std::vector<Mark> marks, last; ///< in this frame, and in the last one
    std::vector<int> raised;       ///< landmarks
    std::vector<Flag> flags;
    std::vector<engine::Rect> taken; ///< space taken by marks and labels
    int pointed = -1;
    Vec2 pointer{1e6f}; ///< units
    MapMark kept{};     ///< the mark that a point still means, and until when, in unscaled time
    Vec2 keptAt{0};     ///< units
    double keptUntil = 0;
    bool namesOld = true;
};
