#include "content/kit/ModelLibrary.h"
#include "content/kit/Sculpture.h"
#include "content/materials/Materials.h"
#include "content/models/furniture/Furniture.h"
#include "engine/maths/Scalar.h"

#include <array>

namespace {

// An armchair on a round foot, for astronauts in their suits. It faces +z, and its seat is 0.6 m high.
void MakeSeat(Model& model) {
    ModelPart& foot = model.Root();
    foot.Add(material::Dark, Lathe(Contour::Profile({{0, 0},
                                                     {0.31f, 0, 0.01f},
                                                     {0.31f, 0.022f, 0.012f},
                                                     {0.1f, 0.062f, 0.05f},
                                                     {0.06f, 0.1f, 0.01f},
                                                     {0, 0.1f}})));
    foot.Add(material::Metal, Drum(0.036f, 0.24f, 0.004f), At(0, 0.09f, 0));
    foot.Add(material::Rubber, Hose(std::array{Vec3(0, 0.14f, 0), Vec3(0, 0.31f, 0)}, 0.056f, 0.026f));
    for (int i = 0; i < 5; i++)
        foot.Add(material::Metal, Bolt(0.012f),
                 Turned(Up, 36 + 72 * float(i)) * At(0, 0.0245f, 0.265f) * Turned(Right, 6));

    ModelPart& seat = model.Part("Seat", {0, 0.3f, 0});
    seat.Add(material::Dark,
             Lathe(Contour::Profile(
                 {{0, 0}, {0.08f, 0, 0.008f}, {0.17f, 0.05f, 0.02f}, {0.17f, 0.07f}, {0, 0.07f}})));
    Sculpture shell;
    shell.Add(Block({0, 0.36f, -0.02f}, {0.78f, 0.64f, 0.72f}, 0.15f));
    shell.Cut(Block({0, 0.62f, 0.1f}, {0.6f, 0.86f, 0.74f}, 0.1f), 0.03f);
    shell.Cut(Block({0, 0.7f, 0.3f}, {1, 0.6f, 0.72f}, 0.12f).At(At(0, 0.02f, 0) * Turned(Right, 6)),
              0.05f); // open above the arms
    seat.Add(material::White, shell.Mesh(0.014f));
    for (float side : {-1.0f, 1.0f}) // pads on the arms
        seat.Add(material::Orange, Box({0.075f, 0.026f, 0.34f}, 0.012f),
                 At(side * 0.346f, 0.402f, 0.1f) * Turned(Right, 6));

    Sculpture cushion;
    cushion.Add(Block({0, 0.23f, 0.06f}, {0.6f, 0.14f, 0.62f}, 0.06f));
    cushion.Fold(
        [](Vec3 p) {
            return Smoothstep(0.2f, 0.27f, p.y) *
                   (0.009f * Wave(p.x + 0.05f, 0.2f) + 0.002f * Wave(p.z + p.x * 0.3f, 0.13f));
        },
        0.011f);
    cushion.Seam(Block({0, 0.1f, 0}, {2, 0.262f, 2}, 0), 0.006f, 0.018f); // piping round the sides
    seat.Add(material::Cloth, cushion.Mesh(0.006f));

    Sculpture back;
    back.Add(Block({0, 0, 0}, {0.58f, 0.5f, 0.14f}, 0.06f));
    back.Add(Block({0, 0.2f, 0.02f}, {0.4f, 0.13f, 0.15f}, 0.055f), 0.03f); // a pad for the neck
    back.Fold(
        [](Vec3 p) { // only in front: at the back, folds would look like sausages
            return Smoothstep(0.02f, 0.05f, p.z) * (1 - Smoothstep(0.08f, 0.14f, p.y)) *
                   (0.009f * Wave(p.x + 0.05f, 0.2f) + 0.002f * Wave(p.y - p.x * 0.2f, 0.11f));
        },
        0.011f);
    back.Seam(Behind({0, 0, 0.004f}, Forward), 0.006f, 0.018f);
    seat.Add(material::Cloth, back.Mesh(0.006f), At(0, 0.52f, -0.2f) * Turned(Right, -9));

    foot.SolidBox({0, 0.15f, 0}, {0.4f, 0.3f, 0.4f});
    seat.SolidBox({0, 0.15f, 0}, {0.78f, 0.3f, 0.72f});
    seat.SolidBox({0, 0.56f, -0.28f}, {0.7f, 0.62f, 0.2f});
    model.onFloor = true;
}

} // namespace

void RegisterSeat() { RegisterModel("Vael/Furniture/Seat", "models/furniture", MakeSeat); }
