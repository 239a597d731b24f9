#include "play/building/tool/VaelDepotBuilder.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/ModelMarks.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/building/belts/BeltSnap.h"
#include "play/building/belts/BeltTool.h"
#include "play/building/tool/RecentBuilds.h"
#include "play/building/views/VaelDepotConstruction.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "services/audio/VaelSound.h"
#include "services/text/VaelLoc.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/building/WorldStructures.h"
#include "world/economy/WorldMoney.h"

using Pad = VaelInput::PadButton;

namespace {

constexpr float TurnStep = 15, SquareTurn = 90; // degrees a notch
constexpr float LiftStep = 0.25f, Lowest = -1, Highest = 12;
constexpr float Ahead = 8;      // metres, when he looks at nothing
constexpr float Slack = 0.025f; // metres by which players and things may reach into a piece
constexpr float FarReach = 18;
constexpr float Still = 0.005f;    // metres by which his aim may tremble
constexpr double LookEvery = 0.25; // seconds after which the same place is checked again
constexpr Colour Fits{0.12f, 0.64f, 1, 0.28f}, Blocked{1, 0.18f, 0.2f, 0.3f};
constexpr Colour Possible{0.45f, 0.83f, 1, 1}, Impossible{1, 0.5f, 0.5f, 1};

} // namespace

VaelDepotBuilder::VaelDepotBuilder() { takes = Share::Hands, closedBy = nullptr, shade = 0; }
VaelDepotBuilder::~VaelDepotBuilder() = default;

void VaelDepotBuilder::OnCreated() {
    walker = Object().Get<VaelWalker>();
    belts = std::make_unique<BeltTool>(*walker);
    snap = std::make_unique<BeltSnap>(*walker);
}

bool VaelDepotBuilder::HoldsTool() const {
    auto* belt = Object().Get<VaelToolbelt>();
    ToolPtr tool = belt ? belt->SelectedTool() : nullptr;
    return tool && tool->buildTool;
}

bool VaelDepotBuilder::Lasts() { return HoldsTool() && walker->IsFirstPersonView() && !walker->Mounted(); }

bool VaelDepotBuilder::Place(int wanted) {
    if (wanted == structure::Belt) return LayBelts();
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(wanted);
    if (!definition || definition->modelTemplate.empty() || !HoldsTool()) return false;
    if (kind != wanted) yaw = 180, lift = 0, turn = 0;
    kind = wanted;
    mode = Mode::Placing, looked = 0, belts->End();
    Open();
    return true;
}

void VaelDepotBuilder::TakeDown() {
    mode = Mode::Removing;
    if (ghost) ghost->Destroy();
    ghost = nullptr, plan.reset(), ready = false, belts->End();
    if (HoldsTool()) Open();
}

bool VaelDepotBuilder::LayBelts() {
    if (!HoldsTool() || !belts->Begin()) return false;
    if (ghost) ghost->Destroy();
    ghost = nullptr, plan.reset(), ready = false;
    mode = Mode::Belts;
    Open();
    return true;
}

void VaelDepotBuilder::Update() {
    bool holds = HoldsTool();
    VaelInput::SetBuildToolInHand(holds && !walker->Mounted());
    if (!holds || IsOpen() || !walker->MayReach() || PressUsed()) return;
    if (VaelInput::Secondary.Pressed() || VaelInput::BuildMenu.KeyPressed())
        MenuAsked();
    else if (VaelInput::Remove.Pressed())
        TakeDown();
    else if (VaelInput::Belts.Pressed())
        LayBelts();
}

void VaelDepotBuilder::Build() {
    VaelWorkshopKit kit;
    text = kit.Text(Stage(), "", 360, 792, 1200, 40, 24, VaelWorkshopKit::Cream(), nullptr, AlignX::Centre,
                    AlignY::Middle);
    kit.KeyRow(
        Stage(),
        [this]() -> VaelWorkshopKit::Hints {
            auto pick = [](const char* keys, Pad pad) {
                return VaelInput::UsingGamepad() ? VaelInput::P(pad) : std::string(VaelLoc::T(keys));
            };
            if (mode == Mode::Belts) return belts->Keys();
            if (mode == Mode::Removing)
                return {{{VaelInput::Use.Label()}, VaelLoc::T("Remove")},
                        {{VaelInput::Secondary.Label()}, VaelLoc::T("Done")}};
            return {{{VaelInput::Use.Label()}, VaelLoc::T("Place")},
                    {{pick("WHEEL", Pad::RB)}, VaelLoc::T("Rotate")},
                    {{pick("F", Pad::Right)}, VaelLoc::T("Free place")},
                    {{VaelInput::BuildMenu.Label()}, VaelLoc::T("Build menu")},
                    {{VaelInput::Remove.Label()}, VaelLoc::T("Remove mode")},
                    {{VaelInput::Secondary.Label()}, VaelLoc::T("Unselect")}};
        },
        870); // above the belt
}

void VaelDepotBuilder::OnClosed() {
    if (ghost) ghost->Destroy();
    ghost = nullptr, ghostKey.clear(), plan.reset(), ready = false;
    belts->End();
}

void VaelDepotBuilder::ReadKeys() {
    if (VaelInput::Secondary.Pressed()) {
        if (mode != Mode::Belts || !belts->Back()) Close();
        return;
    }
    if (VaelInput::BuildMenu.Pressed()) return MenuAsked();
    if (VaelInput::Remove.Pressed()) return mode == Mode::Removing ? Close() : TakeDown();
    if (VaelInput::Belts.Pressed()) return mode == Mode::Belts ? Close() : void(LayBelts());
    if (mode == Mode::Belts) return belts->ReadKeys();
    if (mode == Mode::Placing) ReadTurns();
    if (VaelInput::Use.Pressed()) Act();
}

void VaelDepotBuilder::ReadTurns() {
    const Keyboard* keys = VaelInput::PlayKeyboard();
    if ((keys && keys->Pressed(Key::F)) || VaelInput::Pressed(Pad::Right)) free = !free, looked = 0;
    float wheel = VaelInput::Wheel();
    float raise = float(VaelInput::Pressed(Pad::Up)) - float(VaelInput::Pressed(Pad::Down));
    if (keys && keys->Held(Key::LeftCtrl)) std::swap(wheel, raise);
    if (raise != 0) lift = Clamp(lift + std::copysign(LiftStep, raise), Lowest, Highest);
    if (wheel != 0) {
        const auto& module = BuildCatalogue::Find(kind)->module;
        bool snaps = plan && plan->free && plan->snapped, square = !free && module && module->worldSquare;
        if (snap->Joins())
            snap->Turn(wheel > 0 ? 1 : -1);
        else if (snaps)
            turn += wheel > 0 ? 1 : -1;
        else
            yaw = FloorMod(yaw + std::copysign(square ? SquareTurn : TurnStep, wheel), 360.0f);
    }
    if (raise != 0 || wheel != 0) looked = 0;
}

void VaelDepotBuilder::Animate() {
    bool aims = IsOpen() && walker->viewCamera && Topmost() == this;
    if (!aims || mode != Mode::Placing) snap->Release();
    if (!aims) {
        if (ghost) ghost->SetActive(false);
        return;
    }
    if (mode == Mode::Belts) {
        belts->Aim();
        hint = belts->Hint(), ready = belts->Ready();
        if (text) text->SetText(hint), text->SetColour(belts->Colour());
        return;
    }
    Aim();
    if (text) text->SetText(hint), text->SetColour(ready ? Possible : Impossible);
}

/// Finds out what his press would do.
void VaelDepotBuilder::Aim() {
    WorldStructures& structures = walker->world->structures;
    const SceneObject& eyes = walker->viewCamera->Object();
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(kind);
    float reach = mode == Mode::Placing && definition ? definition->reach : FarReach;
    RayHit hit;
    bool met = RayCast(eyes.ExactPosition(), eyes.ForwardAxis(), reach, hit);
    StructureId target = met ? StructureMark::Of(hit.collider->Object()) : StructureId();
    if (mode == Mode::Removing) {
        Answer may = structures.MayRemove(target, eyes.Position());
        ready = bool(may), aimed = target;
        hint = may.Text();
        if (!ready) return;
        const VaelDepotSnapshot& structure = *structures.Find(target);
        hint = VaelLoc::F("REMOVE {0}  +{1}",
                          VaelLoc::T(std::string_view(BuildCatalogue::Find(structure.kind)->displayName)),
                          WorldMoney::FormatMoney(structures.Refund(target)));
        auto* construction = walker->world->Object().Get<VaelDepotConstruction>();
        if (!glow) glow = std::make_shared<Material>("Vael/RemoveHighlight");
        if (SceneObject* view = construction ? construction->ViewOf(target) : nullptr) DrawOver(*view, glow);
        return;
    }
    Vec3 aim = met ? hit.point : eyes.Position() + eyes.ForwardAxis() * Ahead;
    bool machine = definition && !definition->module && !definition->conveyorPorts.empty();
    if (machine) snap->Show(kind, ready);
    if (Distance(aim, lookedAt) < Still && Time::Unscaled() < looked + LookEvery) return;
    looked = Time::Unscaled(), lookedAt = aim;
    bool joins = machine && !free && snap->Find(kind, aim);
    if (!joins) snap->Release();
    if (joins)
        plan = snap->Machine();
    else
        plan = structures.Plan({.kind = kind,
                                .aim = aim,
                                .yaw = yaw,
                                .target = target.value,
                                .free = free,
                                .lift = lift,
                                .turn = turn});
    if (!plan) return Close();
    Answer site = joins ? snap->Check() : Answer::Yes();
    if (site) site = structures.CheckSite(*plan);
    if (site && InTheWay()) site = Answer::No(VaelLoc::T("Blocked by a player or object"));
    if (site && walker->world->money.Balance() < definition->priceDollars)
        site = Answer::No(VaelLoc::T("Not enough money"));
    ready = bool(site);
    hint = ready ? VaelLoc::F("PLACE  {0}", WorldMoney::FormatMoney(definition->priceDollars)) : site.Text();
    if (joins) hint += "  ·  " + plan->hint + snap->More();
    Preview();
}

/// Players and vehicles. Who stands where a foundation comes is lifted onto it.
bool VaelDepotBuilder::InTheWay() const {
    const VaelDepotBuildDefinition& definition = *BuildCatalogue::Find(kind);
    const VaelFoundationModule* module = plan->module ? plan->module.get() : definition.module.get();
    if (module && module->worldSquare && !plan->free) return false;
    Vec2 half = definition.halfFootprint;
    Vec3 centre = module ? module->boundsCenter : Vec3(0, definition.height / 2 + definition.floorOffset, 0),
         size = module ? module->boundsSize : Vec3(2 * half.x, definition.height, 2 * half.y);
    auto box = QueryShape::Box(DVec3(plan->position + plan->rotation * centre),
                               glm::max(size * 0.5f - Slack, Vec3(0.01f)), plan->rotation);
    return Overlaps(box, {.layers = ~0u}, [](const Collider& collider) {
        return collider.Object().InParents<Body>() && !StructureMark::Of(collider.Object());
    });
}

void VaelDepotBuilder::Preview() {
    auto* construction = walker->world->Object().Get<VaelDepotConstruction>();
    if (!construction) return;
    PieceModels::Piece piece{plan->kind, 0, plan->module ? plan->module : BuildCatalogue::Find(kind)->module};
    if (std::string key = PieceModels::KeyOf(piece); !ghost || key != ghostKey) {
        if (ghost) ghost->Destroy();
        if (!hologram) hologram = std::make_shared<Material>("Vael/Hologram");
        ghost = construction->models.CreateGhost(piece, hologram);
        ghostKey = key;
    }
    if (!ghost) return;
    hologram->Set("_BaseColor", ready ? Fits : Blocked);
    ghost->SetPose(DVec3(plan->position), plan->rotation);
    ghost->SetActive(true);
}

void VaelDepotBuilder::Act() {
    WorldStructures& structures = walker->world->structures;
    Vec3 here = walker->Object().Position();
    PlayerId player = walker->UpgradePlayer();
    Answer done = Answer::No(hint);
    if (mode == Mode::Removing)
        done = structures.Remove(player, aimed, here);
    else if (plan && ready)
        done = snap->Joins() ? snap->Build(player, here) : structures.Build(player, *plan, here);
    if (done && mode == Mode::Placing) RecentBuilds::Note(kind);
    UiKit::Sounds()(done ? VaelSound::Purchase : VaelSound::UiError, 1);
    if (done && mode == Mode::Placing) StepOnto(*plan);
    if (auto* prompts = Object().Get<Prompts>(); prompts && !done.Text().empty())
        prompts->Notice(done.Text());
    looked = 0;
    if (done && mode == Mode::Placing && !BuildCatalogue::Find(kind)->conveyorPorts.empty())
        LayBelts(); // now it wants them
}

/// Nobody is left inside a foundation.
void VaelDepotBuilder::StepOnto(const StructurePlan& built) {
    if (!built.module || !built.module->Deck()) return;
    constexpr float Feet = 1, Above = 0.08f; // metres below his middle; over the deck
    Vec3 local = built.Placed().ToLocal(walker->Object().Position() - walker->Up() * Feet);
    float top =
        built.module->Contains({local.x, local.z}) ? built.module->SurfaceHeight({local.x, local.z}) : -1e9f;
    if (local.y < top - 2.5f || local.y > top + 0.05f) return;
    local.y = top + Above + Feet;
    walker->Teleport(DVec3(built.Placed().ToWorld(local)), false);
}
