#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Vector.h"

#include <vector>

/// The covers and sheets of the field manual, and how they turn. A spread is what lies open: 0 is the closed
/// notebook; at spread s the sheets before s lie on the left. The left page is then number 2s − 2, the right
/// one 2s − 1. Times are in seconds of the caller's clock.
class NotebookSheets {
public:
    /// The first and the last sheet are the covers, which have one page each, on the inside. Each sheet
    /// between them has two pages and, except for the last of these sheets, begins a chapter on its back.
    explicit NotebookSheets(int pages);

    static constexpr float TurnSeconds = 0.62f, RiffleSeconds = 0.34f;

    struct Sheet {
        bool cover = false;
        int chapter = 0;  ///< the chapter whose tab it has; 0 for none
        float tabAt = 0;  ///< z of the tab's middle
        float height = 0; ///< of the sheet's middle above the stack's middle
        float inner = 0;  ///< x of the edge at the rings while it lies on the right

        // As it lies now
        float turned = 0; ///< 0 on the right, 1 on the left
        float bend = 0;   ///< of its free edge, radians
        float tabLift = 0;

        bool Moving() const { return way != target; }

    private:
        friend NotebookSheets;
        /// How far the sheet has turned, how far it should turn in the end, and where it turns to while it is
        /// in the air: 0 is on the right, 1 on the left. `way` changes at an even speed.
        float way = 0, target = 0, towards = 0;
        bool inTheAir = false, turnedBack = false;
        float seconds = TurnSeconds;
        /// How far the sheet's corner is lifted: up to 1 while it lies on the right, down to −1 while it lies
        /// on the left.
        float peek = 0;
    };
    const std::vector<Sheet>& All() const { return sheets; }

    int Spread() const { return spread; }
    int LastSpread() const { return int(sheets.size()) - 1; }
    static int SpreadOf(int chapter) { return chapter + 1; }
    float Top() const { return thickness / 2; } ///< y of the closed notebook's upper side
    float OpenWidth() const;                    ///< with room for the tabs on both sides

    void TurnTo(int spread);
    void LieAt(int spread); ///< opens a spread without turning
    /// What the pointer is over: a page that can be turned, or the tab of a chapter. The page's corner then
    /// lifts, unless it is a cover's.
    enum class Part : uint8_t { None, Left, Right, Tab };
    struct Spot {
        Part part = Part::None;
        int chapter = 0;
        bool operator==(const Spot&) const = default;
    };
    void Step(double now, float delta, const Spot& pointed);
    /// The part that a ray meets. Both vectors are in the notebook's own space.
    Spot Pick(Vec3 from, Vec3 direction) const;

    /// Raised when a sheet begins to turn. True if several turn at once.
    Event<bool> Turned;

private:
    void Lift(double now);

    std::vector<Sheet> sheets;
    int spread = 0;
    double nextLift = 0; ///< until then, no more sheets begin to turn
    float thickness = 0;
};
