#include "screens/hud/compass/VaelServiceCompass.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "engine/platform/Window.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/map/Bearing.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/hud/belt/VaelMobileHudLayout.h"
#include "screens/hud/compass/VaelCompassRibbon.h"
#include "screens/hud/compass/VaelCompassServiceIcon.h"
#include "screens/hud/scanner/VaelRegionScanner.h"
#include "screens/mobile/VaelTouchControls.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/menukit/VaelMenuKit.h"
#include "world/VaelWorld.h"

namespace {

// How far the shade behind the compass reaches down from the screen's upper edge, in units. On phones, the
// compass is lower, because adverts are above it.
constexpr float ShadeHeight = 200, MobileShadeHeight = 480;
constexpr Vec2 TapeSize{720, 70};
// `TapeMiddle` is measured from the upper edge of the area that `VaelMobileHudLayout::Root` returns.
constexpr float TapeMiddle = 49, TapeScale = 1.2f, TapeOpacity = 0.8f;
// Units by which the tape moves down when the touch options are open, or when there is no room beside the
// wallet and the sector card.
constexpr float BelowDrawer = 132;
constexpr float IconY = -23, IconSize = 32, RangeY = -23, RangeSize = 12;
constexpr Vec2 RangeBox{82, 20};
constexpr float RangeRoom = 56;   // markers closer together than this don't both show their distance
constexpr float MoneyBeside = 64; // how much lower `Foot` is on phones, for the money beside the tape

constexpr double RangeSeconds = 0.1;
constexpr float FollowRate = 22; // how quickly markers glide to their new bearing, per second
constexpr TextShadow DeepShadow{{0.01f, 0.02f, 0.035f, 0.9f}, {0, -0.3f}, 0.4f, 0.45f};

} // namespace

// Building the compass

void VaelServiceCompass::OnCreated() {
    player = Object().Get<VaelWalker>();
    canvas = VaelMenuKit::Canvas(Object(), "Compass HUD", canvasOrder::EquipmentHud);
    canvas->SetTakesPointer(false);
    Object().GetOrAdd<VaelPlayerStats>().FadeWithHud(*canvas);

    // Keeps the thin lines readable on bright walls.
    auto& shade = VaelUiKey::Child<Image>(canvas, "Shade");
    shade.SetMaterial(std::make_shared<Material>("ui/Shade"));
    shade.SetColour(Colour::Bytes(12, 14, 18));
    shade.GetElement().SetPlace({.lowAnchor = {0, 1},
                                 .highAnchor = {1, 1},
                                 .pivot = {0.5f, 0},
                                 .size = {0, Application::Mobile() ? MobileShadeHeight : ShadeHeight},
                                 .scale = {1, -1}});

    Element& root = VaelMobileHudLayout::Root(*canvas);
    auto& tape = VaelUiKey::Child<Canvas>(root, "Service compass");
    strip = tape.Object().Get<Element>();
    tape.Object().Get<Element>()->SetPlace({.lowAnchor = {0.5f, 1},
                                            .highAnchor = {0.5f, 1},
                                            .position = {0, -TapeMiddle},
                                            .size = TapeSize,
                                            .scale = Vec2(TapeScale)});
    tape.Object().GetOrAdd<Group>().SetAlpha(TapeOpacity);
    ribbon = VaelUiKey::Child<VaelCompassRibbon>(tape, "Compass ticks");
    ribbon->GetElement().SetSize(TapeSize);
    sector.Build(root);
}

Text& VaelServiceCompass::AddReadout(UiParent parent, Vec2 position, Vec2 size, float fontSize) {
    Text& text = *VaelUiKey::Make<Text>("Service readout", parent).Get<Text>();
    text.GetElement().SetPlace({.position = position, .size = size});
    text.SetStyle({.font = VaelFonts::Bold(),
                   .size = fontSize,
                   .alignX = AlignX::Centre,
                   .alignY = AlignY::Midline,
                   .wrap = false,
                   .smallest = 9,
                   .largest = fontSize});
    text.SetColour(Silver);
    text.SetShadow(DeepShadow);
    return text;
}

void VaelServiceCompass::AddIcon(Marker& marker) const {
    marker.icon = VaelUiKey::Make<VaelCompassServiceIcon>("Marker", ribbon).Get<VaelCompassServiceIcon>();
    marker.icon->GetElement().SetSize(Vec2(IconSize));
    marker.icon->Object().GetOrAdd<Group>();
    marker.range = AddReadout(marker.icon, {0, RangeY}, RangeBox, RangeSize);
}

// Updating the compass

float VaelServiceCompass::Foot() {
    const auto* compass = FindFirst<VaelServiceCompass>();
    bool seen = compass && compass->canvas->Shown() && compass->canvas->Object().Get<Group>()->Alpha() > 0;
    if (!seen) return float(Window::Size().y);
    float money = Application::Mobile() ? MoneyBeside : 0;
    return compass->strip->ToScreen({0, IconY + RangeY - RangeBox.y / 2 - money}).y;
}
float VaelServiceCompass::HeadingDegrees() const { return ribbon->Heading(); }

VaelServiceCompass::Navigation VaelServiceCompass::GetNavigation(DVec3 position, DVec3 target, Vec3 forward,
                                                                 float radius) {
    DVec3 up = Normalize(position), there = Normalize(target);
    double along = Dot(up, there);
    auto distance = float(std::atan2(Length(Cross(up, there)), along) * double(radius));
    DVec3 way = there - up * along;
    if (Length(way) < 1e-6) return {along < 0 ? 180.0f : 0.0f, distance};
    return {SignedAngle(ProjectOnPlane(forward, Vec3(up)), Vec3(Normalize(way)), Vec3(up)), distance};
}

void VaelServiceCompass::LateUpdate() {
    bool visible =
        player->world && player->viewCamera && !player->Held() && !player->Survey() && !player->Overview();
    canvas->SetShown(visible);
    if (!visible) return;

    bool crowded = canvas->Size().x < VaelMobileHudLayout::Current().tapeWidth;
    float below = crowded ? 1 : VaelTouchControls::OptionsOpenAmount();
    strip->SetPosition({0, -TapeMiddle - BelowDrawer * below});
    strip->Object().Get<Group>()->SetAlpha(TapeOpacity * (1 - VaelTouchControls::HiddenByOptions()));
    Vec3 up = MoonPlace::UpAt(Object().ExactPosition()), north = NorthAt(up);
    Vec3 forward = ProjectOnPlane(player->viewCamera->Object().ForwardAxis(), up);
    if (LengthSquared(forward) < 1e-5f) forward = player->Heading(); // the player looks straight up or down
    ribbon->SetHeading(FloorMod(SignedAngle(north, forward, up), 360.0f));

    double now = Time::Unscaled();
    FollowMarks();
    bool writeRanges = now >= nextRanges;
    if (writeRanges) nextRanges = now + RangeSeconds;
    for (Marker& marker : markers) Show(marker, forward, writeRanges);
    HideCovered();
    if (const auto* scanner = Object().Get<VaelRegionScanner>()) sector.Show(*scanner);
}

/// Gives the markers to the nearest station, the newest waypoint and all crewmates.
void VaelServiceCompass::FollowMarks() {
    ListMarks(*player->world, marks);
    std::array<const MapMark*, MaxMarkers> found{};
    size_t teammates = 0;
    DVec3 here = Object().ExactPosition();
    for (const MapMark& mark : marks) {
        switch (mark.kind) {
        case MapMark::Kind::Station:
            if (!found[Station] || Distance(here, mark.place) < Distance(here, found[Station]->place))
                found[Station] = &mark;
            break;
        case MapMark::Kind::Crewmate:
            if (teammates < MaxTeammates) found[FirstTeammate + teammates++] = &mark;
            break;
        case MapMark::Kind::Waypoint:
            found[Waypoint] = &mark;
            break;
        case MapMark::Kind::Vehicle:
            break;
        }
    }
    for (size_t i = 0; i < MaxMarkers; i++) {
        Marker& marker = markers[i];
        marker.placed = marker.placed && marker.mark && found[i] && marker.mark->Same(*found[i]);
        marker.mark = found[i] ? std::optional(*found[i]) : std::nullopt;
    }
}

void VaelServiceCompass::Show(Marker& marker, Vec3 forward, bool writeRange) const {
    if (!marker.mark) {
        if (marker.icon) marker.icon->Object().SetActive(false);
        return;
    }
    if (!marker.icon) AddIcon(marker);
    auto [bearing, distance] =
        GetNavigation(Object().ExactPosition(), marker.mark->place, forward, player->world->settings.radius);
    float follow = marker.placed ? Ease(FollowRate, Time::UnscaledDelta()) : 1;
    marker.bearing += follow * WrapDegrees(bearing - marker.bearing);
    float x = VaelCompassRibbon::PlaceOf(marker.bearing);
    bool onTape = std::abs(x) < VaelCompassRibbon::End + IconSize / 2;
    marker.icon->Object().SetActive(onTape);
    if (onTape) {
        using enum MapMark::Kind;
        auto kind = marker.mark->kind;
        marker.icon->SetKind(kind);
        marker.icon->SetColour(kind == Crewmate ? Silver : kind == MapMark::Kind::Station ? Amber : Colour());
        marker.icon->GetElement().SetPosition({x, IconY});
        marker.icon->SetTapePosition(x);
        if (writeRange || !marker.placed) marker.range->SetNumber(VaelLoc::T("{0} m"), double(distance));
    }
    marker.placed = true;
    marker.distance = distance;
}

/// Where marks are close together on the tape, only the one nearest to the player shows its distance. Where
/// their symbols overlap, the more distant ones fade.
void VaelServiceCompass::HideCovered() const {
    auto shown = [](const Marker& marker) { return marker.icon && marker.icon->Running(); };
    for (const Marker& marker : markers) {
        if (!shown(marker)) continue;
        float x = marker.icon->GetElement().Place().position.x;
        float room = RangeRoom;
        for (const Marker& other : markers) {
            if (&other != &marker && shown(other) && other.distance < marker.distance)
                room = std::min(room, std::abs(other.icon->GetElement().Place().position.x - x));
        }
        marker.range->SetAlpha(room < RangeRoom ? 0 : VaelCompassRibbon::EdgeFade(x));
        marker.icon->Object().Get<Group>()->SetAlpha(Clamp01(2 * room / IconSize - 1));
    }
}
