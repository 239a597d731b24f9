#include "screens/hud/panel/VehicleDashboard.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelLoc.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"

namespace {

// Units of a screen of 1920 × 1080, from its lower edge
constexpr Vec2 Size{960, 162};
constexpr float Foot = 4, SpeedTop = 0, StatusTop = 74, KeysMiddle = 136;
constexpr double TextSeconds = 0.08, AirKeysAfter = 0.4;
constexpr float EaseRate = 12, WarmRate = 6, CoolRate = 2.5f;

using Work = VaelPrototypeCatalog::Work;
using Hints = VaelWorkshopKit::Hints;

std::string_view WorkName(Work work) {
    switch (work) {
    case Work::Clean:
        return VaelLoc::T("Cleaning");
    case Work::Scan:
        return VaelLoc::T("Scan");
    case Work::Lift:
        return VaelLoc::T("Lift");
    case Work::Service:
        return VaelLoc::T("Service tools");
    case Work::Power:
        return VaelLoc::T("Recharge");
    case Work::Auto:
        return VaelLoc::T("Autopilot");
    default:
        return {};
    }
}

Hints KeysInVehicle(const VaelPrototypeVehicle& vehicle, bool air) {
    bool pad = VaelInput::UsingGamepad();
    if (vehicle.Overturned())
        return {{{VaelInput::Flip.Label()}, VaelLoc::T("Hold: flip upright")},
                {{VaelInput::Drive.Label()}, VaelLoc::T("Exit")}};
    if (air && pad) return {{{"LEFT STICK"}, VaelLoc::T("Flip, spin")}};
    if (air) return {{{"W", "S"}, VaelLoc::T("Flip")}, {{"A", "D"}, VaelLoc::T("Spin")}};
    Hints hints{{{VaelInput::Boost.Label()}, VaelLoc::T("Boost")}};
    if (auto work = WorkName(vehicle.Spec().work); !work.empty())
        hints.push_back({{VaelInput::Work.Label()}, work});
    if (vehicle.factors.cruise) hints.push_back({{VaelInput::Cruise.Label()}, VaelLoc::T("Cruise")});
    if (vehicle.factors.suction > 0 && !pad)
        hints.push_back({{std::string(VaelLoc::T("WHEEL"))}, VaelLoc::T("Suction")});
    hints.push_back({{VaelInput::Lights.Label()}, VaelLoc::T("Lights")});
    hints.push_back({{VaelInput::Drive.Label()}, VaelLoc::T("Exit")});
    return hints;
}

} // namespace

void VehicleDashboard::Build(UiParent parent) {
    *this = {};
    VaelWorkshopKit kit;
    panel = VaelUiKey::Child<Element>(parent, "Vehicle dashboard");
    panel->SetPlace({.lowAnchor = {0.5f, 0},
                     .highAnchor = {0.5f, 0},
                     .pivot = {0.5f, 0},
                     .position = {0, Foot},
                     .size = Size});
    speed = kit.Head(panel, "", 0, SpeedTop, Size.x, 80, 58, VaelWorkshopKit::Cream(), AlignX::Centre);
    status = kit.Caps(panel, "", 0, StatusTop, Size.x, 15, VaelWorkshopKit::Muted(), AlignX::Centre);
    for (Text* text : {speed.Get(), status.Get()})
        text->SetShadow(TextShadow{Colour(0, 0, 0, 0.8f), {0, -0.3f}, 0.3f, 0.25f});
    keys = VaelUiKey::Child<Element>(panel, "Controls");
    keys->SetPlace(
        {.lowAnchor = {0.5f, 1}, .highAnchor = {0.5f, 1}, .position = {0, -KeysMiddle}, .size = {0, 40}});
    panel->Object().SetActive(false);
}

void VehicleDashboard::Show(const VaelWalker& player) {
    auto* ride = player.Driven();
    if (player.Passenger() && player.Seat()) ride = player.Seat()->InParents<Ride>();
    bool there = player.Mounted() && ride;
    panel->Object().SetActive(there && !player.UIBlocked() && !player.Building());
    if (!panel->Object().ActiveSelf()) return;
    auto* driven = dynamic_cast<VaelPrototypeVehicle*>(player.Driven());
    ShowSpeed(*ride, driven);
    ShowKeys(driven);
}

void VehicleDashboard::ShowSpeed(const Ride& ride, const VaelPrototypeVehicle* driven) {
    shownSpeed += (Length(ride.Velocity()) - shownSpeed) * (1 - std::exp(-EaseRate * Time::Delta()));
    bool boosting = driven && driven->Boosting();
    float step = Time::UnscaledDelta() * (boosting ? WarmRate : -CoolRate);
    boostWarmth = Clamp01(boostWarmth + step);
    speed->SetColour(Lerp(VaelWorkshopKit::Cream(), VaelWorkshopKit::Orange(), Smoothstep(boostWarmth)));
    if (Time::Unscaled() < nextText) return;
    nextText = Time::Unscaled() + TextSeconds;
    speed->SetText(Format("{}<size=32%> KM/H</size>", int(std::nearbyint(shownSpeed * 3.6f))));
    if (driven)
        ShowStatus(*driven);
    else
        status->SetText("");
}

void VehicleDashboard::ShowStatus(const VaelPrototypeVehicle& driven) {
    std::string line;
    auto chip = [&](std::string_view text, const char* colour) {
        line += Format("{}<color={}>{}</color>", line.empty() ? "" : "     ", colour, text);
    };
    constexpr const char *Active = VaelWorkshopKit::OrangeHex, *Warning = VaelWorkshopKit::RedHex,
                         *Idle = VaelWorkshopKit::MutedHex;
    Work work = driven.Spec().work;
    if (work == Work::Clean || work == Work::Auto) {
        if (driven.DustFull())
            chip(VaelLoc::T("TANK FULL"), Warning);
        else if (driven.Cleaning())
            chip(VaelLoc::T("SWEEPING"), Active);
        else
            chip(driven.WorkOn() ? VaelLoc::T("SWEEPING PAUSED") : VaelLoc::T("SWEEPER OFF"), Idle);
        chip(Format("{} / {} KG", int(driven.DustKilograms()), int(driven.DustCapacityKg())), Idle);
    }
    if (driven.Flipping())
        chip(VaelLoc::T("FLIPPING"), Warning);
    else if (driven.Overturned())
        chip(VaelLoc::T("TURNED OVER"), Warning);
    else if (driven.Drifting())
        chip(VaelLoc::T("DRIFT"), Active);
    else if (driven.Boosting())
        chip(VaelLoc::T("BOOST"), Active);
    else if (driven.ForwardSpeed() < -0.08f)
        chip(VaelLoc::T("REVERSE"), Idle);
    if (driven.CruiseOn()) chip(VaelLoc::T("CRUISE"), Active);
    if (driven.factors.suction > 0)
        chip(VaelLoc::F("SUCTION {0}", VaelVehicleUpgrades::SuctionName(driven.Suction())),
             driven.Suction() > 1 ? Active : Idle);
    if (driven.LightsOn()) chip(VaelLoc::T("LIGHTS"), Active);
    status->SetText(line);
}

/// Made anew only when other keys count.
void VehicleDashboard::ShowKeys(const VaelPrototypeVehicle* driven) {
    if (!driven || !driven->InAir())
        airborneAt = -1;
    else if (airborneAt < 0)
        airborneAt = Time::Now();
    bool air = airborneAt >= 0 && Time::Now() - airborneAt > AirKeysAfter;
    KeysFor wanted{.device = VaelInput::DeviceVersion(), .air = air};
    if (driven) {
        wanted.vehicle = driven->Row(), wanted.overturned = driven->Overturned();
        wanted.cruise = driven->factors.cruise, wanted.suction = driven->factors.suction > 0;
    }
    if (wanted == keysFor) return;
    keysFor = wanted;
    Hints hints = driven ? KeysInVehicle(*driven, air)
                         : Hints{{{VaelInput::CycleView.Label()}, VaelLoc::T("Change view")},
                                 {{VaelInput::Drive.Label()}, VaelLoc::T("Exit")}};
    VaelWorkshopKit().KeyRow(*keys, hints);
}
