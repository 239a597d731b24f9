#include "screens/hud/scoreboard/VaelScoreboard.h"
#include "engine/core/Application.h"
#include "engine/core/Hash.h"
#include "engine/core/NumberText.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/crew/VaelCrewSession.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/numbers/CanvasOrders.h"
#include "services/crew/VaelOnline.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelLoc.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"
#include "world/player/WorldScores.h"

#include <algorithm>

namespace {

constexpr float OpenSeconds = 0.2f, CloseSeconds = 0.16f;
constexpr double RefreshSeconds = 0.2;
// Between two openings, at least. Whoever pressed the key again and again would otherwise see bright rooms
// flash more than three times within a second, which can cause epileptic seizures.
constexpr double SecondsApart = 0.34;

constexpr float Width = 1180, RowX = 36, RowsTop = 84, RowWidth = 1108, RowHeight = 44, RowStep = 50;
constexpr float Margin = 24; // least space between the table and the canvas's edges
constexpr float Foot = 30, HeadY = 46, NameX = 30, NameWidth = 380;
constexpr float ColumnWidth = 205, ColumnRights[] = {640, 850, 1088};
constexpr float Dim = 0.4f; // opacity of the backdrop that darkens the game

constexpr Colour OwnRow = Colour::Bytes(38, 42, 50);
constexpr Colour IdentityColours[] = {
    Colour::Bytes(232, 93, 117),  Colour::Bytes(255, 143, 102), Colour::Bytes(232, 216, 106),
    Colour::Bytes(177, 214, 92),  Colour::Bytes(89, 201, 139),  Colour::Bytes(142, 230, 203),
    Colour::Bytes(54, 178, 167),  Colour::Bytes(97, 215, 238),  Colour::Bytes(101, 167, 240),
    Colour::Bytes(109, 121, 220), Colour::Bytes(163, 138, 235), Colour::Bytes(195, 111, 224),
    Colour::Bytes(243, 159, 199), Colour::Bytes(232, 230, 218), Colour::Bytes(201, 153, 119),
    Colour::Bytes(151, 170, 188)};

} // namespace

void VaelScoreboard::OnCreated() {
    walker = Object().Get<VaelWalker>();
    VaelLoc::Changed().Add(this, &VaelScoreboard::Discard);
}

void VaelScoreboard::OnDisabled() {
    Close();
    fade = 0;
    Object().GetOrAdd<VaelPlayerStats>().Cover(0);
    Discard();
}

void VaelScoreboard::Discard() {
    if (canvas) canvas->Object().Destroy();
    canvas = nullptr;
    rows.clear();
}

bool VaelScoreboard::MayOpen() const {
    return walker->world && !walker->UIBlocked() && !walker->Building() && Time::Scale() > 0;
}

void VaelScoreboard::LateUpdate() {
    bool was = open;
    wanted = MayOpen() && (wanted ? VaelInput::Scoreboard.Held() : VaelInput::Scoreboard.Pressed());
    open = wanted && (was || Time::Unscaled() >= mayOpenAt);
    if (open && !was) {
        mayOpenAt = Time::Unscaled() + SecondsApart;
        nextRefresh = 0;
    }
    if (!open && fade <= 0) return;
    if (!canvas) Build();

    fade = MoveTowards(fade, open ? 1 : 0, Time::UnscaledDelta() / (open ? OpenSeconds : CloseSeconds));
    float shown = Smoothstep(fade);
    canvas->SetShown(fade > 0);
    canvas->Object().Get<Group>()->SetAlpha(shown);
    Object().Get<VaelPlayerStats>()->Cover(shown);
    if (open && Time::Unscaled() >= nextRefresh) Refresh();
}

// Building the table

void VaelScoreboard::Build() {
    VaelWorkshopKit kit;
    // On phones, the table covers the touch buttons.
    int order = Application::Mobile() ? canvasOrder::Touch + 1 : canvasOrder::Scoreboard;
    canvas = VaelWorkshopKit::Canvas(Object(), "Player stats", order);
    canvas->SetTakesPointer(false);
    canvas->Object().GetOrAdd<Group>();
    kit.Image(canvas, "Backdrop", "", VaelWorkshopKit::Deep().WithAlpha(Dim)).GetElement().Stretch();
    table = kit.Plate(canvas, "Score table", 0, 0, Width, RowsTop + RowHeight + Foot, true);
    table->SetPlace({.size = table->Place().size});
    kit.Caps(*table, VaelLoc::T("PLAYER"), RowX + NameX, HeadY, NameWidth);
    std::string_view heads[] = {VaelLoc::T("SECTIONS CLEARED"), VaelLoc::T("KG CLEANED"),
                                VaelLoc::T("TRAVELLED / KM")};
    for (size_t i = 0; i < 3; i++)
        kit.Caps(*table, heads[i], RowX + ColumnRights[i] - ColumnWidth, HeadY, ColumnWidth, 14, {},
                 AlignX::Right);
}

VaelScoreboard::Row VaelScoreboard::AddRow(size_t index) const {
    VaelWorkshopKit kit;
    Element& place = VaelUiKey::Child<Element>(table, "Player row " + std::to_string(index));
    VaelWorkshopKit::Place(place, RowX, RowsTop + float(index) * RowStep, RowWidth, RowHeight);
    Row row;
    row.plate = kit.Label(place, 0, 0, RowWidth, RowHeight);
    row.chip = kit.Chip(place, 10, 9, 8, 26);
    auto text = [&](float x, float width, float smallest, const Colour& colour, AlignX align) {
        Text& made = kit.Text(place, "", x, 0, width, RowHeight, 20, colour, nullptr, align, AlignY::Midline);
        made.SetWrap(false);
        made.SetAutoSize(smallest, 20);
        made.SetTags(false); // a player's name may contain tags
        return Ref<Text>(made);
    };
    row.name = text(NameX, NameWidth, 14, VaelWorkshopKit::Cream(), AlignX::Left);
    for (size_t i = 0; i < 3; i++)
        row.values[i] = text(ColumnRights[i] - ColumnWidth, ColumnWidth, 13,
                             i == 0 ? VaelWorkshopKit::Orange() : VaelWorkshopKit::Cream(), AlignX::Right);
    return row;
}

// Filling the table

std::vector<VaelScoreboard::Entry> VaelScoreboard::Roster() const {
    const PlayerScore& own = walker->world->scores.Of(walker->UpgradePlayer());
    std::vector<Entry> roster{
        {"local", VaelOnline::PersonaName(), own.sections, own.kilograms, own.distance, true}};
    if (const VaelCrewSession* session = VaelCrewSession::Instance()) {
        for (const auto& [id, crewmate] : session->Crewmates()) {
            if (!crewmate || !crewmate->OnCrewVael()) continue;
            const CrewPose& told = crewmate->Latest();
            roster.push_back({"crew-" + std::to_string(id), crewmate->DisplayName(), told.sections,
                              double(told.kilograms), double(told.metres)});
        }
    }
    std::ranges::sort(roster, [](const Entry& a, const Entry& b) {
        return std::tie(b.sections, b.kilograms, a.id) < std::tie(a.sections, a.kilograms, b.id);
    });
    return roster;
}

void VaelScoreboard::Refresh() {
    nextRefresh = Time::Unscaled() + RefreshSeconds;
    std::vector<Entry> roster = Roster();
    while (rows.size() < roster.size()) rows.push_back(AddRow(rows.size()));
    for (size_t i = 0; i < rows.size(); i++) {
        const Row& row = rows[i];
        row.plate->Object().Parent()->SetActive(i < roster.size());
        if (i >= roster.size()) continue;
        const Entry& entry = roster[i];
        row.plate->SetColour(entry.isLocal ? OwnRow : VaelWorkshopKit::Deep());
        row.chip->SetColour(entry.isLocal ? VaelWorkshopKit::Orange()
                                          : IdentityColours[HashText32(entry.id) % 16]);
        row.name->SetText(entry.name);
        row.values[0]->SetText(NumberText(entry.sections, "N0"));
        row.values[1]->SetText(NumberText(entry.kilograms, "N1"));
        row.values[2]->SetText(NumberText(entry.metres / 1000, "N1"));
    }
    float height = RowsTop + float(roster.size()) * RowStep - (RowStep - RowHeight) + Foot;
    table->SetHeight(height);
    Vec2 room = canvas->Size() - Vec2(2 * Margin);
    // The table shrinks if a large crew or a portrait screen leaves too little room.
    table->SetScale(std::min({1.0f, room.x / Width, room.y / height}));
}
