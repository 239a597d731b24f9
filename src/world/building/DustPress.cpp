#include "world/building/DustPress.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/SceneObject.h"
#include "world/VaelWorld.h"
#include "world/dust/strokes/WorldStrokes.h"

#include <cmath>

// Rectangles are pressed in rows that are at most `RowDepth` metres deep: strokes have round ends, so only
// narrow rows make square corners. A row's strokes are at most `LongestStroke` metres long, because
// `CleanStroke` takes one of more than 3 m for a jump, and cleans only its end.
static constexpr float RowDepth = 0.3f, LongestStroke = 2.4f;
static constexpr double BudgetMilliseconds = 1;

void DustPress::Add(Vec3 position, Quat rotation, Vec2 half) {
    float edge = Clamp(world.settings.cleaningEdgeWidth, 0.08f, 0.5f);
    float rows = std::max(1.0f, std::ceil(2 * half.y / RowDepth)), depth = 2 * half.y / rows;
    float reach = std::max(0.0f, half.x - depth / 2);
    float parts = std::max(1.0f, std::ceil(2 * reach / LongestStroke));
    for (float row = 0; row < rows; row++) {
        float z = -half.y + depth * (row + 0.5f);
        auto at = [&](float part) {
            return position + rotation * Vec3(-reach + 2 * reach * part / parts, 0, z);
        };
        for (float part = 0; part < parts; part++)
            waiting.push_back({at(part), at(part + 1), depth + 2 * edge});
    }
}

void DustPress::Step() {
    Vec3 centre = world.Object().Position();
    for (Stopwatch watch; !waiting.empty() && watch.Milliseconds() < BudgetMilliseconds; waiting.pop_back()) {
        const Stroke& stroke = waiting.back();
        int cells = world.strokes.CleanStroke(centre + stroke.from, centre + stroke.to, stroke.width, 1);
        if (cells < 0) break; // the ground is still being loaded, since a crewmate has built far from here
    }
}
