#include "content/models/rocks/RockKit.h"
#include "content/kit/BakedModel.h"
#include "content/kit/ModelLibrary.h"
#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"
#include "engine/maths/Random.h"
#include "engine/resources/Resources.h"
#include "world/scatter/VaelRockKit.h"

namespace {

constexpr const char* Path = "Vael/Rocks";

struct Kind {
    const char* name;
    int count, triangles;
    int facets;   // flat sides that old blows left
    float melt;   // how far their edges are worn round, in metres
    float crease; // degrees
};
constexpr Kind Pebble{"pebble", 6, 70, 5, 0.10f, 40}, Stone{"stone", 6, 120, 9, 0.05f, 32},
    Boulder{"boulder", 6, 420, 14, 0.035f, 26};
constexpr int ColliderTriangles = 60;

// About 1 m wide and standing on y = 0, with some more below, so that a tilted one leaves no gap.
MeshData MakeRock(const Kind& kind, int number) {
    SeededRandom random(kind.facets * 100 + number);
    auto between = [&](float low, float high) { return low + (high - low) * random.NextFloat(); };
    Vec3 radii(0.5f, between(0.3f, 0.44f), between(0.36f, 0.5f)), centre(0, radii.y * 0.62f, 0);
    Sculpture rock;
    rock.Add(Egg(centre, radii));
    if (number % 2)
        rock.Add(Egg(centre + Vec3(between(-0.22f, 0.22f), -0.05f, between(-0.2f, 0.2f)),
                     radii * between(0.6f, 0.85f)),
                 0.12f);
    for (int i = 0; i < kind.facets; i++) {
        float turn = 360 * (float(i) + between(0, 0.8f)) / float(kind.facets), rise = between(-15, 75);
        Vec3 normal = AxisTurn(Up, turn * 2.4f) * AxisTurn(Right, -rise) * Forward;
        float reach = Length(normal * radii); // of the egg that way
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
    for (Vec3& p : shape.positions)
        p.x = (p.x - box.Centre().x) / box.Size().x, p.z = (p.z - box.Centre().z) / box.Size().x;
    Simplify(shape, kind.triangles);
    Crease(shape, kind.crease);
    return shape;
}

void MakeRocks(Model& model) {
    float x = 0, z = 0;
    for (const Kind* kind : {&Pebble, &Stone, &Boulder}) {
        for (int i = 0; i < kind->count; i++) {
            ModelPart& rock = model.Part(kind->name, {x += 1.6f, 0, z});
            rock.levels = 1; // whoever scatters them joins them
            rock.Add(material::Rock, MakeRock(*kind, i));
        }
        x = 0, z += 1.6f;
    }
    model.onFloor = true;
}

std::shared_ptr<VaelRockKit> MakeKit() {
    auto kit = std::make_shared<VaelRockKit>();
    for (const BakedModel::Part& part : Resources::Load<BakedModel>(Path)->parts) {
        if (!part.mesh) continue;
        if (part.name == Pebble.name) kit->pebbles.push_back(part.mesh);
        if (part.name == Stone.name) kit->stones.push_back(part.mesh);
        if (part.name != Boulder.name) continue;
        kit->boulders.push_back(part.mesh);
        MeshData rock = part.mesh->Data();
        Simplify(rock, ColliderTriangles);
        kit->boulderColliders.push_back(std::make_shared<Mesh>("boulder collider", std::move(rock)));
    }
    kit->material = Resources::Load<Material>(material::Rock);
    return kit;
}

} // namespace

void RegisterRockKit() {
    RegisterModel(Path, "models/rocks", MakeRocks);
    Resources::Register<VaelRockKit>("Vael/RockKit", MakeKit);
}
