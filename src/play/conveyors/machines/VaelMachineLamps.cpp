#include "play/conveyors/machines/VaelMachineLamps.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/MeshTools.h"
#include "rules/building/StructureKinds.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/conveyors/WorldMachines.h"
#include "world/tools/WorldStorages.h"

#include <algorithm>
#include <optional>

namespace {

constexpr float RoundSeconds = 1; // seconds in which each machine is checked once
constexpr float Size = 0.2f;      // metres; larger from afar, so that it doesn't vanish
constexpr Colour Idle{0.5f, 0.56f, 0.62f, 1}, Works{0.2f, 0.95f, 0.6f, 1}, Stuck{1, 0.38f, 0.02f, 1};

/// Where the lamp is on a kind of machine; none for other structures.
std::optional<Vec3> PlaceOn(int kind) {
    switch (kind) {
    case structure::Packager:
        return Vec3(0, 2.2f, 0);
    case structure::PressureChamber:
        return Vec3(0, 2.46f, 0);
    case structure::StonePress:
        return Vec3(-1.62f, 2.93f, 0.6f);
    default:
        return {};
    }
}

} // namespace

void VaelMachineLamps::OnStart() {
    world = Object().Get<VaelWorld>();
    still = SceneObject::Create("Machine lamps", &Object()).Add<StillThings>();
    auto look = std::make_shared<StillLook>();
    auto material = std::make_shared<Material>("Vael/StatusLamp");
    MeshData ball = SphereMesh(0.5f);
    AddLevels(ball);
    auto mesh = std::make_shared<Mesh>("machine lamp", std::move(ball));
    float from = 0;
    for (auto [to, size] : {std::pair(30.0f, 1.0f), {80.0f, 1.8f}, {400.0f, 3.2f}}) {
        look->Add(mesh, material, Compose(Vec3(0), Quat(1, 0, 0, 0), Vec3(Size * size)), from, to);
        from = to;
    }
    for (StillPiece& piece : look->pieces) piece.options.castShadows = CastShadows::Off;
    lamp = look;
    for (const VaelDepotSnapshot& structure : world->structures.All()) HearChange(nullptr, &structure);
    world->structures.Changed.Add(this, &VaelMachineLamps::HearChange);
}

void VaelMachineLamps::HearChange(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after) {
    StructureId id = (after ? after : before)->id;
    if (shown.erase(id)) {
        still->Remove(uint64_t(id.value));
        std::erase(machines, id);
    }
    if (!after || !PlaceOn(after->kind)) return;
    machines.push_back(id);
    shown[id] = Shows::Nothing;
    Show(id);
}

VaelMachineLamps::Shows VaelMachineLamps::StateOf(StructureId id) const {
    if (!world->machines.texts.Status(id).empty()) return Shows::Stuck;
    const VaelProductionState* state = world->machines.ProductionOf(id);
    bool works = state ? state->running : world->machines.PackagerKilograms(id) > 0;
    return works ? Shows::Works : Shows::Idle;
}

void VaelMachineLamps::Show(StructureId id) {
    Shows now = StateOf(id);
    if (std::exchange(shown.at(id), now) == now) return;
    const BuiltPiece* piece = world->structures.Base().Find(id);
    if (!piece) return;
    still->Remove(uint64_t(id.value));
    still->Add(uint64_t(id.value), lamp, DVec3(piece->position + piece->rotation * *PlaceOn(piece->kind)),
               piece->rotation, Vec3(1),
               now == Shows::Stuck   ? Stuck
               : now == Shows::Works ? Works
                                     : Idle);
}

void VaelMachineLamps::Update() {
    due = std::min(due + float(machines.size()) * Time::Delta() / RoundSeconds, float(machines.size()));
    for (; due >= 1; due--) {
        next = next + 1 < machines.size() ? next + 1 : 0;
        Show(machines[next]);
    }
}
