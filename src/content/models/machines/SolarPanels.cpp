#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/machines/MachineMaterials.h"
#include "content/models/machines/MachineModels.h"
#include "content/models/machines/MachineParts.h"
#include "play/conveyors/machines/VaelSolarPanelView.h"
#include "rules/conveyors/MachineSpecs.h"
#include "screens/conveyors/VaelProductionInteraction.h"

// Three kinds of solar panels: one panel on a post, two on a post, and four that follow the sun. In the
// models they face −z.

namespace {

constexpr float PanelDepth = 0.08f;
constexpr Vec3 Hinge(0, 3.05f, 0), Barrel(0, 2.05f, -0.2f), Rod(0, -0.14f, -0.75f);

// Tilts a shape that lies flat, so that its upper side leans towards −z.
Mat4 Tilted(float degrees) { return Turned(Right, -degrees); }

// Solar cells in a white frame. It lies flat at y = 0.
void AddPanel(ModelPart& part, Vec2 size, IVec2 cells, const Mat4& at) {
    Contour inside = Contour::Rectangle(size - Vec2(0.1f), 0.03f);
    MeshData frame;
    Join(frame, Upright(Contour::Rectangle(size, 0.07f), 0.06f, 0.015f, std::array{inside.Hole()}),
         Turned(Right, -90));
    part.Add(material::Hull, frame, at);
    part.Add(material::Hull,
             Plain({-size.x / 2 + 0.02f, -0.006f, -size.y / 2 + 0.02f},
                   {size.x / 2 - 0.02f, 0.01f, size.y / 2 - 0.02f}),
             at);
    Vec2 cell = (size - Vec2(0.12f)) / Vec2(cells);
    for (int x = 0; x < cells.x; x++) {
        for (int z = 0; z < cells.y; z++) {
            MeshData tile;
            Join(tile, Upright(Contour::Rectangle(cell - Vec2(0.025f), 0.03f), 0.02f, 0.006f),
                 Turned(Right, -90));
            Vec2 middle = (Vec2(x, z) + 0.5f - Vec2(cells) / 2.0f) * cell;
            part.Add(material::Solar, tile, at * At(middle.x, 0.012f, middle.y));
        }
    }
    for (float x : {-0.3f, 0.3f}) // beams under the panel
        part.Add(material::Metal, Box({0.05f, 0.06f, size.y - 0.1f}, 0.012f),
                 at * At(x * size.x, -0.035f, 0));

    // From afar, fewer cells with wider lines between them, then a single cell: thin lines would break into
    // dots.
    for (size_t level : {0, 1, 2}) {
        part.AddAfar(level, material::Hull,
                     Plain({-size.x / 2, -0.006f, -size.y / 2}, {size.x / 2, 0.03f, size.y / 2}), at);
        IVec2 count = level == 0 ? (cells + 1) / 2 : IVec2(1);
        Vec2 wide = (size - Vec2(0.1f)) / Vec2(count);
        MeshData tile = Upright(Contour::Rectangle(wide - Vec2(level == 0 ? 0.06f : 0.12f), 0), 0, 0);
        for (int i = 0; i < count.x * count.y; i++) {
            Vec2 middle = (Vec2(i % count.x, i / count.x) + 0.5f - Vec2(count) / 2.0f) * wide;
            part.AddAfar(level, material::Solar, tile,
                         at * At(middle.x, 0.036f, middle.y) * Turned(Right, -90));
        }
    }
}

void AddPost(Model& model, float height, float foot) {
    ModelPart& body = model.Root();
    body.Add(material::Foot, Worn(Lathe(Contour::Profile({{foot, -0.12f},
                                                          {foot, 0.12f, 0.03f},
                                                          {foot * 0.5f, 0.2f, 0.06f},
                                                          {0.13f, 0.34f, 0.05f},
                                                          {0.12f, 0.4f}})),
                                  0.5f));
    for (int i = 0; i < 6; i++)
        body.Add(material::Metal, Bolt(0.022f), Turned(Up, 60 * float(i)) * At(foot * 0.8f, 0.13f, 0));
    body.Add(material::Hull, Drum(0.1f, height - 0.3f, 0.01f), At(0, 0.3f, 0));
    body.Add(material::Orange, Drum(0.112f, 0.08f, 0.01f), At(0, height * 0.72f, 0));
    // The battery's housing and gauge. The smallest kind has them, too, but no battery.
    body.Add(material::Hull, Extrude(Contour::Rectangle({0.34f, 0.26f}, 0.08f), 0.9f, 0.04f),
             At(0, 0.72f, -0.02f));
    body.Add(material::Foot, Upright(Contour::Rectangle({0.18f, 0.68f}, 0.05f), 0.02f, 0.008f),
             Turned(Up, 180) * At(0, 1.17f, 0.145f));
    body.SolidBox({0, height / 2, 0}, {0.4f, height, 0.4f});
    model.Part("Charge lights", {0, 1.17f, -0.17f}, AxisTurn(Up, 180))
        .Add(material::LevelLamps, LampRow(8, {0.1f, 0.05f}, 0.025f));
}

void MakePost(Model& model) {
    Coarse coarse(0.004f);
    AddPost(model, 2.36f, 0.42f);
    AddPanel(model.Part("Panel"), {1.5f, 1.02f}, {5, 3}, At(0, 2.46f, 0) * Tilted(PanelSpec::Post.tilt));
    model.Part("Solid panel", {0, 2.46f, 0}, AxisTurn(Right, -PanelSpec::Post.tilt))
        .SolidBox(Vec3(0), {1.5f, PanelDepth, 1.02f});
    FinishMachine(model);
}

void MakeTwin(Model& model) {
    Coarse coarse(0.004f);
    AddPost(model, 2.84f, 0.5f);
    ModelPart& body = model.Root();
    body.Add(material::Hull, Tube(std::array{Vec3(-1.5f, 2.84f, 0), Vec3(1.5f, 2.84f, 0)}, 0.065f));
    ModelPart& panels = model.Part("Panels");
    for (float x : {-0.86f, 0.86f}) {
        AddPanel(panels, {1.62f, 1.5f}, {5, 4}, At(x, 2.95f, 0) * Tilted(PanelSpec::Twin.tilt));
        body.Add(material::Orange, Drum(0.085f, 0.1f, 0.015f),
                 At(x, 2.84f, 0) * Turned(Forward, 90) * At(0, -0.05f, 0));
    }
    model.Part("Solid panels", {0, 2.95f, 0}, AxisTurn(Right, -PanelSpec::Twin.tilt))
        .SolidBox(Vec3(0), {3.34f, PanelDepth, 1.5f});
    FinishMachine(model);
}

void MakeTracker(Model& model) {
    Coarse coarse(0.004f);
    AddPost(model, 1.9f, 0.75f);
    ModelPart& head = model.Part("Head");
    head.Add(material::Foot, Drum(0.2f, 0.2f, 0.03f), At(0, 1.86f, 0));
    head.Add(material::Orange, Drum(0.205f, 0.05f, 0.01f), At(0, 1.96f, 0));
    head.Add(material::Hull, Drum(0.13f, Hinge.y - 2, 0.02f), At(0, 2, 0));
    head.Add(material::Hull, Drum(0.16f, 0.7f, 0.04f), At(Hinge) * Turned(Forward, 90) * At(0, -0.35f, 0));
    Quat tilt = AxisTurn(Right, -PanelSpec::Tracker.tilt);
    ModelPart& array = model.Part("Array", Hinge, tilt, &head);
    array.Add(material::Metal, Tube(std::array{Vec3(-2.1f, 0.1f, 0), Vec3(2.1f, 0.1f, 0)}, 0.07f));
    array.AddAfar(0, material::Metal, Plain({-2.1f, 0.04f, -0.06f}, {2.1f, 0.16f, 0.06f}));
    for (float x : {-1.12f, 1.12f}) {
        for (float z : {-0.74f, 0.74f}) AddPanel(array, {2.18f, 1.42f}, {6, 4}, At(x, 0.2f, z));
    }
    array.Add(material::Metal, Box({0.12f, 0.2f, 0.2f}, 0.03f), At(0, 0, Rod.z));
    array.SolidBox({0, 0.2f, 0}, {4.42f, PanelDepth, 2.9f});

    // The actuator tilts the panels. Its two halves point at each other.
    Vec3 joint = Hinge + tilt * Rod, way = Normalize(joint - Barrel);
    ModelPart& barrel = model.Part("Actuator barrel", Barrel, Quat(1, 0, 0, 0), &head);
    barrel.Add(material::Foot, Tube(std::array{Vec3(0), way * 0.55f}, 0.06f));
    barrel.Add(material::Orange, Ball(0.08f));
    ModelPart& rod = model.Part("Actuator rod", Rod, Quat(1, 0, 0, 0), &array);
    rod.Add(material::Metal, Tube(std::array{Vec3(0), Inverse(tilt) * -way * 0.8f}, 0.03f));
    FinishMachine(model);
}

VaelSolarPanelView& Dress(SceneObject& root, const PanelSpec& panel) {
    root.Add<VaelProductionInteraction>();
    auto& view = root.Add<VaelSolarPanelView>();
    view.chargeLights = &ShownPart(root, "Charge lights");
    view.batteryKwh = panel.batteryKwh;
    view.restTilt = panel.tilt;
    return view;
}

void DressPost(SceneObject& root) { Dress(root, PanelSpec::Post); }
void DressTwin(SceneObject& root) { Dress(root, PanelSpec::Twin); }
void DressTracker(SceneObject& root) {
    auto& view = Dress(root, PanelSpec::Tracker);
    view.head = &PartOf(root, "Head");
    view.array = &PartOf(root, "Array");
    view.actuatorBarrel = &PartOf(root, "Actuator barrel");
    view.actuatorRod = &PartOf(root, "Actuator rod");
    Vec3 way = Normalize(view.actuatorRod->Position() - view.actuatorBarrel->Position());
    view.barrelRestDirection = view.head->DirectionToLocal(way);
    view.rodRestDirection = view.array->DirectionToLocal(-way);
}

} // namespace

void RegisterSolarPanels() {
    RegisterModel("Vael/Machines/SolarPost", "models/machines rules/conveyors", MakePost, DressPost);
    RegisterModel("Vael/Machines/SolarTwin", "models/machines rules/conveyors", MakeTwin, DressTwin);
    RegisterModel("Vael/Machines/SolarTracker", "models/machines rules/conveyors", MakeTracker, DressTracker);
}
