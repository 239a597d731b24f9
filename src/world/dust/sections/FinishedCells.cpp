#include "world/dust/sections/FinishedCells.h"
#include "rules/regions/VaelRegions.h"
#include <algorithm>

FinishedCells::FinishedCells(const VaelRegions& regions, std::span<const VaelRegionState> states, Vec3 centre,
                             float reach, float radius) {
    std::span<const Vec3> centres = regions.Centers();
    // In metres. Regions whose centres are farther from `centre` are out of reach.
    float farthest = reach + regions.ActualDiameter();
    std::vector<int> near = {regions.Find(centre)};
    for (size_t i = 0; i < near.size(); i++) {
        int id = near[i];
        std::vector<Border> borders;
        for (int k = 0; k < regions.NeighbourCount(id); k++) {
            int neighbour = regions.Neighbour(id, k);
            borders.push_back(DVec3(centres[id]) - DVec3(centres[neighbour]));
            bool known = std::find(near.begin(), near.end(), neighbour) != near.end();
            if (!known && Distance(centres[neighbour], centre) * radius <= farthest)
                near.push_back(neighbour);
        }
        if (states[id] != VaelRegionState::Open) finished.push_back(std::move(borders));
    }
}

void FinishedCells::InRow(const ChunkCells& chunk, int y, CellSpan row,
                          FunctionRef<void(CellSpan)> visit) const {
    DVec3 start = chunk.CubePoint(row.first, y), step = chunk.CubePoint(row.first + 1, y) - start;
    for (const auto& borders : finished) {
        double first = 0, last = row.last - row.first;
        for (const Border& border : borders) {
            double inside = Dot(start, border), slope = Dot(step, border);
            if (slope > 0)
                first = std::max(first, -inside / slope);
            else if (slope < 0)
                last = std::min(last, -inside / slope);
            else if (inside < 0)
                last = -1;
        }
        CellSpan part{row.first + int(std::ceil(first)), row.first + int(std::floor(last))};
        if (first <= last && !part.Empty()) visit(part);
    }
}
