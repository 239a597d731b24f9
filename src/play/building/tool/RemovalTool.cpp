#include "play/building/tool/RemovalTool.h"
#include "engine/core/Culture.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/ModelMarks.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/hand/VaelBrush.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/numbers/Layers.h"
#include "services/audio/VaelSound.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/building/WorldStructures.h"
#include "world/conveyors/BeltMark.h"
#include "world/conveyors/WorldBelts.h"
#include "world/economy/WorldMoney.h"
#include "world/vehicles/WorldVehicles.h"

namespace {

constexpr float Reach = 40;        // metres from the player's eyes to the farthest target
constexpr double LookEvery = 0.25; // seconds after which the same target is checked again
constexpr Colour Goes{1, 0.12f, 0.08f, 0.45f}, Stays{1, 0.6f, 0.1f, 0.45f};
// In which a target is tinted, slowly at first. If that took no time, an unsteady hand at the edge of a large
// one would make half of the picture flash in red, which can cause epileptic seizures.
constexpr double TintSeconds = 0.4;
// The second click of a double click hits what stands behind the first target. That may be a garage full of
// vehicles, so it removes nothing with a refund of this many dollars or more.
constexpr double DoubleClickSeconds = 0.35;
constexpr int Dear = 100;

} // namespace

RemovalTool::Target RemovalTool::LookAt(const VaelWalker& walker) {
    const SceneObject& eyes = walker.viewCamera->Object();
    RayHit hit;
    auto counts = [](const Collider& collider) { // aiming at a robot counts as aiming at its dock
        return collider.Object().Layer() != layer::NeverHit || StructureMark::Of(collider.Object());
    };
    if (!RayCast(eyes.ExactPosition(), eyes.ForwardAxis(), Reach, hit, {.layers = ~0u}, counts)) return {};
    const SceneObject& thing = hit.collider->Object();
    if (auto* structure = thing.InParents<StructureMark>()) return {structure->id, {}, structure->Object()};
    if (auto* belt = thing.InParents<BeltMark>()) return {{}, belt->id, belt->Object()};
    return {};
}

VaelWorkshopKit::Hints RemovalTool::Keys() const {
    return {{{VaelInput::Use.Label()}, VaelLoc::T("Remove")},
            {{VaelInput::Secondary.Label(), VaelInput::Remove.Label()}, VaelLoc::T("Done")}};
}

void RemovalTool::Aim() {
    Target target = LookAt(walker);
    if (target != known) aimed = Time::Unscaled();
    if (target != known || Time::Unscaled() >= looked + LookEvery) {
        known = target;
        looked = Time::Unscaled();
        Judge();
    }
    if (!target.view) return;
    if (!glow) glow = std::make_shared<Material>("Vael/RemoveHighlight");
    Colour tint = ready ? Goes : Stays;
    auto share = float(Clamp01((Time::Unscaled() - aimed) / TintSeconds));
    glow->Set("_BaseColor", tint.WithAlpha(tint.a * share * share));
    DrawOver(*target.view, glow);
}

/// Finds out whether the target can be removed, and for what refund.
void RemovalTool::Judge() {
    const VaelWorld& world = *walker.world;
    Vec3 here = walker.Object().Position();
    Answer may = Answer::No(VaelLoc::T("Aim at a structure or belt to remove it"));
    std::string more, vehicles;
    if (known.belt) {
        may = world.belts.MayRemove(known.belt, here);
        name = VaelLoc::T("Conveyor belt");
        refund = world.belts.Refund(known.belt);
    } else if (const VaelDepotSnapshot* structure = world.structures.Find(known.structure)) {
        may = world.structures.MayRemove(known.structure, here);
        const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(structure->kind);
        name = definition ? VaelLoc::T(definition->displayName) : VaelLoc::T("structure");
        refund = world.structures.Refund(known.structure);
        if (world.vehicles.Worth(known.structure) > 0)
            vehicles = " " + std::string(VaelLoc::T("(ITS VEHICLES TOO)"));
        if (world.structures.HoldsAnything(known.structure))
            more = "  ·  " + std::string(VaelLoc::T("WHAT'S ON IT STAYS"));
    }
    ready = bool(may);
    hint = ready ? VaelLoc::F("REMOVE {0}  +{1} BACK", ToUpper(name, VaelLoc::Culture()),
                              WorldMoney::FormatMoney(refund)) +
                       vehicles + more
                 : may.Text();
}

void RemovalTool::ReadKeys() {
    if (!VaelInput::Use.Pressed() || !walker.viewCamera) return;
    Aim();
    if (!known.structure && !known.belt) return;
    if (refund >= Dear && Time::Unscaled() < removed + DoubleClickSeconds) return;
    Vec3 here = walker.Object().Position();
    PlayerId player = walker.UpgradePlayer();
    Answer done = known.belt ? walker.world->belts.Remove(player, known.belt, here)
                             : walker.world->structures.Remove(player, known.structure, here);
    looked = 0;
    UiKit::Sounds()(done ? VaelSound::StructureOut : VaelSound::UiError, 1);
    if (done) {
        removed = Time::Unscaled();
        if (auto* tool = walker.Object().Get<VaelBrush>()) tool->BuildToolKick();
    }
    if (auto* tool = walker.Object().Get<VaelDepotBuilder>(); tool && done)
        tool->Report(VaelLoc::F("{0} removed  ·  {1} back", name, WorldMoney::FormatMoney(refund)));
    else if (auto* prompts = walker.Object().Get<Prompts>(); prompts && !done.Text().empty())
        prompts->Notice(done.Text());
}
