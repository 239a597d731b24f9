#include "world/tools/WorldInventories.h"
#include "rules/economy/UpgradeEffects.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "services/crew/VaelCrew.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/save/WorldProgress.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double MostTestKilograms = 500;
constexpr float MostTestReach = 12; // metres; no equipment on trial reaches farther
// For the limit on how much dust guests can have swept: the speed at which a tool's head is taken to move, in
// metres per second, and the metres that soft edges add to its width.
constexpr float FastestHead = 20;
constexpr float TwoEdges = 0.1f;

template <class T>
T ValueOr(const std::map<std::string, T, std::less<>>& values, std::string_view key, T otherwise) {
    auto found = values.find(key);
    return found == values.end() ? otherwise : found->second;
}

} // namespace

/// What a guest has on their tool belt and in their containers, as their computer reports it. The host saves
/// it.
struct WorldInventories::Carried {
    static constexpr CrewKind Kind{CrewMessage::Containers, Way::ToHost};
    static constexpr int MostStored = 64;

    std::optional<VaelUpgradeSnapshot::Slots> slots;
    int32_t selected = 0;
    std::string loaded;
    double kilograms = 0;
    ByTool<double> stored;

    template <class V> void Visit(V& v) {
        v(slots, selected, loaded, kilograms);
        v.List(stored, MostStored, "Stored containers", [&](double& held) { v(held); });
        v.Check(selected >= 0 && selected < SlotCount && (loaded.empty() || PlayerId::ValidText(loaded)) &&
                    kilograms >= 0 && std::isfinite(kilograms),
                "Carried tools");
    }
};

WorldInventories::WorldInventories(VaelWorld& world) : world(world) {}

void WorldInventories::Listen() {
    world.crew.Repeats<Carried>(2, 30, [this] { return CarriedBy(VaelCrew::LocalPlayerId()); });
    world.crew.Hears<Carried>([this](auto& from, auto& told) {
        if (world.progress.MayChange()) TakeOver(from.player, told);
    });
}

WorldInventories::Carried WorldInventories::CarriedBy(PlayerId player) const {
    const Player& own = Of(player);
    Carried carried{
        own.upgrades.slots, own.upgrades.selectedSlot, LoadedContainerId(player), own.kilograms, {}};
    for (auto& [tool, held] : own.stored) {
        if (int(carried.stored.size()) < Carried::MostStored) carried.stored.emplace(tool, held);
    }
    return carried;
}

/// Stores a guest's report, without tools that the guest doesn't own and dust that can't fit.
void WorldInventories::TakeOver(PlayerId guest, const Carried& carried) {
    if (carried.slots) {
        VaelUpgradeSnapshot& loadout = PlayerLoadout(guest);
        VaelUpgradeSnapshot::Slots slots;
        for (size_t i = 0; i < slots.size(); i++) {
            const std::string& tool = (*carried.slots)[i];
            if (OwnsTool(guest, tool) && std::ranges::find(slots, tool) == slots.end()) slots[i] = tool;
        }
        loadout.slots = slots;
        loadout.selectedSlot = carried.selected;
    }
    Player& player = At(guest);
    player.loaded = carried.loaded;
    player.kilograms = std::min(carried.kilograms, Capacity(guest));
    player.stored.clear();
    for (auto& [tool, held] : carried.stored) {
        double kilograms = std::min(held, ContainerCapacityKg(guest, tool));
        if (tool != carried.loaded && kilograms > 0) player.stored[tool] = kilograms;
    }
    world.progress.MarkDirty();
}

const WorldInventories::Player& WorldInventories::Of(PlayerId player) const {
    static const Player Nobody;
    auto found = players.find(player);
    return found == players.end() ? Nobody : found->second;
}

WorldInventories::Player& WorldInventories::At(PlayerId player) {
    auto found = players.find(player);
    if (found != players.end()) return found->second;
    Player& added = players[player];
    added.upgrades.player = player;
    return added;
}

// Dust in containers

double WorldInventories::Kilograms(PlayerId player) const { return Of(player).kilograms; }

double WorldInventories::Capacity(PlayerId player) const {
    double own = ContainerCapacityKg(player, LoadedContainerId(player));
    return own > 0 ? own + Of(player).trialCapacity : 0;
}

double WorldInventories::Space(PlayerId player) const {
    return std::max(0.0, Capacity(player) - Kilograms(player));
}

bool WorldInventories::Full(PlayerId player) const { return Space(player) <= FullBelowKilograms; }

double WorldInventories::Add(PlayerId player, double kilograms) {
    double capacity = Capacity(player), before = Kilograms(player);
    double taken = std::clamp(kilograms, 0.0, std::max(0.0, capacity - before));
    if (!(taken > 0)) return 0; // also for NaN
    double after = before + taken;
    At(player).kilograms = capacity - after <= FullBelowKilograms ? capacity : after;
    return taken;
}

double WorldInventories::CapacityOf(PlayerId player, std::string_view tool) const {
    return tool == LoadedContainerId(player) ? Capacity(player) : ContainerCapacityKg(player, tool);
}

/// Returns how fast a guest can sweep with a tool, in kilograms per second, and how many seconds of sweeping
/// `CrewPace` may count at once: at least enough to fill the container, since guests may arrive with a full
/// one.
WorldInventories::Sweeping WorldInventories::MostSwept(PlayerId player, std::string_view tool) const {
    ToolPtr sweeps = ContainerTool(player, tool);
    float width = (sweeps ? sweeps->cleaningWidth : 1) * world.upgrades.CleaningWidthMultiplier(player);
    double litres = double(width + TwoEdges) * FastestHead * world.settings.dustThicknessMax * 1000;
    double aSecond = std::max(litres * world.settings.dustKilogramsPerLitre, 1e-6);
    return {aSecond, std::max(CrewPace::KeptSeconds, CapacityOf(player, tool) / aSecond)};
}

double WorldInventories::MayHold(PlayerId player, std::string_view tool) const {
    if (world.crew.IsLocal(player)) return ContainerKilograms(player, tool);
    if (!OwnsTool(player, tool)) return 0;
    auto [aSecond, kept] = MostSwept(player, tool);
    double swept = ValueOr(Of(player).swept, tool, CrewPace()).Left(aSecond, kept);
    return std::clamp(swept, 0.0, CapacityOf(player, tool));
}

void WorldInventories::ChangeContainer(PlayerId player, std::string_view tool, double kilograms) {
    if (!std::isfinite(kilograms) || kilograms == 0) return;
    double capacity = CapacityOf(player, tool);
    if (capacity > 0 && !world.crew.IsLocal(player)) {
        auto [aSecond, kept] = MostSwept(player, tool);
        CrewPace& swept = At(player).swept[std::string(tool)];
        swept.Take(std::min(-kilograms, swept.Left(aSecond, kept)), aSecond, kept);
    }
    double before = ContainerKilograms(player, tool);
    double after = std::clamp(before + kilograms, 0.0, std::max(before, capacity));
    if (tool == LoadedContainerId(player))
        At(player).kilograms = after;
    else if (after > 0)
        At(player).stored[std::string(tool)] = after;
    else
        At(player).stored.erase(std::string(tool));
    world.progress.MarkDirty();
}

// The tool in hand

ToolPtr WorldInventories::HeldTool(PlayerId player) const {
    const Player& owner = Of(player);
    if (owner.trialTool) return owner.trialTool;
    const VaelUpgradeCatalog* catalog = world.upgrades.Catalog();
    int slot = owner.upgrades.selectedSlot;
    if (!catalog || slot < 0 || slot >= SlotCount || !player) return {};

    std::string_view id;
    if (owner.upgrades.slots)
        id = (*owner.upgrades.slots)[size_t(slot)];
    else if (slot < int(catalog->tools.size()))
        id = catalog->tools[size_t(slot)].tool->toolId;
    return OwnsTool(player, id) ? catalog->Tool(id) : nullptr;
}

std::string WorldInventories::HeldContainerId(PlayerId player) const {
    ToolPtr tool = HeldTool(player);
    return tool ? tool->toolId : std::string();
}

std::string WorldInventories::LoadedContainerId(PlayerId player) const {
    const Player& owner = Of(player);
    return owner.loaded ? *owner.loaded : HeldContainerId(player);
}

void WorldInventories::SetTrialTool(PlayerId player, ToolPtr tool) {
    if (!player || Of(player).trialTool == tool) return;
    PinContainer(player);
    At(player).trialTool = std::move(tool);
    SwitchContainer(player);
}

void WorldInventories::PinContainer(PlayerId player) {
    Pinning();
    Player& owner = At(player);
    if (!owner.loaded) owner.loaded = HeldContainerId(player);
}

void WorldInventories::SwitchContainer(PlayerId player) {
    Player& owner = At(player);
    std::string held = HeldContainerId(player);
    if (!owner.loaded) owner.loaded = held;
    if (*owner.loaded == held) return;

    double before = owner.kilograms, after = ValueOr(owner.stored, held, 0.0);
    if (before > 0) owner.stored[*owner.loaded] = before;
    owner.stored.erase(held);
    owner.kilograms = after;
    owner.loaded = std::move(held);
    if (before > 0 || after > 0) world.progress.MarkDirty();
}

// The tool belt

bool WorldInventories::OwnsTool(PlayerId player, std::string_view tool) const {
    if (tool.empty()) return false;
    const VaelUpgradeCatalog* catalog = world.upgrades.Catalog();
    if (tool == (catalog ? catalog->StarterId() : VaelUpgradeCatalog::DefaultStarter)) return true;
    return std::ranges::any_of(Of(player).upgrades.tools, [&](auto& owned) { return owned.id == tool; });
}

int WorldInventories::UnlockedSlots(PlayerId player) const {
    return std::clamp(world.upgrades.TreeLevel(player, VaelUpgradeTree::Belt) + 1, 1, SlotCount);
}

VaelUpgradeSnapshot& WorldInventories::PlayerLoadout(PlayerId player) {
    VaelUpgradeSnapshot& upgrades = At(player).upgrades;
    if (upgrades.slots) return upgrades;
    auto& slots = upgrades.slots.emplace();
    if (const VaelUpgradeCatalog* catalog = world.upgrades.Catalog()) {
        for (size_t i = 0; i < std::min(slots.size(), catalog->tools.size()); i++) {
            const std::string& id = catalog->tools[i].tool->toolId;
            if (OwnsTool(player, id)) slots[i] = id;
        }
    }
    world.progress.MarkDirty();
    return upgrades;
}

int WorldInventories::SelectedLoadoutSlot(PlayerId player) const {
    return std::min(Of(player).upgrades.selectedSlot, UnlockedSlots(player) - 1);
}

std::string WorldInventories::LoadoutToolId(PlayerId player, int slot) {
    if (!player || slot < 0 || slot >= UnlockedSlots(player)) return {};
    return (*PlayerLoadout(player).slots)[size_t(slot)];
}

ToolPtr WorldInventories::LoadoutTool(PlayerId player, int slot) {
    std::string id = LoadoutToolId(player, slot);
    const VaelUpgradeCatalog* catalog = world.upgrades.Catalog();
    return catalog && OwnsTool(player, id) ? catalog->Tool(id) : nullptr;
}

int WorldInventories::LoadoutSlotOf(PlayerId player, std::string_view tool) {
    if (!player || tool.empty()) return -1;
    auto& slots = *PlayerLoadout(player).slots;
    auto found = std::ranges::find(slots, tool);
    return found == slots.end() ? -1 : int(found - slots.begin());
}

bool WorldInventories::OnBelt(PlayerId player, std::string_view tool) const {
    auto& slots = Of(player).upgrades.slots;
    return slots && std::ranges::find(*slots, tool) != slots->end();
}

int WorldInventories::FreeSlot(PlayerId player, int wished) {
    if (wished < UnlockedSlots(player) && LoadoutToolId(player, wished).empty()) return wished;
    for (int slot = 0; slot < UnlockedSlots(player); slot++) {
        if (LoadoutToolId(player, slot).empty()) return slot;
    }
    return -1;
}

bool WorldInventories::SelectLoadoutSlot(PlayerId player, int slot) {
    if (!player || slot < 0 || slot >= UnlockedSlots(player)) return false;
    VaelUpgradeSnapshot& loadout = PlayerLoadout(player);
    if (loadout.selectedSlot == slot) return true;
    PinContainer(player);
    loadout.selectedSlot = slot;
    world.progress.MarkDirty();
    SwitchContainer(player);
    return true;
}

Answer WorldInventories::TryAssignTool(PlayerId player, std::string_view tool, int slot) {
    int unlocked = UnlockedSlots(player);
    const VaelUpgradeCatalog* catalog = world.upgrades.Catalog();
    ToolPtr assigned = catalog ? catalog->Tool(tool) : nullptr;
    if (slot < 0 || slot >= unlocked || !player || !assigned || !OwnsTool(player, tool)) {
        if (unlocked < 2)
            return Answer::No(
                VaelLoc::T("Choose an owned tool. Buy more quick slots in the shop's SUIT tab."));
        return Answer::No(VaelLoc::F("Choose an owned tool and a slot from 1 to {0}.", unlocked));
    }
    if (Answer may = MayChangeBelt(); !may) return may;

    VaelUpgradeSnapshot& loadout = PlayerLoadout(player);
    std::string& target = (*loadout.slots)[size_t(slot)];
    int before = LoadoutSlotOf(player, tool);
    std::string done = VaelLoc::F("Equipped in slot {0}.", slot + 1);
    if (before == slot) {
        if (loadout.selectedSlot == slot) return Answer::Yes(done);
    } else {
        const char* sentence = VaelLoc::N("{0} assigned to slot {1}. Items swapped.");
        if (before < 0) sentence = VaelLoc::N("{0} assigned to slot {1}. Previous tool kept in collection.");
        if (target.empty()) sentence = VaelLoc::N("{0} assigned to slot {1}.");
        done = VaelLoc::F(sentence, VaelLoc::T(assigned->displayName), slot + 1);
    }

    PinContainer(player);
    if (before >= 0)
        std::swap((*loadout.slots)[size_t(before)], target);
    else
        target = tool;
    loadout.selectedSlot = slot;
    SwitchContainer(player);
    CommitLoadout(player);
    return Answer::Yes(done);
}

Answer WorldInventories::TryClearEquipmentSlot(PlayerId player, int slot) {
    if (!player || slot < 0 || slot >= UnlockedSlots(player))
        return Answer::No(VaelLoc::T("Choose a valid slot."));
    if (Answer may = MayChangeBelt(); !may) return may;
    std::string& tool = (*PlayerLoadout(player).slots)[size_t(slot)];
    if (tool.empty()) return Answer::Yes(VaelLoc::T("Slot is already empty."));
    PinContainer(player);
    tool.clear();
    SwitchContainer(player);
    CommitLoadout(player);
    return Answer::Yes(VaelLoc::F("Slot {0} cleared. Tool kept in collection, with its dust.", slot + 1));
}

bool WorldInventories::StartEmptyHanded(PlayerId player) {
    if (!player || Of(player).returned) return false;
    if (!world.progress.MayChange()) return true;
    VaelUpgradeSnapshot& loadout = PlayerLoadout(player);
    PinContainer(player);
    loadout.slots.emplace();
    loadout.selectedSlot = 0;
    SwitchContainer(player);
    CommitLoadout(player);
    return true;
}

void WorldInventories::CommitLoadout(PlayerId player) {
    world.progress.MarkDirty();
    world.progress.Save();
    LoadoutChanged(player);
}

Answer WorldInventories::MayChangeBelt() const {
    return world.progress.MayChange() ? Answer::Yes()
                                      : Answer::No(VaelLoc::T("Save unavailable. Loadout not changed."));
}

// Containers and upgrades

ToolPtr WorldInventories::ContainerTool(PlayerId player, std::string_view tool) const {
    const ToolPtr& lent = Of(player).trialTool;
    if (lent && lent->toolId == tool) return lent;
    const VaelUpgradeCatalog* catalog = world.upgrades.Catalog();
    return catalog ? catalog->Tool(tool) : nullptr;
}

double WorldInventories::ContainerKilograms(PlayerId player, std::string_view tool) const {
    return tool == LoadedContainerId(player) ? Kilograms(player) : ValueOr(Of(player).stored, tool, 0.0);
}

double WorldInventories::ContainerCapacityKg(PlayerId player, std::string_view tool) const {
    if (!world.upgrades.Catalog()) return world.settings.inventoryCapacityKg;
    ToolPtr owner = ContainerTool(player, tool);
    if (!owner) return 0;
    return ContainerCapacityAtTier(*owner, ContainerTier(player, tool)) * ContainerCapacityMultiplier(player);
}

double WorldInventories::ContainerCapacityAtTier(const VaelToolDefinition& tool, int tier) const {
    return tool.buildTool ? 0 : ContainerMultiplier(tier) * std::max(0.0f, tool.containerKg);
}

int WorldInventories::ContainerTier(PlayerId player, std::string_view tool) const {
    return ValueOr(Of(player).tiers, tool, 0);
}

double WorldInventories::ContainerMultiplier(int tier) const {
    const VaelUpgradeCatalog* catalog = world.upgrades.Catalog();
    if (!catalog || tier <= 0 || catalog->containers.empty()) return 1;
    size_t offer = std::min(size_t(tier), catalog->containers.size()) - 1;
    return std::max(1.0f, catalog->containers[offer].capacityMultiplier);
}

double WorldInventories::ContainerCapacityMultiplier(PlayerId player) const {
    return 1 + upgrade::Capacity * world.upgrades.TreeLevel(player, "clean.compactor");
}

float WorldInventories::CapsuleReachBonus(PlayerId player) const {
    return upgrade::Tether * float(world.upgrades.TreeLevel(player, "logi.tether"));
}

VaelUpgradeSnapshot& WorldInventories::PlayerUpgrades(PlayerId player) { return At(player).upgrades; }
WorldInventories::ByTool<int>& WorldInventories::PlayerContainerTiers(PlayerId player) {
    return At(player).tiers;
}
WorldInventories::ByTool<double>& WorldInventories::StoredContainers(PlayerId player) {
    return At(player).stored;
}

// Saving

void WorldInventories::Restore(const VaelLooseDustSnapshot& from) {
    players.clear();
    for (auto& saved : from.upgrades) RestoreUpgrades(saved);
    if (!from.inventoryFormat) {
        if (from.oldDust) world.progress.MarkDirty();
        return;
    }
    for (auto& saved : from.toolContainers) RestoreContainers(saved);
    for (auto& [player, kilograms] : from.inventories) {
        if (from.version < 18)
            DistributeLegacyDust(player, kilograms);
        else
            At(player).stored[LoadedContainerId(player)] += kilograms;
    }
    for (auto& [player, record] : players) FitContainers(player);
}

void WorldInventories::SetUp() {
    for (PlayerId player : Players()) LoadoutChanged(player);
}

/// Bags and levels of tools are no longer sold, so their price is refunded.
void WorldInventories::RestoreUpgrades(const VaelUpgradeSnapshot& saved) {
    Player& player = At(saved.player);
    player.upgrades = saved;
    player.returned = true;
    const VaelUpgradeCatalog* catalog = world.upgrades.Catalog();
    if (!catalog) return;
    Decimal refund = catalog->LegacyBagRefund(std::exchange(player.upgrades.inventoryTier, 0));
    for (auto& tool : player.upgrades.tools) {
        if (const VaelToolOffer* offer = catalog->Find(tool.id))
            refund += offer->LegacyUpgradeRefund(std::exchange(tool.level, 0));
    }
    if (refund == 0) return;
    world.money.Add(saved.player, refund);
    world.progress.MarkDirty();
}

void WorldInventories::RestoreContainers(const VaelPlayerContainersSnapshot& saved) {
    Player& player = At(saved.player);
    player.loaded = saved.loaded;
    const VaelUpgradeCatalog* catalog = world.upgrades.Catalog();
    int highest = catalog ? int(catalog->containers.size()) : 0;
    for (auto& container : saved.containers) {
        if (int tier = std::min(container.tier, highest)) player.tiers[container.tool] = tier;
        if (container.kilograms > 0) player.stored[container.tool] = container.kilograms;
    }
}

/// Older saves have one bag for each player. Its dust goes into the largest containers first.
void WorldInventories::DistributeLegacyDust(PlayerId player, double kilograms) {
    std::vector<std::pair<double, std::string>> containers;
    if (const VaelUpgradeCatalog* catalog = world.upgrades.Catalog()) {
        for (auto& offer : catalog->tools) {
            double capacity = ContainerCapacityKg(player, offer.tool->toolId);
            if (capacity > 0 && OwnsTool(player, offer.tool->toolId))
                containers.push_back({capacity, offer.tool->toolId});
        }
    }
    std::ranges::stable_sort(containers, std::greater(), [](auto& entry) { return entry.first; });
    auto& stored = At(player).stored;
    for (auto& [capacity, tool] : containers) {
        double put = std::clamp(capacity - stored[tool], 0.0, kilograms);
        stored[tool] += put;
        kilograms -= put;
    }
    if (kilograms > 0)
        stored[containers.empty() ? HeldContainerId(player) : containers[0].second] += kilograms;
}

/// Dust that no longer fits is deposited at the stations, in the player's name. Then the container of the
/// tool in hand is loaded.
void WorldInventories::FitContainers(PlayerId id) {
    Player& player = At(id);
    for (auto& [tool, kilograms] : player.stored) {
        double kept = std::min(kilograms, ContainerCapacityKg(id, tool));
        if (kept < kilograms) Spilled(id, kilograms - kept);
        kilograms = kept;
    }
    std::string held = HeldContainerId(id);
    auto found = player.stored.find(held);
    player.kilograms = found == player.stored.end() ? 0 : found->second;
    player.stored.erase(held);
    std::erase_if(player.stored, [](auto& entry) { return entry.second <= 0; });
    player.loaded = std::move(held);
}

void WorldInventories::Snapshot(VaelLooseDustSnapshot& to) const {
    for (auto& [id, player] : players) {
        if (id == PlayerId::CrewSink()) continue;
        to.upgrades.push_back(player.upgrades);
        if (player.kilograms > 0) to.inventories.push_back({id, player.kilograms});
        auto& saved =
            to.toolContainers.emplace_back(VaelPlayerContainersSnapshot{id, LoadedContainerId(id), {}});
        std::map<std::string, VaelToolContainerSnapshot> containers;
        for (auto& [tool, tier] : player.tiers) containers[tool].tier = tier;
        for (auto& [tool, kilograms] : player.stored) containers[tool].kilograms = kilograms;
        for (auto& [tool, container] : containers) {
            container.tool = tool;
            if (!tool.empty() && (container.tier > 0 || container.kilograms > 0))
                saved.containers.push_back(container);
        }
    }
}

// Equipment on trial

void WorldInventories::SetTrialEquipment(PlayerId player, double extraKilograms, float pickupReach) {
    if (!player || !std::isfinite(extraKilograms) || !std::isfinite(pickupReach)) return;
    At(player).trialCapacity = std::clamp(extraKilograms, 0.0, MostTestKilograms);
    At(player).trialReach = std::clamp(pickupReach, 0.0f, MostTestReach);
}

float WorldInventories::TrialReach(PlayerId player) const { return Of(player).trialReach; }

// What players own
void WorldInventories::GiveTool(PlayerId player, std::string_view tool) {
    if (!OwnsTool(player, tool)) PlayerLoadout(player).tools.push_back({std::string(tool)});
}

void WorldInventories::DropMissingTools(PlayerId player) {
    auto& slots = At(player).upgrades.slots;
    if (!slots) return;
    bool dropped = false;
    for (std::string& tool : *slots) {
        if (tool.empty() || OwnsTool(player, tool)) continue;
        if (!dropped) PinContainer(player);
        tool.clear();
        dropped = true;
    }
    if (!dropped) return;
    SwitchContainer(player);
    LoadoutChanged(player);
}

std::vector<PlayerId> WorldInventories::Players() const {
    std::vector<PlayerId> all;
    for (auto& [player, things] : players) all.push_back(player);
    return all;
}
