#include "dust/brush/StrokeSpans.h"

#include "tools/footprint/VaelToolFootprint.h"

StrokeSpans::StrokeSpans(const ChunkCells& chunk, const VaelToolFootprint& footprint, float reach, int more) {
    double stretch = 0;
    DVec2 low(1e9), high(-1e9);
    for (int i = 0; i < footprint.HullCount(); i++) {
        std::vector<DVec2> corners;
        for (Vec3 direction : footprint.HullDirections(i)) {
            DVec2 place = chunk.Place(direction);
            DVec3 onCube = chunk.CubePoint(place.x, place.y);
            stretch = std::max(stretch, Dot(onCube, onCube));
            low = glm::min(low, place), high = glm::max(high, place);
            corners.push_back(place);
        }
        auto& edges = hulls.emplace_back();
        for (size_t k = 0; k < corners.size(); k++) {
            DVec2 from = corners[k], side = corners[(k + 1) % corners.size()] - from;
            DVec2 normal = DVec2(-side.y, side.x) / glm::length(side); // the grid shows the hull mirrored
            edges.push_back({normal.x, normal.y, glm::dot(from, normal)});
        }
    }
    // Cells lie closest towards the corners of a face, by the squared length of the point on the cube. The
    // footprint is measured at its corners; a little more covers what lies around them.
    grow = reach / chunk.Radius() / chunk.Step() * stretch * 1.02 + more;
    extent = {FloorToInt(low.x - grow), FloorToInt(low.y - grow), -FloorToInt(-high.x - grow),
              -FloorToInt(-high.y - grow)};
}

CellSpan StrokeSpans::Cross(const std::vector<Edge>& hull, double grow, int y) const {
    double first = extent.x0, last = extent.x1;
    for (const Edge& edge : hull) {
        double room = edge.offset + grow - edge.normalY * y;
        if (std::abs(edge.normalX) < 1e-9) {
            if (room < 0) return {};
        } else if (edge.normalX > 0) {
            last = std::min(last, room / edge.normalX);
        } else {
            first = std::max(first, room / edge.normalX);
        }
    }
    return {int(std::ceil(first)), int(std::floor(last))};
}

CellSpan StrokeSpans::RowOf(int y) const {
    CellSpan row;
    for (const auto& hull : hulls) {
        CellSpan part = Cross(hull, grow, y);
        if (part.Empty()) continue;
        row = row.Empty() ? part : CellSpan{std::min(row.first, part.first), std::max(row.last, part.last)};
    }
    return row;
}

CellSpan StrokeSpans::InsideOf(int y) const {
    CellSpan widest;
    for (const auto& hull : hulls) {
        // Half a cell less, since the hull's edges are not quite straight in the chunk's grid.
        CellSpan part = Cross(hull, -0.5, y);
        if (part.last - part.first > widest.last - widest.first) widest = part;
    }
    return widest;
}
