#include "TestGame.h"
#include "content/kit/BakedModel.h"
#include "content/kit/RayTree.h"
#include "content/models/collector/CollectorModel.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/resources/Resources.h"
#include "play/capsules/stations/VaelCollectorDoor.h"
#include "play/capsules/stations/VaelDepositIntake.h"
#include "play/leisure/bunks/VaelBunks.h"
#include "play/leisure/lounge/VaelLoungeSpot.h"
#include "play/map/VaelCollectorGlobe.h"
#include "rules/capsules/CollectorPlan.h"

#include <gtest/gtest.h>

namespace {

/// The building as in the game, with all its furniture.
struct Collector : testing::Test {
    SceneObject* root = nullptr;
    void SetUp() override {
        TestGame::StartFresh();
        root = &Resources::Load<Template>("Vael/Collector")->Create();
    }
    void TearDown() override { root->DestroyNow(); }

    /// Counts the objects in the building whose names begin with `start`.
    int Count(std::string_view start) const {
        int count = 0;
        for (SceneObject* object : All(*root)) count += object->Name().starts_with(start);
        return count;
    }
    static std::vector<SceneObject*> All(SceneObject& from) {
        std::vector<SceneObject*> found;
        for (SceneObject* child : from.Children()) {
            found.push_back(child);
            for (SceneObject* below : All(*child)) found.push_back(below);
        }
        return found;
    }
};

/// The triangles of one level of detail of a mesh; level 0 is the finest.
std::vector<RayTree::Triangle> TrianglesOf(const Mesh& mesh, int level) {
    std::vector<RayTree::Triangle> triangles;
    const MeshData& data = mesh.Data();
    for (int part = 0; part < mesh.Parts(); part++) {
        MeshData::Part range = mesh.Range(part, level);
        for (uint32_t i = range.first; i < range.first + range.count; i += 3) {
            auto corner = [&](uint32_t k) { return data.positions[data.indices[i + k]]; };
            triangles.push_back({corner(0), corner(1), corner(2), 0});
        }
    }
    return triangles;
}

} // namespace

// The game looks up many of these parts by name.
TEST_F(Collector, HasItsPlaces) {
    for (const char* name : {"Building",
                             "Interior lights",
                             "Interior dust and item receiver",
                             "Desk | continuous sculpted monocoque",
                             "Desk | touch glass",
                             "Shop | hologram display",
                             "Shop | service table",
                             "Shop | hologram emitters",
                             "Upgrade hologram lamp",
                             "Radio table spot",
                             "Collector | station logo",
                             "Supply wall | body and shelves",
                             "Supply wall | tool extra-wide broom",
                             "Supply wall | tool wide broom",
                             "Supply wall | tool household broom",
                             "Supply wall | tool hand brush",
                             "Supply wall | tool nailbrush 1",
                             "Supply wall | tool nailbrush 2",
                             "Supply wall | tool toothbrush 1",
                             "Supply wall | tool toothbrush 2",
                             "Supply wall | tool building tool",
                             "Radio | screen anchor",
                             "Radio | speaker",
                             "Radio | dial needle",
                             "Radio | beacon"})
        EXPECT_TRUE(root->FindDeep(name)) << name;
    EXPECT_EQ(Count("Collector | locker door"), 5);
    EXPECT_EQ(Count("Radio | cone"), 2);
    EXPECT_GE(Count("Radio | level LED"), 8);
    EXPECT_EQ(root->FindDeep("Interior lights")->ChildCount(), 10);
    EXPECT_TRUE(Resources::Load<BakedModel>("Vael/Kitchen/CoffeeMug")->Find("Kitchen | coffee mug coffee"));
    for (const char* turned :
         {"Desk | continuous sculpted monocoque", "Shop | hologram display", "Shop | service table"})
        EXPECT_NEAR(std::abs(root->FindDeep(turned)->Rotation().w), 1, 1e-6f) << turned;

    EXPECT_EQ(root->InChildren<VaelBunks>()->beds.size(), 16u);
    EXPECT_TRUE(root->InChildren<VaelDepositIntake>()->button);
    EXPECT_TRUE(root->InChildren<VaelCollectorGlobe>()->readout);
}

// Messages between players identify a place in the lounge by its index in this order.
TEST_F(Collector, LoungeKeepsTheOrderOfItsSpots) {
    using Kind = VaelLoungeSpot::Kind;
    std::vector<Kind> kinds;
    for (const VaelLoungeSpot* spot : root->AllInChildren<VaelLoungeSpot>()) kinds.push_back(spot->kind);
    EXPECT_EQ(kinds, (std::vector{Kind::Seat, Kind::Seat, Kind::Seat, Kind::Seat, Kind::ChessWhite,
                                  Kind::ChessBlack, Kind::HockeyLeft, Kind::HockeyRight}));
}

// Rays only hit the fronts of faces, so each side of the wall needs faces of its own.
TEST_F(Collector, WallRoundTheDoorIsSolidFromBothSides) {
    using namespace collector_plan;
    float inner = Hall[6].y, outer = inner + Walls[6];
    for (Vec3 place : {Vec3(1.7f, 2, 0), Vec3(-1.7f, 2, 0), Vec3(0, DoorTop + 0.3f, 0)}) {
        SCOPED_TRACE(place.x);
        RayHit hit;
        ASSERT_TRUE(RayCast(place + Forward * (inner - 0.5f), Forward, 2, hit));
        EXPECT_NEAR(hit.point.z, inner, 0.02f);
        ASSERT_TRUE(RayCast(place + Forward * (outer + 0.2f), -Forward, 2, hit));
        EXPECT_NEAR(hit.point.z, outer, 0.02f);
    }
}

// When the door opens, its leaves slide into a slot in the wall.
TEST_F(Collector, DoorLeavesFillTheirSlot) {
    auto& door = *root->InChildren<VaelCollectorDoor>();
    ASSERT_EQ(door.leaves.size(), 2u);
    for (auto& leaf : door.leaves) {
        Bounds box = leaf->Object().Get<MeshRenderer>()->WorldBounds();
        EXPECT_NEAR(box.low.z, collector_plan::DoorBack, 0.004f);
        EXPECT_NEAR(box.high.z, collector_plan::DoorFront, 0.004f);
        EXPECT_NEAR(box.Size().x, collector_plan::DoorHalf, 0.11f)
            << "with the seal that reaches into the wall";
    }
}

// There must be no gap through which players see into the hall, neither between windows nor where two walls
// meet.
TEST_F(Collector, WallsAreClosedOutside) {
    auto model = Resources::Load<BakedModel>("Vael/Collector");
    for (const char* name : {"Building (outside)", "Building (outside), plain"}) {
        RayTree tree(TrianglesOf(*model->Find(name)->mesh, 0));
        for (const CollectorWall& wall : CollectorWalls()) {
            if (WindowsOf(wall).empty()) continue; // the wall with the entrance
            for (float x = wall.from + 0.01f; x < wall.to; x += 0.05f) {
                Vec3 before = TransformPoint(wall.Outside(x, 5.2f, 0.2f), Vec3(0));
                RayTree::Hit hit;
                ASSERT_TRUE(tree.Cast(before, -wall.out, 0.3f, hit) && !hit.back)
                    << name << ", wall " << wall.number << " at " << x << " of " << wall.from << " to "
                    << wall.to;
            }
        }
    }
}

// The core is a plain shape inside the building. With software rendering, its depth is drawn first, so
// wherever it stuck out, it would hide the wall and leave a black hole.
TEST_F(Collector, ThePlainBuildingHoldsItsCore) {
    constexpr float Allowed = 0.005f; // metres by which the core may stick out
    auto model = Resources::Load<BakedModel>("Vael/Collector");
    const Mesh& mesh = *model->Find("Building (outside), plain")->mesh;
    std::vector<RayTree::Triangle> core = TrianglesOf(mesh, 1), faces = TrianglesOf(mesh, 0);
    EXPECT_LT(core.size() * 3, faces.size());
    for (const auto& face : TrianglesOf(*model->Find("Building (inside), plain")->mesh, 0))
        faces.push_back(face);
    RayTree tree(std::move(faces));
    auto seenFrom = [&](Vec3 eye, Vec3 place) { // whether a face that is turned to the eye hides the place
        Vec3 way = Normalize(place - eye);
        float far = Distance(place, eye) + Allowed, gone = 0;
        RayTree::Hit hit;
        while (tree.Cast(eye + way * gone, way, far - gone, hit)) {
            if (!hit.back) return true;
            gone += hit.distance + 1e-4f;
        }
        return false;
    };
    for (int side = 0; side < 12; side++) {
        Vec3 eye = AxisTurn(Up, 30 * float(side) + 7) * Vec3(0, side % 3 ? 1.7f : 30, 40);
        for (const RayTree::Triangle& face : core) {
            Vec3 normal = Cross(face.b - face.a, face.c - face.a);
            for (Vec3 share :
                 {Vec3(0.96f, 0.02f, 0.02f), Vec3(0.02f, 0.96f, 0.02f), Vec3(0.02f, 0.02f, 0.96f),
                  Vec3(0.49f, 0.49f, 0.02f), Vec3(0.02f, 0.49f, 0.49f), Vec3(0.49f, 0.02f, 0.49f)}) {
                Vec3 place = face.a * share.x + face.b * share.y + face.c * share.z;
                if (place.y < 0 || Dot(normal, eye - place) <= 0) continue;
                EXPECT_TRUE(seenFrom(eye, place))
                    << place.x << ' ' << place.y << ' ' << place.z << " from side " << side;
            }
        }
    }
}
