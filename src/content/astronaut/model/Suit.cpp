#include "content/astronaut/model/SuitParts.h"
#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"
#include "engine/maths/Scalar.h"

using namespace astronaut;

namespace {

// Mirrors points of the left half to the right one.
Vec3 RightHalf(Vec3 p) { return {std::abs(p.x), p.y, p.z}; }

float Oval(Vec2 p, Vec2 radii) { return (Length(p / radii) - 1) * std::min(radii.x, radii.y); }

/// Where a point is on a limb, in metres: how far along from the limb's joint, and how far from its axis.
struct OnLimb {
    float along, aside;
};
OnLimb Measure(Vec3 p, Vec3 joint, Vec3 end) {
    Vec3 way = Normalize(end - joint), from = p - joint;
    float along = Dot(from, way);
    return {along, Length(from - way * along)};
}

// Round ridges with narrower valleys, like folds in thick cloth. Returns 0.3 in the valleys and 1.04 on the
// ridges, which are `length` metres apart.
float Ridge(float at, float length) {
    float wave = Wave(at, length * 2);
    return std::sqrt(wave * wave + 0.09f);
}

// Returns how strong an effect is at a distance from its middle, from 1 there to 0 at `reach`.
float Round(float off, float reach) { return 1 - Smoothstep(0.45f, 1, std::abs(off) / reach); }

/// Pleats round a joint, so that a pressurised suit can bend there.
float Pleats(Vec3 p, Vec3 before, Vec3 joint, Vec3 after, float reach, float length) {
    OnLimb upper = Measure(p, joint, before), lower = Measure(p, joint, after);
    float along = upper.along > lower.along ? -upper.along : lower.along;
    float here = Round(along, reach) * (1 - Smoothstep(0.13f, 0.18f, std::min(upper.aside, lower.aside)));
    return here == 0 ? 0 : here * (Ridge(along + 0.0035f * Wave(p.z + p.y * 0.6f, 0.11f), length) - 0.62f);
}

// Padded patches on elbows and knees
float Patches(Vec3 p) {
    p = RightHalf(p);
    auto patch = [&](Vec3 middle, Vec3 along, Vec2 size) {
        Vec3 off = p - middle;
        float down = Dot(off, along);
        Vec2 q(Length(Vec2(off.x, off.z) - Vec2(along.x, along.z) * down), down);
        return Oval(q, size);
    };
    return std::min(
        patch(LowerArm + Vec3(0.035f, 0.012f, -0.08f), Normalize(LowerArm - UpperArm), {0.05f, 0.062f}),
        patch(LowerLeg + Vec3(0.01f, -0.005f, 0.105f), Up, {0.058f, 0.075f}));
}

float Folds(Vec3 place) {
    Vec3 p = RightHalf(place);
    float patch = Patches(p), other = place.x < 0 ? 0.05f : 0; // so that both sides fold differently
    float out = 0.0095f * Pleats(p, UpperArm, LowerArm, Hand, 0.1f, 0.033f) +
                0.0095f * Pleats(p, UpperLeg, LowerLeg, Foot, 0.115f, 0.039f);

    // The heavy cloth sags: broad folds across the limbs, slanting and fading into each other.
    auto sag = [&](Vec3 from, Vec3 to, float length, float slant) {
        OnLimb at = Measure(p, from, to);
        float whole = Distance(from, to);
        float here = Smoothstep(-0.03f, 0.06f, at.along) *
                     (1 - Smoothstep(whole - 0.04f, whole + 0.03f, at.along)) *
                     (1 - Smoothstep(0.14f, 0.18f, at.aside));
        if (here == 0) return 0.0f;
        float wander = at.along + other + slant * (p.z - from.z) + 0.014f * Wave(p.z + other, 0.16f) +
                       0.012f * Wave(p.x * 1.3f + p.y + other, 0.23f);
        return here * (Ridge(wander, length) - 0.62f) *
               (0.55f + 0.45f * Wave(p.z * 0.7f + at.along + other, 0.27f));
    };
    out += 0.0075f * sag(UpperArm, LowerArm, 0.07f, 0.45f) + 0.0065f * sag(LowerArm, Hand, 0.06f, -0.35f);
    out += 0.009f * sag(UpperLeg, LowerLeg, 0.085f, 0.5f) + 0.008f * sag(LowerLeg, Foot, 0.065f, -0.4f);

    // Folds round the waist, where the astronaut bends
    float waist = Round(p.y - 1.07f, 0.085f) * (1 - Smoothstep(0.22f, 0.27f, p.x));
    if (waist > 0)
        out += 0.009f * waist *
               (Ridge(p.y + 0.009f * Wave(place.x + 0.04f, 0.31f) +
                          0.006f * Wave(place.x * 1.7f + p.z, 0.2f) - 0.05f * p.z,
                      0.044f) -
                0.6f);

    // Small creases all over, since worn cloth is never smooth
    out += 0.0042f *
           (Ridge(p.y * 0.8f + p.x + other + 0.016f * Wave(p.z + p.y * 0.6f, 0.13f), 0.052f) - 0.62f) *
           Ridge(p.z - p.y * 0.7f + other + 0.02f * Wave(p.x - p.y * 0.5f, 0.17f), 0.083f);

    // Patches are padded, so they stand out a little and have no folds.
    return Lerp(0.007f, out, (patch + 0.004f) / 0.009f);
}

// Areas in the suit's colour: the upper half of each upper arm, and a stripe down each thigh.
float Coloured(Vec3 p) {
    p = RightHalf(p);
    OnLimb arm = Measure(p, UpperArm, LowerArm);
    float torso = Egg({0, 1.3f, -0.008f}, {0.212f, 0.19f, 0.163f}).distance(p);
    float sleeve =
        std::max({0.03f - arm.along, arm.along - 0.15f, arm.aside - 0.09f - std::max(torso, 0.0f)});
    Vec3 out = Normalize(Vec3(1, 0, 0.12f));
    OnLimb leg = Measure(p, UpperLeg, LowerLeg);
    float stripe = std::max({std::abs(Dot(p - UpperLeg, Normalize(Cross(out, LowerLeg - UpperLeg)))) - 0.026f,
                             0.02f - Dot(p - UpperLeg, out), leg.along - 0.27f, 0.05f - leg.along});
    return std::min(sleeve, stripe);
}

} // namespace

void AddSuit(Outfit& outfit) {
    Sculpture suit;
    suit.Add(Egg({0, 1.3f, -0.008f}, {0.212f, 0.19f, 0.163f}));
    suit.Add(Egg({0, 1.1f, 0.008f}, {0.187f, 0.17f, 0.158f}), 0.07f);
    suit.Add(Egg({0, 0.945f, -0.006f}, {0.196f, 0.135f, 0.168f}), 0.05f);
    for (float side : {1.0f, -1.0f}) {
        Vec3 mirror(side, 1, 1);
        suit.Add(Limb(Lerp(Shoulder, UpperArm, 0.6f) * mirror, 0.086f,
                      Lerp(UpperArm, LowerArm, 0.3f) * mirror, 0.097f),
                 0.05f);
        suit.Add(Limb(UpperArm * mirror, 0.098f, LowerArm * mirror, 0.086f), 0.03f);
        suit.Add(Limb(LowerArm * mirror, 0.086f, Lerp(LowerArm, Hand, 0.8f) * mirror, 0.064f), 0.02f);
        suit.Add(Limb(UpperLeg * mirror, 0.129f, LowerLeg * mirror, 0.104f), 0.075f);
        suit.Add(Limb(LowerLeg * mirror, 0.104f, (Foot + Vec3(0, 0.08f, 0)) * mirror, 0.09f), 0.02f);
        suit.Add(Egg((LowerLeg + Vec3(0.008f, -0.005f, 0.062f)) * mirror, {0.064f, 0.078f, 0.055f}),
                 0.02f); // knee pad
    }
    suit.Add(Torus({0, 1.44f, 0.012f}, 0.132f, 0.026f), 0.045f); // the collar
    suit.Fold(Folds, 0.02f);
    suit.Cut(Block({0, 0.4f, 0}, {0.016f, 0.78f, 0.5f}, 0.007f), 0.012f); // between the legs
    outfit.Soft(suit_material::Fabric, Painted(suit.Mesh(0.0065f), Coloured, Patches));

    // The company's emblem on the left sleeve
    Vec3 sleeve = Left(Lerp(UpperArm, LowerArm, 0.33f)), outwards = Normalize(Vec3(-0.8f, 0.42f, 0.5f));
    Mat4 emblem = Compose(sleeve + outwards * 0.1f, FromTo(Up, outwards) * AxisTurn(Up, 30));
    auto disc = [](float radius) { return Contour::Circle(radius); };
    Contour inRing = disc(0.031f).Hole(), inMoon = disc(0.0165f).Moved({0.0045f, 0.002f}).Hole();
    outfit.Hard("UpperArm.L", suit_material::Shell, Extrude(disc(0.036f), 0.006f, 0.002f), emblem);
    outfit.Hard("UpperArm.L", material::Dark, Extrude(disc(0.0335f), 0.0075f, 0.0005f, {&inRing, 1}), emblem);
    outfit.Hard("UpperArm.L", material::Dark, Extrude(disc(0.0215f), 0.0075f, 0.0005f, {&inMoon, 1}), emblem);

    // A belt with pouches
    std::vector<Vec3> line;
    for (int i = 0; i <= 40; i++) {
        float turn = float(i) * 9 * DegreesToRadians;
        line.push_back(
            {0.209f * std::sin(turn), 0.985f + 0.012f * std::cos(turn), 0.181f * std::cos(turn) - 0.006f});
    }
    line.push_back(line[1]);
    outfit.Soft(material::Dark, Sweep(Contour::Rectangle({0.012f, 0.044f}, 0.005f), line, 0.002f, Up));
    outfit.Hard("Hips", material::Metal, Box({0.062f, 0.05f, 0.014f}, 0.005f), At(0, 0.998f, 0.178f));
    outfit.Hard("Hips", suit_material::Shell, Painted(Box({0.03f, 0.024f, 0.012f}, 0.005f), Everywhere),
                At(0, 0.998f, 0.184f));
    for (float side : {1.0f, -1.0f}) {
        Mat4 place = Compose({side * 0.172f, 0.962f, 0.118f}, AxisTurn(Up, side * 52));
        outfit.Hard("Hips", suit_material::Fabric, Box({0.085f, 0.1f, 0.05f}, 0.018f), place);
        outfit.Hard("Hips", suit_material::Fabric,
                    Painted(Box({0.09f, 0.042f, 0.056f}, 0.014f), Nowhere, Everywhere),
                    place * At(0, 0.034f, 0));
        outfit.Hard("Hips", material::Metal, Drum(0.0075f, 0.006f, 0.002f),
                    place * At(0, 0.026f, 0.026f) * Turned(Right, 90));
    }
}
