#include "economy/VaelUpgradeTree.h"
#include "economy/UpgradeEffects.h"
#include "engine/core/ComposeText.h"
#include "engine/core/NotBuiltYet.h"

#include <algorithm>
#include <cmath>

namespace {

using Branch = VaelUpgradeTree::Branch;
using Glyph = VaelUpgradeTree::Glyph;
using Node = VaelUpgradeTree::Node;
constexpr auto Pct = VaelUpgradeTree::Pct;

constexpr const char* N(const char* text) { return text; }
std::string T(std::string_view text) { return std::string(text); }
std::string F(std::string_view sentence, std::initializer_list<TextArgument> arguments) {
    return ComposeText(sentence, arguments);
}

// What the levels of each node do, in words.
namespace effect {

std::string OnceBought(int level, const char* text) { return T(level < 1 ? "Off" : text); }

std::string Core(int) { return T("Unlocks the upgrade matrix"); }
std::string Capacity(int level) {
    return F("{0} container capacity, all tools", {Pct(float(upgrade::Capacity) * float(level))});
}
std::string AutoPack(int level) { return OnceBought(level, N("Full containers pack themselves")); }
std::string Width(int level) { return F("{0} cleaning width", {Pct(upgrade::Width * float(level))}); }
std::string Depth(int level) { return F("{0} cleaning depth", {Pct(upgrade::Depth * float(level))}); }
std::string Reach(int level) { return F("+{0:0.##} m reach", {upgrade::Reach * float(level)}); }
std::string Surge(int level) { return OnceBought(level, N("+10% width and depth, +0.5 m reach")); }
std::string Stride(int level) { return F("{0} movement speed", {Pct(upgrade::Stride * float(level))}); }
std::string Jump(int level) { return F("{0} jump height", {Pct(upgrade::Jump * float(level))}); }
std::string Lamp(int level) {
    NOT_BUILT_YET("helmet lamps");
    return {};
}
std::string Exo(int level) { return OnceBought(level, N("+8% speed, +15% jump")); }
std::string Transfer(int level) {
    int percent = int(std::nearbyint((1 - std::pow(upgrade::Transfer, float(level))) * 100));
    return F("-{0}% deposit time", {percent});
}
std::string Tether(int level) { return F("+{0:0.#} m capsule reach", {upgrade::Tether * float(level)}); }
std::string Throw(int level) { return F("{0} throw distance", {Pct(upgrade::Throw * float(level))}); }
std::string Express(int level) { return OnceBought(level, N("-50% deposit time")); }
std::string Payout(int level) {
    return F("{0} launch payout", {Pct(float(upgrade::PayoutPercent * level) / 100)});
}
std::string Discount(int level) {
    return F("-{0}% tool and container prices", {upgrade::DiscountPercent * level});
}
std::string Bounty(int level) { return F("+${0} per region cleared", {upgrade::BountyDollars * level}); }
std::string Exchange(int level) { return OnceBought(level, N("+10% launch payout")); }
std::string Belt(int level) { return F("{0} quick slots", {level + 1}); }
std::string Jetpack(int level) {
    return level < 1 ? T("Off") : F("{0} boosts per jump", {level + VaelUpgradeTree::JetpackBaseBoosts});
}
std::string Boots(int level) { return OnceBought(level, N("Earth gravity, switched on and off")); }

} // namespace effect

constexpr size_t GearCount = 3; // at the end of the table

// clang-format off
const std::vector<Node>& Table() {
    static const std::vector<Node> table = {
    {.id = "core", .title = N("Collector Uplink"),
     .summary = N("The Collector's research link. Every branch grows from here."),
     .branch = Branch::Core, .glyph = Glyph::Core, .effect = effect::Core},
    {.id = "container.toothbrush", .title = N("Toothbrush container"),
     .summary = N("A bigger dust container for the toothbrush. Needs the tool."),
     .branch = Branch::Containers, .glyph = Glyph::Container, .requirements = {{"core", 1}}, .tool = "toothbrush"},
    {.id = "container.nailbrush", .title = N("Nail brush container"),
     .summary = N("A bigger dust container for the nail brush. Needs the tool."),
     .branch = Branch::Containers, .glyph = Glyph::Container, .requirements = {{"core", 1}}, .tool = "nailbrush"},
    {.id = "container.hand_brush", .title = N("Hand brush container"),
     .summary = N("A bigger dust container for the hand brush. Needs the tool."),
     .branch = Branch::Containers, .glyph = Glyph::Container, .requirements = {{"core", 1}}, .tool = "hand_brush"},
    {.id = "container.household_broom", .title = N("Household broom container"),
     .summary = N("A bigger dust container for the household broom. Needs the tool."),
     .branch = Branch::Containers, .glyph = Glyph::Container, .requirements = {{"core", 1}},
     .tool = "household_broom"},
    {.id = "container.wide_broom", .title = N("Wide broom container"),
     .summary = N("A bigger dust container for the wide broom. Needs the tool."),
     .branch = Branch::Containers, .glyph = Glyph::Container, .requirements = {{"core", 1}}, .tool = "wide_broom"},
    {.id = "container.extra_wide_broom", .title = N("Extra wide broom container"),
     .summary = N("A bigger dust container for the extra wide broom. Needs the tool."),
     .branch = Branch::Containers, .glyph = Glyph::Container, .requirements = {{"core", 1}},
     .tool = "extra_wide_broom"},
    {.id = "clean.compactor", .title = N("Dust Compactor"),
     .summary = N("Packs collected dust tighter: every tool's container holds more."),
     .branch = Branch::Containers, .glyph = Glyph::Compactor, .prices = {150, 450, 1200},
     .requirements = {{"container.toothbrush", 1}, {"container.nailbrush", 1}, {"container.hand_brush", 1},
                      {"container.household_broom", 1}, {"container.wide_broom", 1},
                      {"container.extra_wide_broom", 1}},
     .requiresAny = true, .effect = effect::Capacity},
    {.id = "clean.autopack", .title = N("Auto-Packer"),
     .summary = N("When a container is full while you clean, the tool packs a capsule at your feet by itself."),
     .branch = Branch::Containers, .glyph = Glyph::AutoPack, .prices = {2000},
     .requirements = {{"clean.compactor", 2}}, .capstone = true, .effect = effect::AutoPack},
    {.id = "clean.width", .title = N("Wide Heads"),
     .summary = N("Wider cleaning heads on every tool: each stroke clears a wider strip."),
     .branch = Branch::Cleaning, .glyph = Glyph::Width, .prices = {40, 140, 400}, .requirements = {{"core", 1}},
     .effect = effect::Width},
    {.id = "clean.depth", .title = N("Deep Heads"),
     .summary = N("Deeper heads: more ground covered when you sweep sideways."),
     .branch = Branch::Cleaning, .glyph = Glyph::Depth, .prices = {90, 280}, .requirements = {{"clean.width", 1}},
     .effect = effect::Depth},
    {.id = "clean.reach", .title = N("Long Reach"),
     .summary = N("Telescoping tool arms: clean dust further away."),
     .branch = Branch::Cleaning, .glyph = Glyph::Reach, .prices = {70, 220}, .requirements = {{"clean.width", 1}},
     .effect = effect::Reach},
    {.id = "clean.surge", .title = N("Surge Heads"),
     .summary = N("Tuned heads at the limit of the suit's power: wider, deeper and further."),
     .branch = Branch::Cleaning, .glyph = Glyph::Surge, .prices = {1500},
     .requirements = {{"clean.width", 3}, {"clean.depth", 2}, {"clean.reach", 2}}, .capstone = true,
     .effect = effect::Surge},
    {.id = "suit.stride", .title = N("Servo Stride"),
     .summary = N("Leg servos tuned for lunar gravity: you walk and run faster."),
     .branch = Branch::Suit, .glyph = Glyph::Stride, .prices = {50, 160, 450}, .requirements = {{"core", 1}},
     .effect = effect::Stride},
    {.id = "suit.jump", .title = N("Lunar Leap"),
     .summary = N("Stronger leg thrust: jump higher."),
     .branch = Branch::Suit, .glyph = Glyph::Jump, .prices = {80, 250}, .requirements = {{"suit.stride", 1}},
     .effect = effect::Jump},
    {.id = "suit.lamp", .title = N("Helmet Lamp"),
     .summary = N("A better lamp on your helmet: brighter, whiter, wider, further and steady. You start with the suit's flickering surplus lamp."),
     .branch = Branch::Suit, .glyph = Glyph::Lamp, .prices = {60, 180, 500, 1300},
     .requirements = {{"suit.stride", 1}}, .effect = effect::Lamp},
    {.id = "suit.exo", .title = N("Exo Frame"),
     .summary = N("A full exoskeleton: faster on foot and higher jumps."),
     .branch = Branch::Suit, .glyph = Glyph::Exo, .prices = {1200},
     .requirements = {{"suit.stride", 3}, {"suit.jump", 2}}, .capstone = true, .effect = effect::Exo},
    {.id = "logi.transfer", .title = N("Rapid Transfer"),
     .summary = N("Faster dust valves: deposit at stations and the Collector in less time."),
     .branch = Branch::Logistics, .glyph = Glyph::Transfer, .prices = {30, 100, 300}, .requirements = {{"core", 1}},
     .effect = effect::Transfer},
    {.id = "logi.tether", .title = N("Capsule Tether"),
     .summary = N("A magnetic tether: pick up and empty capsules from further away."),
     .branch = Branch::Logistics, .glyph = Glyph::Tether, .prices = {60, 200},
     .requirements = {{"logi.transfer", 1}}, .effect = effect::Tether},
    {.id = "logi.throw", .title = N("Throw Assist"),
     .summary = N("Arm servos: throw capsules further."),
     .branch = Branch::Logistics, .glyph = Glyph::Throw, .prices = {80, 240}, .requirements = {{"logi.tether", 1}},
     .effect = effect::Throw},
    {.id = "logi.express", .title = N("Express Dock"),
     .summary = N("Priority docking: deposits take half the time again."),
     .branch = Branch::Logistics, .glyph = Glyph::Express, .prices = {900},
     .requirements = {{"logi.transfer", 3}, {"logi.throw", 1}}, .capstone = true, .effect = effect::Express},
    {.id = "eco.payout", .title = N("Market Contracts"),
     .summary = N("Better contracts for lunar dust: more money for every kilogram launched."),
     .branch = Branch::Economy, .glyph = Glyph::Payout, .prices = {120, 400, 1100}, .requirements = {{"core", 1}},
     .effect = effect::Payout},
    {.id = "eco.discount", .title = N("Supplier Network"),
     .summary = N("Bulk deals: tools and container upgrades cost less."),
     .branch = Branch::Economy, .glyph = Glyph::Discount, .prices = {250, 700}, .requirements = {{"eco.payout", 1}},
     .effect = effect::Discount},
    {.id = "eco.bounty", .title = N("Region Bounty"),
     .summary = N("A bonus each time you finish cleaning a whole region."),
     .branch = Branch::Economy, .glyph = Glyph::Bounty, .prices = {200, 600}, .requirements = {{"eco.payout", 1}},
     .effect = effect::Bounty},
    {.id = "eco.exchange", .title = N("Lunar Exchange"),
     .summary = N("A seat on the lunar dust exchange: the best price for every launch."),
     .branch = Branch::Economy, .glyph = Glyph::Exchange, .prices = {2500},
     .requirements = {{"eco.payout", 3}, {"eco.discount", 2}, {"eco.bounty", 1}}, .capstone = true,
     .effect = effect::Exchange},
    {.id = "gear.belt", .title = N("Tool Belt"),
     .summary = N("Another quick slot on your belt: carry one more tool at hand. You start with one slot and can have six."),
     .branch = Branch::Suit, .glyph = Glyph::Stride, .prices = {15, 60, 180, 450, 1200},
     .requirements = {{"core", 1}}, .effect = effect::Belt},
    {.id = "gear.jetpack", .title = N("Forward Jetpack"),
     .summary = N("A thruster pack on your back. Jump, then press jump again in the air to burst forward. Boosts refill on the ground; each upgrade adds one."),
     .branch = Branch::Suit, .glyph = Glyph::Jump, .prices = {300, 900, 2200}, .requirements = {{"core", 1}},
     .effect = effect::Jetpack},
    {.id = "gear.boots", .title = N("Gravity Boots"),
     .summary = N("Boots that pull you down as hard as Earth does: low hops, quick landings and sure footing. Switch them on and off any time."),
     .branch = Branch::Suit, .glyph = Glyph::Exo, .prices = {250}, .requirements = {{"core", 1}},
     .effect = effect::Boots},
    };
    return table;
}
// clang-format on

} // namespace

std::string_view VaelUpgradeTree::BranchName(Branch branch) {
    constexpr const char* Names[] = {N("CORE"), N("CONTAINERS"), N("CLEANING"),
                                     N("SUIT"), N("LOGISTICS"),  N("ECONOMY")};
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
    return F("{0}{1}%", {share >= 0 ? "+" : "", int(std::nearbyint(share * 100))});
}
