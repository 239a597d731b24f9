#include "rules/leisure/BoardInk.h"
#include "engine/maths/Scalar.h"

#include <algorithm>

namespace {

constexpr PixelBox Whole{0, 0, BoardInk::Width, BoardInk::Height};
/// How many marks are kept one by one beyond `MostMarks`, because a crewmate's undo may still be on its way.
constexpr int Spare = 30;

// The most work, as a number of pixels, that drawing may take: for all marks together, and for one mark. A
// change may redraw all marks round it, so these limits keep that short.
constexpr double MostWork = 60e6, MostWorkOfMark = 10e6;
constexpr double WorkOfLine = 1000; ///< the part of a line's work that doesn't depend on its size

double WorkOf(const BoardLine& line) {
    double thick = 2.0 * double(line.radius);
    return WorkOfLine + thick * (thick + double(Distance(line.from, line.to)));
}

} // namespace

bool BoardInk::Point::Sound() const {
    return at.x > Lowest && at.x < Highest && at.y > Lowest && at.y < Highest && radius > 0 &&
           radius <= ThickestLine;
}

bool BoardInk::Mark::Full() const { return pixels >= MostWorkOfMark; }

BoardInk::BoardInk(const Picture& kept) : under(std::make_shared<Picture>(kept)) {
    if (kept.width != Width || kept.height != Height) {
        under = std::make_shared<Picture>(Width, Height);
        for (int y = 0; y < Height; y++) {
            for (int x = 0; x < Width; x++)
                under->Set(x, y, kept.At(x * kept.width / Width, y * kept.height / Height));
        }
    }
    ink = under;
    changed.Add(Whole);
}

Picture& BoardInk::Own(Pixels& picture) {
    if (!picture) {
        picture = std::make_shared<Picture>(Width, Height);
        std::ranges::fill(picture->bytes, uint8_t(255));
    } else if (picture.use_count() > 1) {
        picture = std::make_shared<Picture>(*picture);
    }
    return *picture;
}

// Marks

BoardInk::Mark* BoardInk::Change(const Id& id) {
    if (IsPast(id)) return nullptr;
    latest = std::max(latest, id.order);
    auto found = std::ranges::lower_bound(marks, id, {}, &Mark::id);
    return found != marks.end() && found->id == id ? &*found : nullptr;
}

const BoardInk::Mark* BoardInk::Find(const Id& id) const {
    auto found = std::ranges::find(marks, id, &Mark::id);
    return found == marks.end() ? nullptr : &*found;
}

const BoardInk::Mark* BoardInk::LastOf(PlayerId owner) const {
    int seen = 0;
    for (auto mark = marks.rbegin(); mark != marks.rend() && seen < MostMarks; mark++) {
        if (mark->undone) continue;
        if (mark->id.owner == owner) return &*mark;
        seen++;
    }
    return nullptr;
}

const BoardInk::Mark* BoardInk::UndoneOf(PlayerId owner) const {
    auto found =
        std::ranges::find_if(marks, [&](auto& mark) { return mark.undone && mark.id.owner == owner; });
    return found == marks.end() ? nullptr : &*found;
}

void BoardInk::Draw(const Id& id, const BoardLine::Ink& colour, size_t first, std::span<const Point> points) {
    Mark* mark = Change(id);
    if (!mark) {
        if (first > 0 || points.empty() || IsPast(id)) return;
        std::erase_if(marks, [&](auto& old) { return old.undone && old.id.owner == id.owner; });
        mark =
            &*marks.insert(std::ranges::lower_bound(marks, id, {}, &Mark::id), Mark{.id = id, .ink = colour});
    }
    size_t known = mark->points.size();
    if (first > known || first + points.size() <= known) return;
    for (const Point& point : points.subspan(known - first)) {
        if (mark->Full()) break;
        mark->points.push_back(point);
        mark->pixels += WorkOf(LineTo(mark->points, mark->points.size() - 1));
    }
    DrawFrom(*mark, known);
}

void BoardInk::SetUndone(const Id& id, bool undone) {
    Mark* mark = Change(id);
    if (!mark || std::exchange(mark->undone, undone) == undone) return;
    // Redraws only the areas along the mark's lines, because the box round a long mark may hold many other
    // marks.
    PixelBoxes lines;
    for (size_t i = 0; i < mark->points.size(); i++) LineTo(mark->points, i).AddTo(lines);
    for (const PixelBox& box : lines.Take()) Renew(box);
}

void BoardInk::Wipe(const Id& id) {
    if (id <= wiped) return;
    latest = std::max(latest, id.order);
    wiped = id;
    std::erase_if(marks, [&](auto& mark) { return mark.id < id; });
    under.reset();
    Renew(Whole);
}

void BoardInk::Drop(PlayerId owner, uint64_t after) {
    PixelBox gone;
    std::erase_if(marks, [&](auto& mark) {
        if (mark.id.owner != owner || mark.id.order <= after) return false;
        if (!mark.undone) gone.Add(mark.box);
        return true;
    });
    Renew(gone);
}

uint64_t BoardInk::Surplus() const {
    int seen = 0;
    double work = 0;
    for (auto mark = marks.rbegin(); mark != marks.rend(); mark++) {
        seen += !mark->undone;
        work += mark->pixels;
        if (seen > MostMarks + Spare || work > MostWork) return mark->id.order;
    }
    return 0;
}

void BoardInk::Settle(uint64_t order) {
    if (order <= settled) return;
    settled = order;
    auto end = std::ranges::upper_bound(marks, order, {}, [](auto& mark) { return mark.id.order; });
    for (const Mark& mark : std::span(marks.begin(), end)) {
        if (!mark.undone) DrawIn(Own(under), mark, 0, Whole);
    }
    marks.erase(marks.begin(), end);
}

// Drawing, and preparing marks that were read

BoardLine BoardInk::LineTo(std::span<const Point> points, size_t i) {
    constexpr Vec2 Pixels(Width, Height);
    constexpr float PixelsPerMetre = float(Width) / Size.x;
    return {points[i ? i - 1 : 0].at * Pixels, points[i].at * Pixels,
            std::max(1.0f, points[i].radius * PixelsPerMetre)};
}

PixelBox BoardInk::BoxOf(std::span<const Point> points, size_t first) {
    PixelBox box;
    for (size_t i = first; i < points.size(); i++) box.Add(LineTo(points, i).Box());
    return box;
}

void BoardInk::DrawIn(Picture& picture, const Mark& mark, size_t first, const PixelBox& box) const {
    for (size_t i = first; i < mark.points.size(); i++) {
        BoardLine next = LineTo(mark.points, i);
        if (next.Box().Common(box).Empty()) continue;
        BoardLine before = LineTo(mark.points, i ? i - 1 : 0);
        next.Draw(picture, box, mark.ink, i ? &before : nullptr);
    }
}

/// Draws the new points of a mark. If other marks lie on top of them, the whole area is redrawn later.
void BoardInk::DrawFrom(Mark& mark, size_t first) {
    PixelBox box = BoxOf(mark.points, first);
    mark.box.Add(box);
    if (mark.undone) return;
    std::span above(&mark + 1, marks.data() + marks.size());
    if (std::ranges::any_of(above, [&](auto& on) { return !on.undone && !on.box.Common(box).Empty(); }))
        return Renew(box);
    DrawIn(Own(ink), mark, first, Whole);
    changed.Add(box.Common(Whole));
    revision++;
}

/// Marks an area as changed, so that `Shown` redraws it.
void BoardInk::Renew(const PixelBox& box) {
    stale.Add(box.Common(Whole));
    changed.Add(box.Common(Whole));
    revision++;
}

std::shared_ptr<const Picture> BoardInk::Shown() const {
    std::vector<PixelBox> boxes = stale.Take();
    PixelBox all;
    int64_t area = 0;
    for (const PixelBox& box : boxes) {
        all.Add(box);
        area += box.Area();
    }
    if (area > all.Area() / 2) boxes = {all};
    for (const PixelBox& box : boxes) Redraw(box);
    return ink;
}

void BoardInk::Redraw(const PixelBox& box) const {
    Picture& picture = Own(ink);
    for (int y = box.bottom; y < box.top; y++) {
        auto at = (ptrdiff_t(y) * Width + box.left) * 4, length = ptrdiff_t(box.right - box.left) * 4;
        if (under)
            std::copy_n(under->bytes.begin() + at, length, picture.bytes.begin() + at);
        else
            std::fill_n(picture.bytes.begin() + at, length, uint8_t(255));
    }
    for (const Mark& mark : marks) {
        if (!mark.undone && !mark.box.Common(box).Empty()) DrawIn(picture, mark, 0, box);
    }
}

/// Sorts the marks after reading, and works out their boxes.
void BoardInk::Arrange() {
    std::ranges::sort(marks, {}, &Mark::id);
    marks.erase(std::ranges::unique(marks, {}, &Mark::id).begin(), marks.end());
    for (Mark& mark : marks) {
        mark.box = BoxOf(mark.points, 0);
        mark.pixels = 0;
        for (size_t i = 0; i < mark.points.size(); i++) mark.pixels += WorkOf(LineTo(mark.points, i));
    }
    if (!under && marks.empty()) return;
    Renew(Whole);
}
