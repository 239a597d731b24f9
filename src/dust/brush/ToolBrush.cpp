#include "dust/brush/ToolBrush.h"

#include <algorithm>

ToolBrush::ToolBrush(const ChunkCells& chunk, const VaelToolFootprint& footprint, float edge)
    : chunk(chunk), footprint(footprint), edge(edge), spans(chunk, footprint, edge + footprint.Corner(), 0) {}

void ToolBrush::Remaining(VaelCleanMask::Run run, uint8_t* remaining) const {
    CellSpan inside = spans.InsideOf(run.y);
    int end = run.x + run.count, first = Clamp(inside.first, run.x, end),
        last = Clamp(inside.last + 1, first, end);
    RemainingNearEdge({run.x, run.y, first - run.x}, remaining);
    std::fill_n(remaining + (first - run.x), last - first, uint8_t(0));
    RemainingNearEdge({last, run.y, end - last}, remaining + (last - run.x));
}

void ToolBrush::RemainingNearEdge(VaelCleanMask::Run run, uint8_t* remaining) const {
    if (run.count <= 0) return;
    // The row on the cube, seen in the footprint's plane; on the moon its points have length 1.
    DVec3 start = chunk.CubePoint(run.x, run.y), step = chunk.CubePoint(run.x + 1, run.y) - start;
    DVec3 axisX(footprint.AxisX()), axisY(footprint.AxisY());
    float startX = float(Dot(start, axisX)), startY = float(Dot(start, axisY));
    float stepX = float(Dot(step, axisX)), stepY = float(Dot(step, axisY));
    float squared = float(Dot(start, start)), slope = float(2 * Dot(start, step)),
          bend = float(Dot(step, step));

    constexpr int Together = VaelToolFootprint::Together;
    for (int done = 0; done < run.count; done += Together) {
        VaelToolFootprint::Floats x, y;
        for (int k = 0; k < Together; k++) {
            float i = float(done + k), scale = chunk.Radius() / std::sqrt(squared + i * (slope + i * bend));
            x[k] = (startX + i * stepX) * scale;
            y[k] = (startY + i * stepY) * scale;
        }
        auto distances = footprint.SignedDistances(x, y);
        std::array<uint8_t, Together> bytes;
        for (int k = 0; k < Together; k++) bytes[k] = DustByte(Smoothstep(distances[k] / edge));
        std::copy_n(bytes.data(), std::min(Together, run.count - done), remaining + done);
    }
}
