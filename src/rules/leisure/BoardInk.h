#pragma once
#include "Game.h"
#include "rules/leisure/BoardLine.h"
#include "services/crew/PlayerId.h"

#include <memory>
#include <optional>
#include <span>
#include <utility>
#include <vector>

/// What is drawn on one whiteboard: a picture of the old marks, and the newest marks one by one, so that each
/// player can undo their own. It looks the same to the whole crew, in whatever order marks arrive, because
/// they are drawn in the order of their ids. A wipe deletes all marks before it. The host decides which marks
/// are so old that they become part of the picture. A copy is cheap: it shares the picture until one of the
/// two is drawn on.
class BoardInk {
public:
    static constexpr Vec2 Size{7.45f, 2.85f};              ///< metres
    static constexpr int Width = 2384, Height = 912;       ///< 320 pixels per metre
    static constexpr BoardLine::Ink Paper{255, 255, 255};  ///< also what the eraser draws with
    static constexpr int MostMarks = 60;                   ///< undo reaches back this many marks at most
    static constexpr float Lowest = -0.5f, Highest = 1.5f; ///< limits of `Point::at`, also beyond the board
    static constexpr float ThickestLine = 0.5f;            ///< the largest radius of a line, in metres

    /// A place on the board, and how thick the pen is there. (0, 0) is the board's lower left corner, (1, 1)
    /// the upper right one.
    struct Point {
        Vec2 at{0};
        float radius = 0; ///< metres

        /// Whether the point is valid.
        bool Sound() const;
        template <class V> void Visit(V& v) {
            v(at, radius);
            v.Check(Sound(), "Point on a whiteboard");
        }
    };
    /// Identifies a mark or a wipe. `order` is higher than any that its owner had received before.
    struct Id {
        uint64_t order = 0;
        PlayerId owner;
        auto operator<=>(const Id&) const = default;
        template <class V> void Visit(V& v) { v(order, owner); }
    };
    struct Mark {
        Id id;
        BoardLine::Ink ink{};
        std::vector<Point> points;
        bool undone = false;
        PixelBox box;      ///< the rectangle that holds all its pixels
        double pixels = 0; ///< the work of drawing it, as a number of pixels

        bool Full() const; ///< whether it takes no more points, so that the pen must begin another mark
        template <class V> void Visit(V& v);
    };

    BoardInk() = default;
    /// Takes over a saved picture, and stretches it if it has another size.
    explicit BoardInk(const Picture& kept);

    /// The id of a new mark or wipe of a player.
    Id Next(PlayerId player) { return {++latest, player}; }
    /// Whether an id from a crewmate is plausible. A far too high one could leave no higher ids for later
    /// marks.
    bool Believes(const Id& id) const { return id.order <= latest + 1'000'000; }

    /// Continues a mark, or begins it. `first` is the index that the first of these points has in the mark;
    /// points that the mark already has are ignored. A new mark deletes all those that its owner has undone.
    void Draw(const Id& id, const BoardLine::Ink& ink, size_t first, std::span<const Point> points);
    void SetUndone(const Id& id, bool undone);
    void Wipe(const Id& id);
    /// Makes the marks up to this order part of the picture, and deletes those that are undone. None of them
    /// can be undone or brought back any more.
    void Settle(uint64_t order);
    uint64_t Settled() const { return settled; }
    /// If the marks are too many to keep one by one, or too much work to draw, the order up to which they
    /// should be settled; else 0.
    uint64_t Surplus() const;
    /// Deletes a player's marks after this order.
    void Drop(PlayerId owner, uint64_t after);

    /// The line to one of a mark's points from the one before, in pixels. For the first point it is a dot.
    static BoardLine LineTo(std::span<const Point> points, size_t i);

    const Mark* Find(const Id& id) const;
    /// The mark that this player's next undo would take back; null if there is none.
    const Mark* LastOf(PlayerId owner) const;
    /// The mark that this player's next redo would bring back; null if there is none.
    const Mark* UndoneOf(PlayerId owner) const;
    std::span<const Mark> Marks() const { return marks; } ///< in the order in which they are drawn
    const Id& Wiped() const { return wiped; }             ///< the id of the last wipe

    /// The picture with all its marks; null while the board is untouched. Redraws what has changed, so call
    /// it only once per frame.
    std::shared_ptr<const Picture> Shown() const;
    uint32_t Revision() const { return revision; } ///< changes whenever the picture does
    /// What has changed in the picture since the last call.
    std::vector<PixelBox> TakeChanges() { return changed.Take(); }

    /// Reads or writes the board when a crewmate receives the world.
    template <class V> void Visit(V& v) {
        v(latest, wiped, settled);
        VisitPicture(v, under);
        v.List(marks, MostKept, "Marks on a whiteboard", [&](Mark& mark) { mark.Visit(v); });
        if (v.Reading) Arrange();
    }

private:
    static constexpr int MostKept = 2'000;
    using Pixels = std::shared_ptr<Picture>;

    static PixelBox BoxOf(std::span<const Point> points, size_t first);
    bool IsPast(const Id& id) const { return id <= wiped || id.order <= settled; }
    Mark* Change(const Id& id);
    void DrawFrom(Mark& mark, size_t first);
    void DrawIn(Picture& picture, const Mark& mark, size_t first, const PixelBox& box) const;
    void Renew(const PixelBox& box);
    void Redraw(const PixelBox& box) const;
    void Arrange();
    template <class V> static void VisitPicture(V& v, Pixels& picture);
    static Picture& Own(Pixels& picture);

    uint64_t latest = 0;  ///< the highest order of any mark or wipe so far
    uint64_t settled = 0; ///< marks up to this order are part of the picture
    Id wiped;             ///< marks before it are gone
    std::vector<Mark> marks;
    Pixels under;       ///< the picture without the marks; blank if null
    mutable Pixels ink; ///< the picture with the marks, outdated where it is `stale`
    mutable PixelBoxes stale;
    PixelBoxes changed;
    uint32_t revision = 0;
};

template <class V> void BoardInk::Mark::Visit(V& v) {
    v(id, ink, undone);
    v.List(points, 100'000, "Points on a whiteboard");
    v.Check(id.owner && !points.empty(), "Mark on a whiteboard");
}

template <class V> void BoardInk::VisitPicture(V& v, Pixels& picture) {
    bool there = picture != nullptr;
    v(there);
    if (!there) return;
    if constexpr (V::Reading) picture = std::make_shared<Picture>(Width, Height);
    v.Bytes(std::span(picture->bytes));
}
