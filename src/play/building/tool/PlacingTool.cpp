#include "play/building/tool/PlacingTool.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/ModelMarks.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/building/belts/BeltSnap.h"
#include "play/building/tool/RecentBuilds.h"
#include "play/building/views/VaelDepotConstruction.h"
#include "play/culling/VaelCollectorInteriorGrade.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/rocks/VaelSurfaceScatter.h"
#include "play/tools/hand/VaelBrush.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "rules/building/FoundationPiers.h"
#include "rules/building/FoundationStyles.h"
#include "rules/building/FreePlanner.h"
#include "rules/building/PieceOverlap.h"
#include "rules/building/StructureKinds.h"
#include "rules/numbers/Layers.h"
#include "services/audio/VaelSound.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/building/WorldStructures.h"
#include "world/conveyors/BeltMark.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"

#include <algorithm>

using Pad = VaelInput::PadButton;

namespace {

// Degrees by which a notch of the wheel turns a piece: usually, while Shift is held, and on the grid of
// squares.
constexpr float TurnStep = 15, FineTurnStep = 5, SquareTurn = 90;
constexpr float LiftStep = 0.25f, FineLiftStep = 0.05f, Lowest = -1, Highest = 12;
constexpr float EyesAboveFloor = 2.5f; // metres below the player's eyes in which to look for a floor
constexpr float FeetBelow = 1;         // metres from the player's middle down to their feet
constexpr float Ahead = 8;             // metres from the player's eyes to the aim, if nothing is within reach
// The space through which vehicles leave a garage: its middle, and half its size.
constexpr Vec3 BeforeGarage(4.85f, 1.6f, -8.4f), GarageWay(1.8f, 1.1f, 2.5f);
constexpr float BesidePiece = 0.6f; // metres from a piece's side to the middle of a player beside it
constexpr float Slack = 0.025f;     // metres by which other things may reach into a piece
constexpr float Still = 0.005f; // metres; smaller movements of the player's aim don't change the plan at once
constexpr float SamePlace = 0.02f; // metres between two places that count as the same
constexpr double LookEvery = 0.25; // seconds after which the same place is checked again
constexpr double DustEvery = 0.5;
constexpr double AdmireSeconds = 1.5; // before the preview offers another piece on top of the new one
// Milliseconds for the dust check, in its first frame and in each later one.
constexpr double FirstSlice = 3, Slice = 1.5;
constexpr Colour Fits{0.12f, 0.64f, 1, 0.28f}, Blocked{1, 0.18f, 0.2f, 0.3f};
// For which the preview keeps its colour at least. Where a large piece only just fits, an unsteady hand would
// otherwise make it flash in red, which can cause epileptic seizures.
constexpr double TintSeconds = 0.3;

} // namespace

PlacingTool::PlacingTool(VaelWalker& walker) : walker(walker), snap(std::make_unique<BeltSnap>(walker)) {}
PlacingTool::~PlacingTool() = default;

bool PlacingTool::Begin(int wanted) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(wanted);
    if (!definition || definition->modelTemplate.empty()) return false;
    if (kind != wanted) {
        yaw = definition->module ? 180 : FacingPlayer();
        lift = 0;
        turn = 0;
        turned = 0;
    }
    if (!definition->module) turn = 0; // else each machine of a row would be turned further than the last
    kind = wanted;
    looked = 0;
    builtAt = Vec3(0);
    return true;
}

/// The yaw of a direction, rounded to quarter turns of the grid.
float PlacingTool::YawOf(Vec3 up, Vec3 ahead) const {
    Vec3 way = Inverse(walker.world->ground.squares.Upright(up)) * ahead;
    return FloorMod(RoundHalfEven(std::atan2(way.x, way.z) * RadiansToDegrees / SquareTurn) * SquareTurn,
                    360.0f);
}

/// The yaw at which a piece's −z side faces the player. Quarter turns keep machines in line with each other
/// and with the home station.
float PlacingTool::FacingPlayer() const { return YawOf(walker.Up(), walker.Heading()); }

void PlacingTool::End() {
    if (ghost) ghost->Destroy();
    ghost = nullptr;
    ghostKey.clear();
    plan.reset();
    dust.reset();
    ready = pressed = false;
    snap->Release();
}

void PlacingTool::Hide() {
    if (ghost) ghost->SetActive(false);
    snap->Release();
}

VaelWorkshopKit::Hints PlacingTool::CommonKeys() {
    using Names = std::vector<std::string>;
    bool pad = VaelInput::UsingGamepad();
    std::string wheel(VaelLoc::T("WHEEL")), control(VaelLoc::T("CTRL"));
    return {{{VaelInput::Use.Label()}, VaelLoc::T("Place")},
            {pad ? Names{VaelInput::P(Pad::LB), VaelInput::P(Pad::RB)} : Names{wheel}, VaelLoc::T("Rotate")},
            {pad ? Names{VaelInput::P(Pad::Up), VaelInput::P(Pad::Down)} : Names{control, wheel},
             VaelLoc::T("Height")}};
}

/// Whether the player can choose the height. Machines stand on what is below them, and so do foundations
/// unless they are placed freely.
bool PlacingTool::TakesHeight() const {
    const VaelFoundationModule* module = BuildCatalogue::Find(kind)->module.get();
    return FreePlanner::MayStandFree(module) || (free && module && module->worldSquare);
}

VaelWorkshopKit::Hints PlacingTool::Keys() const {
    VaelWorkshopKit::Hints keys = CommonKeys();
    if (!TakesHeight()) keys.pop_back();
    bool pad = VaelInput::UsingGamepad();
    keys.push_back({{pad ? VaelInput::P(Pad::Right) : std::string("F")}, VaelLoc::T("Free place")});
    if (!pad)
        // Gamepads have no button for belts.
        keys.push_back({{VaelInput::Belts.Label()}, VaelLoc::T("Belts")});
    keys.push_back({{VaelInput::BuildMenu.Label()}, VaelLoc::T("Build menu")});
    keys.push_back({{VaelInput::Remove.Label()}, VaelLoc::T("Remove mode")});
    keys.push_back({{VaelInput::Secondary.Label()}, VaelLoc::T("Unselect")});
    return keys;
}

void PlacingTool::ReadKeys() {
    ReadTurns();
    if (VaelInput::Use.Pressed()) pressed = true;
}

void PlacingTool::ReadTurns() {
    const Keyboard* keys = VaelInput::PlayKeyboard();
    bool fine = (keys && keys->ShiftHeld()) || VaelInput::Held(Pad::LS), before = free != freeHeld;
    if ((keys && keys->Pressed(Key::F)) || VaelInput::Pressed(Pad::Right)) {
        free = !free;
        UiKit::Sounds()(VaelSound::UiClick, 0.6f);
    }
    freeHeld = keys && keys->AltHeld();
    float wheel = VaelInput::Wheel();
    float raise = float(VaelInput::Pressed(Pad::Up)) - float(VaelInput::Pressed(Pad::Down));
    if (keys && keys->CtrlHeld()) std::swap(wheel, raise);
    if (raise != 0)
        lift = Clamp(lift + std::copysign(fine ? FineLiftStep : LiftStep, raise), Lowest, Highest);
    if (wheel != 0) {
        const auto& module = BuildCatalogue::Find(kind)->module;
        bool snaps = plan && plan->snapped && (plan->free || !module);
        bool square = free == freeHeld && module && module->worldSquare;
        // Each notch turns the piece as the player sees it, which may already be turned to suit its
        // neighbours.
        if (square && plan && plan->kind == kind && !plan->free && !plan->support)
            yaw = YawOf(Normalize(plan->position), plan->rotation * Forward);
        if (snap->Joins()) {
            snap->Turn(wheel > 0 ? 1 : -1);
        } else if (snaps) {
            turn += wheel > 0 ? 1 : -1;
        } else {
            yaw = FloorMod(yaw + std::copysign(square ? SquareTurn
                                               : fine ? FineTurnStep
                                                      : TurnStep,
                                               wheel),
                           360.0f);
            turned = wheel > 0 ? 1 : -1;
        }
    }
    if (raise != 0 || wheel != 0 || before != (free != freeHeld)) looked = 0;
}

void PlacingTool::Aim() {
    built = 0;
    const SceneObject& eyes = walker.viewCamera->Object();
    const VaelDepotBuildDefinition& definition = *BuildCatalogue::Find(kind);
    RayHit hit;
    bool met = RayCast(eyes.ExactPosition(), eyes.ForwardAxis(), definition.reach, hit);
    Vec3 aim = met ? hit.point : eyes.Position() + eyes.ForwardAxis() * Ahead;
    if (!definition.module && !definition.beltPorts.empty()) snap->Show(kind, ready);
    if (Distance(aim, lookedAt) >= Still || Time::Unscaled() >= looked + LookEvery) {
        looked = Time::Unscaled();
        lookedAt = aim;
        StructureId target = met ? StructureMark::Of(hit.collider->Object()) : StructureId();
        if (!target && definition.module && definition.module->BuildingPart()) target = Underfoot();
        MakePlan(aim, target);
        if (plan && (met ? site && HiddenBelow(target) : !SeenBeyondReach()))
            site =
                Answer::No(VaelLoc::F("Aim at clear ground or a foundation within {0} m", definition.reach));
    }
    if (!plan) return;
    CheckDust();
    Judge();
    Preview();
    if (pressed) Press();
}

/// Returns the structure on which the player stands, or none. Walls and other parts of buildings are planned
/// on it while the player aims at no structure.
StructureId PlacingTool::Underfoot() const {
    RayHit floor;
    bool stands = RayCast(walker.viewCamera->Object().ExactPosition(), -walker.Up(), EyesAboveFloor, floor,
                          {.layers = 1});
    return stands ? StructureMark::Of(floor.collider->Object()) : StructureId();
}

/// Whether the plan can be used although the player aims at nothing within reach. Machines and free pieces
/// must rest on a structure or have snapped to something. Garages and foundations may stand away from where
/// the player aims, so they only have to be in view.
bool PlacingTool::SeenBeyondReach() const {
    const VaelFoundationModule* module = BuildCatalogue::Find(kind)->module.get();
    if (plan->support) return true;
    if (kind != structure::Garage) {
        if (plan->free || !module) return plan->snapped;
        if (!module->worldSquare) return true; // if it doesn't fit anywhere, `site` already says why
    }
    Vec3 at = walker.viewCamera->WorldToView(DVec3(plan->position));
    return at.z > 0 && std::max(std::abs(at.x - 0.5f), std::abs(at.y - 0.5f)) < 0.5f;
}

/// Whether a machine would stand on the ground below the roof or catwalk at which the player looks, where
/// they couldn't see it.
bool PlacingTool::HiddenBelow(StructureId target) const {
    auto carriesNoMachine = [&](StructureId id) {
        const BuiltPiece* piece = walker.world->structures.Base().Find(id);
        return piece && piece->module && !piece->module->Deck();
    };
    const VaelDepotBuildDefinition& machine = *BuildCatalogue::Find(kind);
    if (machine.module || plan->support || !carriesNoMachine(target)) return false;
    Vec3 eyes = walker.viewCamera->Object().Position();
    Vec3 way = plan->Placed().ToWorld({0, machine.height / 2, 0}) - eyes;
    RayHit between;
    return RayCast(DVec3(eyes), Normalize(way), Length(way), between) &&
           carriesNoMachine(StructureMark::Of(between.collider->Object()));
}

/// Metres from the player's feet up to the top of a foundation that is planned on the ground's grid, if that
/// is above their eyes, where they may not see it; else 0.
float PlacingTool::Overhead() const {
    const VaelFoundationModule* module = BuildCatalogue::Find(kind)->module.get();
    if (plan->free || plan->support || !module || !module->worldSquare) return 0;
    Vec3 deck = plan->Placed().ToWorld({0, plan->module->high, 0});
    bool above = Length(deck) > Length(walker.viewCamera->Object().Position());
    return above ? Length(deck) - Length(walker.Object().Position()) + FeetBelow : 0;
}

void PlacingTool::MakePlan(Vec3 aim, StructureId target) {
    const VaelDepotBuildDefinition& definition = *BuildCatalogue::Find(kind);
    bool loose = free != freeHeld;
    bool joins = !definition.module && !definition.beltPorts.empty() && !loose && snap->Find(kind, aim);
    if (!joins) snap->Release();
    WorldStructures& structures = walker.world->structures;
    std::optional<StructurePlan> before = site ? std::move(plan) : std::nullopt;
    if (joins) {
        plan = snap->Machine();
    } else {
        StructurePlanner::Wish wish{.kind = kind,
                                    .aim = aim,
                                    .eyes = walker.viewCamera->Object().Position(),
                                    .yaw = yaw,
                                    .turned = turned,
                                    .target = target,
                                    .free = loose,
                                    .lift = lift,
                                    .turn = turn};
        plan = structures.Plan(wish);
        if (Vec3 away = OffThePlayer(); away != Vec3(0)) {
            wish.aim += away;
            plan = structures.Plan(wish);
        }
        if (auto beyond = plan && !plan->snapped && !loose ? BeyondCatwalk() : std::nullopt) {
            wish.aim = *beyond;
            wish.target = Underfoot();
            auto next = structures.Plan(wish);
            if (next && next->snapped && structures.CheckSite(*next)) plan = std::move(next);
        }
    }
    if (!plan) return;
    raised = structures.Raised({.kind = kind,
                                .position = plan->position,
                                .placedPose = true,
                                .rotation = plan->rotation,
                                .support = plan->support});
    // If a foundation has just been built here, perhaps by a crewmate, the player must see it before stacking
    // another one on it.
    bool square = definition.module && definition.module->worldSquare;
    if (before && square && !plan->free && plan->cell == before->cell && plan->support &&
        plan->support != before->support)
        Admire();
    site = joins ? snap->Check() : Answer::Yes();
    if (site) site = structures.CheckSite(*plan);
    if (site && structures.GroundInside(*plan))
        site = Answer::No(VaelLoc::T("The ground is too uneven here"));
    if (site) site = InTheWay();
}

/// Where a player who stands on a catwalk looks past the end ahead of them, at that end's height. What they
/// see there is the ground far below, but they mean to go on with the catwalk.
std::optional<Vec3> PlacingTool::BeyondCatwalk() const {
    auto isCatwalk = [](const VaelFoundationModule* module) {
        return module && module->shape == VaelFoundationModule::Shape::Catwalk && !module->CatwalkSupport();
    };
    if (!isCatwalk(BuildCatalogue::Module(kind))) return {};
    const BuiltPiece* floor = walker.world->structures.Base().Find(Underfoot());
    if (!floor || !isCatwalk(floor->module.get())) return {};
    const SceneObject& eyes = walker.viewCamera->Object();
    auto ahead = [&](Vec3 end) { return Dot(floor->rotation * end, walker.Heading()); };
    Vec3 end = floor->Placed().ToWorld(*std::ranges::max_element(floor->module->ports, {}, ahead));
    Vec3 way = eyes.ForwardAxis();
    float metres = Dot(end - eyes.Position(), walker.Up()) / Dot(way, walker.Up());
    if (!(metres > 0 && metres <= BuildCatalogue::Find(kind)->reach)) return {};
    return eyes.Position() + way * metres;
}

/// Returns how far to move a machine on the ground, so that the player is beside it and not inside. A garage
/// goes as far away as the player can reach, because from right beside it they couldn't see its edges; but
/// not indoors, where it would end up behind a wall.
Vec3 PlacingTool::OffThePlayer() const {
    const VaelDepotBuildDefinition& definition = *BuildCatalogue::Find(kind);
    if (!plan || definition.module || plan->support || plan->snapped) return Vec3(0);
    Quat toPiece = Inverse(plan->rotation);
    Vec3 player = toPiece * (walker.Object().Position() - plan->position), way = toPiece * walker.Heading();
    if (std::abs(player.y) > definition.height) return Vec3(0);
    Vec2 at(player.x, player.z), ahead(way.x, way.z);
    if (kind == structure::Garage) {
        DVec3 here = walker.Object().ExactPosition();
        if (VaelCollectorInteriorGrade::Inside(here) > 0 || VaelGarage::InHall(here)) return Vec3(0);
        Vec2 there = at + Normalize(ahead) * definition.reach;
        return plan->rotation * Vec3(there.x, 0, there.y);
    }
    Vec2 high = definition.halfFootprint + BesidePiece, low = -high;
    if (at.x <= low.x || at.x >= high.x || at.y <= low.y || at.y >= high.y) return Vec3(0);
    float metres = definition.reach;
    for (int i = 0; i < 2; i++) {
        if (std::abs(ahead[i]) > 0.01f)
            metres = std::min(metres, (at[i] - (ahead[i] > 0 ? low[i] : high[i])) / ahead[i]);
    }
    return walker.Heading() * metres;
}

/// Looks for dust below the piece, a little in each frame. The result comes a little later than the preview.
void PlacingTool::CheckDust() {
    if (!site) return;
    double now = Time::Unscaled();
    bool starts = !dust || !dust->IsFor(*plan) || (dust->Done() && now >= nextDust);
    if (starts) dust = std::make_unique<DustCheck>(*walker.world, *plan);
    if (!starts && dust->Done()) return;
    if (dust->Advance(starts ? FirstSlice : Slice)) {
        ground = dust->Result();
        nextDust = now + DustEvery;
    }
}

/// Whether an object is in the way of a piece, or of a pier. The player isn't in the way of a foundation,
/// since they are lifted onto it, nor of a catwalk beside which they stand; but they are in the way of piers.
/// Boulders are in the way of everything but piers.
PlacingTool::Hindrance PlacingTool::Hinders(const Collider& collider, const PlacedPiece& piece,
                                            bool pier) const {
    const SceneObject& thing = collider.Object();
    bool square = piece.module && piece.module->worldSquare;
    if (&thing == &walker.Object()) {
        bool beside = piece.module && piece.module->shape == VaelFoundationModule::Shape::Catwalk &&
                      !PieceOverlap::CatwalkHolds(piece, thing.Position());
        return {pier || (!beside && !square)};
    }
    bool structure = bool(StructureMark::Of(thing));
    // On this layer, only robots have a `StructureMark`: that of their dock.
    if (thing.Layer() == layer::NeverHit) return {structure && !square};
    if (structure || walker.world->ground.IsTerrainCollider(collider)) return {};
    const auto* rocks = walker.world->Object().Get<VaelSurfaceScatter>();
    if (rocks && rocks->IsBoulder(thing)) return {!pier, VaelLoc::N("Boulder")};
    if (BeltId laid = BeltMark::Of(thing)) return {!snap->Touches(laid), VaelLoc::N("Conveyor belt")};
    return {true};
}

Answer PlacingTool::InTheWay() const {
    const VaelDepotBuildDefinition& definition = *BuildCatalogue::Find(kind);
    const VaelFoundationModule* module = plan->module ? plan->module.get() : definition.module.get();
    Vec2 half = definition.halfFootprint;
    Vec3 centre = module ? module->boundsCenter : Vec3(0, definition.height / 2 + definition.floorOffset, 0),
         size = module ? module->boundsSize : Vec3(2 * half.x, definition.height, 2 * half.y);
    PlacedPiece piece{module, plan->position, plan->rotation};
    Hindrance met;
    auto meets = [&](const QueryShape& shape, QueryFilter filter, bool pier) {
        return Overlaps(shape, filter, [&](const Collider& collider) {
            met = Hinders(collider, piece, pier);
            return met.blocks;
        });
    };
    auto anyMeets = [&](const std::vector<PieceOverlap::Box>& boxes, bool piers) {
        return std::ranges::any_of(boxes, [&](const PieceOverlap::Box& box) {
            return meets(QueryShape::Box(DVec3(piece.ToWorld(box.centre)),
                                         glm::max(box.size * 0.5f - Slack, Vec3(0.01f)), piece.rotation),
                         {.layers = ~0u}, piers);
        });
    };
    bool blocked = anyMeets(PieceOverlap::BoxesOf(piece, {centre, size}), false) ||
                   (raised > 0 && anyMeets(PiersOf(module, plan->support), true));
    if (!blocked && kind == structure::Garage) // vehicles have to get out
        blocked = meets(
            QueryShape::Box(DVec3(plan->position + plan->rotation * BeforeGarage), GarageWay, plan->rotation),
            {}, false);
    if (!blocked) return site;
    return Answer::No(met.name ? VaelLoc::F("Blocked by {0}", VaelLoc::T(met.name))
                               : std::string(VaelLoc::T("Blocked by a player or object")));
}

void PlacingTool::Judge() {
    Decimal price = BuildCatalogue::Find(kind)->priceDollars;
    Answer answer = site ? ground : site;
    // A piece that joins a large one may be farther away than the place at which the player aims.
    if (answer) answer = WorldStructures::InReach(*plan, walker.Object().Position());
    if (answer && walker.world->money.Balance() < price) answer = Answer::No(VaelLoc::T("Not enough money"));
    ready = bool(answer);
    refusal = answer.Text();
    hint = ready ? VaelLoc::F("PLACE  {0}", WorldMoney::FormatMoney(price)) : refusal;
    if ((ready || snap->Joins()) && !plan->hint.empty()) hint += "  ·  " + plan->hint;
    if (snap->Joins())
        hint += snap->More();
    else if (ready && plan->free && !plan->snapped)
        hint += "  ·  " + VaelLoc::F("HEIGHT {0:0.00} m", lift);
    else if (float height = Overhead(); ready && height > 0)
        hint += "  ·  " + VaelLoc::F("HEIGHT {0:0.00} m", height);
    // The player still looks at the piece built last while the plan stays in the same place. A free piece
    // follows the player's aim, so it may move by half its width.
    Vec2 half = BuildCatalogue::Find(kind)->halfFootprint;
    float same = plan->free && !plan->snapped ? std::max(std::min(half.x, half.y), SamePlace) : SamePlace;
    if (Length(ProjectOnPlane(plan->position - builtAt, walker.Up())) > same) builtAt = Vec3(0);
    admires = builtAt != Vec3(0) && (!ready || Time::Unscaled() < admiresUntil);
    if (admires) hint.clear();
}

void PlacingTool::Preview() {
    auto* construction = walker.world->Object().Get<VaelDepotConstruction>();
    if (!construction) return;
    PieceModels::Piece piece{plan->kind, StyleFor(kind, walker.world->structures.FoundationStyle()),
                             plan->module ? plan->module : BuildCatalogue::Find(kind)->module, raised};
    if (std::string key = PieceModels::KeyOf(piece); !ghost || key != ghostKey) {
        if (ghost) ghost->Destroy();
        if (!hologram) {
            hologram = std::make_shared<Material>("Vael/Hologram");
            outside = std::make_shared<Material>("Vael/BuildPreviewDepth");
        }
        ghost = construction->models.CreateGhost(piece, hologram);
        ghostKey = key;
    }
    if (!ghost) return;
    if (fits != ready && Time::Unscaled() >= tinted + TintSeconds) {
        fits = ready;
        tinted = Time::Unscaled();
    }
    hologram->Set("_BaseColor", fits ? Fits : Blocked);
    ghost->SetPose(DVec3(plan->position), plan->rotation);
    ghost->SetLocalScale(PieceModels::ScaleOf(piece));
    // Indoors, the preview of a garage would fill the whole hall with red.
    bool shown = !admires && (kind != structure::Garage ||
                              VaelCollectorInteriorGrade::Inside(walker.Object().ExactPosition()) <= 0);
    ghost->SetActive(shown);
    if (!shown) return;
    DrawOver(*ghost, outside);
}

void PlacingTool::Admire() {
    builtAt = plan->position;
    admiresUntil = Time::Unscaled() + AdmireSeconds;
}

void PlacingTool::Press() {
    if (ready && !dust->Done()) return; // the piece is built as soon as the dust check is done
    pressed = false;
    if (admires) { // the player wants to build again, so the hint comes back
        builtAt = Vec3(0);
        // If another piece can't be built here, this press says why. If one can, this press only shows its
        // preview, and the next one builds it.
        bool saw = !ready;
        Judge();
        if (!saw) return;
    }
    WorldStructures& structures = walker.world->structures;
    PlayerId player = walker.UpgradePlayer();
    Vec3 here = walker.Object().Position();
    Answer done = Answer::No(refusal);
    if (ready)
        done = snap->Joins() ? snap->Build(player, here)
                             : structures.Build(player, *plan, here, nullptr, dust.get());
    looked = 0;
    UiKit::Sounds()(done ? VaelSound::Purchase : VaelSound::UiError, 1);
    if (auto* prompts = walker.Object().Get<Prompts>(); prompts && !done.Text().empty())
        prompts->Notice(done.Text());
    if (!done) return;
    built = kind;
    Admire();
    RecentBuilds::Note(kind);
    if (auto* tool = walker.Object().Get<VaelBrush>()) tool->BuildToolKick();
}
