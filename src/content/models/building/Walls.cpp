#include "content/kit/ModelLibrary.h"
#include "content/models/Dressing.h"
#include "content/models/building/KitModels.h"
#include "content/models/building/KitParts.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "play/leisure/VaelWorkshopDoor.h"
#include "rules/numbers/Layers.h"

using namespace kit_size;
using namespace kit_look;

// A wall fills the edge of a deck between two joints, or a half or a third of it. Its +z side usually faces
// indoors. From bottom to top: a dark foot, white panels, an orange line, a white head. Joints continue all
// of these.

namespace {

constexpr float Span = Cell - 2 * CornerSeat;
constexpr float FootTop = 0.35f, PanelTop = 2.62f, RingTop = 2.71f;
constexpr float LanesFrom = FootTop + 0.07f;
// Half the thickness of the wall, and of its dark core, which shows in the gaps between panels.
constexpr float Face = WallThickness / 2, Core = Face - 0.04f;
constexpr float Opening = 0.75f, DoorHeight = 2.3f, DoorFrame = 0.28f; // `Opening`: half the doorway's width

struct Panel {
    float from, to;
    bool window = false;
};

std::vector<Panel> PanelsBetween(float from, float to, bool windows) {
    std::vector<Panel> panels;
    int count = std::max(1, int(std::lround((to - from) / 2.5f)));
    float width = (to - from) / float(count);
    for (int i = 0; i < count; i++)
        panels.push_back({from + width * float(i), from + width * float(i + 1), windows});
    return panels;
}

/// The pose of upright shapes on a face of the wall: x runs along it, y up, z out of it.
Mat4 OnFace(bool indoors) { return indoors ? At(0, 0, Core) : Turned(Up, 180) * At(0, 0, Core); }

/// The outline of a panel's window. Its corners are usually smoother than the wall's other curves, because
/// players look through it from close up.
Contour WindowOf(const Panel& panel, float exact = 0.003f) {
    Coarse finer(exact);
    return Contour::Rectangle({panel.to - panel.from - 0.72f, 1.25f}, 0.42f)
        .Moved({(panel.from + panel.to) / 2, (FootTop + PanelTop) / 2 + 0.06f});
}

MeshData PanelShape(const Panel& panel) {
    Vec2 size(panel.to - panel.from - Gap, PanelTop - FootTop - Gap),
        middle((panel.from + panel.to) / 2, (FootTop + PanelTop) / 2);
    std::vector<Contour> holes;
    // The frame must cover the hole's edge and its bevel. Beside the frame, their points would show as wedges
    // of shade.
    if (panel.window) holes.push_back(WindowOf(panel, 0.02f).Grown(0.03f).Moved(-middle).Hole());
    MeshData shape = Upright(Contour::Rectangle(size, Corner), Face - Core, Bevel, holes);
    if (!panel.window) shape = Rimmed(std::move(shape), 0.35f);
    MeshData placed;
    Join(placed, shape, At(middle.x, middle.y, 0));
    return placed;
}

/// Adds orange stripes a little above the foot, along both faces of a stretch of wall.
void AddLanes(ModelPart& wall, float from, float to) {
    constexpr float Between = 0.05f, Proud = 0.003f;
    float low = LanesFrom;
    for (float high : {0.15f, 0.08f, 0.04f}) {
        for (bool indoors : {false, true}) {
            float middle = (from + to) / 2 * (indoors ? 1.0f : -1.0f);
            wall.Add(material::Orange, Upright(Contour::Rectangle({to - from, high}, 0), 0, 0),
                     OnFace(indoors) * At(middle, low + high / 2, Face - Core + Proud));
        }
        low += high + Between;
    }
}

/// A stretch of wall without a door.
void AddStretch(ModelPart& wall, float from, float to, bool windows) {
    std::vector<Panel> panels = PanelsBetween(from, to, windows);
    Vec2 size(to - from, RingTop - FootTop + 0.2f), middle((from + to) / 2, (FootTop + RingTop) / 2);
    std::vector<Contour> holes;
    for (const Panel& panel : panels) {
        if (panel.window) holes.push_back(WindowOf(panel).Moved(-middle).Hole());
    }
    MeshData core = Extrude(Contour::Rectangle(size, 0), 2 * Core, 0, holes);
    wall.Add(material::Dark, core, At(middle.x, middle.y, Core) * Turned(Right, -90));

    for (const Panel& panel : panels) {
        for (bool indoors : {false, true}) {
            Panel seen = panel;
            if (!indoors) { // seen from outside, x runs the other way
                seen.from = -panel.to;
                seen.to = -panel.from;
            }
            wall.Add(material::Hull, PanelShape(seen), OnFace(indoors));
            if (!panel.window) continue;
            wall.Add(material::Foot, Frame(WindowOf(seen), 0.09f, Face - Core + 0.04f, 0.025f),
                     OnFace(indoors));
        }
        if (panel.window) {
            Panel seen{-panel.to, -panel.from, true};
            wall.Add(material::Window, Upright(WindowOf(seen, 0.02f).Grown(0.03f), 0, 0), Turned(Up, 180));
        }
    }
    AddLanes(wall, from, to);
    // These cover the core's ends as well. In the same plane, the two would flicker where a wall ends.
    constexpr float Over = 0.0002f;
    float length = to - from + 2 * Over;
    wall.Add(material::Foot, Worn(Box({length, FootTop, WallThickness + 0.08f}, 0.025f), 0.5f),
             At(middle.x, FootTop / 2, 0));
    wall.Add(material::Orange,
             Plain({from - Over, PanelTop, -Face - 0.012f}, {to + Over, RingTop, Face + 0.012f}));
    wall.Add(material::Hull, Box({length, WallHeight - RingTop, WallThickness + 0.06f}, 0.04f),
             At(middle.x, (WallHeight + RingTop) / 2, 0));
}

/// Adds the two forms that replace a stretch of wall when it is far away. The first has its coloured bands,
/// and holes for the windows; the second is little more than a box, with opaque windows.
void AddBands(ModelPart& wall, float from, float to, bool windows) {
    constexpr float End = 0.04f; // metres that the bands reach beyond each end of the stretch
    auto band = [&](size_t level, const char* paint, float low, float high, float proud) {
        float end = End + proud / 10; // ends in the same plane would flicker
        wall.AddAfar(level, paint, Plain({from - end, low, -Face - proud}, {to + end, high, Face + proud}));
    };
    auto faces = [&](size_t level, const char* paint, const Contour& outline, Vec2 middle, float proud,
                     std::span<const Contour> holes = {}) {
        for (float turn : {0.0f, 180.0f})
            wall.AddAfar(level, paint, Upright(outline, 0, 0, holes),
                         At(middle.x, middle.y, 0) * Turned(Up, turn) * At(0, 0, Face + proud));
    };
    for (size_t level : {0, 1}) {
        band(level, material::Hull, level == 0 && windows ? RingTop : 0, WallHeight, 0);
        band(level, material::Orange, PanelTop, RingTop, 0.02f);
    }
    band(0, material::Foot, 0, FootTop, 0.04f);
    band(0, material::Orange, LanesFrom, LanesFrom + 0.15f, 0.008f);
    const Vec2 middle((from + to) / 2, PanelTop / 2);
    std::vector<Contour> holes;
    for (const Panel& panel : PanelsBetween(from, to, windows)) {
        float gap = panel.from;
        if (gap > from + 0.1f)
            wall.AddAfar(
                0, material::Dark,
                Plain({gap - Gap / 2, FootTop, -Face - 0.006f}, {gap + Gap / 2, PanelTop, Face + 0.006f}));
        if (!windows) continue;
        // The corners are cut off, so that windows still look rounded.
        Bounds box;
        for (const auto& point : WindowOf(panel).points) box.Add({point.at.x, point.at.y, 0});
        Vec2 centre(box.Centre());
        auto pane = [&](float grown) {
            Vec2 half = Vec2(box.Extents()) + Vec2(grown), cut = half - Vec2(0.3f + grown * 0.4f);
            return Contour::Outline({{half.x, -cut.y},
                                     {half.x, cut.y},
                                     {cut.x, half.y},
                                     {-cut.x, half.y},
                                     {-half.x, cut.y},
                                     {-half.x, -cut.y},
                                     {-cut.x, -half.y},
                                     {cut.x, -half.y}});
        };
        holes.push_back(pane(0).Moved(centre - middle).Hole());
        faces(0, material::Foot, pane(0.09f), centre, 0.015f, std::array{pane(0).Hole()});
        faces(1, material::RoomAfar, pane(0), centre, 0.03f);
    }
    if (windows)
        faces(0, material::Hull, Contour::Rectangle({to - from + 2 * End, PanelTop}, 0), middle, 0, holes);
}

void Finish(ModelPart& wall) {
    wall.fewTriangles = true;
    OnePaint(wall);
    // Marks the windows: their paint shows a lit room only where there is one behind them.
    for (auto& level : wall.afar) {
        for (ModelPart::Piece& piece : level) {
            for (Vec2& uv : piece.shape.uvs) uv.y = uv.x == material::InPaints(material::RoomAfar) ? 1 : 0;
        }
    }
}

template <int divisions, bool windows> void MakeWall(Model& model) {
    Coarse coarse(0.014f);
    ModelPart& wall = model.Root();
    constexpr float Length = Span / divisions;
    AddStretch(wall, -Length / 2, Length / 2, windows);
    AddBands(wall, -Length / 2, Length / 2, windows);
    SolidBlock(wall, {0, WallHeight / 2, 0}, {Length, WallHeight, WallThickness});
    Finish(wall);
}

Contour DoorPane(float exact = 0.003f) {
    Coarse finer(exact);
    return Contour::Rectangle({0.26f, 1.05f}, 0.11f).Moved({0, 0.32f});
}

void AddLeaf(Model& model, float side) {
    ModelPart& leaf = model.Part(side < 0 ? "Left leaf" : "Right leaf", {side * Opening / 2, 0, 0});
    constexpr float Depth = 0.09f;
    Contour outline = Contour::Rectangle({Opening - 0.01f, DoorHeight}, 0.03f), pane = DoorPane();
    for (bool indoors : {false, true}) {
        Mat4 at = Turned(Up, indoors ? 0.0f : 180.0f) * At(0, DoorHeight / 2, 0);
        MeshData face =
            Rimmed(Upright(outline, Depth / 2, 0.02f, std::array{pane.Grown(0.005f).Hole()}), 0.12f);
        Slice(face, 1, 0.42f - DoorHeight / 2); // keeps the kick plate's shade from spreading upwards
        leaf.Add(material::Hull, face, at);
        leaf.Add(material::Foot, Frame(pane, 0.05f, Depth / 2 + 0.012f, 0.01f), at);
        leaf.Add(material::Foot, Upright(Contour::Rectangle({Opening - 0.06f, 0.3f}, 0.03f), 0.03f, 0.008f),
                 at * At(0, -DoorHeight / 2 + 0.2f, Depth / 2));
        float grip = (indoors ? side : -side) * -(Opening / 2 - 0.07f);
        leaf.Add(material::Orange, Box({0.035f, 0.5f, 0.05f}, 0.012f),
                 at * At(grip, -0.1f, Depth / 2 + 0.02f));
    }
    leaf.Add(material::Window, Upright(pane.Grown(0.01f), 0, 0), Turned(Up, 180) * At(0, DoorHeight / 2, 0));
    leaf.SolidBox({0, DoorHeight / 2, 0}, {Opening, DoorHeight, Depth});
    // While players see the finest form, a simpler one may cast its shadow. So the simpler forms are thinner
    // than the leaf, or the shadow would fall on the leaf in blotches. The first of them has a pane that is
    // only visible from −z, usually outdoors: from the room, players look through a clear hole.
    constexpr float Thin = Depth / 8;
    Contour plain = DoorPane(0.01f), frame = plain.Grown(0.05f);
    Vec2 size(Opening, DoorHeight);
    for (float turn : {0.0f, 180.0f}) {
        Mat4 at = Turned(Up, turn) * At(0, DoorHeight / 2, Thin);
        leaf.AddAfar(0, material::Hull, Upright(Contour::Rectangle(size, 0), 0, 0, std::array{frame.Hole()}),
                     at);
        leaf.AddAfar(0, material::Foot, Upright(frame, 0, 0, std::array{plain.Hole()}), at);
    }
    leaf.AddAfar(0, material::Foot,
                 Plain({-Opening / 2, 0, -Thin - 0.004f}, {Opening / 2, 0.36f, Thin + 0.004f}));
    leaf.AddAfar(0, material::Window, Upright(plain, 0, 0), Turned(Up, 180) * At(0, DoorHeight / 2, 0));
    leaf.AddAfar(1, material::Hull, Plain({-Opening / 2, 0, -Thin}, {Opening / 2, DoorHeight, Thin}));
    Finish(leaf);
}

template <int divisions> void MakeDoorWall(Model& model) {
    Coarse coarse(0.014f);
    ModelPart& wall = model.Root();
    constexpr float Half = Span / divisions / 2, Side = Opening + DoorFrame;
    for (float x : {-1.0f, 1.0f}) {
        float from = std::min(x * Side, x * Half), to = std::max(x * Side, x * Half);
        AddStretch(wall, from, to, false);
        SolidBlock(wall, {x * (Opening + Half) / 2, WallHeight / 2, 0},
                   {Half - Opening, WallHeight, WallThickness});
    }
    SolidBlock(wall, {0, (WallHeight + DoorHeight) / 2, 0},
               {2 * Opening, WallHeight - DoorHeight, WallThickness});

    // Unlike windows, doors have orange frames, so that players find the way in from anywhere.
    Contour opening = Contour::Outline({{-Opening, -0.2f},
                                        {Opening, -0.2f},
                                        {Opening, DoorHeight, 0.12f},
                                        {-Opening, DoorHeight, 0.12f}}),
            frame = Contour::Outline({{-Side, 0}, {Side, 0}, {Side, RingTop, 0.3f}, {-Side, RingTop, 0.3f}});
    for (bool indoors : {false, true}) {
        Mat4 at = Turned(Up, indoors ? 0.0f : 180.0f);
        wall.Add(material::Orange,
                 Worn(Upright(frame, Face + 0.06f, 0.03f, std::array{opening.Hole()}), 0.8f), at);
        wall.Add(material::Lamp, Plain({-0.5f, 2.44f, 0}, {0.5f, 2.5f, Face + 0.07f}), at);
    }
    wall.Add(material::Dark, Plain({-Side, DoorHeight + 0.02f, -0.05f}, {Side, RingTop, 0.05f}));
    // A small roof on both sides: between a room and an open deck, either side may be outside.
    wall.Add(material::Hull, Box({2 * Side + 0.2f, 0.12f, 2 * Face + 0.4f}, 0.05f),
             At(0, RingTop + 0.06f, 0));
    wall.Add(material::Hull, Box({2 * Side, WallHeight - RingTop, WallThickness + 0.06f}, 0.04f),
             At(0, (WallHeight + RingTop) / 2, 0));
    wall.Add(material::Foot, Plain({-Opening, -0.01f, -Face - 0.06f}, {Opening, 0.012f, Face + 0.06f}));
    for (float side : {-1.0f, 1.0f}) AddLeaf(model, side);

    // The simpler forms leave the doorway open, because they can also cast the wall's shadow, even onto the
    // leaves.
    for (float x : {-1.0f, 1.0f})
        AddBands(wall, std::min(x * Side, x * Half), std::max(x * Side, x * Half), false);
    for (size_t level : {0, 1}) {
        constexpr float Proud = Face + 0.07f;
        for (float x : {-1.0f, 1.0f}) {
            float middle = x * (Opening + Side) / 2, half = DoorFrame / 2;
            wall.AddAfar(level, material::Orange,
                         Plain({middle - half, 0, -Proud}, {middle + half, RingTop, Proud}));
        }
        wall.AddAfar(level, material::Orange,
                     Plain({-Opening, DoorHeight, -Proud}, {Opening, RingTop, Proud}));
        wall.AddAfar(level, material::Hull, Plain({-Side, RingTop, -Face}, {Side, WallHeight, Face}));
    }
    Finish(wall);
}

void DressDoor(SceneObject& root) {
    SceneObject& object = SceneObject::Create("Door", &root);
    object.SetLayer(layer::Presence);
    BoxCollider& trigger = object.Add<BoxCollider>(Vec3(0, 1.2f, 0), Vec3(2.4f, 2.4f, 3.6f));
    trigger.SetTrigger(true);
    VaelWorkshopDoor& door = object.Add<VaelWorkshopDoor>();
    auto leaf = [&](const char* name) {
        Body& body = PartOf(root, name).Add<Body>();
        body.SetKinematic(true);
        return Ref<Body>(body);
    };
    door.leftLeaf = leaf("Left leaf");
    door.rightLeaf = leaf("Right leaf");
    door.leftClosed = {-Opening / 2, 0, 0};
    door.rightClosed = {Opening / 2, 0, 0};
    door.travel = Opening - 0.04f;
}

void AddJoint(Model& model, std::initializer_list<float> turns) {
    Coarse coarse(0.014f);
    ModelPart& joint = model.Root();
    constexpr float Post = 0.24f;
    joint.Add(
        material::Foot,
        Worn(Lathe(Contour::Profile({{Post + 0.04f, 0}, {Post + 0.04f, FootTop, 0.025f}, {0, FootTop}})),
             0.5f));
    // The post's ends are hidden from light. Without extra points next to them, the whole post would be black
    // in the shade.
    joint.Add(
        material::Hull,
        Lathe(Contour::Profile(
            {{Post, FootTop - 0.02f}, {Post, FootTop + 0.06f}, {Post, PanelTop - 0.04f}, {Post, PanelTop}})));
    joint.Add(material::Orange,
              Lathe(Contour::Profile({{Post + 0.012f, PanelTop}, {Post + 0.012f, RingTop}})));
    joint.Add(material::Hull, Lathe(Contour::Profile({{Post, RingTop},
                                                      {Post + 0.03f, RingTop, 0.01f},
                                                      {Post + 0.03f, WallHeight, 0.04f},
                                                      {0, WallHeight}})));
    for (float turn : turns)
        joint.Add(material::Dark, Plain({-Core, 0, 0}, {Core, WallHeight - 0.05f, CornerSeat + 0.01f}),
                  Turned(Up, turn));
    for (size_t level : {0, 1}) {
        // As wide as the gap that walls leave for a joint. A wall nearby may still show its finest form,
        // which doesn't reach into that gap.
        auto band = [&](const char* paint, float low, float high, float proud) {
            float half = CornerSeat + proud;
            joint.AddAfar(level, paint, Plain({-half, low, -half}, {half, high, half}));
        };
        band(material::Hull, 0, WallHeight, 0);
        band(material::Orange, PanelTop, RingTop, 0.01f);
        band(material::Foot, 0, FootTop, 0.03f);
    }
    SolidBlock(joint, {0, WallHeight / 2, 0}, {0.34f, WallHeight, 0.34f});
    Finish(joint);
}

// The directions in which walls leave the joint, in degrees from +z: those of `junctionRays` in the
// catalogue.
void MakeCorner(Model& model) { AddJoint(model, {-150, -30}); }
void MakeThreeWay(Model& model) { AddJoint(model, {180, 90, 0}); }
void MakeFourWay(Model& model) { AddJoint(model, {180, 90, 0, -90}); }

} // namespace

void RegisterWalls() {
    const std::string folder = "Vael/Building/", sources = "models/building";
    RegisterModel(folder + "Wall", sources, MakeWall<1, false>);
    RegisterModel(folder + "HalfWall", sources, MakeWall<2, false>);
    RegisterModel(folder + "ThirdWall", sources, MakeWall<3, false>);
    RegisterModel(folder + "WindowWall", sources, MakeWall<1, true>);
    RegisterModel(folder + "HalfWindowWall", sources, MakeWall<2, true>);
    RegisterModel(folder + "DoorWall", sources, MakeDoorWall<1>, DressDoor);
    RegisterModel(folder + "HalfDoorWall", sources, MakeDoorWall<2>, DressDoor);
    RegisterModel(folder + "WallCorner", sources, MakeCorner);
    RegisterModel(folder + "WallThreeWay", sources, MakeThreeWay);
    RegisterModel(folder + "WallFourWay", sources, MakeFourWay);
}
