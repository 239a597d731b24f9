#include "content/materials/Materials.h"
#include "content/models/collector/CollectorModel.h"
#include "engine/maths/Scalar.h"

#include <cmath>

using namespace collector_plan;

namespace {

constexpr float LidFoot = 8.1f, LidTop = 9.15f, Roof = 9.0f; // metres above the ground
constexpr float Deck = 9.08f; // where players stand on the roof: see `CollectorShell`
constexpr int Ribs = 12;
constexpr float LanternTop = 12.4f;

/// A band from one outline to another with the same number of points, each at its own height.
MeshData Band(const Contour& from, float low, const Contour& to, float high) {
    MeshData band;
    uint32_t count = uint32_t(from.points.size());
    for (const auto& [line, y] : {std::pair(&from, low), std::pair(&to, high)}) {
        for (const Contour::Point& point : line->points) {
            band.positions.push_back({point.at.x, y, point.at.y});
            band.normals.push_back({point.out.x, 0, point.out.y});
            band.colours.push_back({1, 0, 0, 1});
        }
    }
    for (uint32_t i = 0; i < count; i++) {
        uint32_t a = i, b = (i + 1) % count;
        band.indices.insert(band.indices.end(), {a, a + count, b, b, a + count, b + count});
    }
    return band;
}

void AddLid(ModelPart& part) {
    Contour hole = HallPlan(0.3f, 0.3f).Hole();
    part.Add(material::Hull, Extrude(OuterPlan(0.5f, 0.6f), LidTop - LidFoot, 0.22f, std::array{hole}),
             At(0, LidFoot, 0));
    part.Add(material::Orange,
             Extrude(OuterPlan(0.55f, 0.65f), 0.2f, 0.03f, std::array{OuterPlan(0.4f, 0.5f).Hole()}),
             At(0, LidFoot + 0.24f, 0));
    // A line of light under the lid's edge shows the building's shape at night. A thinner line would break
    // into dots.
    part.Add(material::Lamp,
             Extrude(OuterPlan(0.3f, 0.4f), 0.12f, 0, std::array{OuterPlan(0.24f, 0.35f).Hole()}),
             At(0, LidFoot - 0.1f, 0));
    // The roof itself, lower than the lid's rim. Players see it from the mountains.
    part.Add(material::Foot,
             FlatPlan(HallPlan(0.45f), true, std::array{Contour::Circle(WellRadius + 0.1f).Hole()}),
             At(0, Deck, 0));
}

MeshData LanternFoot() {
    constexpr float R = WellRadius;
    return Lathe(
        Contour::Profile({{R + 0.7f, Roof - 0.2f}, {R + 0.62f, Roof + 0.5f, 0.12f}, {R, Roof + 0.5f}}));
}

MeshData LanternCap() {
    constexpr float R = WellRadius;
    return Lathe(Contour::Profile({{0, LanternTop + 0.1f},
                                   {R + 0.6f, LanternTop + 0.1f, 0.1f},
                                   {R + 0.6f, LanternTop + 0.42f, 0.16f},
                                   {1.2f, LanternTop + 0.9f, 0.3f},
                                   {0, LanternTop + 0.95f}}));
}

// The light well over the hall continues above the roof as a glass lantern with a mast, which players see
// from afar.
void AddLantern(ModelPart& outside, ModelPart& inside, ModelPart& panes) {
    constexpr float R = WellRadius;
    inside.Add(material::White, Lathe(Contour::Profile({{R, Roof + 0.5f}, {R, Ceiling}})));
    inside.Add(material::White, Lathe(Contour::Profile({{R, Ceiling + 0.02f},
                                                        {R - 0.02f, Ceiling - 0.12f, 0.04f},
                                                        {R + 0.34f, Ceiling - 0.12f, 0.05f},
                                                        {R + 0.4f, Ceiling + 0.02f}})));
    inside.Add(material::Lamp, Ring(R + 0.16f, 0.035f), At(0, Ceiling - 0.12f, 0));
    inside.Add(material::Orange, Lathe(Contour::Profile({{R, Roof + 0.3f},
                                                         {R - 0.04f, Roof + 0.3f, 0.01f},
                                                         {R - 0.04f, Roof + 0.16f, 0.01f},
                                                         {R, Roof + 0.16f}})));

    outside.Add(material::Hull, LanternFoot());
    for (int i = 0; i < Ribs; i++)
        outside.Add(material::White, Box({0.16f, LanternTop - Roof - 0.4f, 0.3f}, 0.03f),
                    Turned(Up, 360.0f / Ribs * (float(i) + 0.5f)) *
                        At(0, (LanternTop + Roof + 0.4f) / 2, R + 0.16f));
    panes.Add(material::Window,
              Lathe(Contour::Profile({{R + 0.18f, Roof + 0.45f}, {R + 0.18f, LanternTop}})));
    outside.Add(material::Orange, Lathe(Contour::Profile({{R, LanternTop - 0.02f},
                                                          {R + 0.42f, LanternTop - 0.02f, 0.03f},
                                                          {R + 0.42f, LanternTop + 0.18f, 0.03f},
                                                          {R, LanternTop + 0.18f}})));
    outside.Add(material::Hull, LanternCap());
    outside.Add(material::White, Drum(0.07f, 3.4f, 0.02f), At(0, LanternTop + 0.9f, 0));
    outside.Add(material::OrangeLamp, Ball(0.16f), At(0, LanternTop + 4.35f, 0));
    outside.Add(material::White, Ring(0.34f, 0.035f), At(0, LanternTop + 3.1f, 0));
}

constexpr Vec3 TankBar(0.26f, 4.1f, 0.2f);
Mat4 TankBarAt(int i) { return Turned(Up, 90 * float(i)) * At(0, 2.75f, 1.56f); }

// A tank in the shape of the capsules that players carry, but ten times their size.
void AddTank(ModelPart& part, ModelPart& panes, Vec3 foot) {
    constexpr float Rim = TankRadius, Glass = 1.48f;
    auto add = [&](const char* paint, std::initializer_list<Contour::Corner> profile) {
        part.Add(paint, Lathe(Contour::Profile(profile)), At(foot));
    };
    add(material::Foot, {{Glass, -0.4f}, {Rim, -0.4f, 0.06f}, {Rim, 0.4f, 0.06f}, {Glass, 0.4f}});
    add(material::Hull,
        {{Glass, 0.38f}, {Rim - 0.06f, 0.38f, 0.05f}, {Rim - 0.06f, 0.66f, 0.1f}, {Glass, 0.85f}});
    add(material::Dust, {{Glass - 0.08f, 0.5f}, {Glass - 0.08f, 2.9f, 0.1f}, {0, 3.1f}});
    add(material::Hull, {{Glass, 4.65f},
                         {Rim - 0.06f, 4.85f, 0.1f},
                         {Rim - 0.06f, 5.15f, 0.08f},
                         {1.3f, 5.42f, 0.2f},
                         {0, 5.45f}});
    add(material::Orange,
        {{Rim - 0.1f, 4.88f}, {Rim, 4.88f, 0.03f}, {Rim, 5.08f, 0.03f}, {Rim - 0.1f, 5.08f}});
    panes.Add(material::Window, Lathe(Contour::Profile({{Glass, 0.7f}, {Glass, 4.75f}})), At(foot));
    for (int i = 0; i < 4; i++) part.Add(material::Hull, Box(TankBar, 0.05f), At(foot) * TankBarAt(i));
}

} // namespace

void AddRoof(ModelPart& outside, ModelPart& inside, ModelPart& panes) {
    AddLid(outside);
    inside.Add(material::White,
               Rimmed(FlatPlan(HallPlan(0.02f), false, std::array{Contour::Circle(WellRadius).Hole()}), 2),
               At(0, Ceiling, 0));
    AddLantern(outside, inside, panes);
    // Beams lead from the light well to eight corners of the hall, with a dark strip under each.
    for (Vec2 corner :
         {Vec2(8.63f, 15.9f), Vec2(15.53f, 12.45f), Vec2(15.53f, 1.28f), Vec2(6.775f, -3.08f)}) {
        for (float side : {-1.0f, 1.0f}) {
            Vec3 way(side * corner.x, 0, corner.y);
            float from = WellRadius + 0.3f, to = Length(way) - 0.1f;
            Mat4 at =
                Turned(Up, std::atan2(way.x, way.z) * RadiansToDegrees) * At(0, Ceiling, (from + to) / 2);
            inside.Add(material::Hull, Box({0.5f, 0.3f, to - from}, 0.05f), at * At(0, -0.1f, 0));
            inside.Add(material::Foot, Box({0.16f, 0.04f, to - from - 0.6f}, 0.01f), at * At(0, -0.255f, 0));
        }
    }
    for (float side : {-1.0f, 1.0f}) AddTank(outside, panes, TankFoot * Vec3(side, 1, 1));
}

void AddRoofCore(MeshData& core) {
    // `In`: metres by which the core's ribs are smaller on each side than the rounded ones that hide them.
    constexpr float R = WellRadius, In = 0.015f;
    // The lid's profile with its orange line, from its lower edge to the top of its rim. x: metres outwards
    // from the lid's outline; y: metres above its lower edge.
    constexpr Vec2 Lid[] = {{-0.22f, 0}, {0.04f, 0.27f}, {0.04f, 0.41f},
                            {0, 0.44f},  {0, 0.83f},     {-0.22f, 1.05f}};
    Contour edge = OuterPlan(0.5f, 0.6f);
    for (size_t i = 1; i < std::size(Lid); i++)
        Join(core, Band(edge.Grown(Lid[i - 1].x), LidFoot + Lid[i - 1].y, edge.Grown(Lid[i].x),
                        LidFoot + Lid[i].y));
    Contour rim = HallPlan(0.53f, 0.3f);
    Join(core, FlatPlan(edge.Grown(-0.22f), true, std::array{rim.Hole()}), At(0, LidTop, 0));
    Join(core, Band(rim.Hole(), Deck, rim.Hole(), LidTop));
    Join(core, FlatPlan(HallPlan(0.55f), true, std::array{Contour::Circle(R + 0.1f).Hole()}), At(0, Deck, 0));

    Join(core, LanternFoot());
    Join(core, LanternCap());
    Join(core, Lathe(Contour::Profile({{R + 0.01f, LanternTop - 0.02f},
                                       {R + 0.39f, LanternTop - 0.02f},
                                       {R + 0.41f, LanternTop + 0.12f}})));
    for (int i = 0; i < Ribs; i++) {
        Vec3 half = Vec3(0.16f, LanternTop - Roof - 0.4f, 0.3f) / 2.0f - In;
        Join(core, Plain(-half, half),
             Turned(Up, 360.0f / Ribs * (float(i) + 0.5f)) *
                 At(0, (LanternTop + Roof + 0.4f) / 2, R + 0.16f));
    }
    Join(core, Plain({-0.045f, 0.9f, -0.045f}, {0.045f, 4.25f, 0.045f}), At(0, LanternTop, 0));
    Join(core, Ball(0.16f), At(0, LanternTop + 4.35f, 0));
    Join(core, Ring(0.34f, 0.035f), At(0, LanternTop + 3.1f, 0));

    for (float side : {-1.0f, 1.0f}) { // tanks
        Mat4 foot = At(TankFoot * Vec3(side, 1, 1));
        auto turn = [&](std::initializer_list<Contour::Corner> profile) {
            Join(core, Lathe(Contour::Profile(profile)), foot);
        };
        turn({{1.8f, -0.2f}, {1.8f, 0.34f}, {1.69f, 0.43f}, {1.69f, 0.68f}, {1.5f, 0.82f}});
        turn({{1.4f, 0.5f}, {1.4f, 2.8f}, {0, 3}});
        turn({{1.49f, 4.66f}, {1.79f, 4.935f}, {1.78f, 5.05f}, {1.68f, 5.165f}, {1.34f, 5.38f}, {0, 5.43f}});
        for (int i = 0; i < 4; i++) Join(core, Box(TankBar, 0.05f), foot * TankBarAt(i));
    }
}
