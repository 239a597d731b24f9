#include "play/onboarding/VaelAchievements.h"
#include "engine/core/Decimal.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"
#include "engine/network/PeerNetwork.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/regions/VaelRegions.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelOnline.h"
#include "services/crew/link/CrewLink.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldDeposits.h"
#include "world/conveyors/WorldBelts.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/ground/WorldGround.h"
#include "world/player/WorldScores.h"

namespace {

using Goal = AchievementRecord;

// Seconds between checks for new goals, and between saves of changed counters. A goal that has been reached
// is saved at the next check.
constexpr double LookSeconds = 0.5, StoreSeconds = 60;
// Capsules for which the belts they rode on are remembered, and how many belts for each
constexpr size_t MostCapsules = 4096, MostBelts = 256;

const std::string Prefix = "Halvane.Achievements.", Offline = "offline";

} // namespace

// The stored record

std::string VaelAchievements::Key() const { return Prefix + account; }

// The record is kept under this computer's id, which is known at once and stays the same whether the player
// is signed in or not. If the network wasn't started, there is no id, and the record is kept under "offline".
// A computer whose id has no record yet starts from that one.
void VaelAchievements::OnCreated() {
    CrewLink* link = VaelOnline::Link();
    account = link ? std::to_string(link->Network().OwnId()) : Offline;
    record = Goal::Parse(Preferences::GetText(Key(), Preferences::GetText(Prefix + Offline)));
}

void VaelAchievements::Store() {
    if (std::exchange(changed, false)) {
        Preferences::SetText(Key(), record.Text());
        Preferences::Save();
    }
    storeSoon = false;
    nextStore = Time::Unscaled() + StoreSeconds;
}

void VaelAchievements::OnDisabled() { Store(); }

void VaelAchievements::Forget() {
    record = {};
    ridden.clear();
    changed = false;
    Preferences::Delete(Key());
    Preferences::Save();
}

void VaelAchievements::Add(Counter counter, double amount) {
    double& value = record.counters[counter];
    value = std::max(value + amount, 0.0);
    changed = true;
}

void VaelAchievements::RaiseTo(Counter counter, double value) {
    if (value > record.counters[counter]) Add(counter, value - record.counters[counter]);
}

void VaelAchievements::Unlock(std::string_view id) {
    if (record.Unlock(id)) changed = storeSoon = true;
}

bool VaelAchievements::Mine(PlayerId player) const { return player && player == VaelCrew::LocalPlayerId(); }

// Each frame

void VaelAchievements::Update() {
    if (Time::Unscaled() < nextLook) return;
    nextLook = Time::Unscaled() + LookSeconds;
    if (!world) Attach();
    if (!world) return;
    const WorldSections& sections = world->sections;
    int withDust = sections.Regions()->Count() - sections.EmptyCount();
    bool reached = record.UnlockCleaned(sections.CompletedCount(), withDust);
    reached |= record.UnlockCounted();
    if (reached) changed = storeSoon = true;
    if (VaelLobby::InLobby() && VaelLobby::Members().size() > 1) Unlock(Goal::Friend);
    if (changed && (storeSoon || Time::Unscaled() >= nextStore)) Store();
}

void VaelAchievements::Attach() {
    const auto* walker = Object().Get<VaelWalker>();
    VaelWorld* found = walker ? walker->world.Get() : nullptr;
    if (!found || !found->ground.Ready() || !found->sections.Regions()) return;
    world = found;
    CountWorld();
    world->money.Changed.Add(this, &VaelAchievements::HearMoney);
    world->money.Refunded.Add(this, &VaelAchievements::HearRefund);
    world->deposits.Brought.Add(this, &VaelAchievements::HearDeposit);
    world->deposits.Launched.Add(this, &VaelAchievements::HearLaunch);
    world->sections.RegionCompleted.Add(this, &VaelAchievements::HearSection);
    world->purchases.LocalPurchase.Add(this, &VaelAchievements::HearPurchase);
    world->strokes.Collected.Add(this, &VaelAchievements::HearStroke);
    world->structures.Changed.Add(this, &VaelAchievements::HearStructure);
    world->belts.Changed.Add(this, &VaelAchievements::HearBelt);
    world->belts.riding.Moved().Add(this, &VaelAchievements::HearRider);
}

/// Raises the counters of dust and sections to what has already been done in this world, where they are
/// lower, and unlocks goals that were reached in it.
void VaelAchievements::CountWorld() {
    PlayerId player = VaelCrew::LocalPlayerId();
    const PlayerScore& score = world->scores.Of(player);
    RaiseTo(Goal::DustKg, score.kilograms);
    RaiseTo(Goal::Sections, VaelCrew::Joined() ? score.sections : world->sections.CompletedCount());
    if (score.kilograms > 0) Unlock(Goal::FirstSweep);
    auto built = [this](const auto& thing) { return Mine(thing.owner); };
    if (std::ranges::any_of(world->structures.All(), built) || std::ranges::any_of(world->belts.All(), built))
        Unlock(Goal::FirstBuild);
    if (world->upgrades.OwnsBetterBrush(player)) Unlock(Goal::BetterBrush);
}

// Events of the world

void VaelAchievements::HearMoney(PlayerId player, const Decimal& change) {
    if (Mine(player)) Add(change > 0 ? Goal::Earned : Goal::Spent, std::abs(change.ToDouble()));
}

void VaelAchievements::HearRefund(PlayerId player, const Decimal& change) {
    if (Mine(player)) Add(change > 0 ? Goal::Earned : Goal::Spent, -std::abs(change.ToDouble()));
}

void VaelAchievements::NotEarned(PlayerId player, const Decimal& change) {
    if (auto* achievements = FindFirst<VaelAchievements>()) achievements->HearRefund(player, change);
}

void VaelAchievements::HearDeposit(PlayerId player) {
    if (Mine(player)) Add(Goal::Deposits, 1);
}

/// A guest's pay is counted here, because only the host books it: `HearMoney` isn't called for it on the
/// guest's computer.
void VaelAchievements::HearLaunch(PlayerId player, const Decimal& pay) {
    if (!Mine(player)) return;
    Add(Goal::Launches, 1);
    if (!world->crew.IsHost()) Add(Goal::Earned, pay.ToDouble());
}

void VaelAchievements::HearSection(int) { Add(Goal::Sections, 1); }

void VaelAchievements::HearPurchase(WorldPurchases::Kind kind, std::string_view id, int) {
    bool brush = kind == WorldPurchases::Kind::Tool && world->upgrades.IsBrush(id);
    if (brush || kind == WorldPurchases::Kind::Container) Unlock(Goal::BetterBrush);
}

void VaelAchievements::HearStroke(const ToolStroke& stroke, double kilograms) {
    if (!Mine(stroke.inventory) || !(kilograms > 0) || !std::isfinite(kilograms)) return;
    Add(Goal::DustKg, kilograms);
    if (stroke.storage.Type() == StorageId::Kind::Robot) return; // the player's robot did it
    Unlock(Goal::FirstSweep);
    if (stroke.storage) Unlock(Goal::FirstVehicle);
}

void VaelAchievements::HearStructure(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after) {
    if (!before && after && Mine(after->owner)) Unlock(Goal::FirstBuild);
}

void VaelAchievements::HearBelt(const VaelConveyorSnapshot* before, const VaelConveyorSnapshot* after) {
    if (!before && after && Mine(after->owner)) Unlock(Goal::FirstBuild);
}

/// A capsule that comes back to a belt on which it rode before has gone in a circle.
void VaelAchievements::HearRider(CapsuleId capsule, BeltWay from, BeltWay to) {
    const VaelDroppedCanister* its = to.IsBelt() ? world->capsules.Find(capsule) : nullptr;
    if (!its || !Mine(its->owner)) return;
    Unlock(Goal::BeltRide);
    if (ridden.size() >= MostCapsules && !ridden.contains(capsule)) ridden.clear();
    std::vector<BeltId>& belts = ridden[capsule];
    bool circle = from && std::ranges::find(belts, to.Belt()) != belts.end();
    if (circle) Unlock(Goal::BeltLoop);
    if (!from || circle || belts.size() >= MostBelts) belts.clear();
    belts.push_back(to.Belt());
}
