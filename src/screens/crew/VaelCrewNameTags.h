#pragma once
#include "Game.h"
#include "engine/maths/Bounds.h"
#include "engine/scene/SceneObject.h"

#include <map>
#include <string>
#include <vector>

namespace engine {
class Canvas;
class Text;
} // namespace engine

/// The names over crewmates' helmets, with the distance if they are far away. Shows at most six, the nearest
/// first, and none that would overlap another or the key hints.
class VaelCrewNameTags final : public Component {
    COMPONENT(VaelCrewNameTags);

public:
    /// Creates them, once for the whole program.
    static void Create();

    void LateUpdate();

    /// The text of a tag. The distance is rounded to 5 m, and left out below 25 m.
    static std::string Label(const std::string& name, float metres);
    static float FontSize(float metres);
    /// Finds a place for another text where it covers none of these names: above them, or below them if the
    /// compass leaves no room above. Takes and returns the middle of the text's lower edge.
    static Vec2 Clear(Vec2 foot, Vec2 size);

private:
    struct Tag {
        Ref<Text> text;
        float shown = 0;   ///< opacity, 0 to 1
        bool used = false; ///< in this frame
    };
    Tag& TagOf(uint64_t crewmate);
    struct Placed {
        Tag* tag;
        float metres;
        Vec2 foot; ///< middle of the text's lower edge, on the canvas
    };
    void Show(std::vector<Placed>& placed);
    /// Returns `foot`, the height of a text's lower edge, lowered if the text would touch the compass.
    float BelowCompass(float foot, float height) const;

    Ref<Canvas> canvas;
    std::vector<Rect> kept; ///< the space taken by the names on the screen
    std::map<uint64_t, Tag> tags;
};
