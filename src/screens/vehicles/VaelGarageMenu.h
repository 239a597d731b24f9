#pragma once
#include "rules/records/VaelOwnedVehicle.h"
#include "rules/vehicles/VaelVehicleUpgrades.h"
#include "screens/economy/ShopScreen.h"
#include "services/text/Answer.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <array>

class VaelGarage;
class VaelTreeGlyph;
class VaelWorkshopPop;
namespace engine {
class ScrollView;
}

/// The screen of a garage: vehicles to buy and to call back, upgrades for them, and a list of all players'
/// vehicles. At the right are the details and actions of the chosen vehicle or upgrade. On the player's
/// object.
class VaelGarageMenu final : public ShopScreen {
    COMPONENT(VaelGarageMenu, ShopScreen);

public:
    StructureId garage; ///< the garage that it shows; set it before opening

    enum class Page { Vehicles, Upgrades, Fleet };
    static constexpr int Pages = 3;
    void ShowPage(Page next);
    Page Shown() const { return page; }

    void ChooseVehicle(int vehicle); ///< by its row in the table of vehicles
    void ChooseUpgrade(int kind);
    void ChooseOfFleet(StorageId vehicle);
    /// Does what the panel's main button says: buys, calls back or stores the chosen vehicle, or installs the
    /// chosen upgrade.
    void Act();
    /// Sends the player's chosen vehicle back to its garage, wherever it is, unless they are driving it or a
    /// crewmate has it. The garage keeps it until it is called back.
    void Store();

protected:
    void OnOpened() override;
    void Build() override;
    void Refresh() override;
    void Animate() override;
    void ReadKeys() override;
    bool Lasts() override;

private:
    using Kit = VaelWorkshopKit;
    /// A kind of vehicle that garages sell, on the first page or in the strip above the upgrades.
    struct Card {
        int vehicle;
        Ref<Element> place, lift;
        Ref<engine::Image> picture, label, chip;
        Ref<engine::Text> name, chipText;
        Kit::TagView tag;
    };
    struct VehicleUpgrade : UpgradeRow {
        const VaelVehicleUpgrades::Def* upgrade;
    };
    struct FleetRow : ShopRow {
        StorageId vehicle;
        Ref<engine::Image> picture;
        Ref<engine::Text> name, owner, state, where, driven;
    };
    void BuildVehicles(Kit& kit, Element& bay);
    Card BuildCard(Kit& kit, Element& place, int vehicle, float picture);
    void BuildUpgrades(Kit& kit, Element& bay);
    void FitStrip();
    void BuildFleet(Kit& kit, Element& bay);
    void BuildFleetRow(Kit& kit, size_t index);
    Kit::Hints Keys() const;

    void RefreshCards();
    void RefreshUpgrades();
    void RefreshFleet();
    ShopDetails DescribeVehicle() const;
    ShopDetails DescribeUpgrade() const;
    ShopDetails DescribeFleet() const;
    void AddCrew(ShopDetails& details, size_t room) const;
    std::string HallTaken() const;

    // Where a vehicle is, and whether it can be called back
    std::string Where(const VaelOwnedVehicle& vehicle) const;
    std::string Short(const VaelOwnedVehicle& vehicle) const;
    std::string WayTo(const VaelOwnedVehicle& vehicle) const;
    bool InHall(const VaelOwnedVehicle& vehicle) const;
    bool Driven(const VaelOwnedVehicle& vehicle) const;
    bool CanCallBack(const VaelOwnedVehicle& vehicle, ShopDetails& details) const;

    void CallBack(int vehicle);
    void Say(const Answer& answer, bool bought = false);
    void Focus();

    VaelGarage* Hall() const;
    /// The player's vehicle of this kind that belongs to this garage; null if there is none.
    const VaelOwnedVehicle* Own(int vehicle) const;
    Vec3 Here() const;

    Page page = Page::Vehicles;
    int chosen = 0, chosenUpgrade = 0;
    StorageId chosenOfFleet;
    bool focusWanted = false;

    std::vector<Card> cards, strip;
    std::vector<VehicleUpgrade> upgrades;
    std::vector<FleetRow> fleet;
    std::array<Kit::TabView, Pages> tabs;
    std::array<Ref<Element>, Pages> pages;
    Ref<ScrollView> scroll;
    Ref<Element> list;
    Ref<engine::Text> fleetEmpty;
};
