#include "play/map/landmarks/VaelFlagCloth.h"
#include "engine/maths/Scalar.h"

#include <array>
#include <cmath>

namespace {

constexpr double Turn = 2 * 3.14159265358979;
constexpr int HemSteps = 4; // quads across the rounded hem, from front to back

// The sheet, in metres
constexpr double Thickness = 0.006, HemThickness = 0.01, HemWidth = 0.028;

// How a tangled cloth winds round the pole
constexpr double FirstWrap = 0.046; // radius, in metres
constexpr double Layer = 0.026;     // metres that each turn adds to the radius
constexpr double Slide = 0.1;       // how far it slides down for each metre that is wound up
constexpr double Twist = 1.4;       // radians that it turns about the pole for each metre below its top
constexpr double Tail = 0.32;       // metres that always hang free
constexpr double Droop = 0.42;      // how far the tail sags for each of its metres
constexpr double Curl = 0.55;       // how strongly the tail curls
constexpr double Folds[] = {0.012, 0.006};

/// A grid of the sheet, and the line round it along which the hem runs.
struct Grid {
    int columns, rows;
    std::vector<std::array<int, 2>> rim;

    Grid(bool fine) : columns(fine ? 84 : 42), rows(fine ? 32 : 16) {
        for (int c = 0; c < columns; c++) rim.push_back({c, 0});
        for (int r = 0; r < rows; r++) rim.push_back({columns, r});
        for (int c = columns; c > 0; c--) rim.push_back({c, rows});
        for (int r = rows; r > 0; r--) rim.push_back({0, r});
    }
    uint32_t At(int c, int r) const { return uint32_t(r * (columns + 1) + c); }
    uint32_t Count() const { return uint32_t((columns + 1) * (rows + 1)); }
};

const Grid& GridOf(bool fine) {
    static const Grid grids[] = {Grid(false), Grid(true)};
    return grids[fine];
}

/// Makes a flat sheet. Its vertices are those of the front, then of the back, then three of the hem for each
/// point on the rim.
MeshData FlatSheet(const Grid& grid) {
    MeshData data;
    uint32_t back = grid.Count(), hem = 2 * back, places = uint32_t(grid.rim.size());
    auto quad = [&](uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
        for (uint32_t corner : {a, c, b, a, d, c}) data.indices.push_back(corner);
    };
    for (int r = 0; r < grid.rows; r++) {
        for (int c = 0; c < grid.columns; c++) {
            uint32_t a = grid.At(c, r), b = grid.At(c + 1, r), d = grid.At(c, r + 1), e = d + 1;
            quad(a, b, e, d);
            quad(back + d, back + e, back + b, back + a);
        }
    }
    auto ring = [&](uint32_t place, uint32_t step) {
        uint32_t at = grid.At(grid.rim[place][0], grid.rim[place][1]);
        return step == 0 ? at : step == HemSteps ? back + at : hem + 3 * place + step - 1;
    };
    for (uint32_t place = 0; place < places; place++) {
        uint32_t next = (place + 1) % places;
        for (uint32_t step = 0; step < HemSteps; step++)
            quad(ring(place, step), ring(place, step + 1), ring(next, step + 1), ring(next, step));
    }

    data.uvs.resize(hem + 3 * places);
    for (int r = 0; r <= grid.rows; r++) {
        for (int c = 0; c <= grid.columns; c++)
            data.uvs[grid.At(c, r)] = data.uvs[back + grid.At(c, r)] = {float(c) / float(grid.columns),
                                                                        1 - float(r) / float(grid.rows)};
    }
    for (uint32_t place = 0; place < places; place++) {
        for (uint32_t step = 1; step < HemSteps; step++)
            data.uvs[ring(place, step)] = data.uvs[ring(place, 0)];
    }
    data.positions.resize(data.uvs.size());
    data.normals.resize(data.uvs.size());
    return data;
}

/// How far a point of the free cloth hangs below its place in a flat sheet.
double Sag(double u, double t) {
    return 0.055 * std::pow(u, 1.6) * (1 - 0.35 * t) +
           0.012 * t * std::sin(2.3 * Turn * u + 0.6) * Smoothstep(4 * u);
}

/// Returns a factor for a wound cloth's radius: slim at the top, thickest in the middle.
double Bulge(double height) {
    double down = Clamp01((VaelFlagCloth::Top - height) / VaelFlagCloth::Height);
    return 0.55 + 0.65 * Smoothstep(down / 0.45) - 0.2 * Smoothstep((down - 0.55) / 0.45);
}

Vec3 Scene(DVec3 p) { return Vec3(p.x, p.z, p.y); }
DVec3 Unit(DVec3 v) {
    double length = glm::length(v);
    return length > 0 ? v / length : DVec3(0);
}

} // namespace

VaelFlagCloth::VaelFlagCloth(float width, bool fine)
    : width(width), fine(fine), columns(GridOf(fine).columns), rows(GridOf(fine).rows),
      middle(GridOf(fine).Count()) {
    static const MeshData sheets[] = {FlatSheet(GridOf(false)), FlatSheet(GridOf(true))};
    mesh = std::make_shared<Mesh>("Flag cloth", sheets[fine]);
    Bounds box;
    box.Add(Vec3(-0.8f, 1.035f, -0.7f));
    box.Add(Vec3(width + 0.4f, 2.535f, 0.7f));
    mesh->SetBox(box);
}

void VaelFlagCloth::Shape(float tangle, const Motion& motion) {
    for (int r = 0; r <= rows; r++) {
        for (int c = 0; c <= columns; c++) {
            double u = double(c) / columns, t = double(r) / rows;
            middle[At(c, r)] = {u * width + PoleEdge, Wave(u, t, motion), Top - Height * t - Sag(u, t)};
        }
    }
    if (tangle > 0) {
        double wrapped = tangle * std::max(0.0, width - Tail), outer = Wind(tangle, motion);
        for (Point& point : middle) WindPoint(point, wrapped, outer, tangle, motion);
    }
    Thicken();
}

/// How far a free cloth bends out of its plane; not at all along the pole.
double VaelFlagCloth::Wave(double u, double t, const Motion& motion) const {
    double main = (0.45 * u + 0.55) * 0.088 * std::sin(Turn * 1.55 * u - 1.3 * t + 0.35 - motion.big);
    double ripple = 0.012 * std::sin(Turn * (4.2 * u + 0.5 * t) + 1 - motion.small);
    double flutter =
        0.014 * Smoothstep((u - 0.65) / 0.35) * std::sin(5.5 * Turn * u + 2.4 * t + 0.7 - motion.flutter);
    double corners = 0; // small waves near the corners that are tied to the pole
    for (double down : {Height * t, Height * (1 - t)}) {
        double away = std::hypot(u * width, down);
        corners +=
            std::exp(-4 * away) * 0.007 * std::sin(4 * std::atan2(down, u * width)) * Smoothstep(away / 0.08);
    }
    return Smoothstep(u / 0.3) * (main + ripple + flutter) * motion.amplitude +
           corners * Smoothstep(u * width / 0.12);
}

/// Lays out the path of the cloth as seen from above: round the pole, layer upon layer, then off as a tail
/// along x. Returns the radius of the last layer.
double VaelFlagCloth::Wind(double tangle, const Motion& motion) {
    int count = Clamp(int(std::ceil(320 * width)), 64, 1000);
    double step = (width + 0.06) / count, wrapped = tangle * std::max(0.0, width - Tail);
    double x = PoleEdge, y = 0, heading = Smoothstep(tangle / 0.15) * Turn / 4, radius = FirstWrap;
    path.assign(1, {x, y, heading});
    size_t last = 0; // the last point that is wound up
    for (int i = 0; i < count; i++) {
        double along = step * (i + 0.5), turn;
        if (along < wrapped) {
            radius = std::hypot(x, y);
            double target = std::sqrt(along * Layer * 2 / Turn + FirstWrap * FirstWrap);
            double pitch = std::atan(Layer / Turn / radius), steer = std::atan((target - radius) / 0.03);
            turn = std::remainder(std::atan2(y, x) + Turn / 4 - pitch - steer - heading, Turn);
            turn = Clamp(turn, -step / 0.01, step / 0.01);
            last = path.size();
        } else {
            turn = step * Curl * tangle * motion.curl / (radius + 2.5 * (along - wrapped));
        }
        heading += turn;
        x += step * std::cos(heading);
        y += step * std::sin(heading);
        path.push_back({x, y, heading});
    }
    double back = path[last].heading, c = std::cos(back), s = std::sin(back);
    double outer = wrapped > 0 ? std::max(FirstWrap, std::hypot(path[last].x, path[last].y)) : FirstWrap;
    for (PathPoint& at : path) at = {c * at.x + s * at.y, c * at.y - s * at.x, at.heading - back};
    return outer;
}

void VaelFlagCloth::WindPoint(Point& point, double wrapped, double outer, double tangle,
                              const Motion& motion) const {
    double along = point.x - PoleEdge, step = (width + 0.06) / double(path.size() - 1);
    double place = Clamp(along / step, 0.0, double(path.size() - 1) - 0.001),
           part = place - std::floor(place);
    const PathPoint &a = path[size_t(place)], &b = path[size_t(place) + 1];
    DVec2 at(a.x + (b.x - a.x) * part, a.y + (b.y - a.y) * part);
    double heading = a.heading + (b.heading - a.heading) * part;

    double free = std::max(0.0, along - wrapped);
    double height = point.z - (Slide * std::min(along, wrapped) + Droop * motion.droop * free) * tangle;
    double swell = (Bulge(height) - 1) * motion.swell + 1, radius = glm::length(at);
    if (radius > 1e-6)
        at += at / radius * ((swell - 1) * std::max(0.0, std::min(radius, outer) - FirstWrap) * tangle);

    double twist = (std::max(0.0, Top - point.z) * Twist + motion.spin) * tangle;
    double about = twist + std::atan2(at.y, at.x), down = std::max(0.0, Top - height);
    double folds = Folds[0] * std::sin(6 * down + 5 * about + motion.fold) +
                   Folds[1] * std::sin(9 * about - 11 * down + 1.3 - motion.fold);
    // The wave of the free cloth fades as it is wound up, but less in the tail.
    double keeps = 1 - Smoothstep(tangle / 0.15) * (1 - 0.7 * Smoothstep((along - wrapped) / 0.35));
    double out = folds * Smoothstep(along / 0.15) * std::min(swell, 1.2) * tangle + point.y * keeps;
    at += DVec2(-std::sin(heading), std::cos(heading)) * out;

    double c = std::cos(twist), s = std::sin(twist);
    point = {c * at.x - s * at.y, s * at.x + c * at.y, height};
}

void VaelFlagCloth::Thicken() {
    const Grid& grid = GridOf(fine);
    std::vector<Vec3> positions(mesh->Data().positions.size()), normals(positions.size());
    size_t count = middle.size(), hem = 2 * count;
    auto along = [&](int c, int r) {
        return middle[At(std::min(c + 1, columns), r)] - middle[At(std::max(c - 1, 0), r)];
    };
    auto down = [&](int c, int r) {
        return middle[At(c, std::min(r + 1, rows))] - middle[At(c, std::max(r - 1, 0))];
    };
    auto half = [&](int c, int r) {
        double u = double(c) / columns, t = double(r) / rows;
        double rim = std::min({u * width, (1 - u) * width, Height * t, Height * (1 - t)});
        return (Thickness + (HemThickness - Thickness) * (1 - Smoothstep(rim / HemWidth))) / 2;
    };
    auto out = [&](int c, int r) {
        DVec3 normal = glm::cross(along(c, r), down(c, r));
        return glm::length(normal) > 1e-12 ? Unit(normal) : DVec3(0, 1, 0);
    };
    for (int r = 0; r <= rows; r++) {
        for (int c = 0; c <= columns; c++) {
            size_t i = At(c, r);
            DVec3 normal = out(c, r), thick = normal * half(c, r);
            positions[i] = Scene(middle[i] + thick);
            positions[count + i] = Scene(middle[i] - thick);
            normals[i] = Scene(normal);
            normals[count + i] = -normals[i];
        }
    }
    for (size_t i = 0; i < grid.rim.size(); i++) {
        auto [c, r] = grid.rim[i];
        DVec3 normal = out(c, r), aside(0);
        if (c == columns || c == 0) aside += Unit(along(c, r)) * (c ? 1.0 : -1.0);
        if (r == rows || r == 0) aside += Unit(down(c, r)) * (r ? 1.0 : -1.0);
        aside = Unit(aside - normal * glm::dot(aside, normal));
        for (int step = 1; step < HemSteps; step++) {
            double angle = step * Turn / 8;
            DVec3 way = aside * std::sin(angle) + normal * std::cos(angle);
            size_t at = hem + 3 * i + size_t(step) - 1;
            positions[at] = Scene(middle[At(c, r)] + way * half(c, r));
            normals[at] = Scene(way);
        }
    }
    mesh->SetPositions(std::move(positions));
    mesh->SetNormals(std::move(normals));
}
