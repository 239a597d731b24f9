#pragma once
#include "Game.h"
#include "rules/leisure/BoardInk.h"
#include "services/crew/Machine.h"
#include "world/Topic.h"

#include <map>
#include <optional>

class VaelWorld;

/// What is drawn on the stations' whiteboards. `station` is the station's index in `world.stations`. Whatever
/// this computer's player draws is sent to the crew. Owned by the world; main thread only.
class WorldBoards : public Topic {
public:
    explicit WorldBoards(VaelWorld& world) : world(world) {}

    /// Null while nobody has drawn there.
    BoardInk* Find(int station);

    /// Sets the pen down: a new mark begins, which one undo takes back.
    void SetPen(int station, const BoardLine::Ink& ink, BoardInk::Point at);
    /// Draws a line from the pen's last place to this one.
    void Stroke(BoardInk::Point to);

    bool CanUndo(int station) const;
    bool CanRedo(int station) const;
    bool Undo(int station); ///< the player's own newest mark; false if there is none to undo
    bool Redo(int station);
    void Wipe(int station); ///< everybody's marks, for good

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Step() override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct Told;
    struct Pen {
        int station;
        BoardInk::Id mark;
        BoardLine::Ink ink;
        BoardInk::Point at;
    };

    void AddPoint();
    void TellPoints();
    void Tell(const Told& told);
    void SettleSurplus(int station);
    void Greet(Machine newcomer) const;
    bool SetUndone(int station, const BoardInk::Mark* mark, bool undone);

    VaelWorld& world;
    std::map<int, BoardInk> boards;
    std::optional<Pen> pen;
    size_t told = 0;        ///< how many points of the pen's mark were sent
    double nextTelling = 0; ///< unscaled time
};
