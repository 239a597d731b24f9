#include "screens/hud/panel/VehicleChips.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/vehicles/VaelPrototypeCargo.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"

namespace {

constexpr float Height = 30, Letters = 15, Gap = 38;
constexpr float SlideSeconds = 0.22f, Slide = 8, PopSeconds = 0.45f, Pop = 0.34f;
constexpr float GlideRate = 14, BreathRate = 4.2f;
constexpr float Backwards = -0.08f; // metres per second; "REVERSE" is shown below this

constexpr Colour Active = Colour::Bytes(251, 177, 57), Idle{0.89f, 0.92f, 0.95f, 1},
                 Warning{1, 0.55f, 0.4f, 1}, Flash{1, 0.97f, 0.88f, 1};

/// The share of `seconds` that has passed since the time `since`, 0 to 1.
float Share(double since, float seconds) { return Clamp01(float(Time::Unscaled() - since) / seconds); }
float Cubed(float value) { return value * value * value; }

} // namespace

void VehicleChips::Build(UiParent row) {
    chips = {};
    for (size_t i = 0; i < Kinds; i++) {
        auto& label = VaelUiKey::Child<Text>(row, "Status " + std::to_string(i));
        label.SetStyle({.font = VaelFonts::Bold(),
                        .size = Letters,
                        .characterSpacing = 1.5f,
                        .alignX = AlignX::Centre,
                        .alignY = AlignY::Midline,
                        .wrap = false});
        label.SetShadow(VaelHudStyle::Shadow);
        label.SetTakesPointer(false);
        label.Object().SetActive(false);
        chips[i].label = label;
    }
}

std::array<VehicleChips::Word, VehicleChips::Kinds>
VehicleChips::WordsFor(const VaelPrototypeVehicle& vehicle) {
    using Catalog = VaelPrototypeCatalog;
    auto word = [](std::string_view text, const Colour& colour, bool on = false, bool breathes = false) {
        return Word{std::string(text), colour, on, breathes};
    };
    std::array<Word, Kinds> words;
    if (vehicle.Spec().work == Catalog::Work::Clean || vehicle.Spec().work == Catalog::Work::Auto) {
        words[Work] = vehicle.DustFull()   ? word(VaelLoc::T("TANK FULL"), Warning)
                      : vehicle.Cleaning() ? word(VaelLoc::T("SWEEPING"), Active, true, true)
                      : vehicle.WorkOn()   ? word(VaelLoc::T("SWEEPING PAUSED"), Idle)
                                           : word(VaelLoc::T("SWEEPER OFF"), Idle);
    }
    if (vehicle.OnAutopilot()) words[Autopilot] = word(VaelLoc::T("AUTOPILOT"), Active, true);
    if (vehicle.Flipping())
        words[Drive] = word(VaelLoc::T("FLIPPING"), Warning);
    else if (vehicle.Overturned())
        words[Drive] = word(VaelLoc::T("TURNED OVER"), Warning);
    else if (vehicle.Drifting())
        words[Drive] = word(VaelLoc::T("DRIFT"), Active, true);
    else if (vehicle.Boosting())
        words[Drive] = word(VaelLoc::T("BOOST"), Active, true);
    else if (vehicle.ForwardSpeed() < Backwards)
        words[Drive] = word(VaelLoc::T("REVERSE"), Idle);
    if (vehicle.CruiseOn()) words[Cruise] = word(VaelLoc::T("CRUISE"), Active, true);
    if (vehicle.factors.suction > 0)
        words[Suction] = word(VaelLoc::F("SUCTION {0}", VaelVehicleUpgrades::SuctionName(vehicle.Suction())),
                              vehicle.Suction() > VaelVehicleUpgrades::SuctionNormal ? Active : Idle, true);
    const auto* cargo = vehicle.Object().Get<VaelPrototypeCargo>();
    if (int capacity = vehicle.Spec().capacity; capacity > 0 && cargo && cargo->Count() > 0)
        words[Cargo] = word(VaelLoc::F("CARGO {0} / {1}", cargo->Count(), capacity), Idle);
    if (vehicle.LightsOn()) words[Lights] = word(VaelLoc::T("LIGHTS"), Active, true);
    return words;
}

void VehicleChips::Show(const VaelPrototypeVehicle& vehicle) {
    std::array<Word, Kinds> words = WordsFor(vehicle);
    for (size_t i = 0; i < Kinds; i++) Set(chips[i], words[i]);
    Arrange();
}

void VehicleChips::Clear() {
    for (Chip& chip : chips) Set(chip, {});
}

void VehicleChips::Set(Chip& chip, const Word& word) {
    SceneObject& object = chip.label->Object();
    bool comes = !object.ActiveSelf(), changes = word.text != chip.text;
    object.SetActive(!word.text.empty());
    if (word.text.empty()) return;
    double now = Time::Unscaled();
    if (comes) chip.on = false;
    if (comes || (changes && !word.on)) chip.appearedAt = now;
    if (word.on && (changes || !chip.on)) chip.poppedAt = now;
    if (changes) {
        chip.text = word.text;
        chip.label->SetText(chip.text);
        chip.width = chip.label->PreferredWidth() + 4;
        chip.label->GetElement().SetSize({chip.width, Height});
    }
    chip.colour = word.colour;
    chip.on = word.on;
    chip.breathes = word.breathes;
}

void VehicleChips::Arrange() {
    float total = -Gap;
    auto shown = [](const Chip& chip) { return chip.label->Object().ActiveSelf(); };
    for (const Chip& chip : chips) total += shown(chip) ? chip.width + Gap : 0;
    float left = -total / 2;
    for (Chip& chip : chips) {
        if (!shown(chip)) continue;
        Animate(chip, left + chip.width / 2);
        left += chip.width + Gap;
    }
}

void VehicleChips::Animate(Chip& chip, float target) {
    bool isNew = Time::Unscaled() - chip.appearedAt < 0.02;
    chip.x = isNew ? target : chip.x + (target - chip.x) * Ease(GlideRate, Time::UnscaledDelta());
    if (std::abs(chip.x - target) < 0.05f) chip.x = target;
    float below = Cubed(1 - Share(chip.appearedAt, SlideSeconds)), pop = Share(chip.poppedAt, PopSeconds);
    Element& element = chip.label->GetElement();
    element.SetPosition({chip.x, -Slide * below});
    element.SetScale(1 + Pop * Cubed(1 - pop));
    Colour colour = pop < 1 ? Lerp(Flash, chip.colour, Smoothstep(pop)) : chip.colour;
    if (chip.breathes && pop >= 1) {
        auto age = float(Time::Unscaled() - chip.poppedAt) - PopSeconds;
        colour.a = 0.86f + 0.14f * std::cos(BreathRate * age);
    }
    chip.label->SetColour(colour.WithAlpha(colour.a * (1 - below)));
}
