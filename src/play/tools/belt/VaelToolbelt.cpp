#include "play/tools/belt/VaelToolbelt.h"
#include "engine/core/Application.h"
#include "engine/core/Culture.h"
#include "engine/core/Finally.h"
#include "play/player/LocalPlayer.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/tools/hand/VaelBrush.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldUpgrades.h"
#include "world/tools/WorldInventories.h"

// Beginning and end, and changes in the world

void VaelToolbelt::OnCreated() { walker = Object().Get<VaelWalker>(); }
void VaelToolbelt::OnEnabled() { RefreshOwnership(); }
void VaelToolbelt::OnStart() { RefreshOwnership(); } // the world may have been set since `OnEnabled`

void VaelToolbelt::OnDisabled() { ReturnCursor(); }

void VaelToolbelt::Follow(VaelWorld* world) {
    if (followed == world) return;
    followed = world;
    if (!world) return;
    world->upgrades.Changed.Add(this, &VaelToolbelt::OnPlayerChanged);
    world->inventories.LoadoutChanged.Add(this, &VaelToolbelt::OnPlayerChanged);
}

void VaelToolbelt::OnPlayerChanged(PlayerId player) {
    if (player == Player()) RefreshOwnership();
}

void VaelToolbelt::RefreshOwnership() {
    VaelWorld* world = WorldOf(*this);
    Follow(world);
    if (world) selectedIndex = world->inventories.SelectedLoadoutSlot(Player());
    TakeInHand();
}

void VaelToolbelt::TakeInHand() {
    if (auto* brush = Object().Get<VaelBrush>()) brush->Equip(SelectedTool());
    Changed();
}

// What is in the slots

PlayerId VaelToolbelt::Player() const {
    const auto* inventory = Object().Get<VaelDustInventory>();
    return inventory ? inventory->playerId : PlayerId::Host();
}

int VaelToolbelt::Unlocked() const {
    const VaelWorld* world = WorldOf(*this);
    return world ? world->inventories.UnlockedSlots(Player()) : 1;
}

ToolPtr VaelToolbelt::ToolAtSlot(int index) const {
    const VaelWorld* world = WorldOf(*this);
    return world ? world->inventories.LoadoutTool(Player(), index) : nullptr;
}

ToolPtr VaelToolbelt::SelectedTool() const { return trialTool ? trialTool : ToolAtSlot(selectedIndex); }

// Selecting

bool VaelToolbelt::SelectSlot(int index) {
    VaelWorld* world = WorldOf(*this);
    if (!world || index < 0 || index >= Unlocked()) return false;
    trialTool = nullptr;
    world->inventories.SetTrialTool(Player(), nullptr);
    world->inventories.SelectLoadoutSlot(Player(), index);
    selectedIndex = index;
    TakeInHand();
    return true;
}

bool VaelToolbelt::SelectSlotFromUi(int index) {
    if (!MaySelect() || index < 0 || index >= Unlocked()) return false;
    return (index == selectedIndex && !trialTool) || SelectSlot(index);
}

void VaelToolbelt::EquipTrial(ToolPtr tool) {
    trialTool = std::move(tool);
    if (VaelWorld* world = WorldOf(*this)) world->inventories.SetTrialTool(Player(), trialTool);
    TakeInHand();
}

bool VaelToolbelt::MaySelect() const { return walker && walker->MayAct(); }

void VaelToolbelt::Update() {
    if (!Application::Focused() || !MaySelect()) return;
    SelectByKey();
    // While the scoreboard is open, the wheel doesn't change tools.
    const auto* display = Object().Get<VaelPlayerStats>();
    if (Cursor::Locked() && !(display && display->Covered())) ReadWheel();
}

bool VaelToolbelt::SelectByKey() {
    const Keyboard* keys = VaelInput::PlayKeyboard();
    for (int slot = 0; keys && slot < Capacity; slot++) {
        if (keys->Pressed(Key(int(Key::Digit1) + slot))) return SelectSlot(slot);
    }
    return false;
}

// Turning the wheel up selects the previous slot; from the first one it goes to the last unlocked one.
void VaelToolbelt::ReadWheel() {
    float notches = VaelInput::Wheel();
    if (notches == 0) return;
    int count = Unlocked();
    int slot = (count + selectedIndex + (notches > 0 ? -1 : 1)) % count;
    if (slot != selectedIndex) SelectSlot(slot);
}

// Alt frees the cursor, so that the slots can be clicked

void VaelToolbelt::LateUpdate() { FreeCursorWithAlt(); }

void VaelToolbelt::FreeCursorWithAlt() {
    if (Application::Mobile() || !Application::Focused() || !walker) return;
    const Keyboard* keys = VaelInput::PlayKeyboard();
    if (!keys || !keys->AltHeld()) return ReturnCursor();
    if (walker->UIBlocked()) return;
    if (!cursorBefore) cursorBefore = Cursor::Mode();
    Cursor::Set({CursorLock::None, true}); // every frame: a click would lock it again
}

void VaelToolbelt::ReturnCursor() {
    // A screen that was opened while Alt was held needs the cursor until it closes.
    if (cursorBefore && walker && !walker->UIBlocked()) Cursor::Set(*std::exchange(cursorBefore, {}));
}

// Preparing the tools' models while the game loads

void VaelToolbelt::WarmTools() {
    if (warming || !Running() || !WorldOf(*this) || !Object().Get<VaelBrush>()) return;
    // With this argument, a benchmark measures how long changing tools takes without warming them.
    if (Application::HasArgument("-vaelswitchbench-cold")) return;
    warming = true;
    Run(WarmOneByOne());
}

Routine VaelToolbelt::WarmOneByOne() {
    Ref<VaelBrush> brush = Object().Get<VaelBrush>();
    Finally end([this, brush] {
        if (brush) brush->EndWarm(SelectedTool());
        warming = false;
    });
    std::string names;
    for (int slot = 0; brush && slot < Unlocked(); slot++) {
        ToolPtr tool = ToolAtSlot(slot);
        if (!tool) continue;
        names += ToUpper(VaelLoc::T(tool->displayName), VaelLoc::Culture());
        if (auto* visual = Object().Get<VaelPlayerVisual>()) visual->WarmHeldTool(tool);
        if (brush->Warm(tool)) co_await NextFrame{};
    }
    Warmed(names);
}
