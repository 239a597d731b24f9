#include "content/astronaut/model/SuitParts.h"
#include "engine/maths/Scalar.h"
#include "engine/tasks/Parallel.h"

#include <algorithm>
#include <array>

using namespace astronaut;

namespace {

/// The part of the body that follows a bone, as a line with a radius. Limbs are those of the right side.
struct Flesh {
    const char* bone;
    Vec3 from, to;
    /// In metres. `softness` is how far the joint at `from` blends into the bone before it.
    float radius, softness;
};
constexpr Flesh Body[] = {
    {"Hips", Hips + Vec3(0, -0.07f, 0), Hips, 0.16f, 0.07f},
    {"Spine", Spine, Chest, 0.16f, 0.07f},
    {"Chest", Chest, Neck, 0.17f, 0.07f},
    {"UpperArm.R", UpperArm, LowerArm, 0.085f, 0.05f},
    {"LowerArm.R", LowerArm, Hand, 0.07f, 0.045f},
    {"UpperLeg.R", UpperLeg, LowerLeg, 0.115f, 0.06f},
    {"LowerLeg.R", LowerLeg, Foot, 0.095f, 0.05f},
    {"Foot.R", Foot, Toes, 0.06f, 0.035f},
    {"Toes.R", Toes, Toes + Vec3(0, 0, 0.08f), 0.05f, 0.025f},
};
constexpr size_t Count = std::size(Body);
constexpr float Crotch = 0.79f; // metres above the ground

// Returns how much a point of the surface follows each bone of its side; the sum is 1.
std::array<float, Count> SharesAt(Vec3 place) {
    float aside = std::abs(place.x);
    place.x = aside;
    std::array<float, Count> shares;
    float nearest = 1e9f, sum = 0;
    size_t first = 0;
    for (size_t i = 0; i < Count; i++) {
        Vec3 way = Body[i].to - Body[i].from;
        float t = Clamp01(Dot(place - Body[i].from, way) / LengthSquared(way));
        shares[i] = Distance(place, Body[i].from + way * t) - Body[i].radius;
        if (shares[i] < nearest) {
            nearest = shares[i];
            first = i;
        }
    }
    for (size_t i = 0; i < Count; i++) {
        float softness = Body[std::max(i, first)].softness;
        float share = std::max(1 - (shares[i] - nearest) / softness, 0.0f);
        if (Body[i].from.x > 0 && place.y > Crotch)
            share *= Smoothstep(0, 0.035f, aside); // near its middle, the body only follows the trunk
        sum += shares[i] = share * share;
    }
    for (float& share : shares) share /= sum;
    return shares;
}

uint16_t BoneNumber(const Model& model, std::string name, bool left) {
    if (left && name.ends_with(".R")) name.back() = 'L';
    return uint16_t(std::find(model.bones.begin(), model.bones.end(), name) - model.bones.begin());
}

} // namespace

void FollowBody(const Model& model, MeshData& shape) {
    // Splits long edges near the joints, so that there are points at which the surface can bend.
    auto bends = [&](uint32_t a, uint32_t b) {
        Vec3 middle = (shape.positions[a] + shape.positions[b]) * 0.5f;
        middle.x = std::abs(middle.x);
        float length = Distance(shape.positions[a], shape.positions[b]);
        return length > 0.03f && std::any_of(std::begin(Body), std::end(Body), [&](const Flesh& bone) {
                   return Distance(middle, bone.from) < bone.radius * 1.6f;
               });
    };
    for (int pass = 0; pass < 3 && Split(shape, bends); pass++) {
    }

    shape.bones.resize(shape.positions.size());
    shape.weights.resize(shape.positions.size());
    uint16_t numbers[2][Count];
    for (size_t i = 0; i < Count; i++) {
        for (int side = 0; side < 2; side++) numbers[side][i] = BoneNumber(model, Body[i].bone, side == 1);
    }
    ParallelFor(
        shape.positions.size(),
        [&](size_t v) {
            auto shares = SharesAt(shape.positions[v]);
            std::array<size_t, Count> order;
            for (size_t i = 0; i < Count; i++) order[i] = i;
            std::partial_sort(order.begin(), order.begin() + 4, order.end(),
                              [&](size_t a, size_t b) { return shares[a] > shares[b]; });
            for (int k = 0; k < 4; k++) {
                shape.bones[v][k] = numbers[shape.positions[v].x < 0][order[size_t(k)]];
                shape.weights[v][k] = shares[order[size_t(k)]];
            }
            shape.weights[v] /=
                shape.weights[v].x + shape.weights[v].y + shape.weights[v].z + shape.weights[v].w;
        },
        256);
}

void FollowBone(const Model& model, MeshData& shape, const char* bone) {
    shape.bones.resize(shape.positions.size());
    shape.weights.assign(shape.positions.size(), Vec4(1, 0, 0, 0));
    for (size_t v = 0; v < shape.positions.size(); v++)
        shape.bones[v] = glm::u16vec4(BoneNumber(model, bone, shape.positions[v].x < 0));
}
