#include "content/models/rocks/RockKit.h"
#include "content/kit/BakedModel.h"
#include "content/kit/ModelLibrary.h"
#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"
#include "engine/graphics/MeshTools.h"
#include "engine/maths/Random.h"
#include "engine/resources/Resources.h"
#include "play/rocks/VaelRockKit.h"

#include <utility>

namespace {

constexpr const char* Path = "Vael/Rocks";

constexpr int Levels = 3; // levels of detail
struct Kind {
    const char* name;
    int count;
    int triangles[Levels];
    // Rocks that look narrower than about this many pixels are shown at the second level, and those that look
    // narrower than half of it at the third.
    float pixels;
    int facets; // how many flat sides it has, left by old blows
    float melt; // how far the edges of these sides are worn round, in metres
};
constexpr Kind Pebble{"pebble", 6, {80, 30, 12}, 28, 5, 0.06f},
    Stone{"stone", 6, {220, 80, 28}, 45, 9, 0.03f}, Boulder{"boulder", 6, {700, 200, 56}, 110, 14, 0.02f};
constexpr int ColliderTriangles = 60;

// A rock about 1 m wide. The ground is at y = 0; the rock reaches a little below it, so that no gap shows
// where the rock is tilted.
MeshData MakeRock(const Kind& kind, int number) {
    SeededRandom random(kind.facets * 100 + number);
    auto between = [&](float low, float high) { return low + (high - low) * random.NextFloat(); };
    Vec3 radii(0.5f, between(0.3f, 0.44f), between(0.36f, 0.5f)),
        centre(0, radii.y * between(0.15f, 0.55f), 0);
    Sculpture rock;
    rock.Add(Egg(centre, radii));
    if (number % 2)
        rock.Add(Egg(centre + Vec3(between(-0.22f, 0.22f), -0.05f, between(-0.2f, 0.2f)),
                     radii * between(0.6f, 0.85f)),
                 0.12f);
    for (int i = 0; i < kind.facets; i++) {
        float turn = 360 * (float(i) + between(0, 0.8f)) / float(kind.facets), rise = between(-15, 75);
        Vec3 normal = AxisTurn(Up, turn * 2.4f) * AxisTurn(Right, -rise) * Forward;
        float reach = Length(normal * radii); // how far the egg reaches in this direction
        rock.Keep(Behind(centre + normal * (reach * between(0.7f, 0.96f)), normal), kind.melt);
    }
    rock.Fold(
        [](Vec3 p) {
            return 0.012f *
                   (Wave(p.x + 0.7f * p.y, 0.31f) + Wave(p.z - 0.4f * p.x, 0.23f) * Wave(p.y, 0.37f));
        },
        0.025f);
    rock.Keep(Behind({0, -0.2f, 0}, -Up));

    MeshData shape = rock.Mesh(0.022f);
    Bounds box = shape.Box();
    for (Vec3& p : shape.positions) {
        p.x = (p.x - box.Centre().x) / box.Size().x;
        p.z = (p.z - box.Centre().z) / box.Size().x;
    }
    RecalculateNormals(shape); // simpler levels keep these normals, and so look like the finest one
    return shape;
}

// Places the rocks side by side, each with its simpler levels behind it.
void MakeRocks(Model& model) {
    float z = 0;
    for (const Kind* kind : {&Pebble, &Stone, &Boulder}) {
        for (int i = 0; i < kind->count; i++) {
            MeshData shape = MakeRock(*kind, i);
            for (int level = 0; level < Levels; level++) {
                ModelPart& rock = model.Part(kind->name, {1.6f * float(i), 0, z + 1.6f * float(level)});
                rock.levels = 1; // `JoinLevels` makes levels of these parts
                rock.fewTriangles = true;
                Simplify(shape, kind->triangles[level]);
                rock.Add(material::Rock, shape);
            }
        }
        z += 1.6f * Levels;
    }
    model.onFloor = true;
}

VaelRockKit::Models JoinLevels(const BakedModel& rocks, const Kind& kind) {
    VaelRockKit::Models models;
    MeshData joined;
    for (const BakedModel::Part& part : rocks.parts) {
        if (part.name != kind.name) continue;
        Append(joined, part.mesh->Data());
        if (joined.parts.size() < Levels) continue;
        joined.levels = Levels;
        joined.colours.clear(); // the game gives each rock a colour of its own
        joined.levelBias = 1 + std::log2(kind.pixels);
        models.push_back(std::make_shared<Mesh>(kind.name, std::exchange(joined, {})));
    }
    return models;
}

std::shared_ptr<VaelRockKit> MakeKit() {
    auto kit = std::make_shared<VaelRockKit>();
    auto rocks = Resources::Load<BakedModel>(Path);
    kit->pebbles = JoinLevels(*rocks, Pebble);
    kit->stones = JoinLevels(*rocks, Stone);
    kit->boulders = JoinLevels(*rocks, Boulder);
    for (const auto& boulder : kit->boulders) {
        MeshData hull;
        hull.positions = boulder->Data().positions;
        MeshData::Part finest = boulder->Range(0);
        hull.indices.assign(boulder->Data().indices.begin() + finest.first,
                            boulder->Data().indices.begin() + finest.first + finest.count);
        Simplify(hull, ColliderTriangles);
        kit->boulderColliders.push_back(std::make_shared<Mesh>("boulder collider", std::move(hull)));
    }
    kit->material = Resources::Load<Material>(material::Rock);
    return kit;
}

} // namespace

void RegisterRockKit() {
    RegisterModel(Path, "models/rocks", MakeRocks);
    Resources::Register<VaelRockKit>("Vael/RockKit", MakeKit);
}
