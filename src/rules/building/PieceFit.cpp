#include "rules/building/PieceFit.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "rules/building/KitSizes.h"

namespace {

using Module = VaelFoundationModule;
using Shape = Module::Shape;

// Metres that keep their size: at a wall's ends, at a door wall's ends, and to each side of a door's middle.
constexpr float WallEnd = 0.55f, DoorWallEnd = 0.1f, DoorMiddle = 1.12f;
constexpr float StairwellKept = 3.2f; // metres from an upper floor's middle within which nothing moves
constexpr float Fade = 2.8f;          // metres beyond `StairwellKept` at which points move fully
constexpr float OnSlope = 0.03f;

float Cross2(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
float Around(float turn) { return FloorMod(turn, 2 * Pi); }
bool Near(float a, float b) { return std::abs(a - b) < 1e-5f; }

} // namespace

bool PieceFit::Differs(const Module& authored, const Module& fitted) {
    if (authored.shape == Shape::Corner || authored.shape == Shape::Wall)
        return !Near(authored.spanLength, fitted.spanLength) || !fitted.junctionDirections.empty() ||
               !Near(authored.cornerAngle, fitted.cornerAngle);
    return authored.meshPolygon.size() > 2 && authored.meshPolygon.size() == fitted.polygon.size() &&
           authored.meshPolygon != fitted.polygon;
}

MeshData PieceFit::Fit(MeshData shape, const Module& authored, const Module& fitted) {
    if (!Differs(authored, fitted)) return shape;
    if (authored.shape == Shape::Wall)
        Stretch(shape, authored, fitted);
    else if (authored.shape == Shape::Corner)
        Bend(shape, authored, fitted);
    else
        FitCell(shape, authored, fitted);
    return shape;
}

PieceFit::Mapped PieceFit::Map(std::span<const Vec2> from, std::span<const Vec2> to, Vec2 point) {
    if (Dot(point, point) < 1e-10f) return {point};
    // Finds the edge that the point faces, seen from the middle, and where along that edge.
    float turn = std::atan2(point.y, point.x);
    size_t edge = 0, count = from.size();
    for (size_t i = 0; i < count; i++) {
        float start = std::atan2(from[i].y, from[i].x);
        Vec2 next = from[(i + 1) % count];
        if (Around(turn - start) > Around(std::atan2(next.y, next.x) - start) + 1e-6f) continue;
        edge = i;
        break;
    }
    size_t after = (edge + 1) % count;
    Vec2 way = from[edge], side = from[after] - from[edge], newSide = to[after] - to[edge];
    float across = Cross2(point, side);
    float share = std::abs(across) > 1e-9f ? Clamp01(Cross2(way, point) / across) : 0;
    Vec2 rim = from[edge] + side * share, newRim = to[edge] + newSide * share;
    float reach = Length(rim), newReach = Length(newRim), depth = reach - Dot(point, rim) / reach;
    if (depth > Rim) depth = (newReach - Rim) * (depth - Rim) / std::max(reach - Rim, 0.01f) + Rim;
    float angle = std::atan2(Cross2(side, newSide), Dot(side, newSide)) * RadiansToDegrees;
    return {newRim / newReach * (newReach - depth), angle};
}

void PieceFit::FitCell(MeshData& shape, const Module& authored, const Module& fitted) {
    bool keepsMiddle = authored.shape == Shape::UpperFloor, slopes = authored.shape == Shape::Ramp;
    for (size_t i = 0; i < shape.positions.size(); i++) {
        Vec3& p = shape.positions[i];
        Vec2 at(p.x, p.z);
        Mapped moved = Map(authored.meshPolygon, fitted.polygon, at);
        if (keepsMiddle) {
            float share = Clamp01((Length(at) - StairwellKept) / Fade);
            moved = {at + (moved.at - at) * share, moved.turn * share};
        }
        if (slopes && std::abs(p.y - authored.SurfaceHeight(at)) < OnSlope)
            p.y += fitted.SurfaceHeight(moved.at) - authored.SurfaceHeight(at);
        p.x = moved.at.x;
        p.z = moved.at.y;
        if (i < shape.normals.size()) shape.normals[i] = AxisTurn(Up, -moved.turn) * shape.normals[i];
    }
}

void PieceFit::Stretch(MeshData& wall, const Module& authored, const Module& fitted) {
    float end = authored.slidingDoor ? DoorWallEnd : WallEnd, middle = authored.slidingDoor ? DoorMiddle : 0;
    float half = authored.spanLength / 2, newHalf = fitted.spanLength / 2;
    float stretch = (newHalf - middle - end) / std::max(half - middle - end, 0.01f);
    for (size_t i = 0; i < wall.positions.size(); i++) {
        float& x = wall.positions[i].x;
        float out = std::abs(x);
        if (out <= middle) continue;
        bool between = out < half - end;
        x = std::copysign(between ? middle + (out - middle) * stretch : newHalf - (half - out), x);
        if (!between || i >= wall.normals.size()) continue;
        Vec3& normal = wall.normals[i];
        normal = Normalize(Vec3(normal.x / std::max(stretch, 0.01f), normal.y, normal.z));
    }
}

void PieceFit::Bend(MeshData& joint, const Module& authored, const Module& fitted) {
    size_t arms = authored.junctionRays.size();
    if (arms == 0 || fitted.junctionDirections.size() != arms) { // scales it to the angle between its walls
        float half = fitted.cornerAngle * DegreesToRadians / 2;
        Vec3 scale(2 * std::cos(half), 1, std::sin(half) / 0.8660254f);
        for (Vec3& p : joint.positions) p *= scale;
        for (Vec3& normal : joint.normals) normal = Normalize(normal / scale);
        return;
    }
    for (size_t i = 0; i < joint.positions.size(); i++) {
        Vec3 place = joint.positions[i], normal = i < joint.normals.size() ? joint.normals[i] : Vec3(0);
        Vec3 newPlace(0), newNormal(0);
        float sum = 0;
        for (size_t arm = 0; arm < arms; arm++) {
            Vec2 from = authored.junctionRays[arm];
            Vec3 way = fitted.junctionDirections[arm], up = fitted.junctionUps[arm],
                 aside = Normalize(Cross(way, up));
            auto turned = [&](Vec3 v) {
                return way * (v.x * from.x + v.z * from.y) + aside * (v.z * from.x - v.x * from.y) + up * v.y;
            };
            // A point mainly follows the arm on whose end it lies.
            float off =
                std::max(std::abs(kit_size::CornerSeat - (place.x * from.x + place.z * from.y)), 1e-4f);
            float weight = 1 / (off * off * off * off);
            newPlace += (fitted.junctionOrigins[arm] + turned(place)) * weight;
            newNormal += turned(normal) * weight;
            sum += weight;
        }
        joint.positions[i] = newPlace / sum;
        if (i < joint.normals.size()) joint.normals[i] = Normalize(newNormal);
    }
}
