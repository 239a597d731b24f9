#include "screens/hud/panel/VehicleDashboard.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelLoc.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"

namespace {

// Units of a screen of 1920 × 1080. `Foot` is measured from the screen's lower edge; `SpeedTop`,
// `StatusMiddle` and `KeysMiddle` from the dashboard's top.
constexpr Vec2 Size{960, 162};
constexpr float Foot = 4, SpeedTop = 0, StatusMiddle = 86, KeysMiddle = 136;
constexpr double TextSeconds = 0.08, AirKeysAfter = 0.4;
constexpr float EaseRate = 12, WarmRate = 6, CoolRate = 2.5f, KeyRate = 7;
constexpr float KickSeconds = 0.4f, Kick = 0.2f, Tremble = 0.018f, TrembleRate = 22;
constexpr float WidestKeys = 1300;
constexpr Colour Slow{0.94f, 0.96f, 1, 1}, Fast = Colour::Bytes(251, 177, 57);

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
                {{VaelInput::Jump.Label()}, VaelLoc::T("Jump out")},
                {{VaelInput::Drive.Label()}, VaelLoc::T("Exit")}};
    if (air && pad) return {{{std::string(VaelLoc::T("LEFT STICK"))}, VaelLoc::T("Flip, spin")}};
    if (air) return {{{"W", "S"}, VaelLoc::T("Flip")}, {{"A", "D"}, VaelLoc::T("Spin")}};
    Hints hints{{{VaelInput::Boost.Label()}, VaelLoc::T("Boost")}};
    if (auto work = WorkName(vehicle.Spec().work); !work.empty())
        hints.push_back({{VaelInput::Work.Label()}, work});
    if (vehicle.factors.cruise) hints.push_back({{VaelInput::Cruise.Label()}, VaelLoc::T("Cruise")});
    using Pad = VaelInput::PadButton;
    if (vehicle.factors.suction > 0 && pad)
        hints.push_back({{VaelInput::P(Pad::Left), VaelInput::P(Pad::Right)}, VaelLoc::T("Suction")});
    else if (vehicle.factors.suction > 0)
        hints.push_back({{std::string(VaelLoc::T("WHEEL"))}, VaelLoc::T("Suction")});
    hints.push_back({{VaelInput::Lights.Label()}, VaelLoc::T("Lights")});
    hints.push_back({{VaelInput::Drive.Label()}, VaelLoc::T("Exit")});
    return hints;
}

} // namespace

void VehicleDashboard::Build(UiParent parent) {
    *this = {};
    VaelWorkshopKit kit;
    panel = VaelUiKey::Child<Canvas>(parent, "Vehicle dashboard").Object().Get<Element>();
    panel->SetPlace({.lowAnchor = {0.5f, 0},
                     .highAnchor = {0.5f, 0},
                     .pivot = {0.5f, 0},
                     .position = {0, Foot},
                     .size = Size});
    speed = kit.Head(panel, "", 0, SpeedTop, Size.x, 80, 58, VaelWorkshopKit::Cream(), AlignX::Centre);
    speed->SetShadow(TextShadow{Colour(0, 0, 0, 0.8f), {0, -0.3f}, 0.3f, 0.25f});
    speed->GetElement().MovePivot(Vec2(0.5f));
    // The words move, so they have a canvas of their own.
    auto& status = VaelUiKey::Child<Canvas>(panel, "Status");
    status.Object().Get<Element>()->SetPlace(
        {.lowAnchor = {0.5f, 1}, .highAnchor = {0.5f, 1}, .position = {0, -StatusMiddle}, .size = {0, 30}});
    chips.Build(status);
    keys = VaelUiKey::Child<Element>(panel, "Controls");
    keys->SetPlace(
        {.lowAnchor = {0.5f, 1}, .highAnchor = {0.5f, 1}, .position = {0, -KeysMiddle}, .size = {0, 40}});
    panel->Object().SetActive(false);
}

void VehicleDashboard::Show(const VaelWalker& player) {
    const Ride* ride = player.Ridden();
    panel->Object().SetActive(ride && !player.UIBlocked() && !player.Building());
    if (!panel->Object().ActiveSelf()) {
        boosted = false;
        return;
    }
    auto* driven = dynamic_cast<VaelPrototypeVehicle*>(player.Driven());
    ShowSpeed(*ride, driven);
    ShowKeys(driven);
    if (!driven) return chips.Clear();
    chips.Show(*driven);
    LightKeys(*driven);
}

void VehicleDashboard::ShowSpeed(const Ride& ride, const VaelPrototypeVehicle* driven) {
    shownSpeed += (Length(ride.Velocity()) - shownSpeed) * Ease(EaseRate, Time::Delta());
    bool boosting = driven && driven->Boosting();
    float step = Time::UnscaledDelta() * (boosting ? WarmRate : -CoolRate);
    boostWarmth = Clamp01(boostWarmth + step);
    speed->SetColour(Lerp(Slow, Fast, Smoothstep(boostWarmth)));
    if (boosting && !std::exchange(boosted, boosting)) kickedAt = Time::Unscaled();
    boosted = boosting;
    float left = 1 - Clamp01(float(Time::Unscaled() - kickedAt) / KickSeconds);
    float tremble = boosting ? Tremble * float(std::sin(TrembleRate * Time::Unscaled())) : 0;
    speed->GetElement().SetScale(1 + Kick * left * left * left + tremble);
    if (Time::Unscaled() < nextText) return;
    nextText = Time::Unscaled() + TextSeconds;
    speed->SetText(Format("{}<size=32%> KM/H</size>", int(std::nearbyint(shownSpeed * 3.6f))));
}

/// A key stays lit while the thing that it switches on is running.
void VehicleDashboard::LightKeys(const VaelPrototypeVehicle& driven) {
    const std::pair<const VaelInput::Binding*, bool> switches[] = {
        {&VaelInput::Boost, driven.BoostOn() || driven.Boosting()},
        {&VaelInput::Work, driven.WorkOn() || driven.OnAutopilot()},
        {&VaelInput::Lights, driven.LightsOn()},
        {&VaelInput::Cruise, driven.CruiseOn()},
        {&VaelInput::Flip, driven.Flipping()}};
    for (size_t i = 0; i < lit.size(); i++) {
        float glow = MoveTowards(lit[i], switches[i].second ? 1 : 0, KeyRate * Time::UnscaledDelta());
        if (std::exchange(lit[i], glow) != glow)
            VaelWorkshopKit::LightKey(*keys, switches[i].first->Label(), glow);
    }
}

/// Rebuilds the row of keys only when it has to change.
void VehicleDashboard::ShowKeys(const VaelPrototypeVehicle* driven) {
    if (!driven || !driven->InAir())
        airborneAt = -1;
    else if (airborneAt < 0)
        airborneAt = Time::Now();
    bool air = airborneAt >= 0 && Time::Now() - airborneAt > AirKeysAfter;
    KeysFor wanted{.device = VaelInput::DeviceVersion(), .air = air};
    if (driven) {
        wanted.vehicle = driven->Row();
        wanted.overturned = driven->Overturned();
        wanted.cruise = driven->factors.cruise;
        wanted.suction = driven->factors.suction > 0;
    }
    if (wanted == keysFor) return;
    keysFor = wanted;
    Hints hints = driven ? KeysInVehicle(*driven, air)
                         : Hints{{{VaelInput::CycleView.Label()}, VaelLoc::T("Change view")},
                                 {{VaelInput::Drive.Label()}, VaelLoc::T("Exit")}};
    float width = VaelWorkshopKit().KeyRow(*keys, hints);
    keys->SetScale(std::min(1.0f, WidestKeys / std::max(width, 1.0f)));
    lit = {};
}
