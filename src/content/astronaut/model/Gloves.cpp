#include "content/astronaut/model/SuitParts.h"
#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"
#include "engine/maths/Scalar.h"

#include <array>

using namespace astronaut;

namespace {

// The right hand's axes: to the fingertips, to the thumb's side, and out of the palm
struct Axes {
    Vec3 along = Normalize(Knuckle - Hand);
    Vec3 across = Normalize(ProjectOnPlane(AcrossHand, along));
    Vec3 out = Cross(along, across);
};
const Axes& HandAxes() {
    static const Axes axes;
    return axes;
}
Vec3 InHand(float along, float across, float out) {
    const Axes& axes = HandAxes();
    return Hand + axes.along * along + axes.across * across + axes.out * out;
}

constexpr float HandleRadius = 0.019f;
// Metres from the knuckles to the handle's middle, the same as `VaelGloveArm::FistDepth`.
constexpr float HandleDepth = 0.0414f;

/// A finger from its knuckle to its tip, both open and closed round a handle.
struct Digit {
    Vec3 open[4], closed[4];
    float radius;
};

Digit Finger(float across, float back, float length, float radius) {
    const auto& [along, sideways, out] = HandAxes();
    Digit finger{{}, {}, radius};
    float hand = Distance(Hand, Knuckle);
    Vec3 knuckle = InHand(hand - back, across, 0);
    const float lengths[] = {0.43f * length, 0.3f * length, 0.27f * length};

    constexpr float Relaxed[] = {13, 20, 14}; // degrees by which each joint is bent
    finger.open[0] = finger.closed[0] = knuckle;
    Vec3 way = Normalize(along + sideways * (across * 1.6f));
    for (int joint = 0; joint < 3; joint++) {
        way = AxisTurn(Cross(way, out), Relaxed[joint]) * way;
        finger.open[joint + 1] = finger.open[joint] + way * lengths[joint];
    }

    // Each joint touches the handle, or comes as close as the bones allow.
    Vec3 axis = knuckle + out * HandleDepth;
    float round = HandleRadius + radius;
    Vec3 at = knuckle;
    for (int joint = 0; joint < 3; joint++) {
        Vec3 up = axis - at; // from the joint towards the handle's middle
        float distance = Length(up), reach = lengths[joint];
        float cosine = Clamp((distance * distance + reach * reach - round * round) / (2 * distance * reach),
                             -1.0f, 1.0f);
        Vec3 aside = Normalize(Cross(up, sideways)); // points ahead at the knuckle, then on round the handle
        if (joint == 0 && Dot(aside, along) < 0) aside = -aside;
        if (joint > 0 && Dot(aside, at - finger.closed[joint - 1]) < 0) aside = -aside;
        at += (Normalize(up) * cosine + aside * std::sqrt(1 - cosine * cosine)) * reach;
        finger.closed[joint + 1] = at;
    }
    return finger;
}

const std::array<Digit, 5>& Digits() {
    static const std::array<Digit, 5> digits = {
        Finger(0.0445f, 0.003f, 0.097f, 0.0146f),
        Finger(0.0149f, 0, 0.105f, 0.015f),
        Finger(-0.0149f, 0.002f, 0.1f, 0.0146f),
        Finger(-0.0438f, 0.009f, 0.083f, 0.0134f),
        // The thumb
        Digit{{InHand(0.028f, 0.036f, 0.01f), InHand(0.06f, 0.064f, 0.02f), InHand(0.092f, 0.078f, 0.03f),
               InHand(0.116f, 0.08f, 0.036f)},
              {InHand(0.028f, 0.036f, 0.012f), InHand(0.06f, 0.064f, 0.038f), InHand(0.081f, 0.073f, 0.07f),
               InHand(0.106f, 0.071f, 0.081f)},
              0.0172f},
    };
    return digits;
}

Sculpture OpenGlove() {
    Sculpture glove;
    for (int i = 0; i < 4; i++) { // the palm, just thick enough to touch a held handle
        Vec3 knuckle = Digits()[size_t(i)].open[0];
        Vec3 root = InHand(0.02f, Dot(knuckle - Hand, HandAxes().across) * 0.62f, 0.002f);
        glove.Add(Limb(root, 0.026f, knuckle - HandAxes().along * 0.006f, 0.021f), 0.012f);
    }
    glove.Add(Limb(InHand(0.012f, 0.018f, 0.012f), 0.022f, Digits()[4].open[1], 0.019f), 0.014f);
    for (const Digit& digit : Digits()) {
        for (int joint = 0; joint < 3; joint++) {
            float thin = joint == 2 ? 0.93f : 1;
            glove.Add(Limb(digit.open[joint], digit.radius, digit.open[joint + 1], digit.radius * thin),
                      0.0035f);
        }
    }
    // A ball in the wrist fills the sleeve however the hand is bent.
    glove.Add(Limb(InHand(0, 0, 0), 0.0515f, InHand(0.02f, 0, 0), 0.045f), 0.016f);
    return glove;
}

/// Returns how each point moves when the open glove closes to a fist.
MeshData::Shape Fist(const MeshData& open) {
    std::vector<BoneLine> lines = {{InHand(-0.05f, 0, 0), InHand(0.07f, 0, 0), 0.045f}};
    std::vector<Mat4> moves = {Mat4(1)};
    for (const Digit& digit : Digits()) {
        for (int joint = 0; joint < 3; joint++) {
            Vec3 from = digit.open[joint], to = digit.closed[joint];
            auto frame = [](Vec3 at, Vec3 next) { return Compose(at, Look(next - at, HandAxes().across)); };
            lines.push_back({from, digit.open[joint + 1], digit.radius});
            moves.push_back(frame(to, digit.closed[joint + 1]) * Inverse(frame(from, digit.open[joint + 1])));
        }
    }
    MeshData skinned;
    skinned.positions = open.positions;
    Skin(skinned, lines, 0.007f);
    MeshData::Shape fist{"Fist.R", {}, {}, {}};
    for (size_t i = 0; i < open.positions.size(); i++) {
        Mat4 move(0);
        for (int k = 0; k < 4; k++) move += moves[skinned.bones[i][k]] * skinned.weights[i][k];
        Vec3 moved = TransformPoint(move, open.positions[i]) - open.positions[i];
        if (Length(moved) < 1e-4f) continue;
        fist.vertices.push_back(uint32_t(i));
        fist.moves.push_back(moved);
        fist.normalMoves.push_back(Normalize(TransformDirection(move, open.normals[i])) - open.normals[i]);
    }
    return fist;
}

// The palm and the inner sides of the fingers are dark.
float Palm(Vec3 p) {
    Vec3 way = p - Hand;
    return std::max(0.004f - Dot(way, HandAxes().out), 0.004f - Dot(way, HandAxes().along));
}

} // namespace

void AddGloves(Outfit& outfit) {
    MeshData glove = Painted(OpenGlove().Mesh(0.0035f), Nowhere, Palm);
    Thin(glove, 0.0005f);
    glove.shapes.push_back(Fist(glove));
    glove = WithMirrored(std::move(glove));
    FollowBone(outfit.model, glove, "Hand.R");
    outfit.gloves.Add(suit_material::Fabric, glove);

    // The ring that joins the glove to the sleeve
    Mat4 wrist = Compose(Hand, FromTo(Up, HandAxes().along));
    outfit.Hard("LowerArm.R", material::Dark,
                Lathe(Contour::Profile({{0.045f, -0.045f},
                                        {0.07f, -0.045f, 0.006f},
                                        {0.071f, -0.02f, 0.003f},
                                        {0.062f, -0.012f, 0.003f},
                                        {0.045f, -0.012f}})),
                wrist);
    outfit.Hard(
        "LowerArm.R", suit_material::Shell,
        Painted(
            Lathe(Contour::Profile(
                {{0.05f, -0.022f}, {0.069f, -0.022f, 0.004f}, {0.067f, 0.002f, 0.006f}, {0.05f, 0.002f}})),
            Everywhere),
        wrist);
}
