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

/// The screen of a garage: vehicles to buy and to call back, upgrades for them, and a list of all vehicles on
/// the moon. At the right are the details and actions of the chosen one. On the player's object.
class VaelGarageMenu final : public ShopScreen {
    COMPONENT(VaelGarageMenu, ShopScreen);

public:
    StructureId garage; ///< the garage that it shows; set it before opening

    enum class Page { Vehicles, Upgrades, Fleet };
    static constexpr int Pages = 3;
    void ShowPage(Page next);
    Page Shown() const { return page; }

    void ChooseVehicle(int vehicle); ///< by its row in the equipment table
    void ChooseUpgrade(int kind);
    void ChooseOfFleet(StorageId vehicle);
    /// Buys, calls back or installs the chosen one.
    void Act();
    /// Sends the chosen vehicle home.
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
    /// A vehicle for sale, on the first page or in the strip above the upgrades.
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

    // Where a vehicle is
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
    const VaelOwnedVehicle* Own(int vehicle) const; ///< the player's, if it belongs to this garage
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
