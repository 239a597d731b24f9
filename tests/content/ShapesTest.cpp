#include "content/kit/Shapes.h"
#include "content/kit/Sculpture.h"
#include "engine/maths/Scalar.h"

#include <gtest/gtest.h>
#include <map>

namespace {

/// The volume that the surface encloses, in cubic metres; negative if the faces point inwards.
float Volume(const MeshData& shape) {
    float sum = 0;
    for (size_t i = 0; i < shape.indices.size(); i += 3) {
        Vec3 a = shape.positions[shape.indices[i]], b = shape.positions[shape.indices[i + 1]],
             c = shape.positions[shape.indices[i + 2]];
        sum += Dot(a, Cross(b, c)) / 6;
    }
    return sum;
}

/// Counts edges that don't have one triangle on each side.
int OpenEdges(const MeshData& shape) {
    auto place = [&](uint32_t i) {
        Vec3 p = shape.positions[i] * 20000.0f;
        return std::array{std::lround(p.x), std::lround(p.y), std::lround(p.z)};
    };
    std::map<std::pair<std::array<long, 3>, std::array<long, 3>>, int> edges;
    for (size_t i = 0; i < shape.indices.size(); i++) {
        auto a = place(shape.indices[i]), b = place(shape.indices[i % 3 == 2 ? i - 2 : i + 1]);
        if (a != b) {
            edges[{a, b}]++;
            edges[{b, a}]--;
        }
    }
    int open = 0;
    for (auto& [edge, count] : edges) open += count > 0;
    return open;
}

void ExpectSolid(const char* what, const MeshData& shape, float volume) {
    SCOPED_TRACE(what);
    EXPECT_EQ(OpenEdges(shape), 0);
    EXPECT_NEAR(Volume(shape) / volume, 1, 0.04f);
    int wrong = 0; // normals that point into the shape
    for (size_t i = 0; i < shape.indices.size(); i += 3) {
        Vec3 a = shape.positions[shape.indices[i]];
        Vec3 face =
            Cross(shape.positions[shape.indices[i + 1]] - a, shape.positions[shape.indices[i + 2]] - a);
        for (size_t k = 0; k < 3; k++) wrong += Dot(face, shape.normals[shape.indices[i + k]]) < 0;
    }
    EXPECT_EQ(wrong, 0);
}

} // namespace

TEST(Shapes, CoarseOnesAreSolidWithFewTriangles) {
    MeshData fine = Box({2, 1, 0.3f}, 0.01f);
    Coarse coarse(0.003f);
    ExpectSolid("box", Box({2, 1, 0.3f}, 0.01f), 0.6f);
    ExpectSolid("plate", Extrude(Contour::Rectangle({2, 1}, 0.09f), 0.3f, 0.035f), 0.6f);
    EXPECT_LT(Box({2, 1, 0.3f}, 0.01f).indices.size(), fine.indices.size() / 2);
}

TEST(Shapes, SlicesStaySolidAndHaveCornersWhereTheyWereCut) {
    MeshData box = Rimmed(Box({4, 3, 0.2f}, 0.01f), 0.4f);
    ExpectSolid("box", box, 2.4f);
    EXPECT_TRUE(std::any_of(box.positions.begin(), box.positions.end(), [](Vec3 p) {
        return Distance(p, {1.6f, 1.1f, 0.1f}) < 1e-4f;
    }));
    // The second cut of a square passes through corners that the first one has made on its diagonal.
    ExpectSolid("square", Rimmed(Box({3, 3, 0.2f}, 0.01f), 0.4f), 1.8f);
}

TEST(Shapes, StandingPlatesAndFramesFaceForward) {
    Contour window = Contour::Rectangle({1, 0.6f}, 0.2f);
    Contour holes[] = {window.Hole()};
    for (const MeshData& shape :
         {Upright(Contour::Rectangle({3, 2}, 0.09f), 0.1f, 0.03f, holes), Frame(window, 0.1f, 0.1f, 0.03f)}) {
        float front = 0;
        for (size_t i = 0; i < shape.indices.size(); i += 3) {
            Vec3 a = shape.positions[shape.indices[i]];
            Vec3 face =
                Cross(shape.positions[shape.indices[i + 1]] - a, shape.positions[shape.indices[i + 2]] - a);
            EXPECT_GE(face.z, -1e-6f);
            front += face.z / 2;
        }
        float hole = 0.6f - (4 - Pi) * 0.04f;
        EXPECT_NEAR(front, shape.Box().Size().x > 2 ? 6 - hole : 0.96f - hole - 0.077f, 0.02f);
    }
}

TEST(Shapes, PlansMoveOutSideBySide) {
    Vec2 plan[] = {{0, 0}, {2, 0}, {2, 1}, {0, 1}};
    float out[] = {0.1f, 0.2f, 0.3f, 0.4f};
    std::vector<Vec2> moved = Offset(plan, out);
    EXPECT_LT(Distance(moved[0], {-0.4f, -0.1f}), 1e-5f);
    EXPECT_LT(Distance(moved[2], {2.2f, 1.3f}), 1e-5f);
}

TEST(Shapes, AreClosedAndShowTheirOutside) {
    ExpectSolid("box", Box({0.4f, 0.2f, 0.3f}, 0.01f), 0.024f);
    ExpectSolid("round box", Box({0.2f, 0.2f, 0.2f}, 0.1f), 4 * Pi / 3 * 0.001f);
    ExpectSolid("drum", Drum(0.1f, 0.5f, 0.005f), Pi * 0.005f);
    ExpectSolid("ball", Ball(0.2f), 4 * Pi / 3 * 0.008f);
    ExpectSolid("ring", Ring(0.2f, 0.02f), 2 * Pi * Pi * 0.2f * 0.0004f);

    Contour corner = Contour::Outline({{0, 0, 0.01f},
                                       {0.3f, 0, 0.01f},
                                       {0.3f, 0.1f, 0.01f},
                                       {0.1f, 0.1f, 0.02f},
                                       {0.1f, 0.3f, 0.01f},
                                       {0, 0.3f, 0.01f}});
    ExpectSolid("angle", Extrude(corner, 0.2f, 0.004f), 0.05f * 0.2f);
    Contour holes[] = {Contour::Circle(0.04f).Moved({-0.05f, 0}).Hole(),
                       Contour::Rectangle({0.05f, 0.1f}, 0.01f).Moved({0.06f, 0.01f}).Hole()};
    ExpectSolid("plate with holes", Extrude(Contour::Rectangle({0.3f, 0.2f}, 0.02f), 0.02f, 0.002f, holes),
                (0.06f - Pi * 0.0016f - 0.005f) * 0.02f);

    auto pipe = Bent({{0, 0, 0}, {0, 0.4f, 0}, {0.4f, 0.4f, 0}, {0.4f, 0.4f, 0.4f}}, 0.1f);
    ExpectSolid("pipe", Tube(pipe, 0.02f), Pi * 0.0004f * (1.2f - 4 * 0.1f + Pi * 0.1f));
    MeshData mirrored;
    Join(mirrored, Box({0.4f, 0.2f, 0.3f}, 0.01f), Mirrored() * At(1, 0, 0));
    ExpectSolid("mirrored box", mirrored, 0.024f);
}

TEST(Shapes, SplittingAndBendingKeepThemClosed) {
    MeshData bar = Box({0.1f, 1, 0.1f}, 0.01f);
    Divide(bar, 0.06f);
    ExpectSolid("divided", bar, 0.01f);
    Deform(bar, [](Vec3 p) { return Vec3(p.x + p.y * p.y * 0.5f, p.y, p.z * (1 + p.y * 0.5f)); });
    ExpectSolid("bent", bar, 0.01f);
}

TEST(Sculpture, SurfaceLiesWhereTheSolidsSay) {
    Sculpture body;
    body.Add(Limb({0, 0, 0}, 0.1f, {0, 0.5f, 0}, 0.05f));
    body.Add(Sphere({0.12f, 0.2f, 0}, 0.08f), 0.05f);
    body.Cut(Sphere({-0.15f, 0.1f, 0}, 0.1f), 0.02f);
    body.Seam(Torus({0, 0.4f, 0}, 0.06f, 0), 0.004f, 0.02f);
    MeshData mesh = body.Mesh(0.008f);
    EXPECT_EQ(OpenEdges(mesh), 0);
    EXPECT_GT(Volume(mesh), 0);
    float farthest = 0;
    for (Vec3 p : mesh.positions) farthest = std::max(farthest, std::abs(body.Distance(p)));
    EXPECT_LT(farthest, 0.001f);
    for (size_t i = 0; i < mesh.indices.size(); i += 3) { // also between the vertices
        Vec3 middle = (mesh.positions[mesh.indices[i]] + mesh.positions[mesh.indices[i + 1]] +
                       mesh.positions[mesh.indices[i + 2]]) /
                      3.0f;
        ASSERT_LT(std::abs(body.Distance(middle)), 0.004f);
    }
}

TEST(Sculpture, SkinFollowsTheNearestBonesAndSharesJoints) {
    Sculpture arm;
    arm.Add(Limb({0, 0, 0}, 0.05f, {0, 0.6f, 0}, 0.05f));
    MeshData mesh = arm.Mesh(0.015f);
    BoneLine bones[] = {{{0, 0, 0}, {0, 0.3f, 0}, 0.05f}, {{0, 0.3f, 0}, {0, 0.6f, 0}, 0.05f}};
    Skin(mesh, bones, 0.02f);
    int shared = 0;
    for (size_t i = 0; i < mesh.positions.size(); i++) {
        float upper = 0, sum = 0;
        for (int k = 0; k < 4; k++) {
            sum += mesh.weights[i][k];
            upper += mesh.bones[i][k] == 1 ? mesh.weights[i][k] : 0;
        }
        EXPECT_NEAR(sum, 1, 1e-5f);
        if (mesh.positions[i].y < 0.2f) EXPECT_EQ(upper, 0);
        if (mesh.positions[i].y > 0.4f) EXPECT_EQ(upper, 1);
        shared += upper > 0 && upper < 1;
    }
    EXPECT_GT(shared, 10);
}
