#include "screens/conveyors/VaelProductionPanel.h"
#include "engine/core/Application.h"
#include "engine/core/NumberText.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/numbers/CanvasOrders.h"
#include "services/text/VaelLoc.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"
#include "world/conveyors/WorldMachines.h"

#include <algorithm>

namespace {

using Kit = VaelWorkshopKit;

constexpr float Width = 440, HeadHeight = 142, RowsY = 124, RowStep = 50;
constexpr float RowPad = 14, ValueLeft = 98, ValueRight = 378, CaptionGap = 10;
constexpr double RefreshEvery = 0.2;  // seconds
constexpr size_t LongestFigures = 40; // bytes; longer texts take the place of an empty bar
constexpr const char *Beside = " · ", *Between = "  ·  ";

/// Units by which captions and values are placed farther down in the mobile edition, because letters are
/// larger on phones.
float Lower() { return Application::Mobile() ? 6 : 0; }

Colour ColourOf(VaelCargo cargo) {
    if (cargo == VaelCargo::Sand) return {0.86f, 0.66f, 0.38f, 1};
    return cargo == VaelCargo::Stone ? Colour(0.62f, 0.7f, 0.82f, 1) : Colour(0.72f, 0.74f, 0.78f, 1);
}
constexpr Colour DustAndSand{0.78f, 0.72f, 0.6f, 1};

std::string_view Caption(VaelCargo cargo) {
    if (cargo == VaelCargo::Sand) return VaelLoc::T("SAND");
    return cargo == VaelCargo::Stone ? VaelLoc::T("STONE") : VaelLoc::T("DUST");
}

std::string Kg(double kilograms) { return NumberText(kilograms, kilograms < 10 ? "0.#" : "0"); }
std::string Kw(double kilowatts) { return NumberText(kilowatts, kilowatts < 10 ? "0.0" : "0"); }
std::string Percent(double share) { return NumberText(RoundHalfEven(share * 100), "0"); }
std::string Join(std::string_view a, std::string_view between, std::string_view b) {
    return std::string(a).append(between).append(b);
}

} // namespace

void VaelProductionPanel::OnCreated() {
    VaelLoc::Changed().Add(this, &VaelProductionPanel::Build);
    Build();
}

void VaelProductionPanel::Build() {
    Kit kit;
    canvas = UiKit::Canvas(Object(), "Production panel", canvasOrder::MachinePanel);
    canvas->SetTakesPointer(false);
    Object().GetOrAdd<VaelPlayerStats>().FadeWithHud(*canvas);
    plate = kit.Plate(*canvas, "Machine panel", 0, 0, Width, HeadHeight);
    float x = Application::Mobile() ? -540 : -480; // clear of the prompt, whose letters are larger on phones
    plate->SetPlace({.pivot = {0.5f, 1}, .position = {x, 200}, .size = {Width, HeadHeight}});
    kicker = kit.Caps(*plate, "", 24, 34, 392, 13, Kit::Cyan());
    title = kit.Head(*plate, "", 24, 58, 392, 26, 30);
    status = kit.Text(*plate, "", 24, 88, 392, 26, 17, Kit::Green());
    for (size_t i = 0; i < rows.size(); i++) {
        Element& row = kit.Rect(*plate, "Row", 24, RowsY + RowStep * float(i), 392, 44);
        kit.Socket(row, 0, 0, 392, 44);
        rows[i] = {row, kit.Caps(row, "", RowPad, 6 + Lower(), 156.8f, 12),
                   kit.Text(row, "", ValueLeft, 0, 0, 0, 16, Kit::Cream(), nullptr, AlignX::Right),
                   kit.Bar(row, RowPad, 28, ValueRight - RowPad, 8, Kit::Cyan())};
        rows[i].value->SetAutoSize(11, 16);
    }
    canvas->Object().SetActive(false);
    refreshAt = 0;
}

void VaelProductionPanel::Show(const VaelWorld& world, const VaelProductionState& state, bool building) {
    shown = Time::Frame();
    canvas->Object().SetActive(true);
    if (state.id == id && Time::Unscaled() < refreshAt) return;
    id = state.id;
    refreshAt = Time::Unscaled() + RefreshEvery;
    used = 0;
    if (state.spec)
        ShowMachine(world, state, building);
    else
        ShowSolar(world, state);
    for (size_t i = 0; i < rows.size(); i++) rows[i].root->Object().SetActive(i < used);
    plate->SetHeight(HeadHeight + RowStep * float(used));
}

void VaelProductionPanel::LateUpdate() {
    if (shown != Time::Frame()) {
        canvas->Object().SetActive(false);
        id = {};
    }
}

void VaelProductionPanel::Head(std::string_view small, std::string_view large, std::string_view doing,
                               const Colour& colour) {
    kicker->SetText(small);
    Kit::FitHead(title, large, 30, 20, 58);
    status->SetText(doing);
    status->SetColour(colour);
}

void VaelProductionPanel::Add(std::string_view label, float share, std::string_view value,
                              const Colour& colour) {
    Row& row = rows[used++];
    row.label->SetText(label);
    row.value->SetText(value);
    // A whole sentence takes the place of an empty bar.
    bool sentence = share <= 0 && value.size() > LongestFigures;
    row.value->SetWrap(sentence);
    // In small windows captions are wider, because their letters must stay readable.
    float left = std::max(ValueLeft, RowPad + row.label->PreferredWidth() + CaptionGap);
    Kit::Place(row.value->GetElement(), left, sentence ? 2 : 2 + Lower(), ValueRight - left,
               sentence ? 42 : 24);
    row.bar->GetElement().Parent()->Object().SetActive(!sentence);
    Kit::SetBar(row.bar, share, colour);
}

void VaelProductionPanel::AddStore(const VaelProductionState& state, int slot, int batch) {
    double fits = state.Capacity(slot);
    // The batch that the machine is working on has left its slot, which may have been filled again: together
    // they can exceed the capacity.
    double holds = std::min(state.Stored(slot) + (batch < 0 ? 0 : state.Stored(batch)), fits);
    VaelCargo cargo = state.spec->slots[size_t(slot)].cargo;
    Add(Caption(cargo), float(holds / fits), VaelLoc::F("{0} kg", Kg(holds) + " / " + Kg(fits)),
        ColourOf(cargo));
}

/// Shows all inputs in one row.
void VaelProductionPanel::AddInputs(const VaelProductionState& state) {
    if (state.spec->Inputs() == 1) return AddStore(state, 0, 1);
    std::string captions, holds;
    double all = 0, fits = 0;
    for (int input = 0; input < state.spec->Inputs(); input++) {
        captions = Join(captions, input ? Beside : "", Caption(state.spec->slots[size_t(input)].cargo));
        holds = Join(holds, input ? " + " : "", Kg(state.Stored(input)));
        all += state.Stored(input);
        fits += state.Capacity(input);
    }
    Add(captions, float(all / fits), VaelLoc::F("{0} kg", holds), DustAndSand);
}

void VaelProductionPanel::ShowMachine(const VaelWorld& world, const VaelProductionState& state,
                                      bool building) {
    const WorldMachines& machines = world.machines;
    const ProcessorSpec& spec = *state.spec;
    Head(Join(VaelLoc::T("PRODUCTION"), Between, VaelLoc::T(spec.title)),
         VaelLoc::T(BuildCatalogue::Find(state.kind)->displayName),
         machines.texts.ProcessorActivity(state.id),
         !machines.texts.Status(state.id).empty() ? Kit::Orange()
         : state.running                          ? Kit::Green()
                                                  : Kit::Muted());

    if (const VaelPowerGrid* grid = machines.power.GridOf(state.id); grid && building) {
        bool wants = state.demandKw > 0;
        std::string value;
        if (grid->panels == 0) {
            value = VaelLoc::T("no panels in reach");
        } else if (wants) {
            value = VaelLoc::F("{0} kW", Kw(state.usedKw) + " / " + Kw(spec.runningKw));
        } else {
            value = Join(VaelLoc::T("idle"), Beside, VaelLoc::F("{0} kW made", Kw(grid->supplyKw)));
            if (grid->capacityKwh > 0)
                value = Join(value, Beside,
                             VaelLoc::F("{0}% stored", Percent(grid->storedKwh / grid->capacityKwh)));
        }
        Add(VaelLoc::T("POWER"),
            wants              ? state.power
            : grid->panels > 0 ? 1.0f
                               : 0.0f,
            value,
            grid->panels == 0 || (wants && state.power < VaelProductionState::StallPower) ? Kit::Red()
            : wants && state.power < VaelProductionState::FullPower                       ? Kit::Orange()
                                                                                          : Kit::Cyan());
    }
    AddInputs(state);
    AddStore(state, spec.Output());
    Add(VaelLoc::T("CYCLE"), state.running ? state.progress : 0,
        state.running ? VaelLoc::F("{0}% · {1} done", Percent(state.progress), state.cycles)
                      : VaelLoc::F("{0} done", state.cycles),
        Kit::Cyan());
}

void VaelProductionPanel::ShowSolar(const VaelWorld& world, const VaelProductionState& state) {
    const PanelSpec& panel = *state.panel;
    std::string_view size = panel.tracker ? " (L)" : state.kind == structure::SolarTwin ? " (M)" : " (S)";
    std::string sun = Percent(state.sunFactor), doing;
    if (state.daylight)
        doing = panel.tracker ? VaelLoc::F("Tracking the Sun · {0}% of its peak", sun)
                              : VaelLoc::F("{0}% of its peak · turn it to face the Sun", sun);
    else
        doing = state.charge > 0.01 && !state.spent ? VaelLoc::T("Night: its battery powers the grid")
                                                    : VaelLoc::T("Night: no sunlight");
    Head(Join(VaelLoc::T("WIRELESS POWER"), Between,
              VaelLoc::F("{0} M RANGE", NumberText(double(panel.range), "0"))),
         Join(VaelLoc::T(BuildCatalogue::Find(state.kind)->displayName), "", size), doing,
         state.daylight ? Kit::Green() : Kit::Muted());

    std::string output = VaelLoc::F("{0} kW", Kw(state.usedKw) + " / " + Kw(panel.peakKw));
    if (state.usedKw > 0.01f)
        output = Join(output, Beside, VaelLoc::F("{0} to machines", Kw(state.suppliedKw)));
    Add(VaelLoc::T("OUTPUT"), state.usedKw / panel.peakKw, output, Kit::Cyan());

    if (panel.batteryKwh > 0) {
        std::string battery = VaelLoc::F("{0:0.0} / {1:0} kWh", state.charge, panel.batteryKwh);
        if (state.batteryKw > 0.05f)
            battery = Join(battery, Beside, VaelLoc::F("charging {0} kW", Kw(state.batteryKw)));
        else if (state.batteryKw < -0.05f)
            battery = Join(battery, Beside, VaelLoc::F("giving {0} kW", Kw(-state.batteryKw)));
        else if (state.charge > panel.batteryKwh - 0.01)
            battery = Join(battery, Beside, VaelLoc::T("full"));
        Add(VaelLoc::T("BATTERY"), float(state.charge) / panel.batteryKwh, battery, Kit::Green());
    } else {
        Add(VaelLoc::T("BATTERY"), 0, VaelLoc::T("none: build a Solar twin or tracker to store power"),
            Kit::Muted());
    }

    const VaelPowerGrid* grid = world.machines.power.GridOf(state.id);
    if (!grid) return;
    std::string counts =
        Join(grid->machines == 1 ? VaelLoc::F("{0} machine", 1) : VaelLoc::F("{0} machines", grid->machines),
             Beside, grid->panels == 1 ? VaelLoc::F("{0} panel", 1) : VaelLoc::F("{0} panels", grid->panels));
    bool wants = grid->demandKw > 0;
    Add(VaelLoc::T("GRID"), wants ? grid->usedKw / std::max(grid->supplyKw, 0.01f) : 0,
        Join(counts, Beside, VaelLoc::F("{0} kW made", Kw(grid->supplyKw))), Kit::Cyan());
    Add(VaelLoc::T("DEMAND"), wants ? grid->satisfaction : 0,
        wants ? VaelLoc::F("{0} / {1} kW used", Kw(grid->usedKw), Kw(grid->demandKw))
              : std::string(VaelLoc::T("no machine running")),
        grid->satisfaction >= VaelProductionState::FullPower ? Kit::Green() : Kit::Orange());
}
