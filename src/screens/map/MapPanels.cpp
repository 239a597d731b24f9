#include "screens/map/MapPanels.h"
#include "engine/core/Application.h"
#include "engine/core/Culture.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/map/MoonGlobe.h"
#include "rules/map/Bearing.h"
#include "rules/map/WayText.h"
#include "screens/map/MapSymbols.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/map/WorldLandmarks.h"

namespace {

// Units of a frame of 1920 × 1080
constexpr float Left = 64, ListX = 1456, Width = 400, Top = 36, TitleHeight = 114, NumbersY = 170;
// On phones, the list is this much further to the left, beside the button that closes the map.
constexpr float BesideBack = 12;
constexpr float LegendY = 192, LegendStep = 46, Inner = 344;
constexpr float RowHeight = 44, RowStep = 50, ListHead = 92;
// Seconds from when the moon appears until the numbers begin to count up, and how long they take.
constexpr float CountingFrom = 0.2f, CountingFor = 0.9f;
constexpr double WaySeconds = 0.5, NumbersSeconds = 1;

struct LegendEntry {
    const char* name;
    MapSymbol::Kind sign;
    Colour colour;
};
const std::array<LegendEntry, 6>& Legend() {
    using enum MapSymbol::Kind;
    static const std::array<LegendEntry, 6> legend{{
        {VaelLoc::N("Not cleaned yet"), Hexagon, Colour::Bytes(235, 140, 35)},
        {VaelLoc::N("Partly cleaned"), Hexagon, Colour::Bytes(92, 125, 232)},
        {VaelLoc::N("Cleaned"), Hexagon, Colour::Bytes(110, 236, 180)},
        {VaelLoc::N("Stations"), Hexagon, Colour::Bytes(236, 238, 240)},
        {VaelLoc::N("Flags untangled"), Flag, VaelWorkshopKit::Cream()},
        {VaelLoc::N("Sites surveyed"), Site, VaelWorkshopKit::Cream()},
    }};
    return legend;
}

std::string Whole(double value) { return VaelLoc::Number(RoundHalfEven(value), "#,0"); }

/// Shows 100 only when nothing is left.
std::string Percent(double value) {
    if (value < 100) value = std::min(value, 99.9);
    return VaelLoc::Number(value, value < 10 ? "0.00" : value < 100 ? "0.0" : "0");
}

std::string Words(Vec3 from, Vec3 to, bool chosen, float radius) {
    return way_text::Distance(double(Angle(from, to) * DegreesToRadians * radius)) +
           "<size=88%><color=" + (chosen ? "#FFE2CF" : VaelWorkshopKit::MutedHex) + ">   " +
           std::string(way_text::Compass(BearingDegrees(from, to))) + "</color></size>";
}

} // namespace

// Building the panels

void MapPanels::Add(Element& plate, float delay, float from) {
    panels[panelCount++] = {plate, plate.Object().GetOrAdd<Group>(), plate.Place().position, delay, from};
}

void MapPanels::Build(UiParent root, float scale) {
    Kit kit;
    kit.navigation = Navigation::None; // arrows, W, A, S, D and the pad turn the moon
    for (Panel& panel : panels)
        if (panel.rect) panel.rect->SetPosition(panel.home);
    panelCount = 0;
    counts.clear();
    auto side = [&](const char* name, Vec2 corner) -> Element& {
        Element& frame = kit.Rect(root, name, 0, 0, Kit::FrameW, Kit::FrameH);
        frame.SetPlace({.lowAnchor = corner,
                        .highAnchor = corner,
                        .pivot = corner,
                        .size = {Kit::FrameW, Kit::FrameH},
                        .scale = Vec2(scale)});
        return frame;
    };
    Element& left = side("Left side", {0, 1});
    Element& title = kit.Plate(left, "Title", Left, Top, Width, TitleHeight, true);
    station = kit.Caps(title, "", 28, 26, Inner, 14, Kit::Cyan());
    kit.Head(title, VaelLoc::T("VAEL MAP"), 28, 60, Inner, 0, 42);
    Add(title, 0, -14);
    BuildNumbers(kit, left);
    BuildList(kit, side("Right side", {1, 1}));
    shownNumbers = -1;
    nextWays = 0;
}

void MapPanels::BuildNumbers(Kit& kit, Element& stage) {
    float height = LegendY + LegendStep * float(Legend().size()) + 18;
    Element& plate = kit.Plate(stage, "Cleaned", Left, NumbersY, Width, height);
    percent = kit.Head(plate, "0", 25, 46, Inner, 0, 72);
    detail = kit.Text(plate, "", 28, 97, Inner, 64, 16, Kit::Soft(), nullptr, AlignX::Left, AlignY::Middle);
    detail->SetWrap(false);
    begun = kit.Bar(plate, 28, 162, Inner, 12, Legend()[1].colour);
    clean = kit.Sliced(begun->GetElement().Parent(), "Clean", "pill", Legend()[2].colour);
    clean->SetBorderScale(begun->BorderScale());
    clean->GetElement().SetPlace(begun->GetElement().Place());
    for (int i = 0; i < int(Legend().size()); i++) BuildLegendRow(kit, plate, i);
    Add(plate, 0.08f, -14);
}

void MapPanels::BuildLegendRow(Kit& kit, Element& plate, int index) {
    const LegendEntry& entry = Legend()[size_t(index)];
    Element& row = kit.Socket(plate, 28, LegendY + LegendStep * float(index), Inner, 40).GetElement();
    auto& sign = kit.Part<MapSymbol>(row, "Sign");
    sign.SetKind(entry.sign);
    sign.SetColour(entry.colour);
    Kit::Place(sign.GetElement(), 11, 12, 16, 16);
    kit.Text(row, VaelLoc::T(entry.name), 34, 0, 184, 40, 17, Kit::Cream(), nullptr, AlignX::Left,
             AlignY::Midline);
    counts.push_back(
        kit.Text(row, "0", 228, 0, 104, 40, 17, Kit::Cream(), nullptr, AlignX::Right, AlignY::Midline));
}

void MapPanels::BuildList(Kit& kit, Element& stage) {
    float x = Application::Mobile() ? ListX - BesideBack : ListX;
    list = kit.Plate(stage, "Waypoints", x, Top, Width, 184, true);
    kit.Head(*list, VaelLoc::T("WAYPOINTS"), 28, 46, 250, 0, 30);
    listCount = kit.Head(*list, "", 260, 46, 112, 0, 30, Kit::Soft(), AlignX::Right);
    socket = kit.Socket(*list, 24, ListHead, Width - 48, 68).GetElement();
    empty = kit.Text(*socket, VaelLoc::T("No waypoints yet."), 0, 0, Width - 48, 68, 18, Kit::Soft(), nullptr,
                     AlignX::Centre, AlignY::Midline);
    for (int i = 0; i < int(rows.size()); i++) BuildRow(kit, i);
    Add(*list, 0.12f, 14);
}

void MapPanels::BuildRow(Kit& kit, int index) {
    Row& row = rows[size_t(index)];
    row.label = kit.Label(*socket, 12, 12 + RowStep * float(index), Width - 72, RowHeight);
    row.place = row.label->GetElement();
    row.pop = row.place->Object().GetOrAdd<VaelWorkshopPop>();
    row.pop->size = 1.04f;
    row.hover = kit.Clickable(*row.place, [this, &row] { select(row.id); }).hover;
    row.hover->enter = [play = kit.play] { play(VaelSound::UiHover, 0.35f); };
    row.disc = kit.Sliced(*row.place, "Disc", "pill", Kit::Deep());
    Kit::Place(row.disc->GetElement(), 10, 8, 28, 28);
    row.number =
        kit.Head(*row.disc, std::to_string(index + 1), 0, 0, 28, 28, 16, {}, AlignX::Centre, AlignY::Midline);
    row.words = kit.Text(*row.place, "", 50, 0, 234, RowHeight, 18, Kit::Cream(), nullptr, AlignX::Left,
                         AlignY::Midline);
    Element& cross = kit.Rect(*row.place, "Remove", 288, 6, 32, 32);
    row.crossHover = kit.Clickable(cross, [this, &row] { remove(row.id); }).hover;
    row.cross = kit.Head(cross, "×", 0, -4, 32, 32, 26, {}, AlignX::Centre, AlignY::Midline);
}

// Updating the panels

void MapPanels::Enter(float age) const {
    for (const Panel& panel : panels) {
        float there = Smoothstep((age - panel.delay) / 0.4f);
        panel.group->SetAlpha(there);
        panel.rect->SetPosition(panel.home + Vec2(panel.from * (1 - there), 0));
    }
}

void MapPanels::ShowStation(std::string_view name) { station->SetText(ToUpper(name, VaelLoc::Culture())); }

void MapPanels::ShowNumbers(VaelWorld& world, float age) {
    const MoonGlobe::Counts& sections = MoonGlobe::Of(world).Sections();
    double now = Time::Unscaled();
    bool counting = age < CountingFrom + CountingFor + 0.2f;
    if (!counting && sections.revision == shownNumbers && now < nextNumbers) return;
    shownNumbers = counting ? -1 : sections.revision;
    nextNumbers = now + NumbersSeconds;
    double k = double(Smoothstep((age - CountingFrom) / CountingFor)), all = sections.available;
    percent->SetText(Percent(100 * sections.clean / all * k) + "<size=50%><color=#8F99A6> %</color></size>");
    detail->SetText(std::string(VaelLoc::T("of the Vael cleaned")) + "\n" +
                    VaelLoc::F("{0} of {1} sectors", Whole(k * sections.clean), Whole(all)));

    // Even a single clean section must be visible in the bar.
    double done = sections.clean ? std::max(0.02, k * sections.clean / all) : 0;
    double until = sections.begun ? std::max(done + 0.02, k * (sections.clean + sections.begun) / all) : done;
    Kit::SetBar(clean, k > 0.05 ? float(done) : 0);
    Kit::SetBar(begun, k > 0.05 ? float(until) : 0);

    int numbers[] = {std::max(sections.available - sections.clean - sections.begun, 0), sections.begun,
                     sections.clean, sections.stations};
    for (size_t i = 0; i < std::size(numbers); i++) counts[i]->SetText(Whole(k * numbers[i]));
    auto raised = [&](VaelLandmarkKind kind) {
        return VaelLoc::F("{0} of {1}", Whole(k * world.landmarks.RaisedCount(kind)),
                          Whole(WorldLandmarks::Count(kind)));
    };
    counts[4]->SetText(raised(VaelLandmarkKind::Flag));
    counts[5]->SetText(raised(VaelLandmarkKind::Site));
}

void MapPanels::ShowList(const VaelWorld& world, Vec3 player, int32_t selected) {
    auto waypoints = world.waypoints.Waypoints();
    size_t count = waypoints.size();
    bool newWays = Time::Unscaled() >= nextWays;
    if (newWays) nextWays = Time::Unscaled() + WaySeconds;
    listCount->SetText(std::to_string(count) + " / " + std::to_string(WorldWaypoints::MaxWaypoints));
    empty->SetEnabled(count == 0);
    float height = RowStep * float(std::max<size_t>(count, 1)) + 18;
    socket->SetHeight(height);
    list->SetHeight(height + ListHead + 24);
    for (size_t i = 0; i < rows.size(); i++) {
        Row& row = rows[i];
        row.place->Object().SetActive(i < count);
        if (i >= count) continue;
        bool chosen = waypoints[i].id == selected;
        if (newWays || row.id != waypoints[i].id || chosen != row.chosen)
            row.words->SetText(Words(player, waypoints[i].direction, chosen, world.settings.radius));
        row.id = waypoints[i].id;
        if (std::exchange(row.chosen, chosen) != chosen && chosen) row.pop->Pop();
        bool pointed = row.hover->Over() || row.crossHover->Over();
        Kit::MarkLabel(row.label, row.words, chosen, pointed);
        row.disc->SetColour(chosen ? Colour() : Kit::Deep());
        row.number->SetColour(chosen ? Kit::Orange() : Kit::Cream());
        row.cross->SetColour(!pointed && !Application::Mobile() ? Colour(0, 0, 0, 0)
                             : row.crossHover->Over()           ? Kit::Red()
                             : chosen                           ? Colour()
                                                                : Kit::Soft());
    }
}

bool MapPanels::Under(Vec2 pixel) const {
    return std::ranges::any_of(
        panels, [&](const Panel& panel) { return panel.rect && panel.rect->ContainsScreenPoint(pixel); });
}

int32_t MapPanels::PointedWaypoint() const {
    for (const Row& row : rows) {
        if (row.place && row.place->Object().ActiveSelf() && (row.hover->Over() || row.crossHover->Over()))
            return row.id;
    }
    return 0;
}
