#include "play/building/tool/VaelDepotBuilder.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Mouse.h"
#include "play/building/belts/BeltTool.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/robots/RobotSpec.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/crew/WorldCrew.h"

#include <utility>

namespace {

constexpr double ReportSeconds = 2.5;
constexpr float NextStepSeconds = 4, NoticeLinger = 0.5f;

/// Returns the build menu's card for a kind, or one with only a name if the menu doesn't offer that kind.
BuildCard CardOf(int kind) {
    for (BuildCard& card : BuildCard::All()) {
        if (card.kind == kind) return std::move(card);
    }
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(kind);
    return {.kind = kind, .name = definition ? definition->displayName : ""};
}

bool PickPressed() {
    const Mouse* mouse = VaelInput::PlayMouse();
    return mouse && mouse->middle.Pressed();
}

} // namespace

VaelDepotBuilder::VaelDepotBuilder() {
    takes = Share::Hands;
    closedBy = nullptr;
    shade = 0;
}
VaelDepotBuilder::~VaelDepotBuilder() = default;

void VaelDepotBuilder::OnCreated() {
    walker = Object().Get<VaelWalker>();
    placing = std::make_unique<PlacingTool>(*walker);
    belts = std::make_unique<BeltTool>(*walker);
    removing = std::make_unique<RemovalTool>(*walker);
}

void VaelDepotBuilder::OnStart() {
    if (!walker->world) return;
    walker->world->structures.Changed.Add(this, &VaelDepotBuilder::StepOnto);
    walker->world->crew.Refused.Add(this, &VaelDepotBuilder::Withdraw);
}

bool VaelDepotBuilder::HoldsTool() const {
    auto* belt = Object().Get<VaelToolbelt>();
    ToolPtr tool = belt ? belt->SelectedTool() : nullptr;
    return tool && tool->buildTool && !walker->handsFilledBy;
}

bool VaelDepotBuilder::Lasts() { return HoldsTool() && walker->IsFirstPersonView() && !walker->Mounted(); }

// What the player does with the tool

bool VaelDepotBuilder::Begin(Mode wanted) {
    mode = wanted;
    reportUntil = 0;
    Open();
    return true;
}

void VaelDepotBuilder::EndModes() {
    placing->End();
    belts->End();
    ready = false;
}

bool VaelDepotBuilder::Place(int kind) {
    if (kind == structure::Belt) return LayBelts();
    if (!HoldsTool() || !placing->Begin(kind)) return false;
    if (card.kind != kind) card = CardOf(kind);
    belts->End();
    return Begin(Mode::Placing);
}

bool VaelDepotBuilder::TakeDown() {
    if (!HoldsTool()) return false;
    EndModes();
    removing->Begin();
    UiKit::Sounds()(VaelSound::ToolSwap, 1);
    return Begin(Mode::Removing);
}

bool VaelDepotBuilder::LayBelts() {
    if (!HoldsTool() || !belts->Begin()) return false;
    if (card.kind != structure::Belt) card = CardOf(structure::Belt);
    placing->End();
    return Begin(Mode::Belts);
}

bool VaelDepotBuilder::PickAimed() {
    RemovalTool::Target aimed = RemovalTool::LookAt(*walker);
    const VaelDepotSnapshot* structure = walker->world->structures.Find(aimed.structure);
    bool picked = aimed.belt ? mode == Mode::Belts || LayBelts() : structure && Place(structure->kind);
    if (!picked) UiKit::Sounds()(VaelSound::UiError, 1);
    return picked;
}

void VaelDepotBuilder::Update() {
    bool holds = HoldsTool(), rode = std::exchange(rides, walker->Mounted());
    VaelInput::SetBuildToolInHand(holds && !rides);
    // The press that got the player out of a vehicle does nothing else.
    if (!holds || rode || IsOpen() || !walker->MayReach() || PressUsed()) return;
    if (VaelInput::Secondary.Pressed() || VaelInput::BuildMenu.KeyPressed())
        MenuAsked();
    else if (VaelInput::Remove.Pressed())
        TakeDown();
    else if (VaelInput::Belts.Pressed())
        LayBelts();
    else if (PickPressed() && walker->viewCamera)
        PickAimed();
}

void VaelDepotBuilder::ReadKeys() {
    if (auto* belt = Object().Get<VaelToolbelt>(); belt && belt->SelectByKey()) return Close();
    if (VaelInput::Secondary.Pressed()) {
        if (mode != Mode::Belts || !belts->Back()) Close();
        return;
    }
    if (VaelInput::BuildMenu.Pressed()) return MenuAsked();
    if (VaelInput::Remove.Pressed()) return mode == Mode::Removing ? Close() : void(TakeDown());
    if (VaelInput::Belts.Pressed()) return mode == Mode::Belts ? Close() : void(LayBelts());
    if (PickPressed() && walker->viewCamera) return void(PickAimed());
    switch (mode) {
    case Mode::Placing:
        return placing->ReadKeys();
    case Mode::Belts:
        return belts->ReadKeys();
    case Mode::Removing:
        return removing->ReadKeys();
    }
}

// What the player sees, and where they stand

VaelWorkshopKit::Hints VaelDepotBuilder::Keys() const {
    return mode == Mode::Belts ? belts->Keys() : mode == Mode::Removing ? removing->Keys() : placing->Keys();
}

bool VaelDepotBuilder::TakesHeight() const {
    return mode == Mode::Belts || (mode == Mode::Placing && placing->TakesHeight());
}

std::optional<Colour> VaelDepotBuilder::Crosshair() const {
    if (!IsOpen() || mode != Mode::Removing || walker->UIBlocked()) return {};
    return Colour{1, 0.55f, 0.5f, 0.9f};
}

VaelDepotBuilder::Line VaelDepotBuilder::Says() const {
    return Time::Unscaled() < reportUntil ? Line{report, Tone::Done} : Line{hint, tone};
}

void VaelDepotBuilder::Report(std::string_view done) {
    report = done;
    reportUntil = Time::Unscaled() + ReportSeconds;
}

void VaelDepotBuilder::Withdraw(uint32_t) { reportUntil = nextStepUntil = 0; }

void VaelDepotBuilder::Animate() {
    if (!IsOpen() || !walker->viewCamera || Topmost() != this) return placing->Hide();
    if (mode == Mode::Belts) {
        belts->Aim();
        hint = belts->Hint();
        ready = belts->Ready();
        tone = belts->Guides() ? Tone::Guide : ready ? Tone::Ready : Tone::Refused;
        if (Time::Unscaled() < nextStepUntil) Object().Get<Prompts>()->Notice(nextStep, NoticeLinger);
    } else if (mode == Mode::Removing) {
        removing->Aim();
        hint = removing->Hint();
        ready = removing->Ready();
        tone = ready ? Tone::Ready : removing->HasTarget() ? Tone::Refused : Tone::Guide;
    } else {
        placing->Aim();
        hint = placing->Hint();
        ready = placing->Ready();
        tone = ready ? Tone::Ready : Tone::Refused;
        const VaelDepotBuildDefinition* built = BuildCatalogue::Find(placing->JustBuilt());
        if (built && !built->module) { // a new machine needs its belts next
            const RobotSpec* robot = RobotSpec::Of(placing->JustBuilt());
            // Robots that roam shoot their dust to a catcher, which sells it at once if it has no belt.
            bool beltless = (robot && robot->roams) || placing->JustBuilt() == structure::CapsuleCatcher;
            bool wants = !built->beltPorts.empty() && !beltless;
            if (!wants || !LayBelts()) return Close();
            nextStep = VaelLoc::F("{0} built  ·  draw its belts, or {1} to put the belt away",
                                  VaelLoc::T(built->displayName), VaelInput::Secondary.InWords());
            nextStepUntil = Time::Unscaled() + NextStepSeconds;
        }
    }
}

/// Lifts the player onto a foundation that has been built where they stand.
void VaelDepotBuilder::StepOnto(const VaelDepotSnapshot* before, const VaelDepotSnapshot* built) {
    if (before || !built || walker->Mounted()) return;
    const BuiltPiece* piece = walker->world->structures.Base().Find(built->id);
    if (!piece || !piece->module || !piece->module->worldSquare) return;
    // Metres from the player's middle down to their feet, from the deck up to the feet afterwards, and from
    // the foundation's origin down to the lowest feet that are lifted.
    constexpr float Feet = 1, Above = 0.08f, Deepest = 2;
    Vec3 local = piece->Placed().ToLocal(walker->Object().Position() - walker->Up() * Feet);
    if (!piece->module->Contains({local.x, local.z})) return;
    float top = piece->module->SurfaceHeight({local.x, local.z});
    if (local.y < -Deepest || local.y > top + 0.05f) return;
    local.y = top + Above + Feet;
    walker->Teleport(DVec3(piece->Placed().ToWorld(local)), false);
}
