#include "content/materials/Materials.h"
#include "content/models/collector/Collector.h"
#include "content/models/collector/CollectorModel.h"
#include "engine/maths/Scalar.h"

#include <algorithm>
#include <cmath>

namespace {

using namespace collector_plan;

constexpr size_t DoorSide = 6;
// The gap between wall panels, and the radii of their edges and of their corners, in metres.
constexpr float Gap = 0.05f, Bevel = 0.035f, Corner = 0.09f;
constexpr float FootTop = 0.85f; // height of the dark foot round the building
// Heights between which the rows of panels lie. The roof's lid covers the upper edge.
constexpr float Rows[] = {0.9f, 3.05f, 5.3f, 8.25f};
constexpr float WindowHeight = 6.5f;
constexpr float Rail = 3.6f; // height of the orange line on the walls of the hall

Vec3 OnGround(Vec2 p) { return {p.x, 0, p.y}; }

std::vector<Vec2> OuterCorners(float more) {
    std::array<float, Walls.size()> out = Walls;
    for (float& metres : out) metres += more;
    return Offset(Hall, out);
}

Contour Rounded(const std::vector<Vec2>& corners, float round) {
    std::vector<Contour::Corner> line;
    for (Vec2 p : corners) line.push_back({p.x, p.y, round});
    return Contour::Outline(line);
}

/// A plate with the wall's windows cut out. The holes reach `grown` metres beyond the windows on each side.
/// `side` is 1 on the outer face and −1 on the inner one, whose x runs the other way.
MeshData Plate(Vec2 from, Vec2 to, float depth, float bevel, float corner,
               const std::vector<CollectorWindow>& windows, float grown, float side = 1) {
    Vec2 middle = (from + to) / 2.0f;
    std::vector<Contour> holes;
    for (const CollectorWindow& window : windows) {
        Vec2 at(window.middle.x * side, window.middle.y);
        if (at.x > from.x && at.x < to.x && at.y > from.y && at.y < to.y)
            holes.push_back(
                Contour::Rectangle(window.size, window.round).Grown(grown).Moved(at - middle).Hole());
    }
    MeshData plate = Upright(Contour::Rectangle(to - from, corner), depth, bevel, holes);
    if (holes.empty()) plate = Rimmed(std::move(plate), 0.35f);
    for (Vec3& p : plate.positions) p += Vec3(middle, 0);
    return plate;
}

/// How many panels are side by side in the upper row of a wall's outer face. Each has a window.
int Columns(const CollectorWall& wall) { return std::max(1, int(std::lround(wall.half * 2 / 3.4f))); }

// Calls `panel` with the two ends of each panel in a row. The outermost panels reach to `from` and `to`; the
// others divide the inner face's length evenly.
template <class F> void ForPanels(float half, float from, float to, int count, F&& panel) {
    float step = half * 2 / float(count);
    for (int i = 0; i < count; i++) {
        float low = i == 0 ? from : step * float(i) - half,
              high = i == count - 1 ? to : step * float(i + 1) - half;
        panel(low + Gap / 2, high - Gap / 2);
    }
}

/// Whether this wall is next to the one with the door. On its outer face, a single tall panel with the large
/// window takes the place of the two lower rows.
bool BesideDoor(const CollectorWall& wall) {
    return wall.number == DoorSide - 1 || wall.number == DoorSide + 1;
}

// How far the holes in a plain wall reach beyond its windows on each side, in metres. The frames hide that,
// even from players who look along the wall.
constexpr float Covered = 0.03f;

/// The hall's inner faces cast no shadows, so sunlight that falls in through the light well passes through
/// them. This lining inside the wall stops it; otherwise it would shine into the building's shadow. The
/// lining reaches into the ground, because light also passes below the hall's floor.
MeshData Lining(const CollectorWall& wall, const std::vector<CollectorWindow>& windows) {
    return Plate({-wall.half, -0.6f}, {wall.half, Ceiling}, 0, 0, 0, windows, 0.1f, -1);
}

/// The middles of round posts on the corners that stick out.
std::vector<Vec3> Posts() {
    std::vector<Vec3> posts;
    std::vector<Vec2> corners = OuterCorners(-0.42f);
    for (size_t i = 0; i < corners.size(); i++) {
        Vec2 in = Hall[i] - Hall[(i + Hall.size() - 1) % Hall.size()],
             on = Hall[(i + 1) % Hall.size()] - Hall[i];
        if (in.x * on.y - in.y * on.x >= 0) posts.push_back(OnGround(corners[i]));
    }
    return posts;
}
constexpr float PostRadius = 0.66f, PostFoot = 0.68f; // wider ones would reach into the hall

/// For the plain building: faces with windows, but without panels.
void AddPlainFaces(ModelPart& outside, ModelPart& inside, const CollectorWall& wall,
                   const std::vector<CollectorWindow>& windows) {
    Coarse finer(0.015f); // otherwise, round windows would have few corners
    outside.Add(material::Hull, Plate({wall.from, FootTop}, {wall.to, Rows[3]}, 0, 0, 0, windows, Covered),
                wall.Outside());
    outside.Add(material::Foot,
                Upright(Contour::Rectangle({wall.to - wall.from + 0.1f, FootTop + 0.6f}, 0), 0.06f, 0),
                wall.Outside((wall.from + wall.to) / 2, (FootTop - 0.6f) / 2));
    float foot = BesideDoor(wall) ? Floor : Rail;
    inside.Add(material::Hull,
               Plate({-wall.half, foot}, {wall.half, Ceiling + 0.05f}, 0, 0, 0, windows, Covered, -1),
               wall.Inside());
    for (const CollectorWindow& window : windows) {
        Contour opening = Contour::Rectangle(window.size, window.round);
        outside.Add(material::Foot, Frame(opening, 0.17f, 0, 0),
                    wall.Outside(window.middle.x, window.middle.y, 0.03f));
        inside.Add(material::White, Frame(opening, 0.13f, 0, 0),
                   wall.Inside(-window.middle.x, window.middle.y, 0.03f));
    }
    if (BesideDoor(wall)) return;
    inside.Add(HomePaint, Plate({-wall.half, Floor}, {wall.half, Rail}, 0, 0, 0, {}, 0), wall.Inside());
    inside.Add(material::Orange, Upright(Contour::Rectangle({wall.half * 2, 0.1f}, 0), 0.05f, 0),
               wall.Inside(0, Rail + 0.05f));
}

void AddOuterFace(ModelPart& part, const CollectorWall& wall, const std::vector<CollectorWindow>& windows) {
    // The dark layer behind the gaps, wide enough to meet its neighbour in a corner that points inwards.
    constexpr float Beyond = 0.08f;
    part.Add(material::Dark,
             Plate({wall.from - Beyond, -0.6f}, {wall.to + Beyond, Rows[3]}, 0, 0, 0, windows, 0.02f),
             wall.Outside(0, 0, -0.06f));
    for (int row = 0; row < 3; row++) {
        bool tall = BesideDoor(wall) && row == 0;
        if (BesideDoor(wall) && row == 1) continue;
        float low = Rows[row], high = Rows[tall ? 2 : row + 1] - Gap;
        ForPanels(wall.half, wall.from, wall.to, tall ? 1 : Columns(wall), [&](float a, float b) {
            part.Add(material::Hull, Plate({a, low}, {b, high}, 0.06f, Bevel, Corner, windows, 0.1f),
                     wall.Outside(0, 0, -0.06f));
        });
    }
    part.Add(
        material::Foot,
        Worn(Upright(Contour::Rectangle({wall.to - wall.from + 0.12f, FootTop + 0.6f}, 0.06f), 0.14f, 0.05f),
             0.5f),
        wall.Outside((wall.from + wall.to) / 2, (FootTop - 0.6f) / 2, -0.06f));
}

void AddInnerFace(ModelPart& part, const CollectorWall& wall, const std::vector<CollectorWindow>& windows) {
    float half = wall.half, foot = Floor;
    part.Add(material::Foot, Upright(Contour::Rectangle({half * 2, 0.2f}, 0.02f), 0.05f, 0.02f),
             wall.Inside(0, Floor + 0.1f));
    if (!BesideDoor(wall)) {
        foot = Rail;
        part.Add(material::Dark, Plate({-half, Floor}, {half, Rail}, 0, 0, 0, {}, 0), wall.Inside());
        ForPanels(half, -half, half, int(std::lround(half * 2 / 2.4f)), [&](float a, float b) {
            part.Add(HomePaint, Plate({a, Floor + 0.22f}, {b, Rail - Gap}, 0.04f, 0.025f, 0.07f, {}, 0),
                     wall.Inside());
        });
    }
    if (BesideDoor(wall)) {
        part.Add(material::Hull,
                 Rimmed(Plate({-half, foot}, {half, Ceiling + 0.05f}, 0.02f, 0, 0, windows, 0.1f, -1), 0.5f),
                 wall.Inside());
    } else {
        part.Add(material::Dark, Plate({-half, Rail}, {half, Ceiling}, 0, 0, 0, windows, 0.02f, -1),
                 wall.Inside());
        ForPanels(half, -half, half, Columns(wall), [&](float a, float b) {
            part.Add(
                material::Hull,
                Rimmed(Plate({a, Rail + 0.2f}, {b, Ceiling + 0.1f}, 0.04f, 0.025f, 0.07f, windows, 0.06f, -1),
                       0.35f),
                wall.Inside());
        });
    }
    // The rail stops at windows that reach down to it.
    std::vector<Vec2> open;
    for (const CollectorWindow& window : windows) {
        if (window.middle.y - window.size.y / 2 < Rail + 0.3f)
            open.push_back(
                {-window.middle.x - window.size.x / 2 - 0.15f, -window.middle.x + window.size.x / 2 + 0.15f});
    }
    float at = -half;
    open.push_back({half, half});
    for (Vec2 gap : open) {
        if (gap.x - at > 0.2f) {
            float middle = (at + gap.x) / 2, length = gap.x - at;
            // The rail, the strip of light and the panels touch each other: from afar, thin gaps would break
            // into dashes.
            part.Add(material::Orange, Upright(Contour::Rectangle({length, 0.2f}, 0.02f), 0.05f, 0.01f),
                     wall.Inside(middle, Rail + 0.03f));
            part.Add(material::Lamp, Upright(Contour::Rectangle({length, 0.1f}, 0), 0.045f, 0),
                     wall.Inside(middle, Rail + 0.17f));
        }
        at = gap.y;
    }
}

/// The lining of an opening through a wall, seen from within.
MeshData Tunnel(const Contour& opening, float depth) {
    MeshData tunnel;
    uint32_t count = uint32_t(opening.points.size());
    for (float z : {0.0f, depth}) {
        for (const Contour::Point& point : opening.points) {
            tunnel.positions.push_back({point.at, z});
            tunnel.normals.push_back(Vec3(-point.out, 0));
            tunnel.colours.push_back({1, 0, 0, 1});
        }
    }
    for (uint32_t i = 0; i < count; i++) {
        uint32_t a = i, b = (i + 1) % count;
        tunnel.indices.insert(tunnel.indices.end(), {a, b + count, b, a, a + count, b + count});
    }
    return tunnel;
}

void AddWindow(ModelPart& outside, ModelPart& inside, ModelPart& panes, const CollectorWall& wall,
               const CollectorWindow& window) {
    Contour opening = Contour::Rectangle(window.size, window.round);
    Mat4 out = wall.Outside(window.middle.x, window.middle.y),
         in = wall.Inside(-window.middle.x, window.middle.y);
    outside.Add(material::Foot, Frame(opening, 0.17f, 0.2f, 0.05f), out * At(0, 0, -0.06f));
    outside.Add(material::Foot, Tunnel(opening, wall.thickness), out * At(0, 0, -wall.thickness));
    panes.Add(material::Window, Upright(opening.Grown(0.02f), 0, 0), out * At(0, 0, -0.25f));
    inside.Add(material::White, Frame(opening, 0.13f, 0.07f, 0.03f), in);
}

} // namespace

Mat4 CollectorWall::Outside(float x, float y, float proud) const {
    return Compose(middle + out * thickness, Look(out)) * At(x, y, proud);
}

Mat4 CollectorWall::Inside(float x, float y, float proud) const {
    return Compose(middle, Look(-out)) * At(x, y, proud);
}

const std::vector<CollectorWall>& CollectorWalls() {
    static const std::vector<CollectorWall> walls = [] {
        std::vector<CollectorWall> made;
        std::vector<Vec2> outer = OuterCorners(0);
        for (size_t i = 0; i < Hall.size(); i++) {
            size_t next = (i + 1) % Hall.size();
            Vec2 way = Normalize(Hall[next] - Hall[i]);
            CollectorWall wall{.number = i,
                               .middle = OnGround((Hall[i] + Hall[next]) / 2.0f),
                               .out = {way.y, 0, -way.x},
                               .half = Distance(Hall[i], Hall[next]) / 2,
                               .thickness = Walls[i],
                               .from = 0,
                               .to = 0};
            Vec3 right = Cross(Up, wall.out);
            wall.from = Dot(OnGround(outer[i]) - wall.middle, right);
            wall.to = Dot(OnGround(outer[next]) - wall.middle, right);
            if (wall.from > wall.to) std::swap(wall.from, wall.to);
            made.push_back(wall);
        }
        return made;
    }();
    return walls;
}

std::vector<CollectorWindow> WindowsOf(const CollectorWall& wall) {
    if (wall.number == DoorSide) return {};
    std::vector<CollectorWindow> windows;
    if (BesideDoor(wall)) windows.push_back({{0, 2.95f}, {5.2f, 3}, 0.85f});
    // Where a corner points inwards, the outer face is shorter than the inner one. A window goes through
    // both, so it must fit the outer one together with its frame.
    constexpr Vec2 Size(1.9f, 1.3f);
    constexpr float Beside = Size.x / 2 + 0.25f;
    int count = Columns(wall);
    for (int i = 0; i < count; i++) {
        float x = wall.half * 2 / float(count) * (float(i) + 0.5f) - wall.half;
        windows.push_back({{Clamp(x, wall.from + Beside, wall.to - Beside), WindowHeight}, Size, 0.6f});
    }
    return windows;
}

std::vector<std::array<Vec3, 4>> OpeningsOfCollector() {
    constexpr float Frame = 0.2f; // metres on each side, so that the window's frame counts as open, too
    std::vector<std::array<Vec3, 4>> openings;
    auto add = [&](const Mat4& at, Vec2 size) {
        Vec2 half = size / 2.0f + Frame;
        auto corner = [&](float x, float y) { return TransformPoint(at, {x * half.x, y * half.y, 0}); };
        openings.push_back({corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)});
    };
    for (const CollectorWall& wall : CollectorWalls()) {
        for (const CollectorWindow& window : WindowsOf(wall))
            add(wall.Outside(window.middle.x, window.middle.y), window.size);
    }
    add(CollectorWalls()[DoorSide].Outside(0, (DoorSill + DoorTop) / 2), {DoorHalf * 2, DoorTop - DoorSill});
    // The light well: its lower end, and the four sides of a box round it.
    constexpr float Wide = WellRadius * 2 + 0.4f, High = WellTop - Ceiling;
    add(At(0, Ceiling, 0) * Turned(Right, 90), {Wide, Wide});
    for (int side = 0; side < 4; side++)
        add(Turned(Up, 90 * float(side)) * At(0, Ceiling + High / 2, Wide / 2), {Wide, High});
    return openings;
}

Contour OuterPlan(float more, float round) { return Rounded(OuterCorners(more), round); }

Contour HallPlan(float more, float round) {
    std::array<float, Hall.size()> out;
    out.fill(more);
    return Rounded(Offset(Hall, out), round);
}

MeshData FlatPlan(const Contour& plan, bool up, std::span<const Contour> holes) {
    MeshData face = Upright(plan, 0, 0, holes), flat;
    Join(flat, face, up ? Turned(Right, 90) * Scaled(1, 1, -1) : Turned(Right, 90));
    return flat;
}

void AddWalls(ModelPart& outside, ModelPart& inside, ModelPart& panes, bool plain) {
    for (const CollectorWall& wall : CollectorWalls()) {
        if (wall.number == DoorSide) continue;
        std::vector<CollectorWindow> windows = WindowsOf(wall);
        outside.Add(material::Dark, Lining(wall, windows), wall.Inside(0, 0, -0.3f));
        if (plain) {
            AddPlainFaces(outside, inside, wall, windows);
            continue;
        }
        AddOuterFace(outside, wall, windows);
        AddInnerFace(inside, wall, windows);
        for (const CollectorWindow& window : windows) AddWindow(outside, inside, panes, wall, window);
    }
    for (Vec3 at : Posts()) {
        outside.Add(material::Hull, Drum(PostRadius, Rows[3] - FootTop + 0.1f, 0.03f), At(at + Up * FootTop));
        outside.Add(material::Foot, Worn(Drum(PostFoot, FootTop + 0.6f, 0.02f), 0.5f), At(at - Up * 0.6f));
    }
}

void AddWallsCore(MeshData& core) {
    for (const CollectorWall& wall : CollectorWalls()) {
        if (wall.number == DoorSide) continue;
        std::vector<CollectorWindow> windows = WindowsOf(wall);
        Join(core, Lining(wall, windows), wall.Inside(0, 0, -0.3f));
        Coarse finer(0.015f); // the same as for the plain faces
        Join(core, Plate({wall.from, -0.6f}, {wall.to, Rows[3]}, 0, 0, 0, windows, Covered), wall.Outside());
    }
    // Metres by which the core's posts have a smaller radius than the visible ones, whose ends are rounded.
    constexpr float Rim = 0.03f;
    for (Vec3 at : Posts())
        Join(core, Lathe(Contour::Profile({{PostRadius - Rim, -0.6f}, {PostRadius - Rim, Rows[3]}})), At(at));
}
