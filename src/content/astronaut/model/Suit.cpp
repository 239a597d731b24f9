#include "content/astronaut/model/SuitParts.h"
#include "content/kit/Sculpture.h"

using namespace astronaut;

MeshData SuitFabric() {
    Sculpture suit;
    suit.Add(Egg({0, 1.28f, 0}, {0.205f, 0.2f, 0.155f}));
    suit.Add(Egg({0, 1.08f, 0.005f}, {0.185f, 0.17f, 0.15f}), 0.05f);
    suit.Add(Egg({0, 0.93f, 0}, {0.19f, 0.13f, 0.155f}), 0.05f);
    for (float side : {1.0f, -1.0f}) {
        Vec3 mirror(side, 1, 1);
        suit.Add(Limb(UpperArm * mirror, 0.09f, LowerArm * mirror, 0.078f), 0.05f);
        suit.Add(Limb(LowerArm * mirror, 0.078f, Hand * mirror, 0.062f), 0.02f);
        suit.Add(Limb(UpperLeg * mirror, 0.12f, LowerLeg * mirror, 0.098f), 0.04f);
        suit.Add(Limb(LowerLeg * mirror, 0.098f, Foot * mirror + Vec3(0, 0.1f, 0), 0.085f), 0.02f);
    }
    MeshData mesh = suit.Mesh(0.01f);
    Paint(mesh, Nowhere, Nowhere);
    return mesh;
}

MeshData Boots() {
    Sculpture boot;
    boot.Add(Limb(Foot + Vec3(0, 0.12f, 0), 0.095f, Foot, 0.08f), 0);
    boot.Add(Limb(Foot + Vec3(0, -0.07f, -0.02f), 0.075f, Vec3(0.165f, 0.07f, 0.15f), 0.07f), 0.04f);
    boot.Keep(Behind({0, 0, 0}, {0, -1, 0}), 0.01f);
    MeshData boots = boot.Mesh(0.008f);
    Paint(boots, Everywhere, Nowhere);
    AddMirrored(boots);
    return boots;
}
