#include "content/models/machines/MachineParts.h"
#include "content/models/Dressing.h"

void AddFoot(ModelPart& part, Vec2 size, const Mat4& at, float bottom) {
    part.Add(material::Foot,
             Worn(Rimmed(Extrude(Contour::Rectangle(size, 0.2f), FootHeight - bottom, 0.05f), 0.25f), 0.5f),
             at * At(0, bottom, 0));
    for (float x : {-1.0f, 1.0f}) {
        for (float z : {-1.0f, 1.0f})
            part.Add(material::Metal, Bolt(0.022f),
                     at * At(x * (size.x / 2 - 0.1f), FootHeight, z * (size.y / 2 - 0.1f)));
    }
}

void AddBody(ModelPart& part, Vec2 size, float low, float high, const char* paint, float corner) {
    part.Add(paint, Rimmed(Extrude(Contour::Rectangle(size, corner), high - low, 0.03f), 0.3f),
             At(0, low, 0));
}

void AddRing(ModelPart& part, Vec2 size, float low, float high, float corner) {
    if (high == 0) high = low + 0.08f;
    part.Add(material::Orange,
             Extrude(Contour::Rectangle(size + Vec2(0.04f), corner + 0.02f), high - low, 0.012f),
             At(0, low, 0));
}

void AddPort(ModelPart& part, const Mat4& at) {
    constexpr Vec2 Size(0.84f, 0.66f);
    const float low = PortHeight - 0.03f;
    Contour opening = Contour::Rectangle(Size, 0.16f);
    Mat4 middle = at * At(0, low + Size.y / 2, -0.1f);
    part.Add(material::Foot, Frame(opening, 0.09f, 0.17f, 0.03f), middle);
    // Thick enough to hide the machine's wall and its orange ring, which end just behind it.
    part.Add(material::Dark, Upright(opening.Grown(0.02f), 0.062f, 0), middle);
    constexpr int Flaps = 5;
    for (int i = 0; i < Flaps; i++) {
        float width = Size.x / Flaps;
        part.Add(
            material::Rubber, Upright(Contour::Rectangle({width - 0.015f, Size.y - 0.06f}, 0), 0.012f, 0),
            middle * At((float(i) + 0.5f) * width - Size.x / 2, 0.03f, 0.064f + (i % 2 ? 0.008f : 0.0f)));
    }
    // A lip between the machine and the belt.
    part.Add(material::Foot, Box({Size.x + 0.14f, 0.1f, 0.16f}, 0.03f),
             at * At(0, PortHeight - 0.06f, 0.02f));
}

void AddDial(ModelPart& part, float radius, const Mat4& at) {
    Mat4 lying = at * Turned(Right, 90);
    part.Add(material::Foot, Drum(radius + 0.03f, 0.05f, 0.012f), lying);
    part.Add(material::White, Drum(radius, 0.054f, 0.002f), lying);
    for (int i = 0; i <= 8; i++) {
        float turn = 30 * float(i) - 120; // clockwise, as the reader sees it
        part.Add(i < 6 ? material::Dark : material::Orange, Box({0.008f, radius * 0.2f, 0.004f}, 0),
                 at * At(0, 0, 0.055f) * Turned(Forward, turn) * At(0, radius * 0.82f, 0));
    }
}

void AddSightGlass(ModelPart& part, Vec3 foot, float low, float high, float radius) {
    for (float y : {low - 0.06f, high})
        part.Add(material::Dark, Drum(radius + 0.02f, 0.06f, 0.012f), At(foot.x, y, foot.z));
    part.Add(material::Glass, Lathe(Contour::Profile({{radius, low}, {radius, high}})),
             At(foot.x, 0, foot.z));
}

MeshData LampRow(int count, Vec2 size, float gap, bool upright) {
    MeshData row;
    for (int i = 0; i < count; i++) {
        MeshData lamp = Box({size.x, size.y, 0.03f}, 0.008f);
        lamp.uvs.assign(lamp.positions.size(), Vec2((float(i) + 0.5f) / float(count), 0.5f));
        float at = (float(i) - float(count - 1) / 2) * ((upright ? size.y : size.x) + gap);
        Join(row, lamp, upright ? At(0, at, 0) : At(at, 0, 0));
    }
    return row;
}

void AddLegs(Model& model, Vec2 size) {
    constexpr float Top = 0.6f, Thick = 0.16f; // metres; the legs' upper ends are hidden inside the body
    ModelPart& legs = model.Part("Legs", {0, Top, 0});
    legs.hidden = true;
    Vec2 out = size * 0.5f - 0.35f;
    for (float x : {-out.x, out.x}) {
        for (float z : {-out.y, out.y})
            legs.Add(material::Foot,
                     Plain({x - Thick / 2, -1, z - Thick / 2}, {x + Thick / 2, 0, z + Thick / 2}));
    }
}

MeshRenderer& SandIn(SceneObject& root) {
    MeshRenderer& sand = ShownPart(root, "Sight sand");
    sand.values.Set("_BaseColor", Colour::Bytes(186, 164, 126));
    return sand;
}

void FinishMachine(Model& model) {
    // Code may animate a part that consists only of lamps or only of stone, so such a part keeps its
    // material.
    auto driven = [](const ModelPart& part) {
        std::string_view only = part.pieces.size() == 1 ? part.pieces.front().material : "";
        return only == material::Lamp || only == material::OrangeLamp || only == material::Stone;
    };
    for (ModelPart& part : model.parts) {
        part.fewTriangles = true;
        if (!driven(part)) OnePaint(part);
    }
    model.onFloor = true;
}
