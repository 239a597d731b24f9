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

/// The names over crewmates' helmets, with their distance when they are far away. At most six show, the
/// nearest ones, and none over another.
class VaelCrewNameTags final : public Component {
    COMPONENT(VaelCrewNameTags);

public:
    /// Makes them once, for the whole program.
    static void Create();

    void LateUpdate();

    /// What a tag says: the distance is rounded to 5 m, and left out when it is short.
    static std::string Label(const std::string& name, float metres);
    static float FontSize(float metres);
    /// Where another text over the picture stands clear of the names that show, above them if the compass
    /// leaves room: the middle of its foot.
    static Vec2 Clear(Vec2 foot, Vec2 size);

private:
    struct Tag {
        Ref<Text> text;
        float shown = 0;   ///< 0 to 1
        bool used = false; ///< in this frame
    };
    Tag& TagOf(uint64_t crewmate);
    struct Placed {
        Tag* tag;
        float metres;
        Vec2 foot; ///< of the text, in the canvas
    };
    void Show(std::vector<Placed>& placed);
    /// How high the foot of a text may stand without running into the compass.
    float BelowCompass(float foot, float height) const;

    Ref<Canvas> canvas;
    std::vector<Rect> kept; ///< the room of the names that show
    std::map<uint64_t, Tag> tags;
};
