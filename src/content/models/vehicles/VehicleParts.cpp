#include "content/models/vehicles/VehicleParts.h"
#include "content/models/Dressing.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/SphereCollider.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "services/text/VaelFonts.h"

namespace {

constexpr float HardShare = 0.55f; // solid share of a wheel's radius: the rest is a soft tyre

const Mat4 Lying = Turned(Forward, -90); // turns +y to +x

void AddWheel(ModelPart& wheel, float radius, float width, bool left) {
    auto lathe = [&](const char* paint, std::initializer_list<Contour::Corner> profile) {
        wheel.Add(paint, Lathe(Contour::Profile(profile)), left ? Lying * Scaled(1, -1, 1) : Lying);
    };
    float half = width / 2, rim = radius * 0.58f, tread = radius - 0.03f * (radius / 0.6f);
    lathe(material::Rubber, {{rim, -half + 0.02f},
                             {radius * 0.84f, -half, 0.06f * radius},
                             {tread, -half * 0.62f, 0.1f * radius},
                             {tread, half * 0.62f, 0.1f * radius},
                             {radius * 0.84f, half, 0.06f * radius},
                             {rim, half - 0.02f}});
    int lugs = radius > 0.4f ? 18 : 14;
    for (int i = 0; i < lugs; i++) {
        for (float side : {-1.0f, 1.0f}) {
            float turn = 360 * (float(i) + (side > 0 ? 0.5f : 0.0f)) / float(lugs);
            wheel.Add(material::Rubber, Box({half * 0.86f, 0.09f * radius, 0.12f * radius}, 0),
                      Turned(Right, turn) * At(side * half * 0.5f, radius - 0.045f * radius, 0) *
                          Turned(Forward, side * -14));
        }
    }
    // The hub. Its details are on the outer side.
    lathe(material::Foot, {{0, -half + 0.05f}, {rim + 0.01f, -half + 0.05f}, {rim + 0.01f, half - 0.06f}});
    lathe(material::Orange, {{rim + 0.012f, half - 0.06f},
                             {rim + 0.012f, half - 0.02f, 0.012f},
                             {rim - 0.05f * radius, half - 0.02f}});
    lathe(material::Hull, {{rim - 0.05f * radius, half - 0.03f},
                           {rim * 0.8f, half - 0.05f, 0.03f},
                           {rim * 0.42f, half - 0.06f, 0.04f},
                           {rim * 0.36f, half + 0.02f, 0.03f},
                           {0, half + 0.03f}});
    for (int i = 0; i < 6; i++)
        wheel.Add(material::Metal, Drum(0.018f, 0.02f, 0.004f),
                  Turned(Right, 60 * float(i)) * At((left ? -1.0f : 1.0f) * (half - 0.055f), rim * 0.62f, 0) *
                      Turned(Forward, left ? 90.0f : -90.0f));
}

void AddAxles(Model& model, const VehiclePlan& plan) {
    size_t count = plan.wheels.size() / 2;
    for (size_t i = 0; i < count; i++) {
        Vec3 left = plan.wheels[2 * i].centre, right = plan.wheels[2 * i + 1].centre,
             middle = (left + right) * 0.5f;
        ModelPart& axle = model.Part("Axle " + std::to_string(i + 1), middle);
        axle.Add(material::Foot, Drum(0.06f, right.x - left.x, 0.01f), Lying * At(0, left.x, 0));
        axle.Add(material::Foot, Ball(0.15f));
        for (float side : {-1.0f, 1.0f}) // springs, seen behind the wheels
            axle.Add(material::Orange, Tube(std::array{Vec3(side * 0.5f * right.x, 0.05f, 0),
                                                       Vec3(side * 0.5f * right.x, 0.34f, 0)},
                                            0.06f));
    }
    Vec3 front(0, plan.wheels.front().centre.y, plan.wheels.front().centre.z),
        rear(0, front.y, plan.wheels.back().centre.z);
    model.Part("Drive shaft", (front + rear) * 0.5f)
        .Add(material::Metal, Tube(std::array{(front - rear) * 0.5f, (rear - front) * 0.5f}, 0.035f));
    model.Part("Drive shaft front", front);
    model.Part("Drive shaft rear", rear);
}

/// The surface of loose dust in a box: higher in the middle, with small humps.
MeshData Heap(Vec2 size) {
    constexpr int Cells = 10;
    float high = 0.09f * std::min(size.x, size.y);
    auto height = [&](float u, float v) { // u and v: −1 to 1; along the walls the height is 0
        float hump = 1 + 0.25f * std::sin(5 * u + 1) * std::cos(4 * v - 2);
        return high * (1 - u * u) * (1 - v * v) * hump;
    };
    MeshData heap;
    for (int j = 0; j <= Cells; j++) {
        for (int i = 0; i <= Cells; i++) {
            float u = 2 * float(i) / Cells - 1, v = 2 * float(j) / Cells - 1, step = 0.01f;
            Vec3 slope(-(height(u + step, v) - height(u - step, v)) / (step * size.x), 1,
                       -(height(u, v + step) - height(u, v - step)) / (step * size.y));
            heap.positions.emplace_back(u * size.x / 2, height(u, v), v * size.y / 2);
            heap.normals.push_back(Normalize(slope));
            heap.colours.push_back({1, 0, 0, 1});
            if (i == Cells || j == Cells) continue;
            auto a = uint32_t(j * (Cells + 1) + i), b = a + 1, c = a + Cells + 1, d = c + 1;
            heap.indices.insert(heap.indices.end(), {a, c, b, b, c, d});
        }
    }
    return heap;
}

/// A text on the vehicle, which players read from behind it.
Text& AddReadout(SceneObject& root, Vec3 place) {
    constexpr float UnitsAMetre = 500;
    SceneObject& object = SceneObject::Create("Readout", &root);
    object.SetLocalPose(DVec3(place), Quat(1, 0, 0, 0), Vec3(1 / UnitsAMetre));
    Canvas& canvas = object.Add<Canvas>();
    canvas.SetInWorld(true);
    canvas.SetTakesPointer(false);
    object.Get<Element>()->SetSize({160, 70});
    Text& text = object.Add<Text>();
    text.SetFont(VaelFonts::WorkshopHead());
    text.SetSize(60);
    text.SetWrap(false);
    text.SetAlignment(AlignX::Centre, AlignY::Middle);
    text.SetText("0%");
    return text;
}

} // namespace

void AddRunningGear(Model& model, const VehiclePlan& plan) {
    for (const WheelPlan& wheel : plan.wheels)
        AddWheel(model.Part(wheel.name, wheel.centre), plan.wheelRadius, plan.wheelWidth, wheel.centre.x < 0);
    if (plan.axles) AddAxles(model, plan);
    model.Part("Driver anchor", plan.driver);
    if (plan.hopperSize.y == 0) return;
    model.Part("Dust volume", plan.hopper)
        .Add(material::DustFill, Box(plan.hopperSize, 0.02f), At(0, plan.hopperSize.y / 2, 0));
    model.Part("Dust surface", plan.hopper + Vec3(0, plan.hopperSize.y, 0))
        .Add(material::DustFill, Heap({plan.hopperSize.x, plan.hopperSize.z}));
}

VaelAuthoredVehicleView& DressVehicle(SceneObject& root, const VehiclePlan& plan) {
    auto& view = root.Add<VaelAuthoredVehicleView>();
    view.driverAnchor = &PartOf(root, "Driver anchor");
    for (const WheelPlan& wheel : plan.wheels) {
        view.wheels.emplace_back(&PartOf(root, wheel.name));
        view.wheelSteer.push_back(wheel.steer);
        SceneObject& contact = SceneObject::Create(std::string(wheel.name) + " contact", &root);
        contact.SetLocalPosition(DVec3(wheel.centre));
        contact.Add<SphereCollider>(Vec3(0), plan.wheelRadius * HardShare);
        // The whole wheel with its tyre: players can aim at it, and it can run them over.
        Vec3 whole(plan.wheelWidth, 2 * plan.wheelRadius, 2 * plan.wheelRadius);
        contact.Add<BoxCollider>(Vec3(0), whole).SetTrigger(true);
    }
    view.axles = NumberedParts(root, "Axle");
    for (int i = 0; i < int(view.axles.size()); i++) view.axleWheels.push_back({2 * i, 2 * i + 1});
    if (plan.axles) {
        view.driveShaft = &PartOf(root, "Drive shaft");
        view.driveShaftFront = &PartOf(root, "Drive shaft front");
        view.driveShaftRear = &PartOf(root, "Drive shaft rear");
    }
    view.brushes = NumberedParts(root, "Brush");
    view.rollers = NumberedParts(root, "Roller");
    view.enclosedCab = plan.enclosedCab;
    view.wheelRadius = plan.wheelRadius;
    view.cleaningOffset = plan.cleaningOffset;
    view.cleaningWidth = plan.cleaningWidth;
    if (plan.hopperSize.y > 0) {
        view.dustVolume = &PartOf(root, "Dust volume");
        view.dustSurface = &PartOf(root, "Dust surface");
        view.dustHeight = plan.hopperSize.y;
        view.readout = &AddReadout(root, plan.readout);
    }
    view.headlights.assign(plan.headlights.begin(), plan.headlights.end());
    view.taillights.assign(plan.taillights.begin(), plan.taillights.end());
    view.headlightGlass = Vec2(plan.headlight);
    view.headlightRound = true;
    if (SceneObject* wheel = root.FindDeep("Steering wheel")) view.steeringWheel = wheel;
    return view;
}

void AddFender(ModelPart& part, Vec3 centre, float radius, float width, float from, float to) {
    std::vector<Vec3> line;
    constexpr int Steps = 10;
    for (int i = 0; i <= Steps; i++) {
        float turn = (from + (to - from) * float(i) / Steps) * DegreesToRadians;
        line.push_back(centre + Vec3(0, std::sin(turn), std::cos(turn)) * radius);
    }
    part.Add(material::Hull, Sweep(Contour::Rectangle({width, 0.05f}, 0.022f), line, 0.02f));
}

void AddVisor(ModelPart& part, Vec2 size, float corner, const Mat4& at, const char* frame) {
    Contour pane = Contour::Rectangle(size, corner);
    part.Add(frame, Worn(Frame(pane, 0.09f, 0.09f, 0.03f), 0.8f), at * At(0, 0, -0.03f));
    part.Add(material::Tinted, Upright(pane, 0.025f, 0.02f), at);
}

void AddLampRims(ModelPart& part, const VehiclePlan& plan) {
    for (Vec3 lamp : plan.headlights) {
        float r = plan.headlight / 2;
        part.Add(
            material::Foot,
            Lathe(Contour::Profile(
                {{r + 0.05f, -0.08f}, {r + 0.05f, 0, 0.012f}, {r + 0.012f, 0.005f, 0.006f}, {r, -0.03f}})),
            At(lamp) * Turned(Right, 90));
        part.Add(material::White, Drum(r, 0.02f, 0.004f), At(lamp - Vec3(0, 0, 0.035f)) * Turned(Right, 90));
    }
    for (Vec3 lamp : plan.taillights)
        part.Add(material::Foot, Box({0.14f, 0.18f, 0.05f}, 0.02f), At(lamp + Vec3(0, 0, 0.03f)));
}

void AddBrush(ModelPart& part, float radius, float height) {
    part.Add(
        material::Bristle,
        Lathe(Contour::Profile({{radius - 0.02f, 0}, {radius, 0.01f}, {radius * 0.62f, height * 0.7f}})));
    for (int i = 0; i < 20; i++) // tufts that make its rotation visible
        part.Add(material::Bristle, Box({0.05f, height * 0.74f, 0.03f}, 0.01f),
                 Turned(Up, 18 * float(i)) * At(radius * 0.83f, height * 0.36f, 0) * Turned(Forward, 28));
    part.Add(material::Foot, Lathe(Contour::Profile({{radius * 0.66f, height * 0.62f},
                                                     {radius * 0.7f, height * 0.66f, 0.02f},
                                                     {radius * 0.7f, height * 0.9f, 0.03f},
                                                     {radius * 0.4f, height * 0.92f}})));
    part.Add(material::Orange, Lathe(Contour::Profile({{radius * 0.52f, height * 0.9f},
                                                       {radius * 0.52f, height * 1.1f, 0.05f},
                                                       {0, height * 1.12f}})));
    part.Add(material::White, Box({radius * 0.5f, 0.012f, 0.05f}, 0.005f), At(0, height * 1.12f, 0));
}

void AddRollerBrush(ModelPart& part, float radius, float width) {
    part.Add(material::Bristle, Drum(radius * 0.9f, width, 0.02f), Lying * At(0, -width / 2, 0));
    constexpr int Rows = 8;
    for (int row = 0; row < Rows; row++) { // bristles in a spiral
        std::vector<Vec3> line;
        for (int i = 0; i <= 8; i++) {
            float t = float(i) / 8, turn = 2 * Pi * (float(row) / Rows + t * 0.5f);
            line.emplace_back((t - 0.5f) * (width - 0.04f), std::sin(turn) * radius * 0.93f,
                              std::cos(turn) * radius * 0.93f);
        }
        part.Add(material::Dark, Tube(line, radius * 0.075f));
    }
    for (float side : {-1.0f, 1.0f})
        part.Add(material::Orange, Drum(radius * 0.45f, 0.05f, 0.012f),
                 At(side * width / 2, 0, 0) * Turned(Forward, side * -90));
}

void AddRack(ModelPart& part, Vec3 floor, Vec2 size) {
    part.Add(material::Foot, Box({size.x, 0.06f, size.y}, 0.02f), At(floor - Vec3(0, 0.03f, 0)));
    for (float side : {-1.0f, 1.0f}) {
        float x = side * (size.x / 2 - 0.02f);
        part.Add(
            material::Dark,
            Tube(Bent({floor + Vec3(x, 0, -size.y / 2 + 0.04f), floor + Vec3(x, 0.26f, -size.y / 2 + 0.04f),
                       floor + Vec3(x, 0.26f, size.y / 2 - 0.04f), floor + Vec3(x, 0, size.y / 2 - 0.04f)},
                      0.08f),
                 0.018f));
    }
    for (float x : {-0.43f, 0.0f, 0.43f}) {
        if (std::abs(x) + 0.16f > size.x / 2) continue;
        for (float z = -size.y / 2 + 0.2f; z < size.y / 2 - 0.1f; z += 0.43f)
            part.Add(material::Rubber, Ring(0.17f, 0.012f), At(floor + Vec3(x, 0.006f, z)));
    }
}

void AddRoofGear(ModelPart& part, Vec2 size, const Mat4& at) {
    constexpr float RailHeight = 0.09f;
    Vec2 half = size / 2.0f;
    for (float side : {-1.0f, 1.0f}) {
        Vec3 rear(side * half.x, RailHeight, -half.y), front(side * half.x, RailHeight, half.y);
        part.Add(material::Foot, Tube(std::array{rear, front}, 0.025f), at);
        for (float z : {-0.9f, 0.0f, 0.9f})
            part.Add(material::Foot, Box({0.06f, RailHeight, 0.12f}, 0.015f),
                     at * At(side * half.x, RailHeight / 2, z * half.y));
    }
    // Solar cells at the rear, and a hatch and a box ahead of them.
    float from = -0.92f * half.y, to = 0.25f * half.y;
    Vec2 cell(size.x * 0.4f, (to - from) / 3);
    part.Add(material::Foot, Box({2 * cell.x + 0.1f, 0.04f, to - from + 0.08f}, 0.015f),
             at * At(0, 0.02f, (from + to) / 2));
    for (float x : {-0.5f, 0.5f}) {
        for (float row : {0.5f, 1.5f, 2.5f})
            part.Add(material::Solar, Box({cell.x - 0.04f, 0.03f, cell.y - 0.04f}, 0.01f),
                     at * At(x * cell.x, 0.04f, from + row * cell.y));
    }
    float ahead = 0.6f * half.y, wide = std::min(size.x * 0.17f, 0.3f);
    part.Add(material::Foot, Drum(wide, 0.05f, 0.015f), at * At(-0.45f * half.x, 0, ahead));
    part.Add(material::White, Drum(wide * 0.8f, 0.09f, 0.03f), at * At(-0.45f * half.x, 0, ahead));
    part.Add(material::White, Box({2 * wide, 0.12f, 1.5f * wide}, 0.04f),
             at * At(0.45f * half.x, 0.05f, ahead));
    part.Add(material::Orange, Box({2 * wide + 0.01f, 0.035f, 0.05f}, 0.01f),
             at * At(0.45f * half.x, 0.06f, ahead + 0.75f * wide));
}

void AddOpenSeat(Model& model, ModelPart& body) {
    // Hips at y = 1.46 rest on top of the cushion.
    body.Add(material::Foot, Extrude(Contour::Rectangle({0.5f, 0.46f}, 0.1f), 0.34f, 0.03f),
             At(0, 0.96f, -0.06f));
    body.Add(material::Orange, Extrude(Contour::Rectangle({0.54f, 0.5f}, 0.12f), 0.04f, 0.015f),
             At(0, 1.26f, -0.06f));
    body.Add(material::Cloth, Box({0.56f, 0.1f, 0.52f}, 0.045f), At(0, 1.34f, -0.06f));
    // The backrest, low enough to clear the astronaut's backpack.
    body.Add(material::Cloth, Box({0.54f, 0.26f, 0.08f}, 0.035f), At(0, 1.47f, -0.34f) * Turned(Right, -8));
    for (float x : {-0.31f, 0.31f})
        body.Add(material::Dark,
                 Tube(Bent({{x, 1.28f, -0.28f}, {x, 1.56f, -0.28f}, {x, 1.56f, 0.12f}}, 0.07f), 0.022f));
    // Column and dashboard.
    body.Add(material::Foot, Tube(std::array{Vec3(0, 1.2f, 0.92f), Vec3(0, 1.8f, 0.6f)}, 0.045f));
    body.Add(material::Foot, Box({0.4f, 0.05f, 0.24f}, 0.02f), At(0, 1.34f, 0.86f) * Turned(Right, -28));
    body.Add(material::OrangeLamp, Box({0.26f, 0.01f, 0.05f}, 0.004f),
             At(0, 1.372f, 0.84f) * Turned(Right, -28));
    ModelPart& wheel = model.Part("Steering wheel", {0, 1.83f, 0.58f});
    Mat4 lean = Turned(Right, -28);
    wheel.Add(material::Dark, Ring(0.24f, 0.02f), lean);
    wheel.Add(material::Orange, Drum(0.05f, 0.03f, 0.01f), lean * At(0, -0.015f, 0));
    for (float turn : {90.0f, 210.0f, 330.0f})
        wheel.Add(material::Dark, Box({0.03f, 0.014f, 0.22f}, 0.005f),
                  lean * Turned(Up, turn) * At(0, 0, 0.12f));
}

void AddTank(ModelPart& part, const VehiclePlan& plan) {
    Vec3 low = plan.hopper - Vec3(plan.hopperSize.x / 2, 0, plan.hopperSize.z / 2), size = plan.hopperSize;
    Vec3 middle = plan.hopper;
    Contour outer = Contour::Rectangle({size.x + 0.08f, size.z + 0.08f}, 0.1f),
            inner = Contour::Rectangle({size.x + 0.04f, size.z + 0.04f}, 0.08f);
    part.Add(material::Glass, Extrude(outer, size.y - 0.02f, 0, std::array{inner.Hole()}), At(middle));
    Contour rim = Contour::Rectangle({size.x + 0.18f, size.z + 0.18f}, 0.14f);
    part.Add(material::Hull, Extrude(rim, 0.1f, 0.03f), At(middle - Vec3(0, 0.09f, 0)));
    part.Add(material::Orange, Extrude(rim.Grown(-0.01f), 0.05f, 0.012f),
             At(middle + Vec3(0, size.y - 0.03f, 0)));
    part.Add(material::Hull, Extrude(rim.Grown(0.03f), 0.16f, 0.09f),
             At(middle + Vec3(0, size.y + 0.01f, 0)));
    for (float x : {0.0f, 1.0f}) {
        for (float z : {0.0f, 1.0f})
            part.Add(material::Hull, Box({0.09f, size.y + 0.04f, 0.09f}, 0.03f),
                     At(low + Vec3(x * size.x, size.y / 2, z * size.z)));
    }
}

void AddTankLid(ModelPart& part, const VehiclePlan& plan) {
    Vec2 size(plan.hopperSize.x, plan.hopperSize.z);
    Mat4 top = At(plan.hopper + Vec3(0, plan.hopperSize.y + 0.17f, 0));
    float x = -0.46f * size.x;
    for (float wide : {0.13f, 0.07f, 0.035f}) { // stripes
        wide *= size.x;
        part.Add(material::Orange, Plain({x, -0.02f, -0.46f * size.y}, {x + wide, 0.004f, 0.46f * size.y}),
                 top);
        x += wide + 0.05f * size.x;
    }
    float hatch = std::min(0.3f * size.y, 0.2f * size.x);
    Mat4 middle = top * At(0.2f * size.x, 0, 0);
    part.Add(material::Foot, Drum(hatch, 0.03f, 0.01f), middle);
    part.Add(material::White, Drum(hatch * 0.84f, 0.06f, 0.02f), middle);
    part.Add(material::Orange, Box({hatch * 1.1f, 0.035f, 0.05f}, 0.012f), middle * At(0, 0.09f, 0));
    for (float side : {-1.0f, 1.0f})
        part.Add(material::Foot, Plain({-0.02f, 0.05f, -0.02f}, {0.02f, 0.08f, 0.02f}),
                 middle * At(side * hatch * 0.45f, 0, 0));
}

void AddWarning(ModelPart& part, Vec2 size, const Mat4& at) {
    int count = std::max(2, int(size.x / (1.6f * size.y)));
    float step = size.x / float(count), wide = step * 0.5f, lean = step * 0.5f;
    for (int i = 0; i < count; i++) {
        float x = step * float(i) - size.x / 2, high = size.y / 2;
        part.Add(material::Orange,
                 Upright(Contour::Outline(
                             {{x, -high}, {x + wide, -high}, {x + wide + lean, high}, {x + lean, high}}),
                         0.004f, 0),
                 at);
    }
}

void FinishVehicle(Model& model) {
    for (ModelPart& part : model.parts) {
        part.fewTriangles = true;
        if (part.pieces.size() > 1) OnePaint(part);
    }
    model.onFloor = true;
}
