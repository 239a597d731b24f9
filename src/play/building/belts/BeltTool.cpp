#include "play/building/belts/BeltTool.h"
#include "engine/core/Culture.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/building/tool/PlacingTool.h"
#include "play/building/tool/RecentBuilds.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/hand/VaelBrush.h"
#include "rules/building/StructureKinds.h"
#include "services/audio/VaelSound.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/building/WorldStructures.h"
#include "world/conveyors/BeltMark.h"
#include "world/economy/WorldMoney.h"

#include <algorithm>
#include <utility>

using Pad = VaelInput::PadButton;

namespace {

// Metres from the player: how far they can aim, and how far away ports are looked for.
constexpr float Reach = 30, PortReach = 32;
constexpr float LaneReach = 3; // metres from where the player looks to belts that a new one could run beside
constexpr double LookEvery = 0.2, CheckEvery = 0.1, RestSeconds = 0.15;
constexpr size_t MostSteps = 20, MostMarked = 24;
constexpr float StubLength = 1.4f;  // metres of belt shown where the player sets its first end
constexpr float LeavesStart = 1.5f; // metres from the first end; a free end nearer than that shows no error
constexpr float TurnStep = 15, FineTurn = 5, LiftStep = 0.25f, FineLift = 0.05f;
constexpr const char* Between = "  ·  ";

/// Whether two plans are the same belt, give or take `metres`.
bool Alike(const BeltPlan& a, const BeltPlan& b, float metres) {
    auto near = [&](Vec3 one, Vec3 other) { return Distance(one, other) < metres; };
    return near(a.start, b.start) && near(a.end, b.end) && near(a.startDirection, b.startDirection) &&
           near(a.endDirection, b.endDirection) && a.startStructure == b.startStructure &&
           a.endStructure == b.endStructure && a.startBelt == b.startBelt && a.endBelt == b.endBelt &&
           a.startAtStation == b.startAtStation && a.endAtStation == b.endAtStation;
}

void Play(VaelSound sound, float loudness = 1) { UiKit::Sounds()(sound, loudness); }

} // namespace

bool BeltTool::Begin() {
    kit = VaelConveyorKit::Load();
    if (!kit) return false;
    const WorldBelts& laid = walker.world->belts;
    aim.emplace(*kit, [&laid](Vec3 point, Vec3) { return laid.BeltGround(point); });
    marks.emplace(laid);
    Forget();
    return true;
}

void BeltTool::End() {
    aim.reset();
    marks.reset();
    steps.clear();
    ports.clear();
}

void BeltTool::Forget() {
    nextLook = nextCheck = 0;
    checked = {};
    verdict = {};
    route.clear();
}

bool BeltTool::Back() {
    if (!HasFirst()) return false;
    aim->first.reset();
    aim->reversed = false;
    aim->yaw = aim->rise = 0;
    Play(VaelSound::UiClick, 0.6f);
    return true;
}

void BeltTool::ReadKeys() {
    const Keyboard* keys = VaelInput::PlayKeyboard();
    bool lifts = keys && keys->CtrlHeld();
    if ((lifts && keys->Pressed(Key::Z)) || VaelInput::Pressed(Pad::Left)) return TakeBack();
    pressed = VaelInput::Use.Pressed();

    float wheel = VaelInput::Wheel();
    if (float lift = float(VaelInput::Pressed(Pad::Up)) - float(VaelInput::Pressed(Pad::Down)); lift != 0) {
        wheel = lift;
        lifts = true;
    }
    if (wheel == 0) return;
    bool fine = (keys && keys->ShiftHeld()) || VaelInput::Held(Pad::LS);
    auto raise = [&](float& metres, float lowest) {
        float to = metres + std::copysign(fine ? FineLift : LiftStep, wheel);
        metres = Clamp(RoundHalfEven(to * 100) / 100, lowest, kit->maxHeight);
    };
    if (lifts && aim->first)
        raise(aim->rise, -kit->maxHeight);
    else if (lifts)
        raise(aim->height, kit->minHeight);
    else if (aim->OnLane() && !aim->first)
        aim->laneTurned = !aim->laneTurned;
    else
        aim->yaw = WrapDegrees(aim->yaw + std::copysign(fine ? FineTurn : TurnStep, wheel));
}

/// Finds the ports near the player, and sorts them by distance.
void BeltTool::LookRound() {
    if (Time::Unscaled() < nextLook) return;
    nextLook = Time::Unscaled() + LookEvery;
    Vec3 here = walker.Object().Position();
    walker.world->belts.BeltPorts(here, PortReach, ports);
    std::ranges::stable_sort(ports, {}, [&](auto& port) { return Distance(port.position, here); });
}

std::optional<BeltAnchor> BeltTool::FindEnd() {
    const WorldBelts& laid = walker.world->belts;
    const SceneObject& eyes = walker.viewCamera->Object();
    BeltAim::Look look{.eye = eyes.Position(), .way = eyes.ForwardAxis(), .ports = ports};
    std::vector<BeltAim::Lane> lanes;
    onBelt = false;
    if (RayHit hit; RayCast(eyes.ExactPosition(), look.way, Reach, hit)) {
        look.point = hit.point;
        look.structure = StructureMark::Of(hit.collider->Object());
        look.belt = BeltMark::Of(hit.collider->Object());
        onBelt = bool(look.belt);
        const BuiltPiece* below = walker.world->structures.Base().Find(look.structure);
        if (below && below->module && below->module->Deck())
            look.deck = {below->position, below->rotation, below->module->worldHex ? 30.0f : 90.0f};
        laid.BeltsNear(hit.point, LaneReach, belts);
        for (BeltId id : belts) lanes.push_back({id, laid.Path(BeltWay(id))});
    }
    look.lanes = lanes;
    return aim->Find(look);
}

void BeltTool::Aim() {
    LookRound();
    std::optional<BeltAnchor> end = FindEnd();
    ready = false;
    ShowPorts(end ? &*end : nullptr);
    Sound(end);
    if (!aim->first && onBelt && !(end && end->port)) {
        Guide(VaelLoc::F(
            "Aim at the belt's end to carry it on, or past it to start a new one.  {0}  remove mode",
            VaelInput::Remove.InWords()));
    } else if (!end) {
        aim->first ? ShowBegun() : Guide(VaelLoc::T("Aim where the belt starts."));
    } else {
        aim->first ? ShowBelt(*end) : ShowStart(*end);
        if (!end->port) marks->Plumb(end->position);
        if (pressed) Press(*end);
    }
    pressed = false;
    marks->Draw();
}

void BeltTool::ShowPorts(const BeltAnchor* end) {
    size_t shown = 0;
    for (const WorldBelts::Port& port : ports) {
        if (!aim->Compatible(port)) continue;
        bool chosen = end && end->port && Distance(port.position, end->position) < 0.01f;
        marks->Port(port.position, port.direction, chosen);
        if (++shown == MostMarked) return;
    }
}

/// Shows only a short piece of the belt, at `end`.
void BeltTool::ShowStub(const BeltAnchor& end) {
    bool into = end.port && !end.output;
    Vec3 before = end.position - end.direction * StubLength,
         after = end.position + end.direction * StubLength;
    VaelConveyorPath stub(into ? before : end.position, end.direction, into ? end.position : after,
                          end.direction, Vec3(0));
    bool open = !end.port;
    marks->Belt(0, stub,
                {.startSupport = open || into,
                 .endSupport = open || !into,
                 .startCap = open || into,
                 .endCap = open || !into},
                true);
}

void BeltTool::ShowStart(const BeltAnchor& end) {
    ShowStub(end);
    ready = true;
    if (end.port) {
        bool into = !end.output;
        std::string port = ToUpper(end.label, VaelLoc::Culture());
        return Say(into ? VaelLoc::F("BUILD A BELT INTO THE {0}", port)
                        : VaelLoc::F("START FROM THE {0}", port));
    }
    std::string text(VaelLoc::T("SET THE BELT'S START"));
    if (end.lane) {
        std::string wheel = VaelInput::UsingGamepad() ? VaelInput::P(Pad::LB) + " " + VaelInput::P(Pad::RB)
                                                      : std::string(VaelLoc::T("WHEEL"));
        return Say(text + Between + std::string(VaelLoc::T("BESIDE THE BELT")) + Between +
                   VaelLoc::F("{0}  reverse", wheel));
    }
    Say(text + Notes(end) + Between + VaelLoc::F("HEIGHT {0:0.00} m", aim->height));
}

/// Shows only the first end, and asks for the second.
void BeltTool::ShowBegun() {
    ShowStub(*aim->first);
    Guide(VaelLoc::T("Aim at the ground or a free connection."));
}

BeltPlan BeltTool::PlanTo(const BeltAnchor& end) const {
    const BeltAnchor &first = *aim->first, &from = aim->reversed ? end : first,
                     &to = aim->reversed ? first : end;
    Vec3 up = Normalize(first.position + end.position),
         along = ProjectOnPlane(to.position - from.position, up);
    if (LengthSquared(along) < 1e-4f) along = ProjectOnPlane(walker.viewCamera->Object().ForwardAxis(), up);
    along = Normalize(along);
    return {.start = from.position,
            .startDirection = from.port || from.fixed ? from.direction : along,
            .end = to.position,
            .endDirection = to.port || to.fixed ? to.direction : along,
            .startStructure = from.structure,
            .endStructure = to.structure,
            .startBelt = from.port && from.output ? from.belt : BeltId(),
            .endBelt = to.port && !to.output ? to.belt : BeltId(),
            .startAtStation = from.station,
            .endAtStation = to.station};
}

/// Checks whether the belt can be built, at most ten times per second while the plan changes. Looks for a
/// detour only once the player's aim is steady, since that takes as long as a whole frame. `now` does both at
/// once.
void BeltTool::Check(bool now) {
    const WorldBelts& laid = walker.world->belts;
    Vec3 here = walker.Object().Position();
    double time = Time::Unscaled();
    if (!Alike(plan, seen, 0.02f)) {
        seen = plan;
        restsAt = time + RestSeconds;
    }
    bool changed = !verdict.course || !Alike(plan, checked, 0.001f);
    if (now || (changed && time >= nextCheck)) {
        nextCheck = time + CheckEvery;
        checked = plan;
        verdict = laid.CheckBelt(plan, here);
        wantsRoute = !verdict.answer && verdict.routable;
        if (!wantsRoute || !Alike(plan, routed, 0.3f)) route.clear();
    }
    if (!wantsRoute || !(now || time >= restsAt)) return;
    wantsRoute = false;
    routed = plan;
    route = laid.RouteBelt(plan, here);
}

void BeltTool::ShowBelt(const BeltAnchor& end) {
    const WorldBelts& laid = walker.world->belts;
    plan = PlanTo(end);
    Check(pressed);
    const BeltAnchor &from = aim->reversed ? end : *aim->first, &to = aim->reversed ? *aim->first : end;
    bool atMachine = to.port && !to.belt;
    VaelConveyorMesh::Ends ends{.startCoupler = !from.port,
                                .endCoupler = !atMachine,
                                .startSupport = !from.port,
                                .endSupport = !atMachine,
                                .startCap = !from.port,
                                .endCap = !to.port};
    std::string target = end.port ? "  →  " + ToUpper(end.label, VaelLoc::Culture()) : "";
    if (route.empty()) {
        // The preview follows the player's aim in every frame; only the check comes a little later.
        VaelConveyorPath course = laid.BeltPath(plan);
        ready = bool(verdict.answer);
        if (!ready && !end.port && Distance(end.position, aim->first->position) < LeavesStart)
            return ShowBegun();
        marks->Belt(0, course, ends, ready);
        if (!ready) return Say(verdict.answer.Text() + Notes(end));
        return Say(VaelLoc::F("PLACE {0:0.0} m BELT  {1}", course.Length(),
                              WorldMoney::FormatMoney(kit->Price(course.Length()))) +
                   Notes(end) + target);
    }
    float length = 0;
    Decimal price;
    for (size_t i = 0; i < route.size(); i++) {
        VaelConveyorPath course = laid.BeltPath(route[i]);
        length += course.Length();
        price += kit->Price(course.Length());
        VaelConveyorMesh::Ends own = ends;
        if (i == 0) {
            own.endCoupler = own.endSupport = true;
            own.endCap = false;
        }
        if (i > 0) own.startCoupler = own.startSupport = own.startCap = false;
        marks->Belt(int(i), course, own, true);
    }
    ready = true;
    bool back = Dot(Normalize(plan.startDirection), Normalize(plan.endDirection)) < -0.97f;
    Say(VaelLoc::F("PLACE {0:0.0} m AS 2 BELTS  {1}", length, WorldMoney::FormatMoney(price)) + Between +
        std::string(back ? VaelLoc::T("U-TURN") : VaelLoc::T("ROUTED ROUND")) + target);
}

/// Returns what a hint says about the belt, such as its shape and by how much it rises or falls.
std::string BeltTool::Notes(const BeltAnchor& end) const {
    std::string notes;
    auto add = [&](std::string_view note) { notes += Between + std::string(note); };
    switch (aim->FoundShape()) {
    case BeltAim::Shape::Straight:
        add(VaelLoc::T("STRAIGHT"));
        break;
    case BeltAim::Shape::QuarterTurn:
        add(VaelLoc::T("QUARTER TURN"));
        break;
    case BeltAim::Shape::UTurn:
        add(VaelLoc::T("U-TURN"));
        break;
    case BeltAim::Shape::DeckGrid:
        add(VaelLoc::T("ON THE DECK GRID"));
        break;
    case BeltAim::Shape::Any:
        break;
    }
    if (!aim->first || end.port) return notes;
    if (end.lane) add(VaelLoc::T("BESIDE BELT"));
    float rise = Length(end.position) - Length(aim->first->position);
    if (std::abs(rise) < 0.005f)
        add(VaelLoc::T("LEVEL"));
    else
        add(rise > 0 ? VaelLoc::F("RISES {0:0.00} m", rise) : VaelLoc::F("DROPS {0:0.00} m", -rise));
    return notes;
}

void BeltTool::Press(const BeltAnchor& end) {
    if (aim->first) return Build(end);
    aim->first = end;
    aim->first->fixed |= end.port;
    aim->reversed = end.port && !end.output;
    aim->yaw = aim->rise = 0;
    aim->laneTurned = false;
    verdict = {};
    Play(VaelSound::UiClick);
}

void BeltTool::Build(const BeltAnchor& end) {
    WorldBelts& laid = walker.world->belts;
    std::vector<BeltPlan> plans = route.empty() ? std::vector{plan} : route;
    Step step{{}, aim->first, aim->reversed};
    Answer built = verdict.answer;
    if (ready) built = laid.Build(walker.UpgradePlayer(), plans, walker.Object().Position(), &step.belts);
    if (!built || step.belts.empty()) {
        Play(VaelSound::UiError);
        if (auto* prompts = walker.Object().Get<Prompts>()) prompts->Notice(built.Text());
        return;
    }
    Play(VaelSound::Purchase);
    RecentBuilds::Note(structure::Belt);
    if (auto* hand = walker.Object().Get<VaelBrush>()) hand->BuildToolKick();
    if (end.port) {
        aim->first.reset();
        aim->reversed = false;
    } else { // the next belt continues at the free end
        const BeltPlan& last = aim->reversed ? plans.front() : plans.back();
        BeltAnchor next{.position = aim->reversed ? last.start : last.end,
                        .direction = aim->reversed ? last.startDirection : last.endDirection,
                        .port = true,
                        .output = !aim->reversed,
                        .fixed = true,
                        .belt = aim->reversed ? step.belts.front() : step.belts.back(),
                        .deckStep = aim->first->deckStep,
                        .deckForward = aim->first->deckForward};
        aim->first = next;
    }
    aim->yaw = aim->rise = 0;
    steps.push_back(std::move(step));
    if (steps.size() > MostSteps) steps.erase(steps.begin());
    Forget();
}

void BeltTool::TakeBack() {
    auto refuse = [&](std::string_view why) {
        Play(VaelSound::UiError);
        walker.Object().Get<Prompts>()->Notice(why);
    };
    if (steps.empty()) return refuse(VaelLoc::T("Nothing to take back."));
    Step step = std::move(steps.back());
    steps.pop_back();
    Decimal refund = walker.world->belts.UndoBelts(walker.UpgradePlayer(), step.belts);
    if (refund == 0) return refuse(VaelLoc::T("That belt can't be taken back now."));
    aim->first = step.first;
    aim->reversed = step.reversed;
    aim->yaw = aim->rise = 0;
    Forget();
    Play(VaelSound::UiClick);
    std::string what = step.belts.size() < 2 ? std::string(VaelLoc::T("Belt taken back"))
                                             : VaelLoc::F("{0} belts taken back", step.belts.size());
    walker.Object().Get<VaelDepotBuilder>()->Report(
        what + Between + VaelLoc::F("{0} refunded", WorldMoney::FormatMoney(refund)));
}

void BeltTool::Say(std::string text) {
    hint = std::move(text);
    guides = false;
}
void BeltTool::Guide(std::string_view text) {
    hint = text;
    guides = true;
}

/// Plays a quiet click when the belt's end snaps to a port or beside another belt, or when the belt takes a
/// shape such as a quarter turn.
void BeltTool::Sound(const std::optional<BeltAnchor>& end) {
    BeltAim::Shape shape = aim->FoundShape();
    if (end && (end->port || end->lane)) {
        if (!snapped || Distance(*snapped, end->position) > 0.05f)
            Play(VaelSound::UiHover, end->port ? 0.8f : 0.5f);
        snapped = end->position;
        heard = BeltAim::Shape::Any;
    } else {
        if (shape != BeltAim::Shape::Any && shape != heard) Play(VaelSound::UiHover, 0.45f);
        snapped.reset();
        heard = shape;
    }
}

VaelWorkshopKit::Hints BeltTool::Keys() const {
    using Names = std::vector<std::string>;
    VaelWorkshopKit::Hints keys = PlacingTool::CommonKeys();
    keys.push_back({VaelInput::UsingGamepad() ? Names{VaelInput::P(Pad::Left)}
                                              : Names{std::string(VaelLoc::T("CTRL")), "Z"},
                    VaelLoc::T("Undo")});
    keys.push_back({{VaelInput::BuildMenu.Label()}, VaelLoc::T("Build menu")});
    keys.push_back({{VaelInput::Remove.Label()}, VaelLoc::T("Remove mode")});
    keys.push_back({{VaelInput::Secondary.Label()}, VaelLoc::T("Back")});
    return keys;
}
