#include "screens/map/VaelMapScreen.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "play/map/MoonGlobe.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/map/WayText.h"
#include "rules/regions/VaelRegions.h"
#include "screens/capsules/VaelStationTravel.h"
#include "screens/map/MapWords.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldStations.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldGround.h"
#include "world/map/WorldWaypoints.h"

namespace {

constexpr double ArmSeconds = 4, DoubleClickSeconds = 0.5, WordsSeconds = 0.25;
constexpr float RevealSeconds = 0.25f;

using Kind = MapMark::Kind;
using Note = MapCard::Note;
using Pad = VaelInput::PadButton;

void Play(VaelSound sound, float gain) { UiKit::Sounds()(sound, gain); }

std::string Key(std::string_view english) { return std::string(VaelLoc::T(english)); }

VaelWorkshopKit::Hints Keys() {
    if (Application::Mobile()) {
        return {{{Key(VaelLoc::N("DRAG"))}, VaelLoc::T("Rotate")},
                {{Key(VaelLoc::N("PINCH"))}, VaelLoc::T("Zoom")},
                {{Key(VaelLoc::N("TAP"))}, VaelLoc::T("Place waypoint")},
                {{Key(VaelLoc::N("HOLD"))}, VaelLoc::T("Remove")},
                {{Key(VaelLoc::N("BACK"))}, VaelLoc::T("Leave")}};
    }
    std::vector<std::string> leave{VaelInput::Interact.Label(), VaelInput::Back.Label()};
    auto pad = [](Pad button) { return VaelInput::P(button); };
    if (VaelInput::UsingGamepad()) {
        return {{{pad(Pad::LS)}, VaelLoc::T("Rotate")},
                {{pad(Pad::LT), pad(Pad::RT)}, VaelLoc::T("Zoom")},
                {{pad(Pad::A)}, VaelLoc::T("Place waypoint")},
                {{pad(Pad::X)}, VaelLoc::T("Remove")},
                {{pad(Pad::Up), pad(Pad::Down)}, VaelLoc::T("Waypoints")},
                {{pad(Pad::RS)}, VaelLoc::T("Find me")},
                {leave, VaelLoc::T("Leave")}};
    }
    return {{{Key(VaelLoc::N("LMB"))}, VaelLoc::T("Drag to rotate")},
            {{Key(VaelLoc::N("LMB"))}, VaelLoc::T("Place waypoint")},
            {{Key(VaelLoc::N("RMB"))}, VaelLoc::T("Remove")},
            {{Key(VaelLoc::N("WHEEL"))}, VaelLoc::T("Zoom")},
            {{"F"}, VaelLoc::T("Find me")},
            {leave, VaelLoc::T("Leave")}};
}

} // namespace

VaelMapScreen::VaelMapScreen() {
    shade = 0;
    coversWorld = hidesBanner = true;
    panels.select = [this](int32_t waypoint) { Select(waypoint); };
    panels.remove = [this](int32_t waypoint) { Remove(waypoint); };
}

// The screen as a whole

void VaelMapScreen::OnCreated() { walker = Object().Get<VaelWalker>(); }
Vec3 VaelMapScreen::Here() const { return Vec3(walker->Object().ExactPosition()); }
bool VaelMapScreen::Lasts() { return walker && walker->world && WorldOf(*this)->ground.Ready(); }

MapMark VaelMapScreen::Player() const {
    return {.kind = Kind::Crewmate, .place = walker->Object().ExactPosition(), .ahead = walker->Heading()};
}

void VaelMapScreen::OnOpened() {
    if (!Lasts()) return Close();
    view.Open(*WorldOf(*this), Here());
    steering.Reset();
    const auto* nearest = WorldOf(*this)->stations.Nearest(Here());
    station = nearest ? int(nearest - WorldOf(*this)->stations.All().data()) : -1;
    seenAt = -1;
    armed = -1;
    selected = dropped = 0;
    asked = false;
    nextWords = 0;
    revision = WorldOf(*this)->waypoints.WaypointRevision();
    known.clear();
    gone.clear();
    for (auto& waypoint : WorldOf(*this)->waypoints.Waypoints()) known.insert(waypoint.id);
    card.Silence();
    Play(VaelSound::UiClick, 0.7f);
}

void VaelMapScreen::OnClosed() {
    view.Show(false);
    Play(VaelSound::UiClick, 0.5f);
}

void VaelMapScreen::Build() {
    VaelWorkshopKit kit;
    Element& all = kit.Rect(Root(), "All", 0, 0, 0, 0);
    all.Stretch();
    content = all.Object().GetOrAdd<Group>();
    float scale = Stage().Place().scale.x;
    marks.Build(all, scale);
    panels.Build(all, scale);
    Element& foot = kit.Rect(all, "Keys", 0, 0, UiKit::FrameW, 88);
    foot.SetPlace({.lowAnchor = {0.5f, 0},
                   .highAnchor = {0.5f, 0},
                   .pivot = {0.5f, 0},
                   .size = {UiKit::FrameW, 88},
                   .scale = Vec2(scale)});
    kit.KeyRow(foot, Keys, 44);
    card.Build(all);
    cover = kit.Image(Root(), "Cover", std::shared_ptr<const Sprite>(), {0, 0, 0, 1});
    cover->SetMaterial(std::make_shared<Material>("ui/Plain"));
    cover->SetTakesPointer(false);
    cover->GetElement().Stretch();
}

void VaelMapScreen::Refresh() {
    MoonGlobe::Of(*WorldOf(*this)).Refresh();
    if (station >= 0)
        panels.ShowStation(way_text::StationName(WorldOf(*this)->stations.All()[size_t(station)].site.name));
    marks.Refresh();
}

/// Fades to black, and then from black to the moon. On closing, the window is black at once, and then fades
/// to the player's own view.
void VaelMapScreen::Animate() {
    double now = Time::Unscaled();
    if (seenAt < 0 && IsOpen() && Root().Object().Get<Group>()->Alpha() >= 1) {
        seenAt = now;
        view.Show(true);
    }
    float age = seenAt < 0 ? 0 : float(now - seenAt);
    cover->SetAlpha(IsOpen() ? 1 - Smoothstep(age / RevealSeconds) : 1);
    content->SetAlpha(IsOpen() && seenAt >= 0 ? 1 : 0); // while opening and closing, only black is shown
    if (!IsOpen() || !Lasts()) return;
    if (Topmost() == this && !PressUsed() && seenAt >= 0) Steer();
    if (!IsOpen()) return;
    view.Step(Time::UnscaledDelta());
    panels.Enter(age);
    if (seenAt >= 0) Show();
}

// What is shown

void VaelMapScreen::Show() {
    VaelWorld& world = *WorldOf(*this);
    float age = float(Time::Unscaled() - seenAt);
    if (world.waypoints.WaypointRevision() != revision) FollowWaypoints();
    std::optional<Vec2> pointer;
    if (!steering.OverPanel() && !steering.Dragging()) pointer = steering.Pointer();
    marks.Show(world, view, Player(),
               {.selected = selected,
                .pointedRow = panels.PointedWaypoint(),
                .dropped = dropped,
                .droppedFor = float(Time::Unscaled() - droppedAt),
                .armed = Armed(),
                .age = age,
                .pointer = pointer});
    panels.ShowNumbers(world, age);
    panels.ShowList(world, Here(), selected);
    ShowCard();
}

void VaelMapScreen::ShowCard() {
    const MapMarks::Mark* mark = marks.Pointed();
    std::optional<Vec3> ground;
    if (!mark && !steering.OverPanel() && !steering.Dragging()) ground = view.Pick(steering.Pointer());
    region = ground ? WorldOf(*this)->sections.Regions()->Find(*ground) : -1;
    view.Outline(region);

    int landmark = ground ? marks.PointedLandmark() : -1;
    uint64_t key = mark ? uint64_t(mark->what.kind) + 1 + (mark->you ? 8 : 0) + (mark->what.id + 1) * 16 +
                              (mark->what.vehicle ? std::hash<StorageId>()(mark->what.vehicle) * 16 : 0)
                   : ground ? uint64_t(region + 1) << 32 | uint64_t(landmark + 1) << 8 | 0xF
                            : 0;
    if (key != card.Key() || Time::Unscaled() >= nextWords) {
        if (key != card.Key() && mark) Play(VaelSound::UiHover, 0.3f);
        nextWords = Time::Unscaled() + WordsSeconds;
        MapWords words(*walker);
        if (mark) card.Tell(key, words.Of(*mark, station, Armed()));
        if (ground) card.Tell(key, words.Of(*ground, region, landmark));
        if (!key) card.Hide();
    }
    MapCard::Aim aim;
    Vec2 pointer = marks.ToUnits(steering.Pointer());
    if (mark) aim.card = mark->at + Vec2(0, mark->what.kind == Kind::Waypoint ? 36 : 0);
    if (ground) aim.card = pointer;
    bool full = WorldOf(*this)->waypoints.Waypoints().size() >= WorldWaypoints::MaxWaypoints;
    if (ground && !full && !VaelInput::PadInHand()) aim.stake = pointer;
    aim.reticle = VaelInput::PadInHand();
    card.Show(aim);
}

// What the player does

void VaelMapScreen::Steer() {
    MapSteering::Wishes wishes = steering.Read(view, [this](Vec2 pixel) { return panels.Under(pixel); });
    if (wishes.turn != Vec2(0) || wishes.zoom != 1 || wishes.findMe || wishes.step) marks.LetGo();
    view.Turn(wishes.turn);
    view.Zoom(wishes.zoom);
    if (wishes.findMe) view.FocusOn(Here());
    if (wishes.step) StepOn(wishes.step);
    if (wishes.remove) {
        const MapMarks::Mark* mark = marks.At(*wishes.remove);
        if (mark && mark->what.kind == Kind::Waypoint) Remove(int32_t(mark->what.id));
    }
    if (wishes.click) Click(*wishes.click);
}

void VaelMapScreen::Click(Vec2 pixel) {
    const MapMarks::Mark* mark = marks.At(pixel);
    if (!mark) {
        if (std::optional<Vec3> ground = view.Pick(pixel)) AddWaypoint(*ground);
        return;
    }
    bool away = mark->what.kind == Kind::Station && int(mark->what.id) != station;
    marks.Keep(*mark, pixel, away ? ArmSeconds : DoubleClickSeconds);
    if (mark->what.kind == Kind::Waypoint) return Select(int32_t(mark->what.id));
    view.FocusOn(mark->Direction());
    if (away) return ClickStation(int(mark->what.id), *mark);
    Play(VaelSound::UiClick, 0.6f);
}

int VaelMapScreen::Armed() const { return Time::Unscaled() < armedAt + ArmSeconds ? armed : -1; }

/// The first click offers to teleport, the second one does it.
void VaelMapScreen::ClickStation(int to, const MapMarks::Mark& mark) {
    auto refuse = [&](std::string_view title, std::string_view why) {
        card.Say(Note::Refused, title, why);
        Play(VaelSound::UiError, 0.7f);
    };
    if (!mark.found)
        return refuse(VaelLoc::T("Not found yet"), VaelLoc::T("Go there once to teleport to it"));
    if (Armed() != to) {
        armed = to;
        armedAt = Time::Unscaled();
        std::string verb = VaelInput::PadInHand()
                               ? VaelInput::P(Pad::A)
                               : std::string(VaelLoc::T(Application::Mobile() ? "Tap" : "Click"));
        card.Say(Note::Pin, VaelLoc::F("Teleport to {0}?", mark.name),
                 VaelLoc::F("{0} again to go, for {1}", verb, MapWords::Price()));
        return Play(VaelSound::UiClick, 0.7f);
    }
    armed = -1;
    if (Answer may = VaelStationTravel::Go(*walker, to); !may)
        return refuse(VaelLoc::T("Can't teleport"), may.Text());
    Close();
}

void VaelMapScreen::AddWaypoint(Vec3 direction) {
    WorldWaypoints& waypoints = WorldOf(*this)->waypoints;
    size_t before = waypoints.Waypoints().size();
    if (!waypoints.AddWaypoint(direction)) {
        card.Say(Note::Full, VaelLoc::T("Waypoints full"),
                 VaelLoc::F("Remove one to place another ({0} at most)", WorldWaypoints::MaxWaypoints));
        return Play(VaelSound::UiError, 0.7f);
    }
    if (waypoints.Waypoints().size() > before) {
        Placed(waypoints.Waypoints().back().id, true);
    } else {
        asked = true;
        card.Say(Note::Sending, VaelLoc::T("Placing waypoint…"),
                 VaelLoc::T("Sending it to your crew's host"));
    }
    Play(VaelSound::UiClick, 0.8f);
}

void VaelMapScreen::Remove(int32_t waypoint) {
    int index = WorldOf(*this)->waypoints.WaypointIndex(waypoint);
    if (index < 0) return;
    gone.insert(waypoint);
    if (selected == waypoint) selected = 0;
    WorldOf(*this)->waypoints.RemoveWaypoint(waypoint);
    card.Say(Note::Removed, VaelLoc::F("Waypoint {0} removed", index + 1),
             VaelLoc::T("Removed for the whole crew"));
    Play(VaelSound::UiClick, 0.6f);
}

void VaelMapScreen::Select(int32_t waypoint) {
    int index = WorldOf(*this)->waypoints.WaypointIndex(waypoint);
    if (index < 0) return;
    selected = waypoint;
    view.FocusOn(WorldOf(*this)->waypoints.Waypoints()[size_t(index)].direction);
    Play(VaelSound::UiClick, 0.6f);
}

void VaelMapScreen::StepOn(int step) {
    auto waypoints = WorldOf(*this)->waypoints.Waypoints();
    int count = int(waypoints.size()), at = WorldOf(*this)->waypoints.WaypointIndex(selected);
    if (count == 0) return;
    int next = at < 0 ? (step < 0 ? count - 1 : 0) : FloorMod(at + step, count);
    Select(waypoints[size_t(next)].id);
}

// Following the waypoints

void VaelMapScreen::Placed(int32_t waypoint, bool byPlayer) {
    known.insert(waypoint);
    dropped = waypoint;
    droppedAt = Time::Unscaled();
    int number = WorldOf(*this)->waypoints.WaypointIndex(waypoint) + 1;
    if (byPlayer) selected = waypoint;
    card.Say(Note::Pin,
             byPlayer ? VaelLoc::F("Waypoint {0} placed", number) : VaelLoc::F("Waypoint {0} added", number),
             byPlayer ? VaelLoc::T("Shared with your crew") : VaelLoc::T("Placed by your crew"));
}

void VaelMapScreen::FollowWaypoints() {
    const WorldWaypoints& waypoints = WorldOf(*this)->waypoints;
    revision = waypoints.WaypointRevision();
    int removed = 0;
    for (int32_t waypoint : known)
        removed += waypoints.WaypointIndex(waypoint) < 0 && gone.erase(waypoint) == 0;
    if (removed > 0)
        card.Say(Note::Removed,
                 removed == 1 ? std::string(VaelLoc::T("Waypoint removed"))
                              : VaelLoc::F("{0} waypoints removed", removed),
                 VaelLoc::T("By your crew"));
    for (auto& waypoint : waypoints.Waypoints()) {
        if (!known.contains(waypoint.id)) Placed(waypoint.id, std::exchange(asked, false));
    }
    known.clear();
    for (auto& waypoint : waypoints.Waypoints()) known.insert(waypoint.id);
    if (waypoints.WaypointIndex(selected) < 0) selected = 0;
}
