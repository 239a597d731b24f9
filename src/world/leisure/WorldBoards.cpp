#include "world/leisure/WorldBoards.h"
#include "engine/core/Time.h"
#include "rules/capsules/VaelStationSites.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "services/crew/VaelCrew.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/save/WorldProgress.h"

namespace {

constexpr int Stations = 1 + int(VaelStationSites::Others.size());
constexpr double TellEvery = 1 / 15.0; // seconds between two messages with new points
constexpr size_t MostPoints = 64;      // in a message

} // namespace

struct WorldBoards::Told {
    static constexpr CrewKind Kind{CrewMessage::BoardInk, Way::Crew};
    enum class What : uint8_t { Points, Wipe, Undo, Redo, Settle, Anew };

    What what = What::Points;
    uint8_t station = 0;
    /// Which mark or wipe this is about. For `Settle` and `Anew`, only its order counts: marks up to it are
    /// part of the picture. The receiver takes the sender for a mark's owner, since players can only change
    /// their own marks.
    BoardInk::Id id;
    BoardLine::Ink ink{};
    uint32_t first = 0; ///< index in the mark of the first of these points
    std::vector<BoardInk::Point> points{};

    template <class V> void Visit(V& v) {
        v(what, station);
        v.Check(what <= What::Anew && station < Stations, "Whiteboard");
        v(id);
        if (what != What::Points) return;
        v(ink, first);
        v.List(points, MostPoints, "Points on a whiteboard");
    }
};

BoardInk* WorldBoards::Find(int station) {
    auto found = boards.find(station);
    return found == boards.end() ? nullptr : &found->second;
}

// The player's pen

void WorldBoards::SetPen(int station, const BoardLine::Ink& ink, BoardInk::Point at) {
    if (station < 0 || station >= Stations) return;
    TellPoints();
    pen = {station, boards[station].Next(VaelCrew::LocalPlayerId()), ink, at};
    told = 0;
    AddPoint();
}

void WorldBoards::Stroke(BoardInk::Point to) {
    if (!pen) return;
    BoardInk& board = boards[pen->station];
    const BoardInk::Mark* mark = board.Find(pen->mark);
    // Begins a new mark if this one is gone, as after a crewmate's wipe, or can't take more points.
    if (!mark || mark->Full()) SetPen(pen->station, pen->ink, pen->at);
    pen->at = to;
    AddPoint();
}

void WorldBoards::AddPoint() {
    BoardInk& board = boards[pen->station];
    Vec2 inside = Vec2(0.01f);
    pen->at.at = glm::clamp(pen->at.at, Vec2(BoardInk::Lowest) + inside, Vec2(BoardInk::Highest) - inside);
    const BoardInk::Mark* mark = board.Find(pen->mark);
    size_t points = mark ? mark->points.size() : 0;
    board.Draw(pen->mark, pen->ink, points, {&pen->at, 1});
    SettleSurplus(pen->station);
    world.progress.MarkDirty();
    if (points + 1 >= told + MostPoints) TellPoints();
}

void WorldBoards::TellPoints() {
    nextTelling = Time::Unscaled() + TellEvery;
    const BoardInk::Mark* mark = pen ? boards[pen->station].Find(pen->mark) : nullptr;
    if (!mark || mark->points.size() <= told) return;
    auto news = mark->points.begin() + ptrdiff_t(told);
    Tell({.station = uint8_t(pen->station),
          .id = mark->id,
          .ink = mark->ink,
          .first = uint32_t(told),
          .points = {news, mark->points.end()}});
    told = mark->points.size();
}

void WorldBoards::Tell(const Told& told) { world.crew.Send(told); }

void WorldBoards::Step() {
    if (pen && Time::Unscaled() >= nextTelling) TellPoints();
}

// Undoing and wiping

bool WorldBoards::CanUndo(int station) const {
    auto board = boards.find(station);
    return board != boards.end() && board->second.LastOf(VaelCrew::LocalPlayerId());
}

bool WorldBoards::CanRedo(int station) const {
    auto board = boards.find(station);
    return board != boards.end() && board->second.UndoneOf(VaelCrew::LocalPlayerId());
}

bool WorldBoards::Undo(int station) {
    return CanUndo(station) && SetUndone(station, boards[station].LastOf(VaelCrew::LocalPlayerId()), true);
}

bool WorldBoards::Redo(int station) {
    return CanRedo(station) && SetUndone(station, boards[station].UndoneOf(VaelCrew::LocalPlayerId()), false);
}

bool WorldBoards::SetUndone(int station, const BoardInk::Mark* mark, bool undone) {
    TellPoints();
    pen.reset();
    BoardInk::Id id = mark->id;
    boards[station].SetUndone(id, undone);
    world.progress.MarkDirty();
    Tell({.what = undone ? Told::What::Undo : Told::What::Redo, .station = uint8_t(station), .id = id});
    return true;
}

void WorldBoards::Wipe(int station) {
    if (!Find(station)) return;
    TellPoints();
    pen.reset();
    BoardInk::Id id = boards[station].Next(VaelCrew::LocalPlayerId());
    boards[station].Wipe(id);
    world.progress.MarkDirty();
    Tell({.what = Told::What::Wipe, .station = uint8_t(station), .id = id});
}

// The crew

void WorldBoards::Listen() {
    world.crew.Hears<Told>([this](auto& from, auto& told) {
        using What = Told::What;
        BoardInk& board = boards[told.station];
        BoardInk::Id id{told.id.order, told.what == What::Wipe ? told.id.owner : from.player};
        if (!board.Believes(id)) return;
        // This board lost the player's own wipe when a connection broke, but a crewmate still has it. Other
        // crewmates may lack it, too, so it is sent again.
        if (told.what == What::Wipe && world.crew.IsLocal(id.owner) && board.Wiped() < id) Tell(told);
        if (told.what == What::Points) board.Draw(id, told.ink, told.first, told.points);
        if (told.what == What::Wipe) board.Wipe(id);
        if (told.what == What::Undo || told.what == What::Redo) board.SetUndone(id, told.what == What::Undo);
        bool settles = told.what == What::Settle || told.what == What::Anew;
        if (settles && from.player == PlayerId::Host()) board.Settle(id.order);
        if (told.what == What::Anew) board.Drop(from.player, id.order);
        SettleSurplus(told.station);
        world.progress.MarkDirty();
    });
    world.crew.Arrived.Add([this](Machine newcomer) { Greet(newcomer); });
}

/// Merges the oldest marks into the picture if there is a surplus. Only the host decides this, for all
/// computers: otherwise, an undo could remove a mark on some of them, but not on others.
void WorldBoards::SettleSurplus(int station) {
    if (!world.crew.IsHost()) return;
    BoardInk& board = boards[station];
    uint64_t order = board.Surplus();
    if (order <= board.Settled()) return;
    TellPoints();
    board.Settle(order);
    Tell({.what = Told::What::Settle, .station = uint8_t(station), .id = {order, {}}});
}

/// Sends this player's marks to a crewmate who has just connected, and whose copy of the board may lack the
/// last ones.
void WorldBoards::Greet(Machine newcomer) const {
    PlayerId self = VaelCrew::LocalPlayerId();
    for (auto& [station, board] : boards) {
        Told news{.station = uint8_t(station)};
        auto tell = [&](Told::What what, const BoardInk::Id& id) {
            news.what = what;
            news.id = id;
            world.crew.SendTo(newcomer, news);
        };
        if (board.Wiped().order > 0) tell(Told::What::Wipe, board.Wiped());
        tell(Told::What::Anew, {board.Settled(), self});
        std::vector<BoardInk::Mark> own;
        std::ranges::copy_if(board.Marks(), std::back_inserter(own),
                             [&](auto& mark) { return mark.id.owner == self; });
        for (const BoardInk::Mark& mark : own) {
            news.ink = mark.ink;
            for (size_t at = 0; at < mark.points.size(); at += MostPoints) {
                auto rest = std::span(mark.points).subspan(at);
                rest = rest.first(std::min(rest.size(), MostPoints));
                news.first = uint32_t(at);
                news.points.assign(rest.begin(), rest.end());
                tell(Told::What::Points, mark.id);
            }
        }
        // Undone marks are reported last, because each new mark deletes its owner's undone ones at the
        // receiver.
        for (const BoardInk::Mark& mark : own) {
            if (mark.undone) tell(Told::What::Undo, mark.id);
        }
    }
}

// The save

void WorldBoards::Restore(const VaelLooseDustSnapshot& from) {
    boards.clear();
    for (auto& [station, board] : from.boards) boards.emplace(station, *board);
    pen.reset();
}

void WorldBoards::Snapshot(VaelLooseDustSnapshot& to) const {
    for (auto& [station, board] : boards) to.boards[station] = std::make_shared<BoardInk>(board);
}
