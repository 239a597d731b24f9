#include "screens/onboarding/VaelFirstShift.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "play/culling/VaelCollectorInteriorGrade.h"
#include "play/economy/VaelSupplyWall.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "play/sky/VaelSolarSystem.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/economy/VaelSupplyWallScreen.h"
#include "screens/hud/compass/VaelServiceCompass.h"
#include "screens/hud/notice/VaelHudNotice.h"
#include "screens/onboarding/manual/VaelHowToPlay.h"
#include "services/crew/VaelCrew.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/graphics/VaelPolygonGraphic.h"
#include "ui/theme/VaelUiTheme.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldUpgrades.h"
#include "world/ground/WorldGround.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

namespace {

// Seconds. The first task appears `FirstDelay` after the player can see the world, and the last one stays for
// `DoneSeconds` once it is done. The nearest supply wall is looked up every `LookSeconds`.
constexpr double FirstDelay = 0.6, DoneSeconds = 1.6, LookSeconds = 0.5;
constexpr float NextTaskSeconds = 10;
constexpr float PulseSeconds = 0.45f;

constexpr float Morning = 0.64f;     // time of the lunar day at which a new world begins, from 0 to 1
constexpr double FirstDay = 26 * 60; // seconds of play until the sun sets at the collector

// How far the player is inside the building, from 0 to 1: below `Outside` they have left it, from
// `WellInside` on they are well inside.
constexpr float Outside = 0.02f, WellInside = 0.6f;

// In metres. The marker is `MarkerHeight` above the supply wall's foot. It is hidden while the player's eyes
// are within `MarkerNear` of the wall's middle, which is `WallMiddle` above the foot.
constexpr float MarkerHeight = 3.6f, MarkerNear = 2.4f, WallMiddle = 1.5f;
constexpr float MarkerTop = 28; // canvas units to keep free above and below the marker's centre
constexpr float MarkerRate = 5; // change of its opacity per second
constexpr Vec2 ToothbrushPlace{0, 70};
constexpr Colour Glow{0.95f, 0.55f, 0.12f, 0.95f}, GlowText{1, 0.78f, 0.3f, 1}, Pill{0, 0, 0, 0.86f},
    MarkerColour = Colour::Bytes(255, 122, 46), MarkerName = Colour::Bytes(242, 237, 228);

std::string Starter(VaelWorld& world) {
    const VaelUpgradeCatalog* catalog = world.upgrades.Catalog();
    return std::string(catalog ? catalog->StarterId() : VaelUpgradeCatalog::DefaultStarter);
}

} // namespace

// Beginning, steps and end

void VaelFirstShift::OnCreated() {
    walker = Object().Get<VaelWalker>();
    manual = Object().Get<VaelHowToPlay>();
    VaelSupplyWallScreen::WantsLesson = [self = Ref<VaelFirstShift>(this)] {
        return self && self->step == Step::Toothbrush;
    };
}

void VaelFirstShift::OnDestroyed() {
    if (walker) walker->SetHeld(false);
    if (barrier) barrier->Object().Destroy();
    if (canvas) canvas->Object().Destroy();
}

void VaelFirstShift::Skip(VaelWalker& player) {
    auto* lessons = player.Object().Get<VaelFirstShift>();
    if (!lessons) return;
    if (player.newHire)
        std::ignore =
            player.world->inventories.TryAssignTool(player.UpgradePlayer(), Starter(*player.world), 0);
    lessons->DestroyNow();
}

bool VaelFirstShift::HasTool() const {
    return walker->world->inventories.OnBelt(walker->UpgradePlayer(), Starter(*walker->world));
}

/// Whether the player owns only their first tool, and that isn't on their belt.
bool VaelFirstShift::LeftHalfway() const {
    WorldInventories& inventories = walker->world->inventories;
    PlayerId player = walker->UpgradePlayer();
    for (int slot = 0; slot < WorldInventories::SlotCount; slot++) {
        if (!inventories.LoadoutToolId(player, slot).empty()) return false;
    }
    const VaelUpgradeCatalog* catalog = walker->world->upgrades.Catalog();
    std::string starter = Starter(*walker->world);
    return catalog && inventories.OwnsTool(player, starter) &&
           std::ranges::none_of(catalog->tools, [&](const VaelToolOffer& offer) {
               return offer.tool->toolId != starter && inventories.OwnsTool(player, offer.tool->toolId);
           });
}

/// Nobody should have to learn to sweep in the dark, so a new world begins by day. Until its first sunset,
/// the time of day continues from where the player left it. Guests keep their host's time.
void VaelFirstShift::BringMorning() {
    morning = true;
    double played = walker->newHire ? 0 : walker->world->progress.PlaySeconds();
    auto* sky = played < FirstDay && !VaelCrew::Joined() ? FindFirst<VaelSolarSystem>() : nullptr;
    if (sky) sky->SetLunarTime(Morning + float(played) / sky->lunarDaySeconds);
}

void VaelFirstShift::Begin() {
    if (!walker->newHire && !LeftHalfway()) return Destroy();
    canvas = UiKit::Canvas(Object(), "First shift", canvasOrder::Prompts - 1);
    if (auto* stats = Object().Get<VaelPlayerStats>()) stats->FadeWithHud(*canvas);
    card.emplace(canvas, "Task");
    UiKit kit;
    kit.navigation = Navigation::None; // otherwise, the next JUMP would press the card again
    kit.Clickable(card->root, [this] { manual->Open(); });
    BuildMarker();
    VaelLoc::Changed().Add(this, &VaelFirstShift::BuildMarker);
    Go(walker->newHire ? Step::Manual : Step::Toothbrush);
}

void VaelFirstShift::Go(Step next) {
    step = next;
    since = Time::Unscaled();
    canvas->SetTakesPointer(Application::Mobile() && step == Step::Manual); // fingers press the card
}

// In every frame

void VaelFirstShift::Update() {
    if (!walker || !walker->world) return Destroy();
    if (!morning && walker->Arrived()) BringMorning(); // the loading screen still covers the view
    double now = Time::Unscaled();
    if (VaelSession::Covered() || !walker->world->ground.Ready() || !walker->Arrived())
        readyAt = -1;
    else if (readyAt < 0)
        readyAt = now;
    if (readyAt < 0 || now < readyAt + FirstDelay) {
        if (card) card->Hide();
        return;
    }
    if (step == Step::Waking) Begin();
    if (step == Step::Waking) return;
    Advance();
    if (Destroyed()) return;

    walker->SetHeld(step == Step::Manual && !manualSeen);
    if (step != Step::Done) KeepInside();
    // For players who come back to the game outside, the door stays open until they have gone in.
    bool closed = step != Step::Done && inside;
    if (closed && !barrier)
        barrier = FirstShiftBarrier::Create(*walker->world, walker->Object().ExactPosition());
    float pulse = Clamp01(1 - float(now - pulsedAt) / PulseSeconds);
    if (barrier) barrier->Show(closed, pulse, walker->Object().ExactPosition());
    ShowCard();
    if (now >= nextLook) FindWall();
}

void VaelFirstShift::Advance() {
    bool reads = manual && manual->IsOpen();
    manualSeen |= reads;
    if (step == Step::Manual && manualSeen && !reads) Go(HasTool() ? Step::Done : Step::Toothbrush);
    if (step == Step::Toothbrush && HasTool()) Go(Step::Done);
    if (step != Step::Done) return;
    if (walker->UIBlocked()) since = Time::Unscaled(); // a screen is still open, mostly the supply wall's
    if (Time::Unscaled() < since + DoneSeconds) return;
    VaelHudNotice::For(*walker)->Show(VaelLoc::T("The dust you sweep up fills the container on your tool. "
                                                 "Take it to a station and sell it by the kilogram."),
                                      NextTaskSeconds);
    Destroy();
}

/// Puts players back inside if they have got out all the same.
void VaelFirstShift::KeepInside() {
    DVec3 at = walker->Object().ExactPosition();
    float share = VaelCollectorInteriorGrade::Inside(at);
    if (share >= WellInside) inside = at;
    if (share >= Outside || !inside) return;
    walker->Teleport(*inside, false);
    pulsedAt = Time::Unscaled();
}

// What the player sees

void VaelFirstShift::ShowCard() {
    double now = Time::Unscaled();
    float pulse = Clamp01(1 - float(now - pulsedAt) / PulseSeconds);
    if (step == Step::Manual) {
        // The card pulsates until the player opens the manual.
        float breath = 0.5f + 0.5f * float(std::sin(5 * now));
        card->SetPillColour(Lerp(VaelUiTheme::Current().hudPromptPill, Glow, 0.7f * breath));
        card->title->SetColour(Lerp(Colour(), GlowText, breath));
        card->root->SetPosition(VaelActionPromptCard::Place);
        card->root->SetScale(1 + 0.12f * breath);
        bool touch = Application::Mobile();
        // Gamepads have no button for the manual, but the pause menu leads to it.
        card->Show({.key = touch                       ? std::string(VaelLoc::T("TAP"))
                           : VaelInput::UsingGamepad() ? VaelInput::Pause.Label()
                                                       : VaelInput::HowToPlay.Label(),
                    .title = std::string(VaelLoc::T("Read the Field Manual"))});
        return;
    }
    card->SetPillColour(Pill);
    card->title->SetColour(Colour());
    card->root->SetPosition(ToothbrushPlace);
    card->root->SetScale(1 + 0.14f * pulse * pulse);
    card->Show({.title = std::string(VaelLoc::T("Get your toothbrush from the supply wall")),
                .done = step == Step::Done});
}

void VaelFirstShift::FindWall() {
    nextLook = Time::Unscaled() + LookSeconds;
    DVec3 here = walker->Object().ExactPosition();
    wall = nullptr;
    for (VaelSupplyWall* one : FindAll<VaelSupplyWall>()) {
        if (!wall ||
            Distance(one->Object().ExactPosition(), here) < Distance(wall->Object().ExactPosition(), here))
            wall = one;
    }
}

void VaelFirstShift::BuildMarker() {
    if (!marker) {
        marker = UiKit().Rect(canvas, "Supply wall marker", 0, 0, 240, 64);
        marker->SetPlace({.lowAnchor = {0, 0}, .highAnchor = {0, 0}, .size = {240, 64}});
        marker->Object().GetOrAdd<Group>().SetAlpha(0);
    }
    auto& pill = VaelUiKey::Child<VaelHudPanel>(marker, "Pill");
    pill.SetColour(Pill);
    pill.radius = 7;
    auto& name = VaelUiKey::Child<Text>(marker, "Name");
    name.SetStyle({.font = VaelFonts::Bold(),
                   .size = 14,
                   .characterSpacing = 4,
                   .alignX = AlignX::Centre,
                   .alignY = AlignY::Midline,
                   .wrap = false});
    name.SetColour(MarkerName);
    name.SetText(VaelLoc::T("SUPPLY WALL"));
    name.GetElement().SetPlace({.position = {0, 10}, .size = {240, 30}});
    pill.GetElement().SetPlace({.position = {0, 10}, .size = {240, 30}});
    auto& point = VaelUiKey::Child<VaelPolygonGraphic>(marker, "Point");
    point.GetElement().SetPlace({.position = {0, -15}, .size = {20, 12}});
    point.SetPoints({{-10, 6}, {10, 6}, {0, -6}});
    point.Set(MarkerColour, Colour(0, 0, 0, 0.7f), 2.5f, MarkerColour, 0);
}

void VaelFirstShift::LateUpdate() {
    if (!marker) return;
    const Camera* eyes = walker->viewCamera;
    bool shown = false;
    if (step == Step::Toothbrush && wall && eyes) {
        const SceneObject& board = wall->Object();
        DVec3 foot = board.ExactPosition(), up(board.UpAxis());
        Vec3 at = eyes->WorldToView(foot + up * double(MarkerHeight));
        shown =
            at.z > 0 && Distance(foot + up * double(WallMiddle), eyes->Object().ExactPosition()) > MarkerNear;
        if (shown) {
            // Letters are larger in small windows, so the pill's width may change at any time.
            float letters = VaelUiKey::Child<Text>(marker, "Name").PreferredWidth();
            VaelUiKey::Child<VaelHudPanel>(marker, "Pill").GetElement().SetWidth(std::ceil(letters) + 28);
            Vec2 place = Vec2(at) * canvas->Size() + Vec2(0, 14);
            // Keeps the marker off the task card and the compass.
            Vec2 task = canvas->Size() / 2.0f + ToothbrushPlace, apart = glm::abs(place - task);
            float beside = (marker->RectSize().x + card->root->RectSize().x) / 2,
                  above = MarkerTop + VaelActionPromptCard::Height / 2;
            if (apart.x < beside && apart.y < above) place.y = task.y + above;
            place.y = std::min(place.y, canvas->FromScreen({0, VaelServiceCompass::Foot()}).y - MarkerTop);
            marker->SetPosition(place);
        }
    }
    auto& group = *marker->Object().Get<Group>();
    group.SetAlpha(MoveTowards(group.Alpha(), shown, MarkerRate * Time::UnscaledDelta()));
}
