#include "rules/onboarding/PageCurl.h"
#include "engine/maths/Scalar.h"

#include <cmath>

using namespace notebook;

namespace {

constexpr float Growth = 1.3f;    // the exponent with which the bend grows towards the free edge
constexpr float Diagonal = 0.35f; // share of the bend that is added at the top and missing at the bottom
constexpr float Step = PageWidth / PageCurl::Columns;

Vec2 Way(float angle) { return {std::cos(angle), std::sin(angle)}; }

struct Plate {
    Vec2 low, high; // opposite corners, as x and z
    float thickness, corner;
    int columns, rows;

    Vec2 At(int column, int row) const {
        return low + (high - low) * Vec2(float(column) / float(columns), float(row) / float(rows));
    }
    /// The outline with its round outer corners, anticlockwise as seen from above.
    std::vector<Vec2> Outline() const {
        constexpr int CornerSteps = 6;
        std::vector<Vec2> line;
        auto addCorner = [&](float z, float from) {
            for (int i = 0; i <= CornerSteps; i++)
                line.push_back(Vec2(high.x - corner, z) +
                               Way((from + 90.0f * float(i) / CornerSteps) * DegreesToRadians) * corner);
        };
        for (int i = 0; i < columns; i++) line.push_back(At(i, 0));
        addCorner(low.y + corner, 270);
        for (int i = 1; i < rows; i++) line.push_back(At(columns, i));
        addCorner(high.y - corner, 0);
        for (int i = columns - 1; i >= 0; i--) line.push_back(At(i, rows));
        for (int i = rows - 1; i > 0; i--) line.push_back(At(0, i));
        return line;
    }
    MeshData Shape() const;
};

MeshData Plate::Shape() const {
    MeshData shape;
    auto across = uint32_t(columns + 1), side = across * uint32_t(rows + 1);
    for (float up : {1.0f, -1.0f}) {
        for (int row = 0; row <= rows; row++) {
            for (int i = 0; i <= columns; i++) {
                Vec2 at = At(i, row);
                float u = float(i) / float(columns);
                shape.positions.push_back({at.x, up * thickness / 2, at.y});
                shape.uvs.push_back({up > 0 ? u : 1 - u, float(row) / float(rows)});
            }
        }
    }
    auto endPart = [&] {
        uint32_t first = shape.parts.empty() ? 0 : shape.parts.back().first + shape.parts.back().count;
        shape.parts.push_back({first, uint32_t(shape.indices.size()) - first});
    };
    for (bool up : {true, false}) {
        for (uint32_t row = 0; row < uint32_t(rows); row++) {
            for (uint32_t i = 0; i < uint32_t(columns); i++) {
                uint32_t a = (up ? 0 : side) + row * across + i, b = a + 1, c = a + across, d = c + 1;
                if (!up) std::swap(b, c);
                shape.indices.insert(shape.indices.end(), {a, c, d, a, d, b});
            }
        }
        endPart();
    }
    std::vector<Vec2> line = Outline();
    for (size_t i = 0; i < line.size(); i++) {
        Vec2 a = line[i], b = line[(i + 1) % line.size()];
        auto first = uint32_t(shape.positions.size());
        float half = thickness / 2;
        for (Vec3 corner :
             {Vec3(a.x, half, a.y), Vec3(b.x, half, b.y), Vec3(b.x, -half, b.y), Vec3(a.x, -half, a.y)}) {
            shape.positions.push_back(corner);
            shape.uvs.push_back({0.5f, 0.5f});
        }
        shape.indices.insert(shape.indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
    }
    endPart();
    return shape;
}

} // namespace

PageCurl::PageCurl(Vec2 start, float turn, float bend) {
    for (int row = 0; row <= Rows; row++) {
        float height = 2 * float(row) / Rows - 1, own = bend * (1 + Diagonal * height);
        Vec2 at = start;
        for (int i = 0; i <= Columns; i++) {
            if (i > 0) at += Way(turn + own * std::pow((float(i) - 0.5f) / Columns, Growth)) * Step;
            nodes[size_t(row * (Columns + 1) + i)] = {at, turn + own * std::pow(float(i) / Columns, Growth)};
        }
    }
}

PageCurl::Place PageCurl::Find(float x, float z) const {
    float across = Clamp(x / Step, 0.0f, float(Columns)),
          up = Clamp((z / PageHeight + 0.5f) * Rows, 0.0f, float(Rows));
    int column = std::min(int(across), Columns - 1), row = std::min(int(up), Rows - 1);
    const Place* low = &nodes[size_t(row * (Columns + 1) + column)];
    const Place* high = low + Columns + 1;
    auto between = [](const Place& a, const Place& b, float share) {
        return Place{Lerp(a.at, b.at, share), Lerp(a.slope, b.slope, share)};
    };
    float share = across - float(column);
    return between(between(low[0], low[1], share), between(high[0], high[1], share), up - float(row));
}

Vec3 PageCurl::Carry(Vec3 rest, float lift) const {
    Place place = Find(rest.x, rest.z);
    if (rest.x > PageWidth) {
        // Tips a tab upwards, whether its page lies on the right or on the left.
        place.slope += lift * std::cos(place.slope);
        place.at += Way(place.slope) * (rest.x - PageWidth);
    }
    return {place.at.x - rest.y * std::sin(place.slope), place.at.y + rest.y * std::cos(place.slope), rest.z};
}

MeshData PageCurl::FlatPage(float thickness) {
    return Plate{{0, -PageHeight / 2}, {PageWidth, PageHeight / 2}, thickness, PageCorner, Columns, Rows}
        .Shape();
}

MeshData PageCurl::FlatTab(float z) {
    return Plate{{PageWidth - TabGlued, z - TabHeight / 2},
                 {PageWidth + TabOut, z + TabHeight / 2},
                 TabThickness,
                 TabCorner,
                 8,
                 2}
        .Shape();
}
