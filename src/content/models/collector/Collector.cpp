#include "content/models/collector/Collector.h"
#include "content/kit/BakedModel.h"
#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/collector/CollectorModel.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/ReflectionProbe.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/SphereCollider.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "play/capsules/stations/VaelCollector.h"
#include "play/capsules/stations/VaelCollectorDoor.h"
#include "play/capsules/stations/VaelDustStation.h"
#include "play/capsules/stations/VaelStationView.h"
#include "play/culling/VaelCollectorInteriorGrade.h"
#include "play/leisure/VaelWorkshopDoor.h"
#include "play/leisure/board/VaelWhiteboard.h"
#include "play/leisure/bunks/VaelBunkVolume.h"
#include "play/map/VaelCollectorGlobe.h"
#include "rules/numbers/Layers.h"
#include "rules/numbers/LightBits.h"
#include "screens/economy/VaelUpgradeHologramTitle.h"
#include "screens/economy/VaelUpgradeTreeInteraction.h"
#include "screens/leisure/VaelLockerInteraction.h"
#include "screens/leisure/VaelWhiteboardInteraction.h"
#include "screens/map/VaelMapInteraction.h"
#include "services/text/VaelFonts.h"

using namespace collector_plan;

namespace {

constexpr const char* Desk = "Desk | continuous sculpted monocoque";
constexpr const char* Receiver = "Interior dust and item receiver";
constexpr const char *Outside = "Building (outside)", *Inside = "Building (inside)";
constexpr const char *PlainOutside = "Building (outside), plain", *PlainInside = "Building (inside), plain";

void AddBuilding(ModelPart& outside, ModelPart& inside, ModelPart& panes, bool plain) {
    AddWalls(outside, inside, panes, plain);
    AddRoof(outside, inside, panes);
    AddEntrance(outside, inside);
    AddBeltIntakes(outside);
    AddHall(inside, plain);
}

/// Cuts each large piece into one for each side of the building. Software rendering chooses lamps for each
/// piece, so each side is then lit by fewer of them.
void CutIntoSides(ModelPart& part) {
    constexpr size_t Large = 300; // pieces with fewer indices than this stay whole
    for (ModelPart::Piece& piece : std::exchange(part.pieces, {})) {
        const MeshData& shape = piece.shape;
        std::array<std::vector<uint32_t>, 4> sides;
        for (size_t i = 0; i < shape.indices.size(); i += 3) {
            const uint32_t* corners = &shape.indices[i];
            Vec3 at = shape.positions[corners[0]] + shape.positions[corners[1]] + shape.positions[corners[2]];
            int side = std::abs(at.x) > std::abs(at.z) ? (at.x < 0 ? 0 : 1) : at.z < 0 ? 2 : 3;
            std::vector<uint32_t>& indices = sides[shape.indices.size() < Large ? 0 : size_t(side)];
            indices.insert(indices.end(), corners, corners + 3);
        }
        for (std::vector<uint32_t>& indices : sides) {
            if (indices.empty()) continue;
            part.pieces.push_back({piece.material, shape});
            part.pieces.back().shape.indices = std::move(indices);
        }
    }
}

void MakeCollector(Model& model) {
    ModelPart& building = model.Part("Building");
    ModelPart& outside = model.Part(Outside, Vec3(0), {1, 0, 0, 0}, &building);
    ModelPart& inside = model.Part(Inside, Vec3(0), {1, 0, 0, 0}, &building);
    ModelPart& panes = model.Part("Building panes", Vec3(0), {1, 0, 0, 0}, &building);
    inside.castsShadow = panes.castsShadow = false;
    // A simpler form with about a sixth of the triangles: weak computers draw it, and others use it for most
    // shadows.
    ModelPart& plainOutside = model.Part(PlainOutside);
    ModelPart& plainInside = model.Part(PlainInside);
    for (ModelPart* part : {&plainOutside, &plainInside}) {
        part->spare = part->plain = true;
        part->levels = 1;
    }
    {
        Coarse coarse(0.06f);
        ModelPart unused;
        AddBuilding(plainOutside, plainInside, unused, true);
        // Software rendering computes the light of the hall's lamps at vertices, so large faces need some in
        // their middle, too.
        for (ModelPart::Piece& piece : plainInside.pieces) {
            std::string_view paint = piece.material;
            bool trim = paint == material::Orange || paint == material::Foot || paint == material::Lamp;
            if (!trim) Divide(piece.shape, 4);
        }
        CutIntoSides(plainOutside);
        CutIntoSides(plainInside);
        AddWallsCore(plainOutside.core);
        AddRoofCore(plainOutside.core);
        AddEntranceCore(plainOutside.core);
    }
    Coarse coarse(0.004f);
    AddBuilding(outside, inside, panes, false);
    AddDoorLeaves(model);
    AddFurniture(model);
    model.Root().SolidSurface(CollectorShell());
    for (float side : {-1.0f, 1.0f}) {
        MeshData tank;
        Join(tank, Extrude(Contour::Circle(TankRadius), TankHeight, 0), At(TankFoot * Vec3(side, 1, 1)));
        model.Root().SolidHull(std::move(tank));
    }
    model.Part(Receiver, DepositIntake.place + Vec3(-0.6f, 1, 0));
    for (ModelPart& part : model.parts) part.fewTriangles = true;
}

Light& AddLamp(SceneObject& parent, const char* name, Vec3 place, Colour colour, float intensity,
               float range) {
    SceneObject& object = SceneObject::Create(name, &parent);
    object.SetLocalPosition(place);
    Light& lamp = object.Add<Light>();
    lamp.colour = colour;
    lamp.intensity = intensity;
    lamp.range = range;
    return lamp;
}

void AddLamps(SceneObject& root) {
    SceneObject& hall = SceneObject::Create("Interior lights", &root);
    // Warm where the crew lives, cool in the workshop.
    const Colour warm = Colour::Bytes(255, 240, 222), cool = Colour::Bytes(238, 243, 255);
    for (size_t i = 0; i < HallLamps.size(); i++)
        AddLamp(hall, "Hall lamp", HallLamps[i], HallLamps[i].z < -4 ? cool : warm, i == 0 ? 80 : 40, 14)
            .shadows = i == 0 ? LightShadows::Soft : LightShadows::Off;

    SceneObject& front = SceneObject::Create("Outside lights", &root);
    auto addSpot = [&](Vec3 place, Vec3 towards, float angle, float intensity, float range) -> Light& {
        Light& spot = AddLamp(front, "Outside lamp", place, Colour::Bytes(255, 226, 192), intensity, range);
        spot.kind = Light::Kind::Spot;
        spot.angle = angle;
        spot.innerAngle = angle * 0.5f;
        spot.Object().SetLocalRotation(Look(towards));
        spot.mask = light_bit::Outside | light_bit::OwnBody;
        return spot;
    };
    addSpot({0, 4.2f, 14.2f}, {0, -1, 0.4f}, 130, 18, 11).shadows = LightShadows::Soft;
    // No dust lies in front of the entrance. These lights reach across that ground to where the dust begins.
    for (float side : {-1.0f, 1.0f})
        addSpot({side * 5.2f, 4.6f, 15.4f}, {side * -0.22f, -0.4f, 1}, 95, 90, 26).shadows =
            LightShadows::Soft;
    // Lights in front of the walls, just below the lid, shine down on them.
    for (const CollectorWall& wall : CollectorWalls()) {
        if (wall.number == 6) continue; // the door has its own light
        Vec3 foot = wall.middle + wall.out * wall.thickness;
        addSpot(foot + wall.out * 2.6f + Up * 7.9f, -wall.out - Up * 0.9f, 130, wall.half > 5 ? 26 : 18, 14)
            .mask |= light_bit::Facade;
    }
    AddLamp(front, "Lantern lamp", {0, 11, 0}, Colour::Bytes(255, 226, 192), 100, 22).mask =
        light_bit::Outside;
}

BoxCollider& AddTrigger(SceneObject& object, Vec3 centre, Vec3 size, int layer) {
    object.SetLayer(layer);
    BoxCollider& trigger = object.Add<BoxCollider>(centre, size);
    trigger.SetTrigger(true);
    return trigger;
}

Body& MovedByCode(SceneObject& object) {
    Body& body = object.Add<Body>();
    body.SetKinematic(true);
    return body;
}

void DressDoors(SceneObject& root) {
    SceneObject& entrance = SceneObject::Create("Entrance door", &root);
    AddTrigger(entrance, {0, 2.1f, 13.05f}, {3.2f, 3.4f, 4.3f}, layer::Presence);
    VaelCollectorDoor& door = entrance.Add<VaelCollectorDoor>();
    door.frame = root;
    for (const char* name : {"Door leaf left", "Door leaf right"}) {
        SceneObject& leaf = *root.Find(name);
        Vec3 closed = leaf.LocalPosition();
        leaf.Get<MeshRenderer>()->options.lightMask = light_bit::Outside | light_bit::Indoors;
        door.leaves.push_back(MovedByCode(leaf));
        door.closedPositions.push_back(closed);
        door.openPositions.push_back(closed + Right * (closed.x < 0 ? -DoorHalf : DoorHalf));
    }

    SceneObject& workshop = *root.Find("Workshop door");
    AddTrigger(workshop, {0, 1.5f, 0}, {3, 3, 4}, layer::Presence);
    VaelWorkshopDoor& glass = workshop.Add<VaelWorkshopDoor>();
    glass.leftLeaf = MovedByCode(*root.Find("Workshop leaf left"));
    glass.rightLeaf = MovedByCode(*root.Find("Workshop leaf right"));
    glass.leftClosed.z = glass.rightClosed.z =
        root.Find("Workshop leaf left")->LocalPosition().z - workshop.LocalPosition().z;
}

void DressBunks(SceneObject& root) {
    constexpr float Out = BedWidth / 2 + 0.08f; // metres from the mattress's middle to the ladder
    VaelBunks& bunks = root.Find("Bunks")->Add<VaelBunks>();
    for (const BunkStack& stack : BunkStacks()) {
        for (float height : BedHeights) {
            Vec3 centre(stack.foot.x, height, stack.foot.z);
            SceneObject& object = SceneObject::Create("Bunk volume", &bunks.Object());
            object.SetLocalPose(centre + Up * 0.35f, Look(stack.open));
            AddTrigger(object, Vec3(0), {BedLength, 0.7f, BedWidth}, 0);
            VaelBunkVolume& volume = object.Add<VaelBunkVolume>();
            volume.bunks = bunks;
            volume.bed = int(bunks.beds.size());
            // Puts the astronaut on the blanket, not above it.
            bunks.beds.push_back({centre - Up * 0.13f, stack.head, stack.open, BedLength, BedWidth});
        }
        Vec3 foot = stack.foot + stack.head * 0.76f + stack.open * Out,
             top = foot + Up * (BedHeights[1] + 0.7f - Floor);
        bunks.ladders.push_back({foot, top, stack.open});
    }
}

std::vector<std::shared_ptr<Material>> LoadMaterials(const std::vector<std::string>& names) {
    std::vector<std::shared_ptr<Material>> materials;
    for (const std::string& name : names) materials.push_back(Resources::Load<Material>(name));
    return materials;
}

void DressShop(SceneObject& root) {
    // Looking between the table and the display also counts as looking at them.
    SceneObject& table = *root.Find("Shop | service table");
    table.Add<VaelUpgradeTreeInteraction>();
    table.Add<BoxCollider>(Vec3(0, 1.6f, -1), Vec3(4, 3.2f, 0.2f)).SetTrigger(true);
    SceneObject& display = *root.Find("Shop | hologram display");
    display.Add<VaelUpgradeTreeInteraction>();
    display.Add<VaelUpgradeHologramTitle>();
    AddLamp(display, "Upgrade hologram lamp", {0, -0.4f, 1.2f}, Colour(0.45f, 0.7f, 1), 22, 7).mask =
        light_bit::Building | light_bit::Indoors | light_bit::OwnBody;
}

void DressGlobe(SceneObject& root) {
    constexpr float UnitsAMetre = 1000;
    SceneObject& screen = SceneObject::Create("Sections readout", &root);
    screen.SetLocalPose({0, 1.2, 1.05}, AxisTurn(Up, 180), Vec3(1 / UnitsAMetre));
    Canvas& canvas = screen.Add<Canvas>();
    canvas.SetInWorld(true);
    canvas.SetTakesPointer(false);
    screen.Get<Element>()->SetSize({900, 240});
    Text& readout = screen.Add<Text>();
    readout.SetFont(VaelFonts::WorkshopHead());
    readout.SetSize(104);
    readout.SetTags(true);
    readout.SetWrap(false);
    readout.SetAlignment(AlignX::Centre, AlignY::Middle);

    SceneObject& globe = *root.Find("Globe");
    globe.SetLocalScale(Vec3(0.55f));
    auto& moon = globe.Add<VaelCollectorGlobe>();
    moon.readout = readout;

    // The globe turns, but the object that players look at shouldn't.
    SceneObject& round = SceneObject::Create("Globe to look at", &root);
    round.SetLocalPosition(DVec3(globe.LocalPosition()));
    round.Add<SphereCollider>(Vec3(0), 0.6f).SetTrigger(true);
    auto& map = round.Add<VaelMapInteraction>();
    map.reach = 12;
    map.globe = moon;
    root.Find(Desk)->Add<VaelMapInteraction>();
}

// What the floor and polished things reflect: the hall as seen from its middle.
void AddReflections(SceneObject& root, const VaelCollectorInteriorGrade& hall) {
    constexpr float EyeHeight = 2.2f;
    SceneObject& object = SceneObject::Create("Hall reflections", &root);
    object.SetLocalPosition({0, Floor + EyeHeight, 0});
    Vec2 low(0), high(0);
    for (Vec2 corner : hall.outline) {
        low = glm::min(low, corner);
        high = glm::max(high, corner);
    }
    ReflectionProbe& probe = object.Add<ReflectionProbe>();
    probe.layers = ~(1u << layer::NeverHit); // no players: they move, but the reflections are drawn only once
    probe.size = {high.x - low.x, Ceiling - Floor, high.y - low.y};
    probe.centre = {(low.x + high.x) / 2, probe.size.y / 2 - EyeHeight, (low.y + high.y) / 2};
}

void DressCollector(SceneObject& root) {
    VaelStationView& view = root.Add<VaelStationView>();
    for (auto [name, plain] : {std::pair(Outside, PlainOutside), std::pair(Inside, PlainInside)}) {
        auto& part = *root.FindDeep(name)->Get<MeshRenderer>();
        part.options.lightMask = light_bit::Building;
        const BakedModel::Part& simple = *Resources::Load<BakedModel>("Vael/Collector")->Find(plain);
        view.plain.push_back({part, simple.mesh, LoadMaterials(simple.materials)});
    }
    view.plain.push_back({*root.Find("Strings of bulbs")->Get<MeshRenderer>(), nullptr, {}});
    AddLamps(root);
    DressDoors(root);
    DressBunks(root);
    DressShop(root);
    for (int i = 1; SceneObject* door = root.FindDeep("Collector | locker door " + std::to_string(i)); i++)
        door->Add<VaelLockerInteraction>();

    VaelWhiteboard& board = root.Find("Whiteboard")->Add<VaelWhiteboard>();
    board.surface = root.FindDeep("Whiteboard surface")->Get<MeshRenderer>();
    board.Object().Add<VaelWhiteboardInteraction>();

    DressGlobe(root);

    VaelCollectorInteriorGrade& hall = root.Add<VaelCollectorInteriorGrade>();
    std::array<float, Hall.size()> intoWalls;
    intoWalls.fill(0.75f); // metres, so that whatever is on the walls' inner faces counts as inside
    hall.outline = Offset(Hall, intoWalls);
    hall.openings = OpeningsOfCollector();
    hall.ceilingY = Ceiling;
    hall.wellRadius = WellRadius;
    hall.wellTopY = WellTop;
    AddReflections(root, hall);

    VaelCollector& collector = root.Add<VaelCollector>();
    collector.receiver = root.Find(Receiver)->Add<VaelDustStation>();
    collector.outline = Offset(Hall, Walls);
}

} // namespace

void RegisterCollector() {
    RegisterStationLogos();
    RegisterHallMaterials();
    RegisterUpgradeHologram();
    RegisterModel("Vael/Collector", "models/collector models/machines/MachineParts.cpp.o", MakeCollector,
                  DressCollector);
}
