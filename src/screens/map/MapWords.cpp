#include "screens/map/MapWords.h"
#include "engine/core/Application.h"
#include "engine/core/Culture.h"
#include "engine/core/Log.h"
#include "engine/maths/Scalar.h"
#include "play/map/MoonGlobe.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "rules/map/VaelLandmarks.h"
#include "rules/map/WayText.h"
#include "services/text/VaelLoc.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldStations.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/map/WorldLandmarks.h"
#include "world/map/WorldWaypoints.h"

namespace {

using Kit = VaelWorkshopKit;
constexpr const char* Next = "  ·  ";

Colour ColourOf(SectionLook look) {
    section_picture::Texel texel = section_picture::ColourOf(look);
    return Lerp(Colour::Bytes(texel.r, texel.g, texel.b), Colour(), 0.15f);
}

} // namespace

MapWords::MapWords(const VaelWalker& player) : player(player), world(*player.world) {
    if (Application::Mobile()) {
        click = VaelLoc::T("Tap");
        remove = ToLower(VaelLoc::T("HOLD"), VaelLoc::Culture());
    } else if (VaelInput::UsingGamepad()) {
        click = VaelInput::P(VaelInput::PadButton::A);
        remove = VaelInput::P(VaelInput::PadButton::X);
    } else {
        click = VaelLoc::T("Click");
        remove = VaelLoc::T("right-click");
    }
}

std::string MapWords::Price() { return WorldMoney::FormatMoney(WorldStations::TeleportPrice); }

std::string MapWords::Way(Vec3 direction) const {
    // The height of the ground here is ignored, so that the distance is the same as in the list of waypoints.
    Vec3 here = Normalize(Vec3(player.Object().ExactPosition())) * world.settings.radius;
    return UpperFirst(way_text::Between(here, direction), VaelLoc::Culture());
}

// Marks

MapCard::Subject MapWords::OfStation(const MapMarks::Mark& mark, int here, int armed) const {
    int station = int(mark.what.id);
    MapCard::Subject subject{
        mark.found ? Kit::Orange() : Kit::Muted(), mark.name, Way(mark.Direction()) + Next, {}};
    subject.line += mark.found ? std::string(VaelLoc::T("deposit dust here"))
                               : LowerFirst(VaelLoc::T("Not found yet"), VaelLoc::Culture());
    if (station == here)
        subject.hint = VaelLoc::F("{0} to focus", click);
    else if (!mark.found)
        subject.hint = VaelLoc::T("Go there once to teleport to it");
    else if (station == armed)
        subject.hint = VaelLoc::F("{0} again to teleport for {1}", click, Price());
    else
        subject.hint = VaelLoc::F("{0} to teleport here for {1}", click, Price());
    return subject;
}

MapCard::Subject MapWords::Of(const MapMarks::Mark& mark, int here, int armed) const {
    Vec3 direction = mark.Direction();
    MapCard::Subject subject{Kit::Cream(), mark.name, Way(direction), VaelLoc::F("{0} to focus", click)};
    std::string_view heading = way_text::Heading(direction, mark.what.ahead);
    switch (mark.what.kind) {
    case MapMark::Kind::Station:
        return OfStation(mark, here, armed);
    case MapMark::Kind::Crewmate:
        subject.line = mark.you ? VaelLoc::F("Facing {0}", heading)
                                : subject.line + Next + VaelLoc::F("facing {0}", heading);
        break;
    case MapMark::Kind::Vehicle: {
        const auto* fleet = world.Object().Get<VaelFleet>();
        const auto* own = fleet ? fleet->Own(mark.what.vehicle) : nullptr;
        subject.line += Next;
        subject.line +=
            own && own->OnAutopilot() ? VaelLoc::T("cleaning on autopilot") : VaelLoc::T("parked");
        break;
    }
    case MapMark::Kind::Waypoint:
        subject.title = VaelLoc::F("Waypoint {0}", mark.number);
        subject.hint += Next + VaelLoc::F("{0} to remove", remove);
        break;
    }
    return subject;
}

// The ground

std::string MapWords::StateOf(int region) const {
    switch (MoonGlobe::Of(world).LookOf(region)) {
    case SectionLook::Open:
        return std::string(VaelLoc::T("Not cleaned yet"));
    case SectionLook::Begun:
        return std::string(VaelLoc::T("Partly cleaned"));
    case SectionLook::Done:
        return std::string(VaelLoc::T("Cleaned"));
    case SectionLook::Bare:
        return std::string(VaelLoc::T("No dust here"));
    case SectionLook::Station:
        break;
    }
    const auto* station = world.stations.On(region);
    return way_text::StationName(station ? station->site.name : "");
}

/// Facts about a section and the landmark on it, separated by dots.
std::string MapWords::Facts(int region, int landmark) const {
    std::string facts;
    if (landmark >= 0) {
        const VaelLandmark& what = VaelLandmarks::All()[size_t(landmark)];
        facts += Next;
        facts += what.IsSite() ? VaelLoc::F("{0}, {1}", what.Nation(), what.Year())
                               : std::string(VaelLoc::T("flag raised"));
        if (what.IsSite() && !what.Story().empty()) facts += Next + what.Story();
    }
    const WorldSections& sections = world.sections;
    if (!sections.IsOpen(region)) return facts;
    // The progress of a distant section may be unknown, and then 0, until the player comes near.
    if (sections.IsTouched(region) && sections.Progress(region) > 0)
        facts += Next + VaelLoc::F("{0}% cleaned", FloorToInt(Clamp01(sections.Progress(region)) * 100));
    Decimal pay = WorldMoney::Cents(Decimal(world.settings.dollarsPerSection)) +
                  world.money.RegionBounty(player.UpgradePlayer());
    if (pay > 0)
        facts += Next + VaelLoc::F("<color=#8FDEA1>+{0}</color> when cleaned", WorldMoney::FormatMoney(pay));
    return facts;
}

MapCard::Subject MapWords::Of(Vec3 direction, int region, int landmark) const {
    bool full = world.waypoints.Waypoints().size() >= WorldWaypoints::MaxWaypoints;
    std::string title = landmark >= 0 ? VaelLandmarks::All()[size_t(landmark)].Name() : StateOf(region);
    return {landmark >= 0 ? Kit::Cream() : ColourOf(MoonGlobe::Of(world).LookOf(region)),
            title + Format("<size=68%><color={}>     {}</color></size>", Kit::MutedHex,
                           VaelLandmarks::CoordinateText(direction)),
            Way(direction) + Facts(region, landmark),
            full ? std::string(VaelLoc::T("<color=#FFB84D>Waypoints full: remove one first</color>"))
                 : VaelLoc::F("{0} to place a waypoint here", click)};
}
