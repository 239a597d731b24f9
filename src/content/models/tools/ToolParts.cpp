#include "content/models/tools/ToolParts.h"
#include "engine/maths/Random.h"

MeshData Tufts(Vec2 field, int columns, int rows, float length) {
    SeededRandom random(columns * 31 + rows);
    auto either = [&](float most) { return (random.NextFloat() * 2 - 1) * most; };
    Vec2 step = field / Vec2(float(columns), float(rows));
    float radius = std::min(step.x, step.y) * 0.5f;
    MeshData tufts;
    for (int row = 0; row < rows; row++) {
        for (int column = 0; column < columns; column++) {
            // Every second row is shifted sideways, which hides the gaps between the tufts.
            Vec2 tip =
                (Vec2(float(column) + (row % 2 ? 0.62f : 0.38f), float(row) + 0.5f)) * step - field * 0.5f;
            Vec3 root(tip.x * 0.93f, length, tip.y * 0.84f),
                end(tip.x + either(radius * 0.3f), either(length * 0.03f), tip.y + either(radius * 0.3f));
            Vec3 middle = (root + end) * 0.5f + Vec3(tip.x * -0.015f, 0, tip.y * -0.05f);
            Vec3 line[] = {root, middle, end};
            MeshData tuft;
            constexpr int Sides = 6;
            constexpr float Widths[] = {0.62f, 0.85f, 1.12f};
            for (int ring = 0; ring < 3; ring++) {
                for (int side = 0; side < Sides; side++) {
                    Vec3 out =
                        AxisTurn(Up, 360.0f * float(side) / Sides + float(row * 20 + column * 47)) * Right;
                    tuft.positions.push_back(line[ring] + out * (radius * Widths[ring]));
                    tuft.normals.push_back(Normalize(out + Up * 0.1f));
                    tuft.colours.push_back({1, 0, 0, 1});
                }
            }
            auto add = [&](int a, int b, int c) {
                tuft.indices.insert(tuft.indices.end(), {uint32_t(a), uint32_t(b), uint32_t(c)});
            };
            for (int ring = 0; ring < 2; ring++) {
                for (int side = 0; side < Sides; side++) {
                    int a = ring * Sides + side, b = ring * Sides + (side + 1) % Sides;
                    add(a, a + Sides, b);
                    add(b, a + Sides, b + Sides);
                }
            }
            for (int side = 1; side + 1 < Sides; side++)
                add(2 * Sides, 2 * Sides + side + 1, 2 * Sides + side);
            Join(tufts, tuft);
        }
    }
    return tufts;
}

void AddTank(Model& model, const Contour& outline, float height, const Mat4& floor) {
    constexpr float Wall = 0.002f;
    model.Root().Add(material::Glass, Extrude(outline, height, 0.002f), floor);
    ModelPart* dust = nullptr;
    for (ModelPart& part : model.parts) {
        if (part.name == "Dust") dust = &part;
    }
    if (!dust) dust = &model.Part("Dust", TransformPoint(floor, {0, Wall, 0}), glm::quat_cast(Mat3(floor)));
    Contour inner = outline;
    for (Contour::Point& point : inner.points) point.at -= point.out * Wall;
    Mat4 own = Inverse(Compose(dust->position, dust->rotation));
    dust->Add(material::Dust, Extrude(inner, height - 2 * Wall, 0.0015f), own * floor * At(0, Wall, 0));
}
