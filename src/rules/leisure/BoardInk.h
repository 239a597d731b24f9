#pragma once
#include "Game.h"
#include "rules/leisure/BoardLine.h"
#include "services/crew/PlayerId.h"

#include <memory>
#include <optional>
#include <span>
#include <utility>
#include <vector>

/// What is drawn on one whiteboard: a picture, and the newest marks in it one by one, so that each player can
/// take back their own. All machines of a crew come to the same picture, in whatever order they hear of
/// marks: these lie on each other in the order of their ids. A wipe ends them, and the host says which are so
/// old that they become one picture. A copy is cheap: it shares the picture until one of them is drawn on.
class BoardInk {
public:
    static constexpr Vec2 Size{7.45f, 2.85f};              ///< metres
    static constexpr int Width = 2384, Height = 912;       ///< 320 pixels a metre
    static constexpr BoardLine::Ink Paper{255, 255, 255};  ///< also what the eraser draws with
    static constexpr int MostMarks = 60;                   ///< that can be taken back
    static constexpr float Lowest = -0.5f, Highest = 1.5f; ///< points may lie beside the board, between these
    static constexpr float ThickestLine = 0.5f;            ///< its radius in metres

    /// A place on the board, (0, 0) its lower left corner and (1, 1) the upper right one, and how thick the
    /// pen is there.
    struct Point {
        Vec2 at{0};
        float radius = 0; ///< metres

        bool Sound() const;
        template <class V> void Visit(V& v) {
            v(at, radius);
            v.Check(Sound(), "Point on a whiteboard");
        }
    };
    /// Who made a mark or wiped the board, and after how many others that they knew of.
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
        PixelBox box;      ///< in which it lies
        double pixels = 0; ///< how much work it is to draw

        bool Full() const; ///< what follows is another mark
        template <class V> void Visit(V& v);
    };

    BoardInk() = default;
    /// What was kept as a picture; one of another size is stretched.
    explicit BoardInk(const Picture& kept);

    /// The id of a new mark or wipe of a player.
    Id Next(PlayerId player) { return {++latest, player}; }
    /// Whether an id from another machine can be true. One from far ahead would keep all others out.
    bool Believes(const Id& id) const { return id.order <= latest + 1'000'000; }

    /// Goes on with a mark, or begins it. `first` is the place of the first point in it: those that are there
    /// already are left out. With a new mark its owner gives up what they have undone.
    void Draw(const Id& id, const BoardLine::Ink& ink, size_t first, std::span<const Point> points);
    void SetUndone(const Id& id, bool undone);
    void Wipe(const Id& id);
    /// Marks of up to this order become one picture, and don't change any more.
    void Settle(uint64_t order);
    uint64_t Settled() const { return settled; }
    /// The order up to which marks are too many for a board to keep apart.
    uint64_t Surplus() const;
    /// Forgets a player's marks after this order.
    void Drop(PlayerId owner, uint64_t after);

    /// The way to one of a mark's points from the one before; to the first it is a dot.
    static BoardLine LineTo(std::span<const Point> points, size_t i);

    const Mark* Find(const Id& id) const;
    /// What the player would take back next, and what they would bring back; none when there is nothing.
    const Mark* LastOf(PlayerId owner) const;
    const Mark* UndoneOf(PlayerId owner) const;
    std::span<const Mark> Marks() const { return marks; } ///< the lowest first
    const Id& Wiped() const { return wiped; }             ///< the last time

    /// None while it is blank. Draws what has changed under other marks: ask once a frame.
    std::shared_ptr<const Picture> Shown() const;
    uint32_t Revision() const { return revision; } ///< changes whenever the picture does
    /// What has changed in the picture since the last call.
    std::vector<PixelBox> TakeChanges() { return changed.Take(); }

    /// For a crewmate's copy of the world.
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

    uint64_t latest = 0;  ///< the highest order that was ever heard of
    uint64_t settled = 0; ///< marks up to it are only a picture
    Id wiped;             ///< marks before it are gone
    std::vector<Mark> marks;
    Pixels under;       ///< without the marks; none: blank
    mutable Pixels ink; ///< with them, but for what is stale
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
