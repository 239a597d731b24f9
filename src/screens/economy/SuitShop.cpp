#include "screens/economy/SuitShop.h"
#include "engine/core/Application.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "services/input/TouchWords.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldPurchases.h"
#include "world/economy/WorldUpgrades.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

#include <algorithm>

using shop_text::Price;

namespace {

/// Returns the names of the buttons that step through the belt: gamepads and phones have no key for each
/// slot.
std::string PadKeys() {
    if (Application::Mobile()) return "< / >"; // the buttons beside the belt
    using Pad = VaelInput::PadButton;
    return VaelInput::P(Pad::LB) + " / " + VaelInput::P(Pad::RB);
}

/// Returns a control's name while the player is on foot. On phones, buttons have other names while a menu is
/// open.
std::string OnFoot(const VaelInput::Binding& control) {
    return Application::Mobile() ? TouchWords::Label(control.Pad(), TouchWords::Context::Foot)
                                 : control.Label();
}

} // namespace

std::string suit_shop::Picture(const VaelUpgradeTree::Node& gear) {
    std::string name(gear.id);
    std::ranges::replace(name, '.', '_');
    return "Vael/Shop/" + name;
}

ShopDetails suit_shop::Describe(const SceneObject& object, const VaelUpgradeTree::Node& gear) {
    const VaelDustInventory& inventory = *object.Get<VaelDustInventory>();
    const VaelWorld& world = *WorldOf(inventory);
    PlayerId player(inventory.playerId);
    const Decimal& funds = world.money.Balance();
    int level = world.upgrades.TreeLevel(player, gear.id);
    std::optional<Decimal> price = world.upgrades.TreePrice(player, gear.id);
    ShopDetails details;
    details.category = VaelLoc::T("GEAR");
    details.name = VaelLoc::T(gear.title);
    details.summary = VaelLoc::T(gear.summary);
    details.picture = Picture(gear);
    details.saveFailed = !world.progress.MayChange();
    details.ready = price && !details.saveFailed && funds >= *price;
    auto say = [&](std::string_view caption, std::string_view value) {
        details.stats.emplace_back(caption, value);
    };
    if (gear.id == VaelUpgradeTree::Belt) {
        int slots = world.inventories.UnlockedSlots(player);
        say(VaelLoc::T("QUICK SLOTS"), VaelLoc::F("{0} of {1}", slots, VaelToolbelt::Capacity));
        say(VaelLoc::T("KEYS"), VaelInput::UsingGamepad() ? PadKeys()
                                : slots < 2               ? "1"
                                                          : VaelLoc::F("1 to {0}", slots));
        say(VaelLoc::T("NEXT"),
            price ? VaelLoc::F("Slot {0}", slots + 1) : std::string(VaelLoc::T("All six")));
        details.action = price ? VaelLoc::F("ADD SLOT {0}  {1}", slots + 1, Price(*price))
                               : std::string(VaelLoc::T("ALL SIX SLOTS"));
    } else if (gear.id == VaelUpgradeTree::Jetpack) {
        say(VaelLoc::T("BOOSTS"), level < 1
                                      ? std::string(VaelLoc::T("Not owned"))
                                      : VaelLoc::F("{0} per jump", world.upgrades.JetpackBoosts(player)));
        say(VaelLoc::T("NEXT"),
            price ? VaelLoc::F("{0} per jump", level + 2) : std::string(VaelLoc::T("Max")));
        say(VaelLoc::T("FIRE"), VaelLoc::F("{0} in the air", OnFoot(VaelInput::Jump)));
        details.action = !price      ? std::string(VaelLoc::T("FULLY UPGRADED"))
                         : level < 1 ? VaelLoc::F("BUY  {0}", Price(*price))
                                     : VaelLoc::F("UPGRADE  {0}", Price(*price));
    } else {
        bool on = object.Get<VaelWalker>()->GravityBootsOn();
        std::string key = OnFoot(VaelInput::GravityBoots);
        if (VaelInput::UsingGamepad()) key = VaelLoc::F("Hold {0}", key);
        say(VaelLoc::T("GRAVITY"), VaelLoc::T(level < 1 ? "Not owned"
                                              : on      ? VaelLoc::N("Earth")
                                                        : VaelLoc::N("Vael")));
        say(VaelLoc::T("JUMP"), VaelLoc::T("About 0.4 m"));
        say(VaelLoc::T("SWITCH"), key);
        if (level > 0) {
            details.action = on ? VaelLoc::F("SWITCH OFF  [{0}]", key) : VaelLoc::F("SWITCH ON  [{0}]", key);
            details.ready = true;
            return details;
        }
        details.action =
            price ? VaelLoc::F("BUY  {0}", Price(*price)) : std::string(VaelLoc::T("UNAVAILABLE"));
    }
    if (price && funds < *price) {
        details.hint = shop_text::TooLittle(*price - funds);
        details.hintIsError = true;
    }
    return details;
}

Answer suit_shop::Use(SceneObject& object, const VaelUpgradeTree::Node& gear) {
    const VaelDustInventory& inventory = *object.Get<VaelDustInventory>();
    VaelWorld& world = *WorldOf(inventory);
    PlayerId player(inventory.playerId);
    if (gear.id == VaelUpgradeTree::Boots && world.upgrades.HasGravityBoots(player)) {
        auto& walker = *object.Get<VaelWalker>();
        walker.ToggleGravityBoots();
        bool on = walker.GravityBootsOn();
        UiKit::Sounds()(on ? VaelSound::GravityBootsOn : VaelSound::GravityBootsOff, 1);
        return Answer::Yes(VaelLoc::T(on ? "Gravity boots on: Earth gravity."
                                         : VaelLoc::N("Gravity boots off: Vael gravity.")));
    }
    Answer bought =
        world.purchases.TryPurchaseTreeNode(player, gear.id, world.upgrades.TreeLevel(player, gear.id));
    if (!bought) return bought;
    if (gear.id == VaelUpgradeTree::Belt) {
        object.Get<VaelToolbelt>()->RefreshOwnership();
        int slots = world.inventories.UnlockedSlots(player);
        if (VaelInput::UsingGamepad())
            return Answer::Yes(VaelLoc::F("Slot {0}  ·  {1}", slots,
                                          std::string(VaelLoc::T("Switch tools")) + ": " + PadKeys()));
        return Answer::Yes(VaelLoc::F("Slot {0} added to your belt. Press {0} to use it.", slots));
    }
    if (gear.id == VaelUpgradeTree::Boots) {
        std::string key = OnFoot(VaelInput::GravityBoots);
        if (VaelInput::UsingGamepad()) // a short press switches the scanner instead
            return Answer::Yes(std::string(VaelLoc::T("Gravity boots on / off")) + ": " +
                               VaelLoc::F("Hold {0}", key));
        return Answer::Yes(VaelLoc::F("Gravity boots fitted. {0} switches them on and off.", key));
    }
    return Answer::Yes(VaelLoc::F("{0} boosts. Jump, then {1} again in the air.",
                                  world.upgrades.JetpackBoosts(player), OnFoot(VaelInput::Jump)));
}
