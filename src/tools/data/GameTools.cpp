#include "tools/data/GameTools.h"

#include <vector>

namespace {

using Style = VaelToolDefinition::CleaningStyle;

VaelToolDefinition Tool(const char* id, const char* name, const char* model, Vec2 head) {
    VaelToolDefinition tool;
    tool.toolId = id;
    tool.displayName = name;
    tool.prefab = model;
    tool.cleaningWidth = head.x;
    tool.cleaningDepth = head.y;
    return tool;
}

// Carried with its head up and its bristles ahead.
VaelToolDefinition Toothbrush() {
    VaelToolDefinition tool = Tool("toothbrush", "Toothbrush", "Vael/Tools/Toothbrush", {0.045f, 0.024f});
    tool.cleaningStyle = Style::Scrub;
    tool.rightGrip = {-0.208f, 0.139f, 0};
    tool.rightGripAxis = {0.839f, -0.545f, 0};
    tool.rightGripPalm = Forward;
    tool.carryEuler = {0, -90, 108};
    return tool;
}

// Lies under the palm.
VaelToolDefinition Nailbrush() {
    VaelToolDefinition tool = Tool("nailbrush", "Nail brush", "Vael/Tools/Nailbrush", {0.08f, 0.045f});
    tool.cleaningStyle = Style::Scrub;
    tool.rightGrip = {0, 0.073f, 0};
    tool.rightGripAxis = -Right;
    tool.rightGripPalm = -Up;
    return tool;
}

VaelToolDefinition HandBrush() {
    VaelToolDefinition tool = Tool("hand_brush", "Hand brush", "Vael/Tools/HandBrush", {0.12f, 0.06f});
    tool.cleaningStyle = Style::Scrub;
    tool.rightGrip = {0.16f, 0.142f, 0};
    tool.rightGripAxis = {-0.906f, -0.423f, 0};
    tool.rightGripPalm = -Forward;
    tool.carryEuler = {0, 90, -100};
    return tool;
}

/// Carried by one hand at his side, its head just above the ground and along his way.
VaelToolDefinition Broom(const char* id, const char* name, const char* model, Vec2 head) {
    VaelToolDefinition tool = Tool(id, name, model, head);
    tool.heldPosition = {0.3f, -0.62f, 1.25f};
    tool.heldHandleEuler = {-62, 0, 0};
    tool.carryGrip = {0.47f, 0.86f, 0.13f};
    tool.carryEuler = {0, 90, -13};
    tool.carryHold = {0, 0.74f, 0};
    tool.carryHoldAxis = Up;
    return tool;
}

VaelToolDefinition HouseholdBroom() {
    VaelToolDefinition tool = Broom("household_broom", "Household broom", "Vael/Tools/HouseholdBroom", {0.4f, 0.14f});
    tool.rightGrip = {0, 0.97f, 0}, tool.leftGrip = {0, 1.27f, 0};
    tool.rightGripAxis = tool.leftGripAxis = Up;
    tool.rightGripPalm = -Right, tool.leftGripPalm = Right;
    return tool;
}

/// Pushed with both hands on the bar at its top.
VaelToolDefinition PushBroom(const char* id, const char* name, const char* model, Vec2 head, float barHeight, float barWidth) {
    VaelToolDefinition tool = Broom(id, name, model, head);
    float hand = barWidth / 2 - 0.1f;
    tool.cleaningStyle = Style::Push;
    tool.rightGrip = {hand, barHeight, 0}, tool.leftGrip = {-hand, barHeight, 0};
    tool.rightGripAxis = -Right, tool.leftGripAxis = Right;
    tool.rightGripPalm = tool.leftGripPalm = -Up;
    return tool;
}

VaelToolDefinition BuildingTool() {
    VaelToolDefinition tool = Tool("building_tool", "Building tool", "Vael/Tools/BuildingTool", {0.2f, 0.2f});
    tool.buildTool = true;
    tool.rightGrip = {0, -0.09f, -0.054f};
    tool.rightGripAxis = {0, 0.981f, 0.193f};
    tool.rightGripPalm = -Right;
    return tool;
}

} // namespace

std::span<const VaelToolDefinition> GameTools() {
    static const std::vector<VaelToolDefinition> tools = {
        Toothbrush(),
        Nailbrush(),
        HandBrush(),
        BuildingTool(),
        HouseholdBroom(),
        PushBroom("wide_broom", "Wide broom", "Vael/Tools/WideBroom", {0.7f, 0.18f}, 1.413f, 0.5f),
        PushBroom("extra_wide_broom", "Extra wide broom", "Vael/Tools/ExtraWideBroom", {1.1f, 0.24f}, 1.4515f, 0.56f),
    };
    return tools;
}
