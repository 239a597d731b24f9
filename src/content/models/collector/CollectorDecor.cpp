// Things that make the hall a home: banners, posters, plants, benches, a table and strings of bulbs.
#include "content/materials/Materials.h"
#include "content/models/collector/Collector.h"
#include "content/models/collector/CollectorModel.h"
#include "engine/maths/Scalar.h"

#include <cmath>

using namespace collector_plan;

namespace {

using Corner = Contour::Corner;

/// Adds flat shapes on top of each other, each a little in front of the one before.
class Print {
public:
    Print(ModelPart& part, const Mat4& at) : part(part), at(at) {}
    void Add(const char* paint, const Contour& shape) {
        part.Add(paint, Upright(shape, 0, 0), at * At(0, 0, depth));
        depth += 0.004f;
    }

private:
    ModelPart& part;
    Mat4 at;
    float depth = 0.004f;
};

// Banners

void AddBanner(ModelPart& part, const Mat4& top, bool dark) {
    constexpr float Half = 0.55f, Long = 3.2f, Tails = 0.4f;
    const char *cloth = dark ? material::Foot : material::Orange,
               *sign = dark ? material::Orange : material::Foot;
    part.Add(material::White, Drum(0.03f, Half * 2 + 0.2f, 0.01f),
             top * At(-Half - 0.1f, 0, 0.09f) * Turned(Forward, -90));
    Contour outline =
        Contour::Outline({Corner{-Half, 0}, {-Half, -Long}, {0, -Long + Tails}, {Half, -Long}, {Half, 0}});
    part.Add(cloth, Upright(outline, 0.02f, 0), top * At(0, 0, 0.07f));

    // The company's sign: a dust capsule over three swept lanes.
    Print print(part, top * At(0, 0, 0.09f));
    print.Add(material::White, Contour::Rectangle({0.44f, 0.8f}, 0.2f).Moved({0, -0.8f}));
    print.Add(sign, Contour::Rectangle({0.44f, 0.07f}, 0).Moved({0, -0.68f}));
    for (int i = 0; i < 3; i++)
        print.Add(
            material::White,
            Contour::Rectangle({0.8f, 0.12f - 0.03f * float(i)}, 0).Moved({0, -1.6f - 0.24f * float(i)}));
}

void AddBanners(Model& model) {
    for (size_t number : {2, 3, 4, 8, 9, 10}) {
        const CollectorWall& wall = CollectorWalls()[number];
        std::vector<CollectorWindow> windows = WindowsOf(wall);
        ModelPart& part = model.Part("Banners");
        for (size_t i = 0; i + 1 < windows.size(); i++) {
            float between = (windows[i].middle.x + windows[i + 1].middle.x) / 2;
            AddBanner(part, wall.Inside(-between, 7.7f), (i + number) % 2);
        }
    }
}

// Posters

enum class Poster { Sunrise, Broom, Capsule };

void AddPoster(ModelPart& part, const Mat4& at, Poster poster) {
    Coarse finer(0.0005f); // players stand right in front of posters, so discs need many corners
    constexpr Vec2 Size(1.1f, 1.55f);
    part.Add(material::Foot, Upright(Contour::Rectangle(Size + 0.1f, 0.03f), 0.03f, 0.01f), at);
    Print print(part, at * At(0, 0, 0.03f));
    print.Add(poster == Poster::Broom ? material::Orange : material::White, Contour::Rectangle(Size, 0.01f));
    switch (poster) {
    case Poster::Sunrise: // a sun over lines that get thinner towards it
        print.Add(material::Orange, Contour::Circle(0.36f).Moved({0, 0.2f}));
        for (int i = 0; i < 5; i++)
            print.Add(material::Foot, Contour::Rectangle({0.94f, 0.11f - 0.02f * float(i)}, 0)
                                          .Moved({0, -0.58f + 0.14f * float(i)}));
        break;
    case Poster::Broom: { // a broom, and the lane that it has swept
        auto slanted = [&](const char* paint, Vec2 from, Vec2 to, float thick) {
            Vec2 side = Vec2(from.y - to.y, to.x - from.x) * (thick / 2 / Distance(from, to));
            auto corner = [](Vec2 p) { return Corner{p.x, p.y}; };
            print.Add(paint, Contour::Outline({corner(from - side), corner(to - side), corner(to + side),
                                               corner(from + side)}));
        };
        slanted(material::White, {-0.4f, 0.55f}, {0.1f, -0.2f}, 0.07f);
        slanted(material::Foot, {-0.06f, -0.32f}, {0.28f, -0.1f}, 0.13f);
        slanted(material::White, {0.02f, -0.42f}, {0.36f, -0.2f}, 0.09f);
        print.Add(material::White, Contour::Rectangle({0.9f, 0.05f}, 0).Moved({0, -0.62f}));
        break;
    }
    case Poster::Capsule:
        print.Add(material::Foot, Contour::Circle(0.44f).Moved({0, 0.15f}));
        print.Add(material::White, Contour::Rectangle({0.3f, 0.56f}, 0.13f).Moved({0, 0.15f}));
        print.Add(material::Orange, Contour::Rectangle({0.3f, 0.06f}, 0).Moved({0, 0.24f}));
        for (float y : {-0.48f, -0.6f})
            print.Add(material::Orange,
                      Contour::Rectangle({y < -0.5f ? 0.5f : 0.8f, 0.06f}, 0).Moved({0, y}));
        break;
    }
}

void AddPosters(Model& model) {
    struct Place {
        size_t wall;
        float along;
        Poster poster;
    };
    constexpr Place Places[] = {{4, -1.6f, Poster::Sunrise}, {4, 0, Poster::Broom},
                                {4, 1.6f, Poster::Capsule},  {3, -3.9f, Poster::Capsule},
                                {2, 3.3f, Poster::Broom},    {12, 0, Poster::Sunrise},
                                {0, 0, Poster::Broom}};
    for (const Place& place : Places) {
        ModelPart& part = model.Part("Poster");
        part.levels = 1; // coarser levels would have discs with corners
        AddPoster(part, CollectorWalls()[place.wall].Inside(place.along, 2.35f, 0.05f), place.poster);
    }
}

// Plants

/// A leaf that rises from the middle of its tub and bends over.
MeshData Leaf(float length, float wide) {
    MeshData leaf = Extrude(
        Contour::Outline(
            {Corner{0, 0}, {wide / 2, length * 0.45f, wide}, {0, length}, {-wide / 2, length * 0.45f, wide}}),
        0.008f, 0);
    Divide(leaf, length / 9);
    // White, because the leaves' material multiplies its colour by those of the vertices.
    leaf.colours.assign(leaf.positions.size(), Vec4(1));
    Deform(leaf, [&](Vec3 p) {
        float share = p.z / length, bend = 1.35f * share * share + 0.25f;
        float fold = 0.5f * std::abs(p.x);
        return Vec3(p.x, std::cos(bend) * p.z + p.y + fold, std::sin(bend) * p.z);
    });
    return leaf;
}

void AddPlants(Model& model) {
    // Next to the door, where the workshop begins, and in a corner: out of players' way.
    constexpr Vec2 Places[] = {{3.45f, 12.7f}, {-3.45f, 12.7f}, {7.6f, -1.6f}, {-5.9f, -2.9f}, {14.6f, 1.9f}};
    int count = 0;
    for (Vec2 place : Places) {
        float turn = 77.0f * float(count++);
        ModelPart& tub = model.Part("Planter", {place.x, Floor, place.y}, AxisTurn(Up, turn));
        tub.Add(material::Foot, Drum(0.36f, 0.12f, 0.03f));
        tub.Add(
            material::White,
            Lathe(Contour::Profile(
                {{0.34f, 0.1f}, {0.46f, 0.62f, 0.04f}, {0.4f, 0.62f, 0.03f}, {0.39f, 0.54f}, {0, 0.54f}})));
        tub.Add(material::Orange, Ring(0.445f, 0.018f), At(0, 0.5f, 0));
        tub.SolidCapsule({0, 0.5f, 0}, 0.42f, 1);
        ModelPart& plant = model.Part("Plant", {place.x, Floor + 0.52f, place.y}, AxisTurn(Up, turn));
        plant.plain = true;
        for (int i = 0; i < 17; i++) {
            float share = float(i % 5) / 4;
            MeshData leaf = Leaf(0.75f + 0.55f * share, 0.17f + 0.05f * share);
            Mat4 at = Turned(Up, 137.5f * float(i)) * At(0, 0, 0.05f + 0.02f * float(i % 3)) *
                      Turned(Right, -34 * share);
            plant.Add(Greenery, leaf, at);
            // Leaves are so thin that computed levels of detail would keep most of their triangles.
            for (int level = 0; level < 3; level++) {
                Simplify(leaf, 96 >> level);
                plant.AddAfar(size_t(level), Greenery, leaf, at);
            }
        }
    }
}

// Benches

/// Two arcs, one on each side of the globe. They leave the path from the door to the workshop free.
void AddRoundBenches(Model& model) {
    constexpr float Radius = 4.9f, Span = 27, Height = 0.44f;
    std::vector<Vec3> line;
    for (int i = -6; i <= 6; i++) {
        float angle = Span * float(i) / 6 * DegreesToRadians;
        line.push_back({std::cos(angle) * Radius, 0, std::sin(angle) * Radius});
    }
    auto bar = [&](Vec2 size, float round) { return Sweep(Contour::Rectangle(size, round), line, 0.02f); };
    for (float turn : {0.0f, 180.0f}) {
        ModelPart& bench = model.Part("Round bench", {0, Floor, 0}, AxisTurn(Up, turn));
        bench.Add(material::Foot, bar({0.3f, Height - 0.1f}, 0.03f), At(0, (Height - 0.1f) / 2, 0));
        bench.Add(material::White, bar({0.62f, 0.08f}, 0.03f), At(0, Height - 0.08f, 0));
        bench.Add(material::Cloth, bar({0.52f, 0.1f}, 0.04f), At(0, Height, 0));
        MeshData solid;
        Join(solid, bar({0.62f, Height + 0.05f}, 0.03f), At(0, (Height + 0.05f) / 2, 0));
        bench.SolidSurface(std::move(solid));
    }
}

// The crew's table

/// The table stands in front of the kitchen, below two lamps, and not on the path from the beds to the door.
void AddTable(Model& model) {
    constexpr Vec3 Place(-8.4f, Floor, 2.3f);
    constexpr float Long = 3.2f, Deep = 1, High = 0.78f, Seat = 0.46f;
    ModelPart& table = model.Part("Crew table", Place);
    table.Add(material::White, Box({Long, 0.08f, Deep}, 0.035f), At(0, High - 0.04f, 0));
    table.Add(material::Orange, Box({Long - 0.08f, 0.03f, Deep - 0.08f}, 0.012f), At(0, High - 0.095f, 0));
    for (float x : {-1.05f, 1.05f}) {
        table.Add(material::Hull, Box({0.22f, High - 0.1f, 0.4f}, 0.06f), At(x, High / 2 - 0.05f, 0));
        table.Add(material::Foot, Box({0.34f, 0.06f, 0.8f}, 0.025f), At(x, 0.03f, 0));
    }
    table.SolidBox({0, High / 2, 0}, {Long, High, Deep});
    for (float z : {-0.92f, 0.92f}) {
        table.Add(material::White, Box({Long - 0.3f, 0.06f, 0.38f}, 0.025f), At(0, Seat - 0.06f, z));
        table.Add(HomeCloth, Box({Long - 0.36f, 0.06f, 0.34f}, 0.028f), At(0, Seat - 0.01f, z));
        for (float x : {-1.1f, 1.1f})
            table.Add(material::Foot, Box({0.1f, Seat - 0.08f, 0.3f}, 0.03f), At(x, Seat / 2 - 0.04f, z));
        table.SolidBox({0, Seat / 2, z}, {Long - 0.3f, Seat, 0.38f});
    }
    // Lunch boxes and a plant pot
    for (Vec2 at : {Vec2(-1.1f, 0.2f), Vec2(-0.62f, -0.24f), Vec2(0.95f, 0.22f)}) {
        Mat4 box = At(at.x, High, at.y) * Turned(Up, 60 * at.x);
        table.Add(material::White, Box({0.3f, 0.1f, 0.2f}, 0.03f), box * At(0, 0.05f, 0));
        table.Add(at.x > 0 ? HomePaint : material::Orange, Box({0.31f, 0.03f, 0.21f}, 0.014f),
                  box * At(0, 0.1f, 0));
    }
    table.Add(material::Orange,
              Lathe(Contour::Profile(
                  {{0.07f, 0}, {0.1f, 0.14f, 0.015f}, {0.085f, 0.14f, 0.01f}, {0.08f, 0.12f}, {0, 0.12f}})),
              At(0.2f, High, 0));
    ModelPart& herbs = model.Part("Table plant", Place + Vec3(0.2f, High + 0.12f, 0));
    herbs.plain = true;
    for (int i = 0; i < 9; i++)
        herbs.Add(Greenery, Leaf(0.2f + 0.03f * float(i % 4), 0.06f),
                  Turned(Up, 137.5f * float(i)) * At(0, 0, 0.01f) * Turned(Right, -14.0f * float(i % 4)));

    ModelPart& lamps = model.Part("Table lamps", {Place.x, 0, Place.z});
    lamps.castsShadow = false;
    for (float x : {-0.8f, 0.8f}) {
        Mat4 shade = At(x, Floor + 2.5f, 0);
        lamps.Add(material::Orange,
                  Lathe(Contour::Profile({{0.3f, 0, 0.01f},
                                          {0.31f, 0.02f, 0.01f},
                                          {0.09f, 0.24f, 0.05f},
                                          {0.05f, 0.34f, 0.01f},
                                          {0, 0.34f}})),
                  shade);
        // Keeps cameras that follow players out of the lamp.
        lamps.SolidBox({x, Floor + 2.65f, 0}, {0.6f, 0.3f, 0.6f});
        lamps.Add(material::Lamp, Drum(0.27f, 0.03f, 0), shade);
        float cable = Ceiling - Floor - 2.8f;
        lamps.Add(material::Foot, Drum(0.014f, cable, 0), shade * At(0, 0.32f, 0));
        // The cable gets thicker from afar, or it would break into dots.
        for (size_t level = 0; level < 2; level++) {
            float half = level == 0 ? 0.02f : 0.04f;
            lamps.AddAfar(level, material::Orange,
                          Lathe(Contour::Profile({{0.31f, 0}, {0.09f, 0.24f}, {0, 0.34f}})), shade);
            lamps.AddAfar(level, material::Lamp, FlatPlan(Contour::Circle(0.27f), false), shade);
            lamps.AddAfar(level, material::Foot, Plain({-half, 0.32f, -half}, {half, 0.32f + cable, half}),
                          shade);
        }
    }
}

// Strings of bulbs

/// They hang below the beams, from the light well to six corners of the hall.
void AddBulbs(Model& model) {
    constexpr float Sag = 1.5f, Apart = 0.8f;
    ModelPart& part = model.Part("Strings of bulbs");
    part.castsShadow = false;
    for (Vec2 corner : {Vec2(8.63f, 15.9f), Vec2(15.53f, 12.45f), Vec2(15.53f, 1.28f)}) {
        for (float side : {-1.0f, 1.0f}) {
            Vec3 out = Normalize(Vec3(corner.x * side, 0, corner.y));
            Vec3 from = out * (WellRadius + 0.5f) + Up * (Ceiling - 0.3f),
                 to = out * (Length(corner) - 0.35f) + Up * (Ceiling - 1.1f);
            int count = int(Distance(from, to) / Apart);
            std::vector<Vec3> line;
            for (int i = 0; i <= count; i++) {
                float share = float(i) / float(count);
                line.push_back(Lerp(from, to, share) - Up * (4 * Sag * share * (1 - share)));
                if (i % count == 0) continue;
                part.Add(material::Foot, Drum(0.035f, 0.07f, 0), At(line.back() - Up * 0.08f));
                part.Add(material::Lamp, Ball(0.06f), At(line.back() - Up * 0.12f));
            }
            part.Add(material::Foot, Tube(line, 0.014f));
        }
    }
}

} // namespace

void AddDecor(Model& model) {
    AddBanners(model);
    AddPosters(model);
    AddPlants(model);
    AddRoundBenches(model);
    AddTable(model);
    AddBulbs(model);
}
