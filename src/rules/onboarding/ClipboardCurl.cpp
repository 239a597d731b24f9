#include "rules/onboarding/ClipboardCurl.h"
#include "engine/maths/Scalar.h"

#include <algorithm>
#include <cmath>

using namespace clipboard;

namespace {

// Metres between neighbouring points of the path that a sheet follows over the clip.
constexpr float Step = 0.00025f;
// How a sheet's path over the clip bends: a tight roll, then a run that bends gently, then a bend round the
// board's upper edge. In metres and radians.
constexpr float CurlRadius = 0.0055f, CurlTurn = 148.5f * DegreesToRadians;
constexpr float RunLength = 0.05f, RunTurn = 54 * DegreesToRadians;
constexpr float OverRadius = 0.0105f, OverTurn = 2 * Pi - CurlTurn - RunTurn;
constexpr float Blend = 0.006f;       // metres of the path over which one bend changes into the next
constexpr float LayerApart = 0.0004f; // metres between neighbouring sheets from a quarter turn on
constexpr float Droop = 0.9f, DroopPower = 1.3f;

constexpr int Columns = 12, RowsAbove = 3, FineRows = 70, CoarseRows = 28;
constexpr float Above = PaperTop - TurnLine, FineLength = 0.104f, Foot = PaperHeight - Above;

Vec2 Way(float heading) { return {std::cos(heading), std::sin(heading)}; }

/// The rows of a sheet's vertices, in metres from the turn line. They are denser where the paper bends most.
const std::vector<float>& Rows() {
    static const std::vector<float> rows = [] {
        std::vector<float> made;
        for (int i = 0; i < RowsAbove; i++) made.push_back(Above * (float(i) / RowsAbove - 1));
        for (int i = 0; i < FineRows; i++) made.push_back(FineLength * float(i) / FineRows);
        for (int i = 0; i <= CoarseRows; i++)
            made.push_back(FineLength + (Foot - FineLength) * float(i) / CoarseRows);
        return made;
    }();
    return rows;
}

float Bend(float along) { // radians per metre
    constexpr float First = CurlRadius * CurlTurn, Over = OverRadius * OverTurn;
    constexpr float Bends[] = {1 / CurlRadius, RunTurn / RunLength, 1 / OverRadius, 0};
    constexpr float Ends[] = {First, First + RunLength, First + RunLength + Over};
    float bend = Bends[0];
    for (int i = 0; i < 3; i++) bend += (Bends[i + 1] - Bends[i]) * Clamp01((along - Ends[i]) / Blend + 0.5f);
    return bend;
}

struct Path {
    std::vector<Vec2> points;
    std::vector<float> headings;
};
/// The path of the top sheet. All others run beside it.
const Path& Middle() {
    static const Path path = [] {
        constexpr int Points = 386;
        Path made;
        Vec2 at(0);
        float heading = 0;
        for (int i = 0; i < Points; i++) {
            made.points.push_back(at);
            made.headings.push_back(heading);
            float turn = Bend((float(i) + 0.5f) * Step) * Step;
            at += Step * Way(heading + turn / 2);
            heading += turn;
        }
        return made;
    }();
    return path;
}

} // namespace

ClipboardCurl::ClipboardCurl(int sheet) {
    // Sheets lie on each other up to the turn line. Over the next quarter turn they get farther apart, and
    // then stay so.
    const Path& middle = Middle();
    std::vector<Vec2> beside;
    for (size_t i = 0; i < middle.points.size(); i++) {
        float heading = middle.headings[i], bent = Smoothstep(heading / (Pi / 2));
        float out = float(sheet) * (SheetThickness + (LayerApart - SheetThickness) * bent);
        beside.push_back(middle.points[i] + out * Vec2(std::sin(heading), -std::cos(heading)) +
                         Vec2(0, float(sheet) * SheetThickness));
    }
    // Divides the path into equal steps again, since outer paths are longer
    float before = 0;
    for (size_t i = 1; i < beside.size(); i++) {
        float length = Distance(beside[i - 1], beside[i]);
        for (float next; (next = Step * float(line.size())) <= before + length;)
            line.push_back(glm::mix(beside[i - 1], beside[i], (next - before) / length));
        before += length;
    }
    float last = 0;
    for (size_t i = 0; i < line.size(); i++) {
        size_t from = std::min(i, line.size() - 2);
        Vec2 way = line[from + 1] - line[from];
        float heading = std::atan2(way.y, way.x);
        while (heading < last - Pi) heading += 2 * Pi;
        last = std::max(heading, last);
        headings.push_back(last);
    }
}

Vec2 ClipboardCurl::At(float along) const {
    float end = Step * float(line.size() - 1);
    if (along >= end) return line.back() + (along - end) * Way(headings.back());
    float place = std::max(along, 0.0f) / Step;
    auto from = size_t(place);
    return glm::mix(line[from], line[std::min(from + 1, line.size() - 1)], place - float(from));
}

float ClipboardCurl::Reaches(float heading) const {
    if (heading <= 0) return 0;
    auto next = std::ranges::lower_bound(headings, heading);
    if (next == headings.end()) return Step * float(line.size() - 1);
    if (next == headings.begin()) return 0;
    return Step * (float(next - headings.begin() - 1) + InverseLerp(next[-1], *next, heading));
}

void ClipboardCurl::Pose(float turned, std::vector<Vec3>& positions) const {
    // Metres: the shape of the free part, which isn't on the path yet, is worked out in steps no longer than
    // this.
    constexpr float FreeStep = 0.002f;
    float heading = 2 * Pi * Smoothstep(turned), droop = Droop * std::sin(std::min(heading, Pi));
    float front = Reaches(heading), at = front;
    Vec2 free = At(front);
    size_t half = positions.size() / 2;
    for (size_t row = 0; row < Rows().size(); row++) {
        float along = Rows()[row];
        Vec2 place(along, 0);
        // This row is in the free part, which trails behind.
        if (turned > 0 && along > front) {
            while (at < along - 1e-6f) {
                float step = std::min(along - at, FreeStep);
                float share = (at + step / 2 - front) / PaperHeight;
                free += step * Way(heading - droop * std::pow(share, DroopPower));
                at += step;
            }
            place = free;
        } else if (turned > 0 && along > 0) {
            place = At(along);
        }
        for (size_t i = row * (Columns + 1); i < (row + 1) * (Columns + 1); i++) {
            for (size_t side : {i, i + half}) {
                positions[side].y = place.y;
                positions[side].z = TurnLine - place.x;
            }
        }
    }
}

MeshData ClipboardCurl::FlatSheet() {
    MeshData sheet;
    constexpr uint32_t Across = Columns + 1;
    auto down = uint32_t(Rows().size()), side = Across * down;
    for (int copy = 0; copy < 2; copy++) {
        for (float along : Rows()) {
            for (uint32_t i = 0; i < Across; i++) {
                float share = float(i) / Columns;
                sheet.positions.push_back({(share - 0.5f) * PaperWidth, 0, TurnLine - along});
                sheet.uvs.push_back({share, 1 - (along + Above) / PaperHeight});
            }
        }
    }
    for (bool front : {true, false}) {
        auto first = uint32_t(sheet.indices.size());
        for (uint32_t row = 0; row + 1 < down; row++) {
            for (uint32_t i = 0; i < Columns; i++) {
                uint32_t a = (front ? 0 : side) + row * Across + i, b = a + 1, c = a + Across + 1,
                         d = a + Across;
                if (!front) std::swap(b, d);
                sheet.indices.insert(sheet.indices.end(), {a, b, c, a, c, d});
            }
        }
        sheet.parts.push_back({first, uint32_t(sheet.indices.size()) - first});
    }
    return sheet;
}
