#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "content/models/Dressing.h"
#include "content/models/vehicles/VehicleModels.h"
#include "engine/physics/BoxCollider.h"
#include "play/vehicles/garage/VaelGarage.h"

#include <array>

// A hall on the right, open to −z; on the left the pad with the collector's hood, and the silo behind it. The
// inner faces of the hall's colliders are its bounds: the game measures them by name.

namespace {

constexpr Vec3 HallLow(0.45f, 0.4f, -4.05f), HallHigh(9.25f, 6.1f, 5.5f);
constexpr Vec3 HallMiddle((HallLow.x + HallHigh.x) / 2, HallLow.y, (HallLow.z + HallHigh.z) / 2);
constexpr float DoorHalf = 3, DoorHeight = 4.2f, WallDepth = 0.3f;
constexpr Vec3 Pad(-4.8f, 0, 0), Hood(Pad.x, 3.9f, Pad.z), Silo(-8.35f, 0, 4.1f);

// Where vehicles stand, in the order in which they are on offer. All are delivered at the fourth.
constexpr Vec3 Bays[] = {{1.6f, HallLow.y, 4.2f},
                         {3.4f, HallLow.y, 4},
                         {2.4f, HallLow.y, 0.7f},
                         HallMiddle,
                         {7.2f, HallLow.y, 0.7f}};

void AddWall(Model& model, const char* name, Vec3 low, Vec3 high, const char* paint = nullptr) {
    ModelPart& wall = model.Part(name);
    Vec3 centre = (low + high) * 0.5f, size = high - low;
    wall.SolidBox(centre, size);
    wall.Add(paint ? paint : material::White, Box(size, 0.04f), At(centre));
}

void Make(Model& model) {
    constexpr float Floor = HallLow.y, Top = HallHigh.y, D = WallDepth;
    constexpr Vec3 L = HallLow, H = HallHigh;
    AddWall(model, "Deck", {L.x - D, -0.3f, L.z - D}, {H.x + D, Floor, H.z + D}, material::Stone);
    AddWall(model, "Hall left wall", {L.x - D, Floor, L.z}, {L.x, Top, H.z});
    AddWall(model, "Hall right wall", {H.x, Floor, L.z}, {H.x + D, Top, H.z});
    AddWall(model, "Hall back wall", {L.x - D, Floor, H.z}, {H.x + D, Top, H.z + D});
    AddWall(model, "Hall front left", {L.x - D, Floor, L.z - D}, {HallMiddle.x - DoorHalf, Top, L.z});
    AddWall(model, "Hall front right", {HallMiddle.x + DoorHalf, Floor, L.z - D}, {H.x + D, Top, L.z});
    AddWall(model, "Hall front top", {HallMiddle.x - DoorHalf, Floor + DoorHeight, L.z - D},
            {HallMiddle.x + DoorHalf, Top, L.z});
    AddWall(model, "Hall roof", {L.x - D, Top, L.z - D}, {H.x + D, Top + 0.4f, H.z + D});
    ModelPart& ramp = model.Part("Ramp");
    MeshData slope = Box({2 * DoorHalf, 0.4f, 1.6f}, 0.02f);
    ramp.Add(material::Stone, slope, At(HallMiddle.x, 0, L.z - D - 0.75f) * Turned(Right, -14));

    AddWall(model, "Pad", Pad - Vec3(2.5f, 0.3f, 4.5f), Pad + Vec3(2.5f, 0.06f, 4.5f), material::Stone);
    model.Part("Unload point", Pad);
    for (size_t i = 0; i < std::size(Bays); i++)
        model.Part("Bay " + std::to_string(i + 1), Bays[i], AxisTurn(Up, 180)); // they leave ahead
    ModelPart& desk = model.Part("Order desk", {1.3f, Floor, -3.2f});
    desk.Add(material::White, Box({1.2f, 1, 0.7f}, 0.05f), At(0, 0.5f, 0));
    desk.SolidBox({0, 0.5f, 0}, {1.2f, 1, 0.7f});

    ModelPart& hood = model.Part("Collector hood", Hood);
    hood.Add(material::White, Drum(1.1f, 0.3f, 0.06f), At(0, -0.3f, 0));
    hood.Add(material::OrangeLamp, Ring(1.05f, 0.03f), At(0, -0.3f, 0));
    model.Part("Collector bellows", Hood).Add(material::Rubber, Drum(0.5f, 0.435f, 0.02f));
    ModelPart& arm = model.Part("Collector arm");
    arm.Add(material::White, Box({4.6f, 0.4f, 0.7f}, 0.08f), At(Pad.x - 1.8f, Hood.y + 0.65f, 0));
    arm.Add(material::White, Box({0.6f, 4.5f, 0.7f}, 0.08f), At(-8.1f, 2.25f, 0));
    arm.SolidBox({-8.1f, 2.25f, 0}, {0.6f, 4.5f, 0.7f});

    ModelPart& silo = model.Part("Silo", Silo);
    silo.Add(material::White, Drum(1.2f, 0.6f, 0.05f));
    silo.Add(material::Glass, Drum(1.1f, 4.4f, 0.02f), At(0, 0.6f, 0));
    silo.Add(material::White, Drum(1.2f, 0.6f, 0.2f), At(0, 5, 0));
    silo.SolidBox({0, 2.8f, 0}, {2.1f, 5.6f, 2.1f});
    silo.Add(material::Dark, Box({2.2f, 1.4f, 0.9f}, 0.05f), At(0, 0.7f, 1.35f));
    model.Part("Silo dust", Silo + Vec3(0, 3.9f, 0))
        .Add(material::Dust, Drum(1.05f, 4.4f, 0.02f), At(0, -4.4f, 0));
    model.Part("Halo", HallMiddle + Vec3(0, 0.01f, 0)).Add(material::OrangeLamp, Ring(2.2f, 0.03f));
    model.onFloor = true;
}

int SlotOf(const MeshRenderer& renderer, std::string_view path) {
    auto wanted = Resources::Load<Material>(path);
    for (size_t i = 0; i < renderer.materials.size(); i++) {
        if (renderer.materials[i] == wanted) return int(i);
    }
    return -1;
}

void Dress(SceneObject& root) {
    auto& garage = root.Add<VaelGarage>();
    garage.bays = NumberedParts(root, "Bay");
    garage.orderDesk = PartOf(root, "Order desk").Get<BoxCollider>();
    garage.unloadPoint = &PartOf(root, "Unload point");
    garage.collectorHood = &PartOf(root, "Collector hood");
    garage.collectorBellows = &PartOf(root, "Collector bellows");
    MeshRenderer& hood = ShownPart(root, "Collector hood");
    garage.hoodRenderer = &hood;
    garage.hoodLightSlot = SlotOf(hood, material::OrangeLamp);
    garage.siloDust = &PartOf(root, "Silo dust");
    MeshRenderer& halo = ShownPart(root, "Halo");
    garage.halo = &halo;
    garage.haloLightSlot = SlotOf(halo, material::OrangeLamp);
}

} // namespace

void RegisterGarageModel() { RegisterModel("Vael/Machines/Garage", "models/vehicles", Make, Dress); }
