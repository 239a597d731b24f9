#include "screens/robots/VaelRobotMenu.h"
#include "engine/core/Culture.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "play/robots/VaelRobotVacuum.h"
#include "play/robots/VaelRobots.h"
#include "play/robots/cleaning/RobotWork.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/regions/VaelRegions.h"
#include "rules/robots/RobotSpec.h"
#include "screens/economy/ShopPanel.h"
#include "services/crew/VaelCrew.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelPolygonGraphic.h"
#include "ui/graphics/VaelUiGlyph.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/conveyors/WorldMachines.h"
#include "world/dust/sections/WorldSections.h"
#include "world/robots/VaelRobotDustMap.h"
#include "world/robots/WorldRobots.h"
#include "world/tools/WorldStorages.h"

namespace {

// Positions (X, Y), widths (W) and heights (H) in units of the 1920 × 1080 frame; M is its margin.
constexpr float M = 64, LeftW = 640, RightX = 744, RightW = 1112, HeaderY = 64, HeaderH = 114, MainY = 198,
                MainH = 670, MapW = 720, SideX = 768, SideW = 320;
constexpr float ReadoutY = 452, ReadoutBottom = 646, ReadoutW = 186.7f, ReadoutStep = 202.7f;
constexpr float HexShare = 0.93f; // hexes are drawn at this share of their size, which leaves gaps
constexpr float DockPicture = 44;
constexpr float MapMargin = 12;
constexpr float Following = 7; // per second: how fast bars, and robots on the map, approach their places

constexpr Colour Dusty = Colour::Bytes(62, 68, 78), DustyRim{0.95f, 0.93f, 0.89f, 0.3f}, White;
constexpr Colour Dark{0.38f, 0.4f, 0.44f, 1}; // the picture's colour while the robot is off
constexpr float Done = 0.995f;                // clean share from which a hex counts as done
constexpr double SurveyMs = 2;
constexpr float GuestCycle = 2; // seconds in which a guest's map reads all of its dusty cells again
constexpr VaelInput::Binding PowerKey({Key::Enter, Key::Space}, VaelInput::PadButton::A, "ENTER");

std::string ArtOf(int kind) {
    return kind == structure::RobotDockMk2 ? "BuildMenu/robot_dock_mk2" : "BuildMenu/robot_dock_mk1";
}
std::string Kilograms(double kilograms) {
    return kilograms < 10 ? VaelLoc::F("{0:0.0} KG", kilograms) : VaelLoc::F("{0:0} KG", kilograms);
}

struct Word {
    const char* text;
    Colour label, word;
};
Word WordOf(RobotStatus::Activity doing) {
    using Activity = RobotStatus::Activity;
    using Kit = VaelWorkshopKit;
    switch (doing) {
    case Activity::Off:
        return {VaelLoc::N("SWITCHED OFF"), Kit::LabelIdle(), Kit::Muted()};
    case Activity::Scanning:
        return {VaelLoc::N("SCANNING THE AREA"), Kit::LabelIdle(), Kit::Cream()};
    case Activity::Leaving:
        return {VaelLoc::N("SETTING OFF"), Kit::LabelIdle(), Kit::Cyan()};
    case Activity::Moving:
        return {VaelLoc::N("ON THE MOVE"), Kit::LabelIdle(), Kit::Cyan()};
    case Activity::Cleaning:
        return {VaelLoc::N("CLEANING"), Kit::Orange(), White};
    case Activity::Checking:
        return {VaelLoc::N("CHECKING THE HEX"), Kit::LabelIdle(), Kit::Cream()};
    case Activity::Returning:
        return {VaelLoc::N("HEADING HOME"), Kit::LabelIdle(), Kit::Cyan()};
    case Activity::Docking:
        return {VaelLoc::N("DOCKING"), Kit::LabelIdle(), Kit::Cyan()};
    case Activity::Unloading:
        return {VaelLoc::N("UNLOADING"), Kit::LabelIdle(), Kit::Cream()};
    case Activity::DockFull:
        return {VaelLoc::N("DOCK FULL"), Kit::Red(), White};
    case Activity::AreaClean:
        return {VaelLoc::N("ALL CLEAN"), Kit::Green(), Kit::Deep()};
    default:
        return {VaelLoc::N("WAITING"), Kit::LabelIdle(), Kit::Cream()};
    }
}

} // namespace

VaelRobotMenu::VaelRobotMenu() = default;
VaelRobotMenu::~VaelRobotMenu() = default;

// Which dock it shows, and the robot's switch

const VaelDepotSnapshot* VaelRobotMenu::Structure() const { return WorldOf(*this)->structures.Find(dock); }
bool VaelRobotMenu::Lasts() { return WorldOf(*this)->robots.IsRobotDock(dock); }

bool VaelRobotMenu::Shows(const VaelWorld& world, StructureId dock, PlayerId player) {
    const VaelDepotSnapshot* structure = world.structures.Find(dock);
    const RobotSpec* spec = structure ? RobotSpec::Of(structure->kind) : nullptr;
    return spec && !spec->roams && structure->owner == player;
}

namespace {

int NumberOf(const VaelWorld& world, const VaelDepotSnapshot& dock) {
    int number = 0;
    for (StructureId other : world.robots.RobotDocksOf(dock.owner))
        number += other <= dock.id && world.structures.Find(other)->kind == dock.kind;
    return number;
}
std::string_view ModelOf(const VaelDepotSnapshot& dock) {
    return VaelLoc::T(BuildCatalogue::Find(dock.kind)->displayName);
}

} // namespace

std::string VaelRobotMenu::Name(const VaelWorld& world, StructureId id) {
    const VaelDepotSnapshot& dock = *world.structures.Find(id);
    return std::string(ModelOf(dock)) + "  #" + std::to_string(NumberOf(world, dock));
}

VaelRobotDustMap* VaelRobotMenu::DustMap() {
    auto* robots = WorldOf(*this)->Object().Get<VaelRobots>();
    VaelRobotVacuum* robot = robots ? robots->Find(dock) : nullptr;
    if (!robot) return nullptr;
    if (robot->Work()) return &robot->Work()->Map();
    if (!guestMap) guestMap = robot->MakeMap();
    return guestMap.get();
}

void VaelRobotMenu::OnOpened() {
    for (Readout* readout : {&area, &bin, &store}) readout->shown = 0;
    hexShown = 0;
    Rebuild(); // another dock has other hexes
}

void VaelRobotMenu::OnClosed() { guestMap.reset(); }

void VaelRobotMenu::SetPower(bool on) {
    if (on == WorldOf(*this)->robots.RobotOn(dock)) return;
    std::ignore = WorldOf(*this)->robots.SetRobotOn(VaelCrew::LocalPlayerId(), dock, on);
    if (auto* robots = WorldOf(*this)->Object().Get<VaelRobots>(); robots && on) robots->Wake(dock);
    Refresh();
}

void VaelRobotMenu::ReadKeys() {
    const Keyboard* keys = VaelInput::PlayKeyboard();
    if (!PowerKey.Pressed() && !(keys && keys->Pressed(Key::KeypadEnter))) return;
    UiKit::Sounds()(VaelSound::UiClick, 0.7f);
    SetPower(!WorldOf(*this)->robots.RobotOn(dock));
}

VaelWorkshopKit::Hints VaelRobotMenu::Keys() const {
    return {{{PowerKey.Label()}, VaelLoc::T("Power")},
            {{VaelInput::Interact.Label(), VaelInput::Back.Label()}, VaelLoc::T("Leave")}};
}

// Building the screen

void VaelRobotMenu::Build() {
    Kit kit;
    kit.navigation = Navigation::None; // there is only one switch, and it has a key
    BuildStation(kit);
    BuildDoing(kit);
    BuildArea(kit);
    kit.KeyRow(
        Stage(), [this] { return Keys(); }, 944);
}

void VaelRobotMenu::BuildStation(Kit& kit) {
    Element& name = kit.Plate(Stage(), "Station name", M, HeaderY, LeftW, HeaderH, true);
    model = kit.Head(name, "", 32, 44, 456, 50, 46);
    Element& badge = kit.Label(name, 512, 34, 96, 48).GetElement();
    number = kit.Head(badge, "", 0, 0, 96, 48, 30, Kit::Cream(), AlignX::Centre, AlignY::Middle);

    Element& station = kit.Plate(Stage(), "Station", M, MainY, LeftW, MainH);
    kit.Light(kit.Socket(station, 24, 24, 592, 320));
    picture = kit.Picture(station, 172, 36, 296, 296);
    kit.Caps(station, VaelLoc::T("POWER"), 24, 390, 220, 16, Kit::Muted());
    onButton = kit.Button(
        station, VaelLoc::C("power", "ON"), PowerKey.Label(), 260, 368, 170, 64, [this] { SetPower(true); },
        false);
    offButton = kit.Button(
        station, VaelLoc::C("power", "OFF"), PowerKey.Label(), 446, 368, 170, 64, [this] { SetPower(false); },
        false);
    area = BuildReadout(kit, station, 24, VaelLoc::T("AREA CLEAN"));
    bin = BuildReadout(kit, station, 24 + ReadoutStep, VaelLoc::T("ROBOT BIN"));
    store = BuildReadout(kit, station, 24 + 2 * ReadoutStep, VaelLoc::T("DOCK STORE"));
}

VaelRobotMenu::Readout VaelRobotMenu::BuildReadout(Kit& kit, Element& plate, float x,
                                                   std::string_view caption) {
    constexpr float Side = 10, Width = ReadoutW - 2 * Side, Height = ReadoutBottom - ReadoutY;
    Element& socket = kit.Socket(plate, x, ReadoutY, ReadoutW, Height).GetElement();
    kit.Caps(socket, caption, Side, 16, Width, 13, Kit::Muted());
    Readout readout;
    readout.value = kit.Head(socket, "", Side, 58, Width, 44, 42);
    readout.sub = kit.Text(socket, "", Side, 94, Width, 72, 17, Kit::Soft());
    readout.bar = kit.Bar(socket, Side, Height - 26, Width, 14, Kit::Orange());
    return readout;
}

void VaelRobotMenu::BuildDoing(Kit& kit) {
    Element& plate = kit.Plate(Stage(), "Doing", RightX, HeaderY, RightW, HeaderH, true);
    stateLabel = kit.Label(plate, 32, 34, 250, 48);
    stateWord = kit.Caps(stateLabel->GetElement(), "", 0, 14, 250, 19, Kit::Cream(), AlignX::Centre);
    stateWord->SetWrap(false);
    status = kit.Head(plate, "", 306, 32, 774, 34, 28);
    detail = kit.Text(plate, "", 306, 66, 774, 28, 19, Kit::Muted());
    detail->SetWrap(false);
}

void VaelRobotMenu::BuildArea(Kit& kit) {
    Element& plate = kit.Plate(Stage(), "Cleaning area", RightX, MainY, RightW, MainH);
    kit.Tab(plate, VaelLoc::T("CLEANING AREA"), 24, 28);
    Element& socket = kit.Socket(plate, 24, 60, MapW, 586).GetElement();
    BuildMap(kit, socket);
    BuildLegend(kit, socket);

    kit.Tab(plate, VaelLoc::T("THIS HEX"), SideX, 28);
    Element& hex = kit.Socket(plate, SideX, 60, SideW, 170).GetElement();
    hexFigure = kit.Head(hex, "", 16, 30, 288, 60, 40);
    hexBar = kit.Bar(hex, 16, 138, 288, 16, Kit::Orange());
    kit.Tab(plate, VaelLoc::T("HEXES DONE"), SideX, 250);
    hexesDone = kit.Head(kit.Socket(plate, SideX, 282, SideW, 120), "", 16, 36, 288, 60, 44);
    kit.Tab(plate, VaelLoc::T("BELT"), SideX, 422);
    Element& beltSocket = kit.Socket(plate, SideX, 454, SideW, 192).GetElement();
    ShowPicture(kit.Picture(beltSocket, 16, 16, 84, 84), "BuildMenu/conveyor_belt");
    belt = kit.Text(beltSocket, "", 112, 18, 192, 156, 18, Kit::Cream());
}

/// The map of hexes round the dock, with the dock's forward direction up.
void VaelRobotMenu::BuildMap(Kit& kit, Element& socket) {
    mapSize = {MapW - 32, 514};
    if (Element* old = kit.FindChild(socket, "Hexes")) old->Object().DestroyNow();
    mapArea = kit.Rect(socket, "Hexes", 16, 16, mapSize.x, mapSize.y);
    outOfRange = kit.Head(socket, VaelLoc::T("Out of range"), 16, 263, mapSize.x, 60, 26, Kit::Muted(),
                          AlignX::Centre, AlignY::Middle);
    cells.clear();
    markers.clear();
    const VaelDepotSnapshot* structure = Structure();
    if (!structure || !WorldOf(*this)->sections.Regions()) return;
    WorldStructures::Pose pose = WorldOf(*this)->structures.PoseOf(*structure);
    plane = GroundPlane(MoonPlace(DVec3(pose.position), pose.rotation * Forward), Length(pose.position));
    std::vector<std::vector<Vec2>> outlines;
    Vec2 low(1e9f), high(-1e9f);
    std::vector<int> hexes = WorldOf(*this)->robots.AreaOf(dock);
    for (int hex : hexes) {
        auto& outline = outlines.emplace_back();
        for (Vec3 corner : WorldOf(*this)->sections.Regions()->Corners(hex)) {
            outline.push_back(plane.Flat(corner));
            low = glm::min(low, outline.back());
            high = glm::max(high, outline.back());
        }
    }
    mapCentre = (low + high) / 2.0f;
    Vec2 fits = (mapSize - MapMargin) / glm::max(high - low, Vec2(1));
    mapScale = std::min(fits.x, fits.y);

    for (size_t i = 0; i < hexes.size(); i++) AddCell(kit, hexes[i], outlines[i]);
    engine::Image& icon = kit.Picture(*mapArea, 0, 0, DockPicture, DockPicture);
    ShowPicture(icon, ArtOf(structure->kind));
    icon.GetElement().SetPlace({.position = ToMap(Vec2(0)), .size = Vec2(DockPicture)});
}

void VaelRobotMenu::AddCell(Kit& kit, int hex, std::span<const Vec2> outline) {
    Vec2 middle(0);
    for (Vec2 corner : outline) middle += corner / float(outline.size());
    std::vector<Vec2> points;
    for (Vec2 corner : outline) points.push_back(ToMap(middle + (corner - middle) * HexShare));
    std::string number = std::to_string(cells.size() + 1);
    MapCell cell{.hex = hex};
    auto& shape = kit.Part<VaelPolygonGraphic>(*mapArea, "Hex " + number);
    shape.GetElement().Stretch();
    shape.SetPoints(std::move(points));
    shape.SetTakesPointer(false);
    cell.shape = shape;

    float size = Clamp(mapScale * 9, 14.0f, 34.0f);
    Vec2 at = ToMap(middle), ownDock = ToMap(Vec2(0)), apart = glm::abs(at - ownDock);
    if (float clear = 0.4f * (DockPicture + size); std::max(apart.x, apart.y) < clear)
        at.y = ownDock.y + (at.y < ownDock.y ? -clear : clear); // the number mustn't cover the dock's picture
    auto put = [at](Element& element, Vec2 size) { element.SetPlace({.position = at, .size = size}); };
    cell.number =
        kit.Head(shape, number, 0, 0, 60, size * 1.66f, size, Kit::Cream(), AlignX::Centre, AlignY::Middle);
    put(cell.number->GetElement(), {60, size * 1.66f});
    auto& check = kit.Part<VaelUiGlyph>(shape, "Done");
    check.SetShape(VaelUiGlyph::Shape::Check);
    check.SetColors(Kit::Deep(), Kit::Deep());
    check.SetWeight(0.16f);
    check.SetTakesPointer(false);
    put(check.GetElement(), Vec2(size * 1.4f));
    cell.check = check;
    cells.push_back(cell);
}

void VaelRobotMenu::BuildLegend(Kit& kit, Element& socket) {
    float x = 24;
    for (auto [text, colour] :
         {std::pair(VaelLoc::C("finished hex", "Clean"), Kit::Green()),
          std::pair(VaelLoc::T("Cleaning"), Kit::Orange()), std::pair(VaelLoc::T("Dusty"), Dusty)}) {
        kit.Chip(socket, x, 548, 20, 20).SetColour(colour);
        engine::Text& label = kit.Text(socket, text, x + 30, 542, 160, 32, 18, Kit::Soft(), nullptr,
                                       AlignX::Left, AlignY::Middle);
        label.SetWrap(false);
        x += std::min(label.PreferredWidth(), 160.0f) + 66;
    }
}

// Updating the screen

void VaelRobotMenu::Refresh() {
    const VaelDepotSnapshot* structure = Structure();
    if (!structure) return;
    bool on = WorldOf(*this)->robots.RobotOn(dock);
    Kit::FitHead(model, ToUpper(ModelOf(*structure), VaelLoc::Culture()), 46, 20, 44);
    number->SetText("#" + std::to_string(NumberOf(*WorldOf(*this), *structure)));
    ShowPicture(*picture, ArtOf(structure->kind));
    picture->SetColour(on ? White : Dark);
    Kit::MarkButton(*onButton, on);
    Kit::MarkButton(*offButton, !on);
    // With a gamepad, only the button that `PowerKey` would press now shows that key.
    std::string key = VaelInput::PadInHand() ? PowerKey.Label() : "";
    Kit::SetButtonKey(*onButton, on ? "" : key);
    Kit::SetButtonKey(*offButton, on ? key : "");

    const WorldRobots::Robot* robot = WorldOf(*this)->robots.Find(dock);
    const RobotStatus* status = robot ? &robot->status : nullptr;
    RefreshDoing(status);
    RefreshReadouts(status);
    RefreshMap(status);
    RefreshHex(status);
    RefreshBelt();
}

void VaelRobotMenu::RefreshDoing(const RobotStatus* robot) {
    bool on = WorldOf(*this)->robots.RobotOn(dock);
    Word word = WordOf(robot ? robot->Doing() : on ? Activity::Waiting : Activity::Off);
    LayState(VaelLoc::T(word.text));
    stateLabel->SetColour(word.label);
    stateWord->SetColour(word.word);

    std::string text = robot ? robot->Text() : std::string(VaelLoc::T("Out of range"));
    std::string away =
        VaelLoc::F("{0} m away", RoundToInt(Distance(Object().Position(), Structure()->position)));
    if (size_t remark = text.find(" ("); remark != std::string::npos && remark > 0) {
        std::string more = text.substr(remark + 2);
        if (more.ends_with(')')) more.pop_back();
        away = UpperFirst(more, VaelLoc::Culture()) + "   ·   " + away;
        text.resize(remark);
    }
    Kit::FitHead(status, text, 28, 18, 32);
    detail->SetText(away);
}

void VaelRobotMenu::LayState(std::string_view word) {
    stateWord->SetText(word);
    float width = Clamp(stateWord->PreferredWidth() + 48, 180.0f, 380.0f), x = width + 56;
    Kit::Place(stateLabel->GetElement(), 32, 34, width, 48);
    Kit::Place(stateWord->GetElement(), 0, 14, width, 24);
    Element& head = status->GetElement(); // `FitHead` sets its y and its height
    head.SetPosition({x, head.Place().position.y});
    head.SetWidth(1024 - width);
    Kit::Place(detail->GetElement(), x, 66, 1024 - width, 28);
}

void VaelRobotMenu::RefreshReadouts(const RobotStatus* robot) {
    const RobotSpec& spec = *RobotSpec::Of(Structure()->kind);
    auto show = [](Readout& readout, float share, std::string_view value, std::string_view sub) {
        readout.target = share;
        Kit::FitHead(readout.value, value, 42, 24, 58);
        readout.sub->SetText(sub);
    };
    auto of = [](double kilograms) { return VaelLoc::F("of {0:0} kg", kilograms); };
    double held = WorldOf(*this)->storages.Kilograms(StorageId::RobotDock(dock));
    show(store, float(held / spec.storeKg), Kilograms(held), of(spec.storeKg));
    if (!robot) {
        show(area, 0, "-", "");
        return show(bin, 0, "-", "");
    }
    show(area, float(robot->clean) / 100,
         robot->surveyed < 100 ? std::string(VaelLoc::T("SCANNING")) : std::to_string(robot->clean) + "%",
         VaelLoc::F("{0} hexes round the dock", int(robot->hexes)));
    double carried = WorldOf(*this)->storages.Kilograms(StorageId::Robot(dock));
    show(bin, float(carried / spec.binKg), VaelLoc::F("{0:0.0} KG", carried), of(spec.binKg));
}

void VaelRobotMenu::RefreshMap(const RobotStatus* robot) {
    VaelRobotDustMap* dust = DustMap();
    outOfRange->Object().SetActive(!dust);
    mapArea->Object().SetActive(dust != nullptr);
    if (!dust) return;
    dust->CleanByCell(clean);
    auto& robots = WorldOf(*this)->robots.All();
    for (MapCell& cell : cells) {
        auto known = clean.find(cell.hex);
        bool here = robot && robot->hex == cell.hex, open = WorldOf(*this)->sections.IsOpen(cell.hex);
        bool others = std::ranges::any_of(
            robots, [&](auto& other) { return other.first != dock && other.second.status.hex == cell.hex; });
        float share = !open ? 1 : known == clean.end() ? 0 : known->second;
        bool done = share >= Done;
        cell.shape->Set(done ? Kit::Green() : Dusty,
                        here     ? Kit::Orange()
                        : others ? Kit::Cyan()
                                 : DustyRim,
                        here     ? 5
                        : others ? 4
                                 : 2.5f,
                        here ? Kit::Orange() : Kit::Green(), done ? 0 : share);
        cell.number->Object().SetActive(!done);
        cell.check->Object().SetActive(done);
    }
    RefreshRobots();
}

void VaelRobotMenu::RefreshRobots() {
    size_t shown = 0;
    for (auto& [id, robot] : WorldOf(*this)->robots.All()) {
        Vec2 at = ToMap(plane.Flat(robot.pose.position));
        if (std::abs(at.x) > mapSize.x / 2 || std::abs(at.y) > mapSize.y / 2) continue;
        if (shown == markers.size()) {
            Kit kit;
            auto& glyph = kit.Part<VaelUiGlyph>(*mapArea, "Robot marker " + std::to_string(shown));
            glyph.SetShape(VaelUiGlyph::Shape::Robot);
            glyph.SetTakesPointer(false);
            glyph.GetElement().SetPlace({.position = at});
            markers.push_back({glyph});
        }
        Marker& marker = markers[shown++];
        bool own = id == dock;
        marker.target = at;
        marker.glyph->SetColors(Kit::Cream(), own ? Kit::Orange() : Kit::Cyan());
        marker.glyph->GetElement().SetSize(Vec2(own ? 32 : 24));
        marker.glyph->Object().SetActive(true);
        if (own) marker.glyph->Object().MoveToBack(); // draws this dock's robot above the others
    }
    for (; shown < markers.size(); shown++) markers[shown].glyph->Object().SetActive(false);
}

void VaelRobotMenu::RefreshHex(const RobotStatus* robot) {
    hexTarget = 0;
    std::string text = "-", done = "-";
    if (robot && robot->hexNumber > 0) {
        hexTarget = float(robot->hexProgress) / 100;
        text = VaelLoc::F("{0}%  <size=55%><color=#AFC2D9>hex {1}</color></size>", int(robot->hexProgress),
                          int(robot->hexNumber));
    } else if (robot && robot->Doing() == Activity::AreaClean) {
        text = VaelLoc::T("All done");
    }
    hexFigure->SetText(text);
    if (robot) {
        auto clean = std::ranges::count_if(cells, [](const MapCell& cell) { return cell.check->Running(); });
        done = std::to_string(clean) + " <size=70%><color=#8F99A6>/ " + std::to_string(cells.size()) +
               "</color></size>";
    }
    hexesDone->SetText(done);
}

void VaelRobotMenu::RefreshBelt() {
    const WorldStorages& storages = WorldOf(*this)->storages;
    StorageId id = StorageId::RobotDock(dock);
    std::string stop = WorldOf(*this)->machines.texts.OutfeedStop(dock);
    bool connected = WorldOf(*this)->robots.RobotDockHasOutfeed(dock);
    if (storages.Kilograms(id) >= storages.Capacity(id) - 0.01) {
        belt->SetText(VaelLoc::T("Dock full: the belt can't take its dust"));
        belt->SetColour(Kit::Red());
    } else if (!connected) {
        belt->SetText(VaelLoc::T("No belt yet: connect one to the dock's rear port"));
        belt->SetColour(stop.empty() ? Kit::Muted() : Kit::Orange());
    } else {
        belt->SetText(stop.empty() ? VaelLoc::T("Connected: carrying the dust away")
                                   : std::string_view(stop));
        belt->SetColour(stop.empty() ? Kit::Green() : Kit::Orange());
    }
}

void VaelRobotMenu::Follow(Readout& readout, Kit::Tone tone) {
    readout.shown = Lerp(readout.shown, readout.target, Ease(Following, Time::UnscaledDelta()));
    Kit::SetBar(readout.bar, readout.shown, tone);
}

void VaelRobotMenu::Animate() {
    Follow(area, area.target > Done ? Kit::Green() : Kit::Orange());
    Follow(bin, Kit::Orange());
    Follow(store, store.target > 0.98f ? Kit::Red() : Kit::Orange());
    float share = Ease(Following, Time::UnscaledDelta());
    hexShown = Lerp(hexShown, hexTarget, share);
    Kit::SetBar(hexBar, hexShown);
    for (Marker& marker : markers) {
        Element& element = marker.glyph->GetElement();
        element.SetPosition(Lerp(element.Place().position, marker.target, share));
    }
    if (!guestMap) return;
    guestMap->Survey(SurveyMs);
    guestMap->Step(Time::UnscaledDelta(), GuestCycle);
}
