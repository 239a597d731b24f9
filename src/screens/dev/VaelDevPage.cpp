#include "screens/dev/VaelDevPage.h"
#include "engine/core/Log.h"
#include "engine/core/NumberText.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/dev/VaelDemoCrew.h"
#include "play/dev/VaelTestPlayer.h"
#include "play/onboarding/VaelAchievements.h"
#include "play/onboarding/VaelEnding.h"
#include "play/player/walker/VaelWalker.h"
#include "play/sky/VaelSolarSystem.h"
#include "play/tools/trials/VaelPrototypeEquipment.h"
#include "rules/terrain/VaelTerrain.h"
#include "screens/menus/VaelPauseMenu.h"
#include "screens/menus/settings/SettingsRows.h"
#include "screens/menus/settings/VaelSettingsScreen.h"
#include "services/dev/VaelDevTools.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/dev/WorldCheats.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

namespace {

constexpr double ResetSeconds = 4; // time for the second click, which confirms the reset
constexpr float AimMetres = 8000, AimStep = 2, AboveAim = 1.2f;

std::string Rounded(float value, const char* format) { return NumberText(Decimal(value), format); }
std::string Count(int count, std::string_view one, std::string_view more) {
    return Format("{} {}", count, count == 1 ? one : more);
}

} // namespace

VaelWalker& VaelDevPage::Player() const { return *Object().Get<VaelWalker>(); }

void VaelDevPage::OnEnabled() {
    VaelSettingsScreen::DevPage() = [this](SettingsRows& rows) { Fill(rows); };
}
void VaelDevPage::OnDisabled() { VaelSettingsScreen::DevPage() = nullptr; }

void VaelDevPage::Update() {
    if (!balance || !balance->Running() || !Player().world) return;
    const VaelWorld& world = *Player().world;
    PlayerId id = Player().UpgradePlayer();
    balance->SetText(Format("Balance  {}     Dust  {} kg", WorldMoney::FormatMoney(world.money.Balance()),
                            Rounded(float(world.inventories.Kilograms(id)), "0.0")));
}

// The page's content

void VaelDevPage::Fill(SettingsRows& rows) {
    balance = rows.Buttons({{"+ $100", [this] { Give(100); }},
                            {"+ $1,000", [this] { Give(1000); }},
                            {"+ $10,000", [this] { Give(10000); }}},
                           " ");
    AddMoves(rows);
    AddSky(rows);
    AddWorld(rows);
    status = rows.Note();
    Update();
}

void VaelDevPage::AddMoves(SettingsRows& rows) {
    VaelWalker& player = Player();
    rows.Choice(
        "Fly mode  ·  F4", {"Walk", "Fly", "Fly, noclip"},
        [&player] { return !player.Flying()       ? 0
                           : VaelDevTools::Noclip ? 2
                                                  : 1; },
        [&player](int mode) {
            if (mode > 0) VaelDevTools::Noclip = mode == 2;
            player.SetFlying(mode > 0, VaelDevTools::Noclip);
        });
    rows.Slider(
        "Fly speed", 4, 150, [&player] { return player.flySpeed; },
        [&player](float speed) { player.flySpeed = speed; },
        [](float speed) { return Rounded(speed, "0") + " m/s"; });
    rows.Slider(
        "Walk speed", 1, 6, [&player] { return player.devSpeedMultiplier; },
        [&player](float times) { player.devSpeedMultiplier = times; },
        [](float times) { return "× " + Rounded(times, "0.0"); });
}

void VaelDevPage::AddSky(SettingsRows& rows) {
    Ref<VaelSolarSystem> sky = FindFirst<VaelSolarSystem>();
    rows.Slider(
        "Time of day  ·  0 new Earth, 30 full", 0, 1, [sky] { return sky ? sky->LunarTime() : 0; },
        [sky](float time) {
            if (sky) sky->SetLunarTime(time);
        },
        [sky](float time) {
            return sky ? Format("{} min", int(sky->lunarDaySeconds * time / 60)) : std::string();
        });
    rows.Slider("Time speed", 1, 60, VaelSolarSystem::TimeSpeed, VaelSolarSystem::SetTimeSpeed,
                [](float speed) { return "× " + Rounded(speed, "0"); });
}

void VaelDevPage::AddWorld(SettingsRows& rows) {
    rows.Buttons({{"CLEAN HEX", [this] { CleanHexes(0); }},
                  {"CLEAN 2 RINGS", [this] { CleanHexes(2); }},
                  {"REFILL TOOLS", [this] { RefillTools(); }},
                  {"FILL BAG", [this] { SetDust(true); }},
                  {"EMPTY BAG", [this] { SetDust(false); }}},
                 "Cleaning");
    rows.Buttons({{"GO TO SPAWN", [this] { GoToSpawn(); }},
                  {"GO TO AIM", [this] { GoToAim(); }},
                  {"SAVE NOW", [this] { Save(); }},
                  {"RESET ALL DUST", [this] { ResetDust(); }},
                  {"DEMO CREW", [this] { ToggleDemoCrew(); }}},
                 "Vael");
    rows.Buttons({{"PLAY THE ENDING", [this] { PlayEnding(); }},
                  {"FINISH ALL BUT ONE HEX", [this] { FinishAllButOne(); }}},
                 "Ending");
    rows.Buttons({{"ADD TEST PLAYER", [this] { AddTestPlayer(); }},
                  {"REMOVE TEST PLAYERS", [this] { RemoveTestPlayers(); }}},
                 "Test player");
}

void VaelDevPage::Say(std::string text) {
    if (status) status->SetText(text);
}

bool VaelDevPage::Hosts() {
    bool hosts = Player().world->crew.IsHost();
    if (!hosts) Say("Only the host can do that");
    return hosts;
}

// What the buttons do

void VaelDevPage::Give(const Decimal& dollars) {
    PlayerId id = Player().UpgradePlayer();
    if (!Hosts() || !WorldCheats(*Player().world).DevAddMoney(id, dollars)) return;
    VaelAchievements::NotEarned(id, dollars);
    Say("Added " + WorldMoney::FormatMoney(dollars));
}

void VaelDevPage::CleanHexes(int rings) {
    if (!Hosts()) return;
    int cleaned = WorldCheats(*Player().world).DevCompleteRegions(Player().Where().position, rings);
    Say(cleaned > 0 ? "Cleaned " + Count(cleaned, "hex", "hexes") : "Already clean");
}

void VaelDevPage::RefillTools() {
    auto* tools = Object().Get<VaelPrototypeEquipment>();
    if (tools) tools->ServiceTools();
    Say(tools ? "Brush serviced, battery full" : "No tools to refill");
}

void VaelDevPage::SetDust(bool full) {
    if (full && !Hosts()) return;
    double kilograms = full ? std::numeric_limits<double>::max() : 0;
    WorldCheats(*Player().world).DevSetCarriedDust(Player().UpgradePlayer(), kilograms);
    Say(full ? "Tool container filled" : "Tool container emptied");
}

bool VaelDevPage::Mounted() {
    if (Player().Mounted()) Say("Leave the vehicle first");
    return Player().Mounted();
}

void VaelDevPage::Resume() {
    if (auto* settings = Object().Get<VaelSettingsScreen>()) settings->Close();
    if (auto* menu = Object().Get<VaelPauseMenu>()) menu->Close();
}

void VaelDevPage::GoToSpawn() {
    if (Mounted()) return;
    Player().ReturnToStation();
    Resume();
}

void VaelDevPage::GoToAim() {
    if (Mounted()) return;
    std::optional<DVec3> aimed = Aimed();
    if (!aimed) return Say("Aim at the ground or a structure");
    DVec3 up = Normalize(*aimed - Player().world->Object().ExactPosition());
    Player().Teleport(*aimed + up * double(AboveAim));
    Resume();
}

/// Returns the point that the player looks at, even where the ground has no collider.
std::optional<DVec3> VaelDevPage::Aimed() const {
    if (!Player().viewCamera) return {};
    const SceneObject& camera = Player().viewCamera->Object();
    DVec3 eye = camera.ExactPosition();
    Vec3 ahead = camera.ForwardAxis();
    RayHit hit;
    auto others = [this](const Collider& collider) { return !collider.Object().IsUnder(Object()); };
    if (RayCast(eye, ahead, AimMetres, hit, {}, others)) return DVec3(hit.point);

    const auto& terrain = Player().world->ground.Terrain();
    DVec3 centre = Player().world->Object().ExactPosition();
    for (float way = AimStep; terrain && way < AimMetres; way += AimStep) {
        Vec3 place(eye + DVec3(ahead * way) - centre), ground = terrain->Point(Normalize(place));
        if (Dot(place, place) <= Dot(ground, ground)) return centre + DVec3(ground);
    }
    return {};
}

void VaelDevPage::Save() {
    if (!Hosts()) return;
    Say("Saving...");
    auto wait = [](Ref<VaelDevPage> page, Task<void> task) -> Routine {
        co_await Until{[task] { return task.Done(); }};
        page->Say(task.Failed() ? "Save failed: " + task.Error() : "Saved");
    };
    Run(wait(this, Player().world->progress.Save(true)));
}

void VaelDevPage::ResetDust() {
    if (!Hosts()) return;
    if (Time::Unscaled() > std::exchange(resetArmedUntil, -1)) {
        resetArmedUntil = Time::Unscaled() + ResetSeconds;
        return Say("Click again to reset");
    }
    Say(WorldCheats(*Player().world).DevResetDust() ? "Resetting dust..." : "Reset unavailable");
}

void VaelDevPage::ToggleDemoCrew() {
    auto& crew = Object().GetOrAdd<VaelDemoCrew>();
    if (crew.Active()) {
        crew.Clear();
        return Say("Demo crew sent away");
    }
    // In a guest's world, ground cleaned by the demo crew would look clean only on this computer.
    if (!Hosts()) return;
    crew.StageAround();
    Say("Demo crew: Mia and Leo clean, Sam carries a capsule, Ava drives the ride-on sweeper. F5 hides the "
        "HUD.");
}

void VaelDevPage::AddTestPlayer() {
    constexpr int Ahead = 8; // metres
    Say(VaelTestPlayer::Add(Player(), Ahead)
            ? Format("Test player added {} m ahead: drive into it. It walks back to its spot after.", Ahead)
            : "No test player here");
}

void VaelDevPage::RemoveTestPlayers() {
    int gone = VaelTestPlayer::Clear();
    Say(gone > 0 ? "Removed " + Count(gone, "test player", "test players") : "No test players");
}

void VaelDevPage::PlayEnding() {
    Resume();
    VaelEnding::Play();
}

void VaelDevPage::FinishAllButOne() {
    if (!Hosts()) return;
    DVec3 last;
    int finished = WorldCheats(*Player().world).DevFinishAllButOne(Player().Where().position, last);
    if (finished == 0) return Say("Nothing left to finish");
    Say(Format("Finished {} hexes: clean the last one, {} m away (GO TO AIM or CLEAN HEX there)",
               NumberText(Decimal(finished), "N0"),
               Rounded(float(Distance(Player().Where().position, last)), "0")));
}
