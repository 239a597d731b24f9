#include "rules/economy/VaelUpgradeTree.h"
#include "rules/economy/UpgradeEffects.h"
#include "rules/tools/HelmetLampTier.h"
#include "services/text/VaelLoc.h"

#include <algorithm>
#include <cmath>

namespace {

using Branch = VaelUpgradeTree::Branch;
using Glyph = VaelUpgradeTree::Glyph;
using Node = VaelUpgradeTree::Node;
constexpr auto Pct = VaelUpgradeTree::Pct;

// What the levels of each node do, in words.
namespace effect {

std::string OnceBought(int level, const char* text) {
    return std::string(VaelLoc::T(level < 1 ? VaelLoc::N("Off") : text));
}

std::string Core(int) { return std::string(VaelLoc::T("Unlocks the upgrade matrix")); }
std::string Capacity(int level) {
    return VaelLoc::F("{0} container capacity, all tools", Pct(float(upgrade::Capacity) * float(level)));
}
std::string AutoPack(int level) { return OnceBought(level, VaelLoc::N("Full containers pack themselves")); }
std::string Width(int level) { return VaelLoc::F("{0} cleaning width", Pct(upgrade::Width * float(level))); }
std::string Depth(int level) { return VaelLoc::F("{0} cleaning depth", Pct(upgrade::Depth * float(level))); }
std::string Reach(int level) { return VaelLoc::F("+{0:0.##} m reach", upgrade::Reach * float(level)); }
std::string Surge(int level) { return OnceBought(level, VaelLoc::N("+10% width and depth, +0.5 m reach")); }
std::string Stride(int level) {
    return VaelLoc::F("{0} movement speed", Pct(upgrade::Stride * float(level)));
}
std::string Jump(int level) { return VaelLoc::F("{0} jump height", Pct(upgrade::Jump * float(level))); }
std::string Lamp(int level) { return HelmetLampTier::Describe(level); }
std::string Exo(int level) { return OnceBought(level, VaelLoc::N("+8% speed, +15% jump")); }
std::string Transfer(int level) {
    int percent = int(std::nearbyint((1 - std::pow(upgrade::Transfer, float(level))) * 100));
    return VaelLoc::F("-{0}% deposit time", percent);
}
std::string Tether(int level) {
    return VaelLoc::F("+{0:0.#} m capsule reach", upgrade::Tether * float(level));
}
std::string Throw(int level) { return VaelLoc::F("{0} throw distance", Pct(upgrade::Throw * float(level))); }
std::string Express(int level) { return OnceBought(level, VaelLoc::N("-50% deposit time")); }
std::string Payout(int level) {
    return VaelLoc::F("{0} launch payout", Pct(float(upgrade::PayoutPercent * level) / 100));
}
std::string Discount(int level) {
    return VaelLoc::F("-{0}% tool and container prices", upgrade::DiscountPercent * level);
}
std::string Bounty(int level) {
    return VaelLoc::F("+${0} per region cleared", upgrade::BountyDollars * level);
}
std::string Exchange(int level) { return OnceBought(level, VaelLoc::N("+10% launch payout")); }
std::string Belt(int level) { return VaelLoc::F("{0} quick slots", level + 1); }
std::string Jetpack(int level) {
    if (level < 1) return OnceBought(level, nullptr);
    return VaelLoc::F("{0} boosts per jump", level + VaelUpgradeTree::JetpackBaseBoosts);
}
std::string Boots(int level) { return OnceBought(level, VaelLoc::N("Earth gravity, switched on and off")); }

} // namespace effect

constexpr size_t GearCount = 3; // how many nodes at the end of the table are gear

// clang-format off
const std::vector<Node>& Table() {
    static const std::vector<Node> table = {
    {.id = "core", .title = VaelLoc::N("Collector Uplink"),
     .summary = VaelLoc::N("The Collector's research link. Every branch grows from here."),
     .branch = Branch::Core, .glyph = Glyph::Core, .effect = effect::Core},
    {.id = "container.toothbrush", .title = VaelLoc::N("Toothbrush container"),
     .summary = VaelLoc::N("A bigger dust container for the toothbrush. Needs the tool."),
     .branch = Branch::Containers, .glyph = Glyph::Container, .requirements = {{"core", 1}}, .tool = "toothbrush"},
    {.id = "container.nailbrush", .title = VaelLoc::N("Nail brush container"),
     .summary = VaelLoc::N("A bigger dust container for the nail brush. Needs the tool."),
     .branch = Branch::Containers, .glyph = Glyph::Container, .requirements = {{"core", 1}}, .tool = "nailbrush"},
    {.id = "container.hand_brush", .title = VaelLoc::N("Hand brush container"),
     .summary = VaelLoc::N("A bigger dust container for the hand brush. Needs the tool."),
     .branch = Branch::Containers, .glyph = Glyph::Container, .requirements = {{"core", 1}}, .tool = "hand_brush"},
    {.id = "container.household_broom", .title = VaelLoc::N("Household broom container"),
     .summary = VaelLoc::N("A bigger dust container for the household broom. Needs the tool."),
     .branch = Branch::Containers, .glyph = Glyph::Container, .requirements = {{"core", 1}},
     .tool = "household_broom"},
    {.id = "container.wide_broom", .title = VaelLoc::N("Wide broom container"),
     .summary = VaelLoc::N("A bigger dust container for the wide broom. Needs the tool."),
     .branch = Branch::Containers, .glyph = Glyph::Container, .requirements = {{"core", 1}}, .tool = "wide_broom"},
    {.id = "container.extra_wide_broom", .title = VaelLoc::N("Extra wide broom container"),
     .summary = VaelLoc::N("A bigger dust container for the extra wide broom. Needs the tool."),
     .branch = Branch::Containers, .glyph = Glyph::Container, .requirements = {{"core", 1}},
     .tool = "extra_wide_broom"},
    {.id = "clean.compactor", .title = VaelLoc::N("Dust Compactor"),
     .summary = VaelLoc::N("Packs collected dust tighter: every tool's container holds more."),
     .branch = Branch::Containers, .glyph = Glyph::Compactor, .prices = {150, 450, 1200},
     .requirements = {{"container.toothbrush", 1}, {"container.nailbrush", 1}, {"container.hand_brush", 1},
                      {"container.household_broom", 1}, {"container.wide_broom", 1},
                      {"container.extra_wide_broom", 1}},
     .requiresAny = true, .effect = effect::Capacity},
    {.id = "clean.autopack", .title = VaelLoc::N("Auto-Packer"),
     .summary = VaelLoc::N("When a container is full while you clean, the tool packs a capsule at your feet by itself."),
     .branch = Branch::Containers, .glyph = Glyph::AutoPack, .prices = {2000},
     .requirements = {{"clean.compactor", 2}}, .capstone = true, .effect = effect::AutoPack},
    {.id = "clean.width", .title = VaelLoc::N("Wide Heads"),
     .summary = VaelLoc::N("Wider cleaning heads on every tool: each stroke clears a wider strip."),
     .branch = Branch::Cleaning, .glyph = Glyph::Width, .prices = {40, 140, 400}, .requirements = {{"core", 1}},
     .effect = effect::Width},
    {.id = "clean.depth", .title = VaelLoc::N("Deep Heads"),
     .summary = VaelLoc::N("Deeper heads: more ground covered when you sweep sideways."),
     .branch = Branch::Cleaning, .glyph = Glyph::Depth, .prices = {90, 280}, .requirements = {{"clean.width", 1}},
     .effect = effect::Depth},
    {.id = "clean.reach", .title = VaelLoc::N("Long Reach"),
     .summary = VaelLoc::N("Telescoping tool arms: clean dust further away."),
     .branch = Branch::Cleaning, .glyph = Glyph::Reach, .prices = {70, 220}, .requirements = {{"clean.width", 1}},
     .effect = effect::Reach},
    {.id = "clean.surge", .title = VaelLoc::N("Surge Heads"),
     .summary = VaelLoc::N("Tuned heads at the limit of the suit's power: wider, deeper and further."),
     .branch = Branch::Cleaning, .glyph = Glyph::Surge, .prices = {1500},
     .requirements = {{"clean.width", 3}, {"clean.depth", 2}, {"clean.reach", 2}}, .capstone = true,
     .effect = effect::Surge},
    {.id = "suit.stride", .title = VaelLoc::N("Servo Stride"),
     .summary = VaelLoc::N("Leg servos tuned for lunar gravity: you walk and run faster."),
     .branch = Branch::Suit, .glyph = Glyph::Stride, .prices = {50, 160, 450}, .requirements = {{"core", 1}},
     .effect = effect::Stride},
    {.id = "suit.jump", .title = VaelLoc::N("Lunar Leap"),
     .summary = VaelLoc::N("Stronger leg thrust: jump higher."),
     .branch = Branch::Suit, .glyph = Glyph::Jump, .prices = {80, 250}, .requirements = {{"suit.stride", 1}},
     .effect = effect::Jump},
    {.id = "suit.lamp", .title = VaelLoc::N("Helmet Lamp"),
     .summary = VaelLoc::N("A better lamp on your helmet: brighter, whiter, wider, further and steady. You start with the suit's flickering surplus lamp."),
     .branch = Branch::Suit, .glyph = Glyph::Lamp, .prices = {60, 180, 500, 1300},
     .requirements = {{"suit.stride", 1}}, .effect = effect::Lamp},
    {.id = "suit.exo", .title = VaelLoc::N("Exo Frame"),
     .summary = VaelLoc::N("A full exoskeleton: faster on foot and higher jumps."),
     .branch = Branch::Suit, .glyph = Glyph::Exo, .prices = {1200},
     .requirements = {{"suit.stride", 3}, {"suit.jump", 2}}, .capstone = true, .effect = effect::Exo},
    {.id = "logi.transfer", .title = VaelLoc::N("Rapid Transfer"),
     .summary = VaelLoc::N("Faster dust valves: deposit at stations and the Collector in less time."),
     .branch = Branch::Logistics, .glyph = Glyph::Transfer, .prices = {30, 100, 300}, .requirements = {{"core", 1}},
     .effect = effect::Transfer},
    {.id = "logi.tether", .title = VaelLoc::N("Capsule Tether"),
     .summary = VaelLoc::N("A magnetic tether: pick up and empty capsules from further away."),
     .branch = Branch::Logistics, .glyph = Glyph::Tether, .prices = {60, 200},
     .requirements = {{"logi.transfer", 1}}, .effect = effect::Tether},
    {.id = "logi.throw", .title = VaelLoc::N("Throw Assist"),
     .summary = VaelLoc::N("Arm servos: throw capsules further."),
     .branch = Branch::Logistics, .glyph = Glyph::Throw, .prices = {80, 240}, .requirements = {{"logi.tether", 1}},
     .effect = effect::Throw},
    {.id = "logi.express", .title = VaelLoc::N("Express Dock"),
     .summary = VaelLoc::N("Priority docking: deposits take half the time again."),
     .branch = Branch::Logistics, .glyph = Glyph::Express, .prices = {900},
     .requirements = {{"logi.transfer", 3}, {"logi.throw", 1}}, .capstone = true, .effect = effect::Express},
    {.id = "eco.payout", .title = VaelLoc::N("Market Contracts"),
     .summary = VaelLoc::N("Better contracts for lunar dust: more money for every kilogram launched."),
     .branch = Branch::Economy, .glyph = Glyph::Payout, .prices = {120, 400, 1100}, .requirements = {{"core", 1}},
     .effect = effect::Payout},
    {.id = "eco.discount", .title = VaelLoc::N("Supplier Network"),
     .summary = VaelLoc::N("Bulk deals: tools and container upgrades cost less."),
     .branch = Branch::Economy, .glyph = Glyph::Discount, .prices = {250, 700}, .requirements = {{"eco.payout", 1}},
     .effect = effect::Discount},
    {.id = "eco.bounty", .title = VaelLoc::N("Region Bounty"),
     .summary = VaelLoc::N("A bonus each time you finish cleaning a whole region."),
     .branch = Branch::Economy, .glyph = Glyph::Bounty, .prices = {200, 600}, .requirements = {{"eco.payout", 1}},
     .effect = effect::Bounty},
    {.id = "eco.exchange", .title = VaelLoc::N("Lunar Exchange"),
     .summary = VaelLoc::N("A seat on the lunar dust exchange: the best price for every launch."),
     .branch = Branch::Economy, .glyph = Glyph::Exchange, .prices = {2500},
     .requirements = {{"eco.payout", 3}, {"eco.discount", 2}, {"eco.bounty", 1}}, .capstone = true,
     .effect = effect::Exchange},
    {.id = "gear.belt", .title = VaelLoc::N("Tool Belt"),
     .summary = VaelLoc::N("Another quick slot on your belt: carry one more tool at hand. You start with one slot and can have six."),
     .branch = Branch::Suit, .glyph = Glyph::Stride, .prices = {15, 60, 180, 450, 1200},
     .requirements = {{"core", 1}}, .effect = effect::Belt},
    {.id = "gear.jetpack", .title = VaelLoc::N("Forward Jetpack"),
     .summary = VaelLoc::N("A thruster pack on your back. Jump, then press jump again in the air to burst forward. Boosts refill on the ground; each upgrade adds one."),
     .branch = Branch::Suit, .glyph = Glyph::Jump, .prices = {300, 900, 2200}, .requirements = {{"core", 1}},
     .effect = effect::Jetpack},
    {.id = "gear.boots", .title = VaelLoc::N("Gravity Boots"),
     .summary = VaelLoc::N("Boots that pull you down as hard as Earth does: low hops, quick landings and sure footing. Switch them on and off any time."),
     .branch = Branch::Suit, .glyph = Glyph::Exo, .prices = {250}, .requirements = {{"core", 1}},
     .effect = effect::Boots},
    };
    return table;
}
// clang-format on

} // namespace

std::string_view VaelUpgradeTree::BranchName(Branch branch) {
    constexpr const char* Names[] = {VaelLoc::N("CORE"), VaelLoc::N("CONTAINERS"), VaelLoc::N("CLEANING"),
                                     VaelLoc::N("SUIT"), VaelLoc::N("LOGISTICS"),  VaelLoc::N("ECONOMY")};
    return Names[int(branch)];
}

std::span<const Node> VaelUpgradeTree::Nodes() {
    return std::span(Table()).first(Table().size() - GearCount);
}
std::span<const Node> VaelUpgradeTree::Gear() { return std::span(Table()).last(GearCount); }

const Node* VaelUpgradeTree::Find(std::string_view id) {
    auto found = std::ranges::find(Table(), id, &Node::id);
    return found == Table().end() ? nullptr : &*found;
}

int VaelUpgradeTree::OldTreeRefund(std::string_view id, int level) {
    static constexpr struct {
        std::string_view id;
        int prices[3];
    } Retired[] = {{"vehicle.motor", {300, 800, 2000}}, {"vehicle.hopper", {250, 700, 1800}},
                   {"vehicle.unload", {150, 450}},      {"vehicle.sweepers", {400, 1200}},
                   {"vehicle.lights", {100, 300}},      {"vehicle.turbo", {3000}}};
    int sum = 0;
    for (auto& node : Retired) {
        if (node.id != id) continue;
        for (int i = 0; i < std::min(level, int(std::size(node.prices))); i++) sum += node.prices[i];
    }
    return sum;
}

std::string VaelUpgradeTree::Pct(float share) {
    return (share >= 0 ? "+" : "") + std::to_string(int(std::nearbyint(share * 100))) + "%";
}
