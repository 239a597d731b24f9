#include "screens/hud/belt/ShortcutHints.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "play/tools/hand/VaelBrush.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "services/text/VaelFonts.h"
#include "ui/workshop/VaelWorkshopKit.h"

namespace {

using Binding = VaelInput::Binding;

// Stands for the number of the slot with the building tool or, once that is in hand, for the key that opens
// its menu.
constexpr const Binding* BuildSlot = nullptr;
struct Hint {
    const Binding* key;
    const char* title;
};
constexpr Hint Hints[] = {{&VaelInput::HowToPlay, VaelLoc::N("FIELD MANUAL")},
                          {&VaelInput::Scoreboard, VaelLoc::N("STATS")},
                          {BuildSlot, VaelLoc::N("BUILD")},
                          {&VaelInput::Map, VaelLoc::N("MAP")},
                          {&VaelInput::Capsule, VaelLoc::N("CAPSULE")},
                          {&VaelInput::RotationLock, VaelLoc::N("ROTATION LOCK")}};
constexpr int LockRow = int(std::size(Hints)) - 1;

constexpr float Width = 174, RowHeight = 36, RowStep = 46, KeySize = 30, KeyGap = 8, BackMargin = 5,
                TitleSize = 14;
// `RightEdge` is the distance from the column's right edge to the canvas's. On a canvas narrower than about
// `NarrowWidth`, the column shrinks.
constexpr float RightEdge = 40, NarrowWidth = 1200;
constexpr Colour Title{0.93f, 0.95f, 1, 1}, Locked = Colour::Bytes(251, 177, 57);

} // namespace

void ShortcutHints::OnCreated() {
    walker = Object().Get<VaelWalker>();
    belt = Object().Get<VaelToolbelt>();
    canvas = UiKit::Canvas(Object(), "Gameplay shortcut hints", canvasOrder::EquipmentHud);
    canvas->SetTakesPointer(false);
    if (auto* stats = Object().Get<VaelPlayerStats>()) stats->FadeWithHud(*canvas);
    VaelLoc::Changed().Add(this, &ShortcutHints::Build);
    Build();
}

void ShortcutHints::Build() {
    VaelWorkshopKit kit;
    column = kit.Rect(canvas, "Column", 0, 0, Width, RowStep * float(std::size(Hints)));
    column->SetPlace({.lowAnchor = {1, 0.5f},
                      .highAnchor = {1, 0.5f},
                      .pivot = {1, 0.5f},
                      .position = {-RightEdge, 0},
                      .size = {Width, 0}});
    rows.clear();
    for (const Hint& hint : Hints) {
        Element& row = kit.Rect(column, "Row", 0, 0, Width, RowHeight);
        VaelHudStyle::Pill(row, "Back");
        Text& title = kit.Text(row, VaelLoc::T(hint.title), 0, 0, 0, RowHeight, TitleSize, Title,
                               VaelFonts::Text(), AlignX::Right, AlignY::Midline);
        title.SetBold(true);
        title.SetWrap(false);
        title.SetOverflow(Overflow::Show);
        title.SetAutoSize(0, 0); // so that all titles have the same size
        title.SetShadow(VaelHudStyle::Shadow);
        rows.push_back({row, title});
    }
    shown.device = -1;
}

Rect ShortcutHints::Room() const {
    if (!canvas->Shown()) return {};
    float half = RowStep * float(std::size(Hints)) / 2;
    Vec2 low = column->ToScreen({-widest, -half}), high = column->ToScreen({0, half});
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void ShortcutHints::LateUpdate() {
    bool visible = walker->MayAct() && !walker->Survey() && !walker->Overview() && !Application::Mobile();
    canvas->SetShown(visible);
    if (!visible) return;
    int buildSlot = -1;
    for (int i = belt->Unlocked() - 1; i >= 0; i--) {
        ToolPtr tool = belt->ToolAtSlot(i);
        if (tool && tool->buildTool) buildSlot = i;
    }
    ToolPtr held = belt->SelectedTool();
    Shown now{VaelInput::DeviceVersion(), buildSlot,
              held && held->buildTool,    bool(walker->handsFilledBy),
              walker->IsFirstPerson(),    Canvas::ScreenSize()};
    column->SetScale(Clamp((canvas->Size().x - 48) / NarrowWidth, 0.3f, 1.0f));
    if (now != shown) {
        shown = now;
        PlaceRows();
    }
    const auto* brush = Object().Get<VaelBrush>();
    rows[LockRow].title->SetColour(brush && brush->ToolRotationLocked() ? Locked : Title);
}

/// A pad has no button for the manual, nor for choosing a certain slot.
bool ShortcutHints::DoesSomething(size_t row) const {
    bool pad = VaelInput::UsingGamepad(), handsFree = shown.reaches && !shown.handsFull;
    const Binding* key = Hints[row].key;
    if (key == BuildSlot) return shown.buildSlot >= 0 && (shown.builds ? handsFree : shown.reaches && !pad);
    if (key == &VaelInput::HowToPlay) return !pad;
    if (key == &VaelInput::Capsule) return handsFree;
    if (key == &VaelInput::RotationLock)
        // With the building tool in hand, the pad's left trigger opens the build menu instead of locking the
        // rotation.
        return handsFree && !(shown.builds && pad);
    return true;
}

void ShortcutHints::PlaceRows() {
    VaelWorkshopKit kit;
    bool pad = VaelInput::UsingGamepad();
    std::vector<size_t> placed;
    for (size_t i = 0; i < rows.size(); i++) {
        bool does = DoesSomething(i);
        rows[i].place->Object().SetActive(does);
        if (does) placed.push_back(i);
    }
    float y = RowStep * float(placed.size() - 1) / 2;
    widest = 0;
    for (size_t i : placed) {
        const Binding* key = Hints[i].key;
        Element& row = *rows[i].place;
        row.SetPlace({.lowAnchor = {1, 0.5f},
                      .highAnchor = {1, 0.5f},
                      .pivot = {1, 0.5f},
                      .position = {0, y},
                      .size = {Width, RowHeight}});
        y -= RowStep;
        if (SceneObject* before = row.Object().Find("Key")) before->DestroyNow();
        // Until a piece is chosen, the pad's `BuildMenu` button only uses what the player looks at, and its
        // `Secondary` button opens the menu.
        if (!key && shown.builds) key = pad ? &VaelInput::Secondary : &VaelInput::BuildMenu;
        Element& cap =
            kit.Keycap(row, key ? key->ShortLabel() : std::to_string(shown.buildSlot + 1), 0, 0, KeySize);
        float width = cap.Place().size.x;
        cap.SetPlace(
            {.lowAnchor = {1, 0.5f}, .highAnchor = {1, 0.5f}, .pivot = {1, 0.5f}, .size = {width, KeySize}});
        rows[i].title->GetElement().SetPlace({.lowAnchor = {1, 0.5f},
                                              .highAnchor = {1, 0.5f},
                                              .pivot = {1, 0.5f},
                                              .position = {-width - KeyGap, 0},
                                              .size = {Width, RowHeight}});
        float whole = rows[i].title->PreferredWidth() + width + KeyGap + 2 * BackMargin;
        widest = std::max(widest, whole);
        row.Object().Find("Back")->Get<Element>()->SetPlace({.lowAnchor = {1, 0.5f},
                                                             .highAnchor = {1, 0.5f},
                                                             .pivot = {1, 0.5f},
                                                             .position = {BackMargin, 0},
                                                             .size = {whole, RowHeight}});
    }
}
