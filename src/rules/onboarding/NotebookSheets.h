#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Vector.h"

#include <vector>

/// The covers and sheets of the field manual and how they turn, one after another. A spread is what lies
/// open: 0 is the closed notebook; at spread s the sheets before s lie on the left. The left page is then
/// number 2s − 2, the right one 2s − 1. Times are in seconds of any clock.
class NotebookSheets {
public:
    /// The first and the last sheet are the covers. Each sheet has two pages; the covers' outsides have none.
    /// All sheets between but the last one begin a chapter.
    explicit NotebookSheets(int pages);

    static constexpr float TurnSeconds = 0.62f, RiffleSeconds = 0.34f, RiffleGap = 0.055f;

    struct Sheet {
        bool cover = false;
        int chapter = 0;  ///< whose tab it has; 0 without one
        float tabAt = 0;  ///< z of its middle
        float height = 0; ///< of its middle above the stack's middle
        float inner = 0;  ///< x of the edge at the rings while it lies on the right

        // As it lies now
        float turned = 0; ///< 0 on the right, 1 on the left
        float bend = 0;   ///< of its free edge, radians
        float tabLift = 0;

        bool Moving() const { return way != target; }

    private:
        friend NotebookSheets;
        float way = 0, target = 0; ///< `turned` follows it smoothly
        double startsAt = 0;
        float seconds = TurnSeconds;
        float peek = 0; ///< −1 to 1
    };
    const std::vector<Sheet>& All() const { return sheets; }

    int Spread() const { return spread; }
    int LastSpread() const { return int(sheets.size()) - 1; }
    static int SpreadOf(int chapter) { return chapter + 1; }
    float Top() const { return thickness / 2; } ///< of the closed stack
    float OpenWidth() const;                    ///< with the tabs on both sides

    void TurnTo(int spread, double now);
    void LieAt(int spread); ///< without turning
    /// What the pointer does: at which page's corner it lifts, and over which chapter's tab it is.
    enum class Part : uint8_t { None, Left, Right, Tab };
    struct Spot {
        Part part = Part::None;
        int chapter = 0;
        bool operator==(const Spot&) const = default;
    };
    void Step(double now, float delta, const Spot& pointed);
    /// What a ray through the notebook's space meets.
    Spot Pick(Vec3 from, Vec3 direction) const;

    /// A sheet begins to turn: whether it is one of several.
    Event<bool> Turned;

private:
    std::vector<Sheet> sheets;
    int spread = 0;
    float thickness = 0;
};
