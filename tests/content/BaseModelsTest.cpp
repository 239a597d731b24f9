#include "GameParts.h"
#include "content/Content.h"
#include "content/kit/BakedModel.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Frame.h"
#include "play/building/views/PieceModels.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "rules/building/GridPlanner.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/conveyors/VaelConveyorKit.h"

#include <gtest/gtest.h>
#include <set>

namespace {

// An object made from a template as in the game, and destroyed at the end of the scope.
struct Copy {
    explicit Copy(std::string_view path) {
        Frame::SetOrder(GameFrameOrder());
        auto model = Resources::Load<Template>(path);
        if (model) root = &model->Create();
    }
    ~Copy() {
        if (root) root->DestroyNow();
    }
    Ref<SceneObject> root;
};

} // namespace

// Every structure that players can build needs a model of its size, with the parts that the game looks up by
// name.
TEST(BaseModels, EveryStructureHasItsModel) {
    Frame::SetOrder(GameFrameOrder());
    RegisterContent();
    for (int kind = 1; kind <= BuildCatalogue::LargestKind(); kind++) {
        const VaelDepotBuildDefinition* structure = BuildCatalogue::Find(kind);
        if (!structure) continue;
        SCOPED_TRACE(structure->modelTemplate);
        Copy copy(structure->modelTemplate);
        ASSERT_TRUE(copy.root);
        EXPECT_EQ(copy.root->FindDeep("Model") != nullptr, !structure->raisedModel.empty());
        if (!structure->raisedModel.empty())
            EXPECT_TRUE(Resources::Load<BakedModel>(structure->modelTemplate)->Find(structure->raisedModel));
        for (const std::string& skin : structure->skinTemplates) EXPECT_TRUE(Resources::Load<Template>(skin));
        Bounds box;
        for (Renderer* part : copy.root->AllInChildren<Renderer>()) box.Add(part->WorldBounds());
        if (box.Empty()) continue; // the game makes each railing to fit the edge of its floor
        Vec2 half = structure->halfFootprint;
        EXPECT_LT(std::max(box.high.x, -box.low.x), half.x + 0.4f);
        EXPECT_LT(std::max(box.high.z, -box.low.z), half.y + 0.4f);
        EXPECT_GT(box.Size().x, half.x * 2 - 0.5f);
        for (const auto& port : structure->beltPorts) {
            EXPECT_NEAR(port.position.y, 0.85f, 1e-4f);
            Vec3 beyond = port.position + port.direction * (port.output ? 0.15f : -0.15f);
            EXPECT_TRUE(std::abs(beyond.x) > half.x || std::abs(beyond.z) > half.y) << port.name;
        }
    }
}

// The cells of the building grid differ slightly in shape. Their decks share meshes, but must still leave no
// gaps.
TEST(BaseModels, DecksShareShapesAndFillTheirCells) {
    Frame::SetOrder(GameFrameOrder());
    RegisterContent();
    constexpr float Radius = 2000;
    BuiltBase base;
    VaelSquareGrid grid(Radius);
    BuildingGround ground{[](Vec3 way) { return way * Radius; }};
    GridPlanner planner(base, grid, ground);
    PieceModels models;
    Ref<SceneObject> root = SceneObject::Create("Decks");
    std::set<std::string> shapes;
    constexpr int Wide = 45;
    for (int i = 0; i < Wide * Wide; i++) {
        Vec3 aim = Normalize(Vec3(0.5f + 0.0051f * float(i % Wide), 1, 0.6f + 0.0051f * float(i / Wide)));
        StructurePlan plan = planner.Plan(structure::Foundation, aim * Radius, 0, {});
        PieceModels::Piece piece{plan.kind, 0, plan.module};
        shapes.insert(PieceModels::KeyOf(piece));
        if (i % 31) continue;
        SceneObject& deck = *models.Create(piece, root.Get());
        const MeshData& solid = deck.Get<MeshCollider>()->Shape()->Points();
        for (Vec2 corner : plan.module->polygon) {
            float nearest = 1e9f;
            for (Vec3 p : solid.positions)
                nearest = std::min(nearest,
                                   Distance(Vec2(p.x, p.z) * Vec2(deck.Scale().x, deck.Scale().z), corner));
            EXPECT_LT(nearest, 0.016f) << i;
        }
    }
    EXPECT_LT(shapes.size(), Wide * Wide / 4);
    root->DestroyNow();
}

// On a slope, players see the underside of a foundation's rim. Through a gap there, they would look into the
// lit room above.
TEST(BaseModels, FoundationsAreClosedFromBelow) {
    RegisterContent();
    const Vec2 belowRim(4.1f, 0.5f);
    bool closed = false;
    for (const BakedModel::Part& part :
         Resources::Load<BakedModel>(BuildCatalogue::Find(structure::Foundation)->modelTemplate)->parts) {
        const MeshData& mesh = part.mesh->Data();
        for (size_t i = 0; i < mesh.indices.size(); i += 3) {
            Vec3 a = mesh.positions[mesh.indices[i]], b = mesh.positions[mesh.indices[i + 1]],
                 c = mesh.positions[mesh.indices[i + 2]];
            const Vec2 seen[] = {{a.x, a.z}, {b.x, b.z}, {c.x, c.z}};
            closed |= Cross(b - a, c - a).y < 0 && VaelFoundationModule::InsidePolygon(seen, belowRim);
        }
    }
    EXPECT_TRUE(closed);
}

TEST(BaseModels, VehiclesHaveWhatTheirCodeLooksFor) {
    RegisterContent();
    struct Row {
        const char* name;
        size_t wheels;
        float width;
        bool enclosed;
    };
    for (const Row& row : std::initializer_list<Row>{{"PushSweeper", 2, 1.35f, false},
                                                     {"RideOnSweeper", 4, 2, false},
                                                     {"LunarSweeper", 4, 2.8f, true},
                                                     {"MegaVacuumRover", 6, 3.7f, true},
                                                     {"CrewTransportVan", 4, 0, false}}) {
        SCOPED_TRACE(row.name);
        Copy copy(std::string("Vael/Vehicles/") + row.name);
        ASSERT_TRUE(copy.root);
        auto* view = copy.root->Get<VaelAuthoredVehicleView>();
        ASSERT_TRUE(view);
        EXPECT_TRUE(copy.root->Find("Body"));
        ASSERT_EQ(view->wheels.size(), row.wheels);
        for (size_t i = 0; i < view->wheels.size(); i++) {
            const std::string& name = view->wheels[i]->Name();
            EXPECT_NE(name, "Wheel");
            EXPECT_EQ(view->wheelSteer[i] > 0, name.find("Front") != std::string::npos);
            EXPECT_NEAR(view->wheels[i]->LocalPosition().y, view->wheelRadius, 0.01f);
        }
        EXPECT_EQ(view->cleaningWidth, row.width);
        EXPECT_EQ(view->enclosedCab, row.enclosed);
        EXPECT_EQ(view->brushes.size() + view->rollers.size() > 0, row.width > 0);
        Bounds box;
        for (Renderer* part : copy.root->AllInChildren<Renderer>()) box.Add(part->WorldBounds());
        EXPECT_LE(box.Size().x, 4.2f);
        EXPECT_LE(box.high.y, 3.4f);
        EXPECT_LE(box.Size().z, 7.5f);
    }
}

TEST(BaseModels, GarageHallIsBoundedByItsWalls) {
    RegisterContent();
    Copy copy("Vael/Machines/Garage");
    ASSERT_TRUE(copy.root);
    auto wall = [&](const char* name) {
        auto* box = copy.root->FindDeep(name)->Get<BoxCollider>();
        return Bounds{box->Centre() - box->Size() * 0.5f, box->Centre() + box->Size() * 0.5f};
    };
    EXPECT_NEAR(wall("Hall left wall").high.x, 0.45f, 1e-4f);
    EXPECT_NEAR(wall("Hall right wall").low.x, 9.25f, 1e-4f);
    EXPECT_NEAR(wall("Deck").high.y, 0.4f, 1e-4f);
    EXPECT_NEAR(wall("Hall roof").low.y, 6.1f, 1e-4f);
    EXPECT_NEAR(wall("Hall front left").high.z, -4.05f, 1e-4f);
    EXPECT_NEAR(wall("Hall back wall").low.z, 5.5f, 1e-4f);
    auto* garage = copy.root->Get<VaelGarage>();
    EXPECT_EQ(garage->bays.size(), 5u);
    EXPECT_GE(garage->hoodLightSlot, 0);
    EXPECT_GE(garage->haloLightSlot, 0);
}

TEST(BaseModels, BeltsHaveTheirPieces) {
    RegisterContent();
    auto kit = VaelConveyorKit::Load();
    ASSERT_TRUE(kit);
    for (const auto* piece : {&kit->tread, &kit->coupler, &kit->lamp, &kit->saddle, &kit->feet, &kit->columns,
                              &kit->endcap, &kit->brace}) {
        ASSERT_TRUE(piece->mesh);
        EXPECT_EQ(piece->mesh->Levels(), 1);
        EXPECT_EQ(piece->materials.size(), size_t(piece->mesh->Parts()));
        for (int material : piece->materials) EXPECT_TRUE(kit->materials.at(size_t(material)));
    }
    for (const auto& profile : kit->profiles) {
        for (const auto& loop : profile.loops) {
            for (Vec2 point : loop.points) {
                EXPECT_LE(std::abs(point.x), 0.4701f);
                EXPECT_GE(point.y, -0.2001f);
                EXPECT_LE(point.y, 0.0501f);
            }
        }
    }
}

/// Each material of a machine costs draw calls.
TEST(BaseModels, MachinesHaveFewMaterials) {
    RegisterContent();
    for (const char* name : {"Packager", "Splitter", "Merger", "PressureChamber", "StonePress", "SolarPost",
                             "SolarTwin", "SolarTracker", "CapsuleCatcher"}) {
        auto model = Resources::Load<BakedModel>(std::string("Vael/Machines/") + name);
        ASSERT_TRUE(model) << name;
        std::set<std::string> materials;
        for (const BakedModel::Part& part : model->parts)
            materials.insert(part.materials.begin(), part.materials.end());
        EXPECT_LE(materials.size(), 6u) << name << ": " << testing::PrintToString(materials);
    }
}

/// Limits how many triangles a model shows at once when it is seen from close by.
TEST(BaseModels, StayWithinTheirTriangles) {
    RegisterContent();
    for (auto [path, most] :
         std::initializer_list<std::pair<const char*, uint32_t>>{{"Vael/Building/WindowWall", 3'100},
                                                                 {"Vael/Machines/PressureChamber", 12'000},
                                                                 {"Vael/Machines/StonePress", 12'000},
                                                                 {"Vael/Vehicles/MegaVacuumRover", 35'000}}) {
        uint32_t count = 0;
        for (const BakedModel::Part& part : Resources::Load<BakedModel>(path)->parts) {
            bool other = part.name == "Model raised"; // shown in place of "Model"
            for (int i = 0; part.mesh && !other && i < part.mesh->Parts(); i++)
                count += part.mesh->Range(i).count / 3;
        }
        EXPECT_LE(count, most) << path;
    }
}
