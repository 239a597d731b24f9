#pragma once
#include "rules/records/VaelOwnedVehicle.h"
#include "rules/vehicles/VaelVehicleUpgrades.h"
#include "screens/economy/ShopKit.h"
#include "services/text/Answer.h"
#include "ui/screen/Screen.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <array>

class VaelGarage;
class VaelTreeGlyph;
class VaelWorkshopPop;
class VaelWorld;
namespace engine {
class ScrollView;
}

/// What a garage offers: vehicles to buy and to call back, upgrades for them, and a list of all vehicles on
/// the moon. At the right stands what is known of the chosen one and what can be done with it. On the
/// player's object.
class VaelGarageMenu final : public Screen {
    COMPONENT(VaelGarageMenu, Screen);

public:
    StructureId garage; ///< whose screen it is; given by whoever opens it

    enum class Page { Vehicles, Upgrades, Fleet };
    static constexpr int Pages = 3;
    void ShowPage(Page next);
    Page Shown() const { return page; }

    void ChooseVehicle(int vehicle); ///< by its row in the equipment table
    void ChooseUpgrade(int kind);
    void ChooseOfFleet(StorageId vehicle);
    /// Buys, calls back or installs what is chosen.
    void Act();
    /// Sends the chosen vehicle home.
    void Store();
    const std::string& LastMessage() const { return message; }

protected:
    void OnOpened() override;
    void Build() override;
    void Refresh() override;
    void Animate() override;
    void ReadKeys() override;
    bool Lasts() override;

private:
    using Kit = VaelWorkshopKit;
    /// A vehicle on offer, on the first page or in the strip over the upgrades.
    struct Card {
        int vehicle;
        Ref<Element> place, lift;
        Ref<engine::Image> picture, label, chip;
        Ref<engine::Text> name, chipText;
        Kit::TagView tag;
    };
    struct UpgradeRow {
        const VaelVehicleUpgrades::Def* upgrade;
        Ref<engine::Image> plate;
        Ref<VaelTreeGlyph> glyph;
        Ref<engine::Text> title, state;
        Ref<Element> pips;
        Kit::TagView tag;
        int level = 0;
    };
    struct FleetRow {
        StorageId vehicle;
        Ref<engine::Image> plate, picture;
        Ref<engine::Text> name, owner, state, where, driven;
    };
    /// What the panel at the right says.
    struct Details {
        std::string category, name, summary;
        int vehicle = -1;                                  ///< whose picture it shows
        const VaelVehicleUpgrades::Def* upgrade = nullptr; ///< or whose sign
        ShopStats::Rows stats;
        std::string action, second, hint;
        bool ready = false, secondReady = false, hintIsError = false;
    };

    void BuildVehicles(Kit& kit, Element& bay);
    Card BuildCard(Kit& kit, Element& place, int vehicle, float picture);
    void BuildUpgrades(Kit& kit, Element& bay);
    void BuildFleet(Kit& kit, Element& bay);
    void BuildFleetRow(Kit& kit, size_t index);
    void BuildDetails(Kit& kit);
    Kit::Hints Keys() const;

    void RefreshCards();
    void RefreshUpgrades();
    void RefreshFleet();
    void ShowDetails(const Details& details);
    Details DescribeVehicle() const;
    Details DescribeUpgrade() const;
    Details DescribeFleet() const;
    void AddCrew(Details& details, size_t room) const;
    std::string HallTaken() const;

    // Where a vehicle is
    std::string Where(const VaelOwnedVehicle& vehicle) const;
    std::string Short(const VaelOwnedVehicle& vehicle) const;
    std::string WayTo(const VaelOwnedVehicle& vehicle) const;
    bool InHall(const VaelOwnedVehicle& vehicle) const;
    bool Driven(const VaelOwnedVehicle& vehicle) const;
    bool CanCallBack(const VaelOwnedVehicle& vehicle, Details& details) const;

    void CallBack(int vehicle);
    void Say(const Answer& answer, bool bought = false);
    void Focus();

    VaelWorld& World() const;
    VaelGarage* Hall() const;
    const VaelOwnedVehicle* Own(int vehicle) const; ///< the player's, of this garage
    Vec3 Here() const;

    Page page = Page::Vehicles;
    int chosen = 0, chosenUpgrade = 0;
    StorageId chosenOfFleet;
    std::string message;
    bool messageIsError = false;
    double messageUntil = 0; ///< unscaled time
    bool focusWanted = false;

    ShopCards shopCards;
    std::vector<Card> cards, strip;
    std::vector<UpgradeRow> upgrades;
    std::vector<FleetRow> fleet;
    std::array<Kit::TabView, Pages> tabs;
    std::array<Ref<Element>, Pages> pages;
    Ref<Element> keys;
    Ref<ScrollView> scroll;
    Ref<Element> list;
    Ref<engine::Text> fleetEmpty;

    Ref<engine::Text> balance, category, itemName, summary, status;
    Ref<engine::Image> picture;
    Ref<VaelTreeGlyph> glyph;
    ShopStats stats;
    Ref<engine::Button> action, second;
};
