#include "screens/vehicles/VaelGarageMenu.h"
#include "engine/core/Application.h"
#include "engine/core/Culture.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/resources/Resources.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/ScrollView.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/fleet/VaelRemoteVehicle.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "rules/map/WayText.h"
#include "rules/vehicles/GarageOffers.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "services/input/TouchWords.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelTreeGlyph.h"
#include "ui/scroll/VaelSmoothScroll.h"
#include "ui/workshop/VaelWorkshopPop.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/save/WorldProgress.h"
#include "world/vehicles/WorldVehicles.h"

#include <algorithm>

using Pad = VaelInput::PadButton;
using shop_text::Price, shop_text::TooLittle;
using Upgrade = VaelVehicleUpgrades;

namespace {

// In units of the 1920 × 1080 frame
constexpr float MainHeight = 790;
constexpr float BayWidth = 1120, BayHeight = 714, Gap = 16, RowWidth = BayWidth - 2 * Gap;
constexpr float CardRow = 341, LabelHeight = 36, StripHeight = 150, StripPicture = 102;
constexpr float UpgradesY = 206;
constexpr float FleetHeight = 104, FleetStep = FleetHeight + ShopRow::Gap;
constexpr float ChipWidth = 220; // for the chip that says where a vehicle is
constexpr VaelInput::Binding StoreKey(Key::X, Pad::X, "X");

std::string Capital(std::string_view text) { return UpperFirst(text, VaelLoc::Culture()); }
std::string Shout(std::string_view text) { return ToUpper(text, VaelLoc::Culture()); }

std::string PictureOf(int vehicle) {
    const GarageOffer* offer = GarageOffer::For(vehicle);
    return offer ? offer->Picture() : std::string();
}

/// Returns the side of the largest square that fits into each of this many cards in a row, at most `height`.
float PictureSize(size_t cards, float height) {
    auto count = float(cards);
    return std::min((RowWidth - (count - 1) * Gap) / count - Gap, height);
}

} // namespace

// The garage and the player's vehicles

VaelGarage* VaelGarageMenu::Hall() const { return VaelGarage::Find(garage); }
Vec3 VaelGarageMenu::Here() const { return Object().Position(); }
const VaelOwnedVehicle* VaelGarageMenu::Own(int vehicle) const {
    return WorldOf(*this)->vehicles.Find(StorageId::Vehicle(garage, vehicle, VaelCrew::LocalPlayerId()));
}

bool VaelGarageMenu::Lasts() {
    auto* player = Object().Get<VaelWalker>();
    return player && player->world && WorldOf(*this)->vehicles.IsGarage(garage);
}

void VaelGarageMenu::OnOpened() {
    ShopScreen::OnOpened();
    auto offers = GarageOffer::All();
    auto first = std::ranges::find_if(offers, [this](auto& offer) { return Own(offer.vehicle) != nullptr; });
    chosen = (first == offers.end() ? offers.front() : *first).vehicle;
    chosenOfFleet = {};
    focusWanted = true;
}

// Building the screen

void VaelGarageMenu::Build() {
    Kit kit;
    cards.clear();
    strip.clear();
    upgrades.clear();
    fleet.clear();
    panel.Build(kit, Stage(), VaelLoc::T("GARAGE"), MainHeight, {shop_keys::Act.Label(), [this] { Act(); }},
                {StoreKey.Label(), [this] { Store(); }});

    Element& plate =
        kit.Plate(Stage(), "Bays", ShopPanel::Left, ShopPanel::MainY, ShopPanel::LeftWidth, MainHeight, true);
    Element& bay = kit.Socket(plate, 24, 52, BayWidth, BayHeight).GetElement();
    float x = 40;
    kit.navigation = Navigation::None; // moving between cards skips the tabs, which have keys of their own
    constexpr const char* Captions[] = {VaelLoc::N("VEHICLES"), VaelLoc::N("UPGRADES"), VaelLoc::N("FLEET")};
    for (int i = 0; i < Pages; i++) {
        tabs[size_t(i)] = kit.Tab(plate, VaelLoc::T(Captions[i]), x, 22, [this, i] { ShowPage(Page(i)); });
        x += tabs[size_t(i)].rect->RectSize().x - 4;
        pages[size_t(i)] = kit.Rect(bay, std::string("Page ") + Captions[i], 0, 0, BayWidth, BayHeight);
    }
    kit.navigation = Navigation::Automatic;
    BuildVehicles(kit, *pages[0]);
    BuildUpgrades(kit, *pages[1]);
    BuildFleet(kit, *pages[2]);
    kit.KeyRow(
        Stage(), [this] { return Keys(); }, 1016);
    focusWanted = true;
}

VaelGarageMenu::Card VaelGarageMenu::BuildCard(Kit& kit, Element& place, int vehicle, float size) {
    Card card{.vehicle = vehicle};
    Vec2 room = place.RectSize();
    card.place = place;
    float lift = room.y - LabelHeight - size + (size > StripPicture ? 18 : 8);
    if (size > StripPicture) kit.Light(place);
    card.lift = kit.LiftRect(place, (room.x - size) / 2, lift, size, size);
    card.picture = kit.Picture(*card.lift, 0, 0, size, size);
    ShowPicture(*card.picture, PictureOf(vehicle));
    card.label = kit.Label(place, 0, room.y - LabelHeight, room.x, LabelHeight);
    card.name = kit.Text(*card.label, VaelPrototypeCatalog::VehicleName(vehicle), 10, 0, room.x - 20,
                         LabelHeight, 17, Kit::Cream(), nullptr, AlignX::Centre, AlignY::Middle);
    card.name->SetWrap(false);
    shopCards.Add(
        place, [this, vehicle] { ChooseVehicle(vehicle); }, [this] { Act(); });
    return card;
}

void VaelGarageMenu::BuildVehicles(Kit& kit, Element& bay) {
    auto offers = GarageOffer::All();
    size_t above = (offers.size() + 1) / 2;
    float size = std::min(PictureSize(above, CardRow - 68), PictureSize(offers.size() - above, CardRow - 68));
    for (size_t i = 0; i < offers.size(); i++) {
        bool lower = i >= above;
        size_t count = lower ? offers.size() - above : above, column = lower ? i - above : i;
        float width = (RowWidth - float(count - 1) * Gap) / float(count), y = Gap + (lower ? CardRow : 0);
        std::string name = std::string("Vehicle ") + VaelPrototypeCatalog::Vehicle(offers[i].vehicle)->name;
        Element& place = kit.Rect(bay, name, Gap + float(column) * (width + Gap), y, width, CardRow - 24);
        Card card = BuildCard(kit, place, offers[i].vehicle, size);
        card.tag = kit.Tag(place);
        HangTag(card.tag, 10);
        card.chip = kit.Label(place, width - ChipWidth, 10, ChipWidth, 28);
        card.chipText = kit.Caps(*card.chip, "", 4, 6, ChipWidth - 8, 12, Kit::Cyan(), AlignX::Centre);
        cards.push_back(card);
    }
    for (float y : {Gap, Gap + CardRow}) kit.Board(bay, 8, y + CardRow - 20, BayWidth - Gap);
}

void VaelGarageMenu::BuildUpgrades(Kit& kit, Element& bay) {
    auto offers = GarageOffer::All();
    float width = (RowWidth - float(offers.size() - 1) * Gap) / float(offers.size()), x = Gap;
    for (const GarageOffer& offer : offers) {
        std::string name = std::string("Model ") + VaelPrototypeCatalog::Vehicle(offer.vehicle)->name;
        strip.push_back(
            BuildCard(kit, kit.Rect(bay, name, x, Gap, width, StripHeight), offer.vehicle, StripPicture));
        x += width + Gap;
    }
    FitStrip();
    kit.Board(bay, 8, 174, BayWidth - Gap);
    for (const Upgrade::Def& upgrade : Upgrade::All()) {
        VehicleUpgrade& row = upgrades.emplace_back();
        row.upgrade = &upgrade;
        row.Build(kit, bay, upgrade.title, VaelLoc::T(upgrade.title), VaelLoc::T(upgrade.summary),
                  upgrade.glyph, 3);
        row.most = upgrade.MaxLevel();
        shopCards.Add(
            row.plate->GetElement(), [this, kind = int(upgrade.kind)] { ChooseUpgrade(kind); },
            OncePerPress([this] { Act(); }));
    }
}

void VaelGarageMenu::FitStrip() {
    constexpr float Margin = 12;
    std::vector<float> widths;
    for (const Card& card : strip) widths.push_back(card.name->PreferredWidth() + Margin);
    ShareRoom(widths, RowWidth - float(strip.size() - 1) * Gap);
    float x = Gap;
    for (size_t i = 0; i < strip.size(); i++) {
        const Card& card = strip[i];
        float width = widths[i];
        Kit::Place(*card.place, x, Gap, width, StripHeight);
        Kit::PlaceCentred(*card.lift, (width - StripPicture) / 2,
                          StripHeight - LabelHeight - StripPicture + 8, StripPicture, StripPicture);
        Kit::Place(card.label->GetElement(), 0, StripHeight - LabelHeight, width, LabelHeight);
        Kit::Place(card.name->GetElement(), Margin / 2, 0, width - Margin, LabelHeight);
        x += width + Gap;
    }
}

void VaelGarageMenu::BuildFleet(Kit& kit, Element& bay) {
    Element& window = kit.Rect(bay, "Fleet scroll", 0, 0, BayWidth, BayHeight);
    window.Object().GetOrAdd<ElementClip>().SetRadius(8);
    window.Object().GetOrAdd<engine::Image>().SetColour({0, 0, 0, 0}); // receives the mouse wheel
    list = kit.Rect(window, "Fleet", 0, 0, BayWidth, BayHeight);
    scroll = window.Object().GetOrAdd<ScrollView>();
    scroll->SetContent(list.Get());
    auto& glide = window.Object().GetOrAdd<VaelSmoothScroll>();
    scroll->SetBar(&kit.Thumb(bay, BayWidth - 8, 16, 682, &glide), true);
    fleetEmpty = kit.Text(bay, VaelLoc::T("No vehicles on this Vael yet."), Gap, 0, RowWidth, BayHeight, 24,
                          Kit::Soft(), nullptr, AlignX::Centre, AlignY::Middle);
}

void VaelGarageMenu::BuildFleetRow(Kit& kit, size_t index) {
    FleetRow& row = fleet.emplace_back();
    // Each row needs a name of its own: rows that are added later get a new kit, which would reuse an older
    // row with the same name.
    Element& place = kit.Rect(*list, "Fleet row " + std::to_string(index + 1), 0,
                              Gap + FleetStep * float(index), BayWidth, FleetHeight);
    Element& plate = row.Build(kit, place, 0, FleetHeight);
    row.picture = kit.Picture(plate, 12, 4, 96, 96);
    auto text = [&](float x, float y, float width, float height, float size, Colour colour, AlignX align) {
        engine::Text& made =
            kit.Text(plate, "", x, y, width, height, size, colour, nullptr, align, AlignY::Middle);
        made.SetWrap(false);
        return Ref<engine::Text>(made);
    };
    row.name = text(128, 17, 284, 36, 24, Kit::Cream(), AlignX::Left);
    row.owner = kit.Caps(plate, "", 128, 66, 284, 13, Kit::Muted());
    row.state = kit.Caps(plate, "", 420, 43, 220, 14, Kit::Cyan());
    row.where = text(656, 0, 260, FleetHeight, 18, Kit::Soft(), AlignX::Left);
    row.driven = text(920, 0, 148, FleetHeight, 20, Kit::Cream(), AlignX::Right);
    shopCards.Add(
        plate, [this, index] { ChooseOfFleet(fleet[index].vehicle); }, [this] { Act(); });
}

VaelWorkshopKit::Hints VaelGarageMenu::Keys() const {
    const char* act = page == Page::Upgrades ? VaelLoc::N("Install")
                      : page == Page::Fleet  ? VaelLoc::N("Call back")
                                             : VaelLoc::N("Buy or call back");
    bool pad = VaelInput::UsingGamepad();
    Kit::Hints hints;
    if (pad)
        hints.push_back({{VaelInput::P(Pad::LB), VaelInput::P(Pad::RB)}, VaelLoc::T("Tabs")});
    else
        hints.push_back({{"1", "2", "3"}, VaelLoc::T("Tabs")});
    if (!pad) hints.push_back({{"W", "A", "S", "D"}, VaelLoc::T("Choose")});
    hints.push_back({{shop_keys::Act.Label()}, VaelLoc::T(act)});
    if (page != Page::Upgrades) hints.push_back({{StoreKey.Label()}, VaelLoc::T("Store")});
    hints.push_back({{VaelInput::Interact.Label(), VaelInput::Back.Label()}, VaelLoc::T("Leave")});
    return hints;
}

// Where a vehicle is

bool VaelGarageMenu::InHall(const VaelOwnedVehicle& vehicle) const {
    const VaelGarage* hall = Hall();
    return hall && vehicle.inWorld && hall->Hall().Has(hall->Object().PointToLocal(vehicle.position), 0.5f);
}

bool VaelGarageMenu::Driven(const VaelOwnedVehicle& vehicle) const {
    StorageId id = vehicle.Storage();
    const WorldVehicles& vehicles = WorldOf(*this)->vehicles;
    if (vehicles.holders.Runs(id)) return vehicles.holders.isDriven && vehicles.holders.isDriven(id);
    bool driven = false;
    ForEachRunning<VaelRemoteVehicle>(
        [&](VaelRemoteVehicle& remote) { driven |= remote.Storage() == id && remote.Driven(); });
    return driven;
}

std::string VaelGarageMenu::Where(const VaelOwnedVehicle& vehicle) const {
    if (!vehicle.inWorld) return std::string(VaelLoc::T("in store"));
    if (InHall(vehicle)) return std::string(VaelLoc::T("in the garage"));
    const WorldVehicles& vehicles = WorldOf(*this)->vehicles;
    std::string way = way_text::Between(Here(), vehicle.position);
    bool driven = Driven(vehicle), mine = vehicle.owner == VaelCrew::LocalPlayerId();
    if (vehicles.holders.Runs(vehicle.Storage())) {
        if (driven) return std::string(mine ? VaelLoc::T("out driving") : VaelLoc::T("you're driving it"));
        if (!mine) return VaelLoc::F("you have it, {0}", way);
    } else if (vehicles.holders.Held(vehicle) && vehicle.holder != vehicle.owner) {
        std::string holder = VaelLobby::PlayerName(vehicle.holder);
        return driven ? VaelLoc::F("{0} is driving it, {1}", holder, way)
                      : VaelLoc::F("{0} has it, {1}", holder, way);
    }
    return driven ? VaelLoc::F("driving, {0}", way) : VaelLoc::F("parked, {0}", way);
}

std::string VaelGarageMenu::Short(const VaelOwnedVehicle& vehicle) const {
    return std::string(!vehicle.inWorld  ? VaelLoc::T("IN STORE")
                       : InHall(vehicle) ? VaelLoc::T("IN THE GARAGE")
                       : Driven(vehicle) ? VaelLoc::C("vehicle", "DRIVING")
                                         : VaelLoc::T("PARKED"));
}

std::string VaelGarageMenu::WayTo(const VaelOwnedVehicle& vehicle) const {
    if (vehicle.inWorld && !InHall(vehicle)) return way_text::Between(Here(), vehicle.position);
    if (vehicle.inWorld || vehicle.garage == garage) return std::string(VaelLoc::T("this garage"));
    const VaelDepotSnapshot* home = WorldOf(*this)->structures.Find(vehicle.garage);
    if (!home) return "—";
    return VaelLoc::F("its garage, {0}",
                      way_text::Between(Here(), WorldOf(*this)->structures.PoseOf(*home).position));
}

// Updating the screen

void VaelGarageMenu::Refresh() {
    if (!Lasts()) return;
    for (int i = 0; i < Pages; i++) pages[size_t(i)]->Object().SetActive(i == int(page));
    if (page == Page::Vehicles) RefreshCards();
    if (page == Page::Upgrades) RefreshUpgrades();
    if (page == Page::Fleet) RefreshFleet();
    panel.Show(page == Page::Vehicles   ? DescribeVehicle()
               : page == Page::Upgrades ? DescribeUpgrade()
                                        : DescribeFleet(),
               WorldOf(*this)->money.Balance());
    if (std::exchange(focusWanted, false)) Focus();
}

void VaelGarageMenu::Focus() {
    if (page == Page::Vehicles) {
        auto card = std::ranges::find(cards, chosen, &Card::vehicle);
        if (card != cards.end()) ShopCards::Focus(*card->place);
    } else if (page == Page::Upgrades) {
        ShopCards::Focus(upgrades[size_t(chosenUpgrade)].plate->GetElement());
    } else {
        auto row = std::ranges::find(fleet, chosenOfFleet, &FleetRow::vehicle);
        if (chosenOfFleet && row != fleet.end()) ShopCards::Focus(row->plate->GetElement());
    }
}

void VaelGarageMenu::RefreshCards() {
    for (Card& card : cards) {
        const VaelOwnedVehicle* own = Own(card.vehicle);
        card.tag.rect->Object().SetActive(!own);
        card.chip->GetElement().Object().SetActive(own != nullptr);
        if (own) {
            card.chipText->SetText(Short(*own));
            continue;
        }
        Decimal price = GarageOffer::For(card.vehicle)->price;
        Kit::SetTag(card.tag, Price(price));
        Kit::MarkTag(card.tag, WorldOf(*this)->money.Balance() >= price);
    }
}

void VaelGarageMenu::RefreshUpgrades() {
    const VaelOwnedVehicle* own = Own(chosen);
    auto count = size_t(std::ranges::count_if(
        Upgrade::All(), [this](const Upgrade::Def& upgrade) { return Upgrade::Applies(upgrade, chosen); }));
    float y = UpgradesY, height = UpgradeRow::Share(BayHeight - Gap - y, count);
    for (VehicleUpgrade& row : upgrades) {
        bool fits = Upgrade::Applies(*row.upgrade, chosen);
        row.plate->Object().SetActive(fits);
        if (!fits) continue;
        row.Place(y, height);
        y += height + UpgradeRow::Gap;
        row.level = own ? own->upgrades[size_t(row.upgrade->kind)] : 0;
        std::optional<Decimal> price;
        if (row.level < row.most) price = Upgrade::Price(*row.upgrade, chosen, row.level);
        row.SetPrice(price, price && own && WorldOf(*this)->money.Balance() >= *price, VaelLoc::T("MAX"));
    }
    auto fits = [this](const VehicleUpgrade& row) { return Upgrade::Applies(*row.upgrade, chosen); };
    if (fits(upgrades[size_t(chosenUpgrade)])) return;
    auto next = std::ranges::find_if(upgrades, [&](auto& row) { return fits(row) && row.level < row.most; });
    if (next == upgrades.end()) next = std::ranges::find_if(upgrades, fits);
    chosenUpgrade = int(next - upgrades.begin());
}

void VaelGarageMenu::RefreshFleet() {
    const WorldVehicles& vehicles = WorldOf(*this)->vehicles;
    PlayerId me = VaelCrew::LocalPlayerId();
    struct Entry {
        bool others;
        std::string owner;
        const VaelOwnedVehicle* vehicle;
    };
    std::vector<Entry> all;
    for (auto& [id, vehicle] : vehicles.All())
        all.push_back({vehicle.owner != me, ToLower(vehicles.OwnerName(vehicle)), &vehicle});
    std::ranges::sort(all, {}, [](const Entry& entry) {
        return std::tuple(entry.others, entry.owner, entry.vehicle->vehicle, entry.vehicle->garage);
    });
    Kit kit;
    while (fleet.size() < all.size()) BuildFleetRow(kit, fleet.size());
    for (size_t i = 0; i < fleet.size(); i++) {
        FleetRow& row = fleet[i];
        row.plate->Object().SetActive(i < all.size());
        row.vehicle = {};
        if (i >= all.size()) continue;
        const VaelOwnedVehicle& vehicle = *all[i].vehicle;
        row.vehicle = vehicle.Storage();
        ShowPicture(*row.picture, PictureOf(vehicle.vehicle));
        row.name->SetText(VaelPrototypeCatalog::VehicleName(vehicle.vehicle));
        row.owner->SetText(all[i].others ? Shout(VaelLoc::F("{0}'s", vehicles.OwnerName(vehicle)))
                                         : std::string(VaelLoc::T("YOURS")));
        row.owner->SetColour(all[i].others ? Kit::Muted() : Kit::Orange());
        row.state->SetText(Short(vehicle));
        row.where->SetText(WayTo(vehicle));
        row.driven->SetText(way_text::Distance(vehicle.odometer));
    }
    fleetEmpty->Object().SetActive(all.empty());
    Kit::Place(*list, 0, list->Place().position.y, BayWidth, 2 * Gap + FleetStep * float(all.size()));
    if (!vehicles.Find(chosenOfFleet)) {
        chosenOfFleet = all.empty() ? StorageId() : fleet[0].vehicle;
        focusWanted = true;
    }
}

/// Returns a sentence that says which vehicle is in the way of a delivery; empty if none is.
std::string VaelGarageMenu::HallTaken() const {
    const VaelGarage* hall = Hall();
    std::string there = hall ? hall->Taken() : std::string();
    if (there.empty()) return {};
    return VaelLoc::F("{0} is in the garage: drive it out to buy or call back another.", there);
}

bool VaelGarageMenu::CanCallBack(const VaelOwnedVehicle& vehicle, ShopDetails& details) const {
    // A vehicle that is parked at the side of the hall leaves the place of delivery free.
    const VaelGarage* hall = Hall();
    bool here = hall && hall->Occupies(vehicle.Storage());
    details.action = here ? VaelLoc::T("IN THE GARAGE") : VaelLoc::T("CALL BACK");
    details.hint = here ? std::string(VaelLoc::T("Drive it out to bring another.")) : HallTaken();
    details.ready = !here && details.hint.empty();
    if (vehicle.inWorld) {
        details.second = VaelLoc::T("STORE");
        details.secondReady = true;
    }
    return details.ready;
}

ShopDetails VaelGarageMenu::DescribeVehicle() const {
    const GarageOffer& offer = *GarageOffer::For(chosen);
    const VaelPrototypeCatalog::Item& model = *VaelPrototypeCatalog::Vehicle(chosen);
    const VaelOwnedVehicle* own = Own(chosen);
    ShopDetails details;
    details.picture = PictureOf(chosen);
    details.category = model.work == VaelPrototypeCatalog::Work::Clean ? VaelLoc::T("CLEANING VEHICLE")
                                                                       : VaelLoc::T("TRANSPORT");
    details.name = VaelPrototypeCatalog::VehicleName(chosen);
    // On phones, this is the button's name while driving, not its name in this menu.
    std::string cargoKey = Application::Mobile() ? TouchWords::Label(Pad::B, TouchWords::Context::Vehicle)
                                                 : VaelInput::Cargo.Label();
    details.summary = VaelLoc::F(offer.summary, cargoKey);
    auto say = [&](std::string_view caption, std::string_view value) {
        details.stats.emplace_back(caption, value);
    };
    say(VaelLoc::T("WHERE"), own ? Capital(Where(*own)) : std::string(VaelLoc::T("Not yours yet")));
    if (Upgrade::Sweeper(chosen)) {
        double hopper = model.storageKg * Upgrade::HopperFactor(own ? own->upgrades[Upgrade::Hopper] : 0);
        say(VaelLoc::T("HOPPER"), VaelLoc::F("{0} kg", NumberText(hopper, "#,0")));
    } else {
        say(VaelLoc::T("CAPSULES"), VaelLoc::F("Room for {0}", model.capacity));
    }
    if (own) say(VaelLoc::T("DRIVEN"), way_text::Distance(own->odometer));
    AddCrew(details, ShopStats::Most - details.stats.size());
    if (own) {
        CanCallBack(*own, details);
        return details;
    }
    Decimal missing = offer.price - WorldOf(*this)->money.Balance();
    details.action = VaelLoc::F("BUY  {0}", Price(offer.price));
    details.hint = HallTaken();
    details.ready = details.hint.empty() && missing <= 0;
    details.hintIsError = missing > 0;
    if (details.hint.empty() && missing > 0) details.hint = TooLittle(missing);
    return details;
}

/// Lists crewmates' vehicles of the same kind from the same garage, as far as there is room.
void VaelGarageMenu::AddCrew(ShopDetails& details, size_t room) const {
    std::vector<std::pair<std::string, const VaelOwnedVehicle*>> crew;
    for (auto& [id, vehicle] : WorldOf(*this)->vehicles.All()) {
        if (vehicle.garage == garage && vehicle.vehicle == chosen &&
            vehicle.owner != VaelCrew::LocalPlayerId())
            crew.emplace_back(WorldOf(*this)->vehicles.OwnerName(vehicle), &vehicle);
    }
    std::ranges::sort(crew);
    for (size_t i = 0; i < std::min(room, crew.size()); i++) {
        std::string value = Capital(Where(*crew[i].second));
        if (i + 1 == room && crew.size() > room)
            value += "  " + VaelLoc::F("+{0} more", int(crew.size() - room));
        details.stats.emplace_back(Shout(VaelLoc::F("{0}'s", crew[i].first)), value);
    }
}

ShopDetails VaelGarageMenu::DescribeUpgrade() const {
    const VehicleUpgrade& row = upgrades[size_t(chosenUpgrade)];
    const Upgrade::Def& upgrade = *row.upgrade;
    const VaelOwnedVehicle* own = Own(chosen);
    int level = row.level, most = upgrade.MaxLevel();
    Decimal price = Upgrade::Price(upgrade, chosen, level), funds = WorldOf(*this)->money.Balance();
    ShopDetails details;
    details.sign = upgrade.glyph;
    details.dim = !own;
    details.category = Shout(VaelPrototypeCatalog::VehicleName(chosen));
    details.name = VaelLoc::T(upgrade.title);
    details.summary = VaelLoc::T(upgrade.summary);
    bool full = level >= most;
    std::string installed(level ? VaelLoc::T("Installed") : VaelLoc::T("Not installed"));
    details.stats = {{std::string(VaelLoc::C("upgrade tier", "LEVEL")),
                      most < 2 ? installed : Format("{} / {}", level, most)},
                     {std::string(VaelLoc::T("NOW")), level ? upgrade.Effect(level) : "—"},
                     {std::string(VaelLoc::T("NEXT")), full ? "—" : upgrade.Effect(level + 1)},
                     {std::string(VaelLoc::T("COST")), full ? "—" : Price(price)}};
    if (!own) {
        details.action = VaelLoc::T("NOT YOURS YET");
        details.hint = VaelLoc::F("Buy your own {0} on the VEHICLES tab to upgrade it.",
                                  VaelLoc::Lower(VaelPrototypeCatalog::VehicleName(chosen)));
    } else if (full) {
        details.action = VaelLoc::T("FULLY UPGRADED");
    } else if (!WorldOf(*this)->progress.MayChange()) {
        details.action = VaelLoc::T("SAVE UNAVAILABLE");
    } else {
        details.action =
            most < 2 ? VaelLoc::F("INSTALL  {0}", Price(price))
                     : VaelLoc::F("INSTALL LEVEL {0}  {1}", WorldUpgrades::Roman(level + 1), Price(price));
        details.ready = funds >= price;
        details.hintIsError = !details.ready;
        details.hint = details.ready
                           ? VaelLoc::F("Leaves {0} in team funds.", "$" + shop_text::Funds(funds - price))
                           : TooLittle(price - funds);
    }
    return details;
}

ShopDetails VaelGarageMenu::DescribeFleet() const {
    ShopDetails details;
    const WorldVehicles& vehicles = WorldOf(*this)->vehicles;
    const VaelOwnedVehicle* vehicle = vehicles.Find(chosenOfFleet);
    if (!vehicle) {
        details.category = VaelLoc::T("FLEET");
        details.picture = PictureOf(chosen);
        details.dim = true;
        return details;
    }
    bool mine = vehicle->owner == VaelCrew::LocalPlayerId(), here = vehicle->garage == garage;
    std::string owner = vehicles.OwnerName(*vehicle);
    details.picture = PictureOf(vehicle->vehicle);
    details.category = mine ? std::string(VaelLoc::T("YOURS")) : Shout(VaelLoc::F("{0}'s", owner));
    details.name = VaelPrototypeCatalog::VehicleName(vehicle->vehicle);
    details.summary =
        here ? VaelLoc::T("Kept at this garage.") : VaelLoc::T("Kept at another garage: called back there.");
    int levels = 0, most = 0;
    for (const Upgrade::Def& upgrade : Upgrade::All()) {
        if (!Upgrade::Applies(upgrade, vehicle->vehicle)) continue;
        levels += vehicle->upgrades[size_t(upgrade.kind)];
        most += upgrade.MaxLevel();
    }
    details.stats = {{std::string(VaelLoc::T("WHERE")), Capital(Where(*vehicle))},
                     {std::string(VaelLoc::T("OWNER")), owner},
                     {std::string(VaelLoc::T("DRIVEN")), way_text::Distance(vehicle->odometer)},
                     {std::string(VaelLoc::T("UPGRADES")), Format("{} / {}", levels, most)}};
    if (mine && here) {
        CanCallBack(*vehicle, details);
    } else if (mine) {
        details.action = vehicle->inWorld ? VaelLoc::T("STORE") : VaelLoc::T("IN STORE");
        details.ready = vehicle->inWorld;
    } else if (vehicle->inWorld && !vehicles.holders.Held(*vehicle)) {
        details.hint = VaelLoc::F("{0} isn't here: anyone may drive it.", owner);
    } else if (vehicle->inWorld && vehicle->holder != vehicle->owner &&
               !vehicles.holders.Runs(vehicle->Storage())) {
        details.hint = VaelLoc::F("{0} has it.", VaelLobby::PlayerName(vehicle->holder));
    }
    return details;
}

void VaelGarageMenu::Animate() {
    auto pointed = [](const Element& element) {
        auto* hover = element.Object().Get<VaelWorkshopHover>();
        return hover && hover->Over();
    };
    for (int i = 0; i < Pages; i++) Kit::MarkTab(tabs[size_t(i)], i == int(page));
    for (auto* row : {&cards, &strip}) {
        for (Card& card : *row) {
            bool picked = card.vehicle == chosen, over = pointed(*card.place);
            Kit::MarkLabel(card.label, card.name, picked, over);
            Kit::Lift(card.lift, picked, over);
        }
    }
    for (Card& card : strip) {
        bool dim = card.vehicle != chosen && !Own(card.vehicle);
        card.picture->SetColour({1, 1, 1, dim ? 0.45f : 1});
        if (dim) card.name->SetColour(Kit::Muted());
    }
    for (size_t i = 0; i < upgrades.size(); i++) {
        UpgradeRow& row = upgrades[i];
        row.Mark(int(i) == chosenUpgrade, false);
    }
    for (FleetRow& row : fleet) {
        row.Mark(row.vehicle && row.vehicle == chosenOfFleet);
    }
}

// What the player does

void VaelGarageMenu::ReadKeys() {
    if (StoreKey.Pressed() && page != Page::Upgrades) {
        UiKit::Sounds()(VaelSound::UiClick, 1); // the same sound as its button makes
        Store();
    }
    if (VaelInput::Pressed(Pad::LB)) ShowPage(Page((int(page) + Pages - 1) % Pages));
    if (VaelInput::Pressed(Pad::RB)) ShowPage(Page((int(page) + 1) % Pages));
    const Keyboard* keyboard = VaelInput::PlayKeyboard();
    if (!keyboard) return;
    for (int i = 0; i < Pages; i++) {
        if (keyboard->Pressed(Key(int(Key::Digit1) + i))) ShowPage(Page(i));
    }
}

void VaelGarageMenu::ShowPage(Page next) {
    if (next == page) return;
    page = next;
    panel.Clear();
    focusWanted = true;
    Refresh();
}

void VaelGarageMenu::ChooseVehicle(int vehicle) {
    if (vehicle == chosen || !GarageOffer::For(vehicle)) return;
    chosen = vehicle;
    panel.Clear();
    Refresh();
}

void VaelGarageMenu::ChooseUpgrade(int kind) {
    if (kind == chosenUpgrade) return;
    chosenUpgrade = kind;
    panel.Clear();
    Refresh();
}

void VaelGarageMenu::ChooseOfFleet(StorageId vehicle) {
    if (!vehicle || vehicle == chosenOfFleet) return;
    chosenOfFleet = vehicle;
    panel.Clear();
    auto row = std::ranges::find(fleet, vehicle, &FleetRow::vehicle);
    if (row != fleet.end()) scroll->ScrollIntoView(row->plate->GetElement(), Gap);
    Refresh();
}

void VaelGarageMenu::Say(const Answer& answer, bool bought) {
    if (!answer)
        UiKit::Sounds()(VaelSound::UiError, 0.8f);
    else if (bought)
        UiKit::Sounds()(VaelSound::Purchase, 1);
    panel.Say(answer.Text(), !answer, MessageSeconds);
    Refresh();
}

void VaelGarageMenu::CallBack(int vehicle) {
    VaelGarage* hall = Hall();
    Say(hall ? hall->CallBack(vehicle) : Answer::No(VaelLoc::T("The garage can't reach you yet.")));
}

void VaelGarageMenu::Act() {
    WorldVehicles& vehicles = WorldOf(*this)->vehicles;
    const VaelOwnedVehicle* own = Own(chosen);
    if (page == Page::Fleet) {
        const VaelOwnedVehicle* vehicle = vehicles.Find(chosenOfFleet);
        bool mine = vehicle && vehicle->owner == VaelCrew::LocalPlayerId();
        if (mine && vehicle->garage == garage) return CallBack(vehicle->vehicle);
        return Store();
    }
    if (page == Page::Upgrades) {
        const VehicleUpgrade& row = upgrades[size_t(chosenUpgrade)];
        if (!own) return UiKit::Sounds()(VaelSound::UiError, 0.8f);
        return Say(vehicles.TryUpgrade(own->owner, own->Storage(), row.upgrade->kind, row.level), true);
    }
    if (own) return CallBack(chosen);
    VaelGarage* hall = Hall();
    Say(hall ? hall->Buy(chosen) : vehicles.TryBuyVehicle(VaelCrew::LocalPlayerId(), garage, chosen), true);
}

void VaelGarageMenu::Store() {
    const VaelOwnedVehicle* vehicle =
        page == Page::Fleet ? WorldOf(*this)->vehicles.Find(chosenOfFleet) : Own(chosen);
    if (!vehicle || vehicle->owner != VaelCrew::LocalPlayerId() || !vehicle->inWorld)
        return UiKit::Sounds()(VaelSound::UiError, 0.8f);
    Say(WorldOf(*this)->vehicles.holders.RecallToGarage(vehicle->Storage()));
}
