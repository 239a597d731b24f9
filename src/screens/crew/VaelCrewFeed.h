#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <map>
#include <set>
#include <string>
#include <vector>

class VaelHudPanel;
namespace engine {
class Canvas;
class Text;
} // namespace engine

/// Short lines at the left of the window about crewmates who join or leave.
class VaelCrewFeed final : public Component {
    COMPONENT(VaelCrewFeed);

public:
    /// Creates it, once for the whole program.
    static void Create();

    void LateUpdate();

    /// The current lines, oldest first, even while they are hidden.
    std::vector<std::string> Lines() const;

protected:
    void OnCreated() override;

private:
    void LobbyChanged();
    void NoteArrivals();
    void Post(uint64_t crewmate, const char* english);

    struct Line {
        Ref<Text> text;
        double since;
        float y;
    };
    Ref<Canvas> canvas;
    Ref<VaelHudPanel> plate; ///< behind all lines
    std::vector<Line> lines;
    std::string lobby; ///< the code of the crew in `members`
    std::set<uint64_t> members, joining;
};
