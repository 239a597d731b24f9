#include "rules/tools/GameTools.h"
#include "engine/maths/Rotation.h"
#include "services/text/VaelLoc.h"

#include <vector>

namespace {

using Style = VaelToolDefinition::CleaningStyle;

VaelToolDefinition Tool(const char* id, const char* name, const char* model, Vec2 head) {
    VaelToolDefinition tool;
    tool.toolId = id;
    tool.displayName = name;
    tool.prefab = model;
    tool.icon = "Vael/Icons/" + tool.prefab.substr(tool.prefab.rfind('/') + 1);
    tool.cleaningWidth = head.x;
    tool.cleaningDepth = head.y;
    return tool;
}

/// Sets the pose in first person: `hand` is the place of the right hand in the view, `euler` turns the tool.
void HoldInView(VaelToolDefinition& tool, Vec3 hand, Vec3 euler) {
    tool.heldPosition = hand - Euler(euler) * tool.rightGrip;
    tool.heldEuler = euler;
}

// The toothbrush is carried with its head up and its bristles ahead.
VaelToolDefinition Toothbrush() {
    VaelToolDefinition tool =
        Tool("toothbrush", VaelLoc::N("Toothbrush"), "Vael/Tools/Toothbrush", {0.045f, 0.024f});
    tool.summary = VaelLoc::N("Where everyone starts: slow, but it reaches into every corner.");
    tool.hooks = {{"Supply wall | tool toothbrush 1", {0, 1.68f}},
                  {"Supply wall | tool toothbrush 2", {0, 1.4f}}};
    tool.cleaningStyle = Style::Scrub;
    tool.rightGrip = {-0.208f, 0.139f, 0};
    tool.rightGripAxis = {0.839f, -0.545f, 0};
    tool.rightGripPalm = Forward;
    tool.carryEuler = {0, -90, 108};
    HoldInView(tool, {0.2f, -0.22f, 0.45f}, {14, -20, 108});
    return tool;
}

// The nail brush lies under the palm.
VaelToolDefinition Nailbrush() {
    VaelToolDefinition tool =
        Tool("nailbrush", VaelLoc::N("Nail brush"), "Vael/Tools/Nailbrush", {0.08f, 0.045f});
    tool.summary = VaelLoc::N("A little wider than the toothbrush, still made for fine work.");
    tool.hooks = {{"Supply wall | tool nailbrush 1", {-0.09f, 1.98f}},
                  {"Supply wall | tool nailbrush 2", {0.09f, 1.98f}}};
    tool.cleaningStyle = Style::Scrub;
    tool.rightGrip = {0, 0.073f, 0};
    tool.rightGripAxis = -Right;
    tool.rightGripPalm = -Up;
    HoldInView(tool, {0.18f, -0.16f, 0.45f}, {-20, -15, 0});
    return tool;
}

VaelToolDefinition HandBrush() {
    VaelToolDefinition tool =
        Tool("hand_brush", VaelLoc::N("Hand brush"), "Vael/Tools/HandBrush", {0.12f, 0.06f});
    tool.summary = VaelLoc::N("A palm-sized brush for patches, edges and steps.");
    tool.hooks = {{"Supply wall | tool hand brush", {0, 2.3f}}};
    tool.cleaningStyle = Style::Scrub;
    tool.rightGrip = {0.16f, 0.142f, 0};
    tool.rightGripAxis = {-0.906f, -0.423f, 0};
    tool.rightGripPalm = -Forward;
    tool.carryEuler = {0, 90, -100};
    HoldInView(tool, {0.22f, -0.24f, 0.5f}, {-14, 120, -100});
    return tool;
}

/// A broom, carried in one hand at the side. Its head is a little above the ground, with its width in the
/// direction of walking.
VaelToolDefinition Broom(const char* id, const char* name, const char* model, Vec2 head) {
    VaelToolDefinition tool = Tool(id, name, model, head);
    tool.heldPosition = {0.36f, -0.64f, 1.7f}; // where the head is; the handle leads back to the hands
    tool.heldHandleEuler = {-90, 0, 5};
    tool.carryGrip = {0.47f, 0.86f, 0.13f};
    tool.carryEuler = {0, 90, -13};
    tool.carryHold = {0, 0.74f, 0};
    tool.carryHoldAxis = Up;
    return tool;
}

VaelToolDefinition HouseholdBroom() {
    VaelToolDefinition tool =
        Broom("household_broom", VaelLoc::N("Household broom"), "Vael/Tools/HouseholdBroom", {0.4f, 0.14f});
    tool.summary = VaelLoc::N("A proper broom: a lane a stride wide with every sweep.");
    tool.hooks = {{"Supply wall | tool household broom", {0.78f, 1.2f}}};
    tool.rightGrip = {0, 0.97f, 0};
    tool.leftGrip = {0, 1.27f, 0};
    tool.rightGripAxis = tool.leftGripAxis = Up;
    tool.rightGripPalm = -Right;
    tool.leftGripPalm = Right;
    return tool;
}

/// A broom that is pushed with both hands on the bar at its top.
VaelToolDefinition PushBroom(const char* id, const char* name, const char* model, Vec2 head, float barHeight,
                             float barWidth) {
    VaelToolDefinition tool = Broom(id, name, model, head);
    float hand = barWidth / 2 - 0.1f;
    tool.cleaningStyle = Style::Push;
    tool.rightGrip = {hand, barHeight, 0};
    tool.leftGrip = {-hand, barHeight, 0};
    tool.rightGripAxis = -Right;
    tool.leftGripAxis = Right;
    tool.rightGripPalm = tool.leftGripPalm = -Up;
    return tool;
}

VaelToolDefinition WideBroom() {
    VaelToolDefinition tool = PushBroom("wide_broom", VaelLoc::N("Wide broom"), "Vael/Tools/WideBroom",
                                        {0.7f, 0.18f}, 1.413f, 0.5f);
    tool.summary = VaelLoc::N("A wide push broom for open ground.");
    tool.hooks = {{"Supply wall | tool wide broom", {1.42f, 1.2f}}};
    return tool;
}

VaelToolDefinition ExtraWideBroom() {
    VaelToolDefinition tool = PushBroom("extra_wide_broom", VaelLoc::N("Extra wide broom"),
                                        "Vael/Tools/ExtraWideBroom", {1.1f, 0.24f}, 1.4515f, 0.56f);
    tool.summary = VaelLoc::N("The widest broom there is: long lanes in one pass.");
    tool.hooks = {{"Supply wall | tool extra-wide broom", {1.84f, 1.82f}, {0, 0, 180}}}; // head up
    return tool;
}

VaelToolDefinition BuildingTool() {
    VaelToolDefinition tool =
        Tool("building_tool", VaelLoc::N("Building tool"), "Vael/Tools/BuildingTool", {0.2f, 0.2f});
    tool.summary = VaelLoc::N("Builds and takes down structures. With it in hand, open the build menu.");
    tool.hooks = {{"Supply wall | tool building tool", {0, 1.02f}, {0, 90, 0}}};
    tool.buildTool = true;
    tool.rightGrip = {0, -0.09f, -0.054f};
    tool.rightGripAxis = {0, 0.981f, 0.193f};
    tool.rightGripPalm = -Right;
    HoldInView(tool, {0.2f, -0.26f, 0.42f}, {0, -4, 0});
    return tool;
}

} // namespace

std::span<const VaelToolDefinition> GameTools() {
    static const std::vector<VaelToolDefinition> tools = {
        Toothbrush(),     Nailbrush(), HandBrush(),      BuildingTool(),
        HouseholdBroom(), WideBroom(), ExtraWideBroom(),
    };
    return tools;
}
