#include "tools/data/GameTools.h"

#include <vector>

namespace {

using Style = VaelToolDefinition::CleaningStyle;

/// A brush for one hand, held a little above its bristles. Lengths in metres.
VaelToolDefinition Brush(const char* id, const char* name, const char* model, Vec2 head, float gripHeight) {
    VaelToolDefinition tool;
    tool.toolId = id;
    tool.displayName = name;
    tool.prefab = model;
    tool.cleaningWidth = head.x;
    tool.cleaningDepth = head.y;
    tool.cleaningStyle = Style::Scrub;
    tool.rightGrip = {0, gripHeight, 0};
    tool.rightGripAxis = Up;
    tool.rightGripPalm = -Right;
    return tool;
}

/// A broom with a long handle for both hands.
VaelToolDefinition Broom(const char* id, const char* name, const char* model, Vec2 head, Style style) {
    constexpr float LowerHand = 0.85f, UpperHand = 1.25f;
    VaelToolDefinition tool = Brush(id, name, model, head, LowerHand);
    tool.cleaningStyle = style;
    tool.leftGrip = {0, UpperHand, 0};
    tool.leftGripAxis = Up;
    tool.leftGripPalm = Right;
    return tool;
}

VaelToolDefinition BuildingTool() {
    VaelToolDefinition tool =
        Brush("building_tool", "Building tool", "Vael/Tools/BuildingTool", {0.2f, 0.2f}, 0.1f);
    tool.buildTool = true;
    tool.containerKg = 0;
    return tool;
}

} // namespace

std::span<const VaelToolDefinition> GameTools() {
    static const std::vector<VaelToolDefinition> tools = {
        Brush("toothbrush", "Toothbrush", "Vael/Tools/Toothbrush", {0.045f, 0.024f}, 0.16f),
        Brush("nailbrush", "Nail brush", "Vael/Tools/NailBrush", {0.07f, 0.035f}, 0.05f),
        Brush("hand_brush", "Hand brush", "Vael/Tools/HandBrush", {0.12f, 0.06f}, 0.16f),
        BuildingTool(),
        Broom("household_broom", "Household broom", "Vael/Tools/HouseholdBroom", {0.4f, 0.14f}, Style::Sweep),
        Broom("wide_broom", "Wide broom", "Vael/Tools/WideBroom", {0.7f, 0.18f}, Style::Push),
        Broom("extra_wide_broom", "Extra wide broom", "Vael/Tools/ExtraWideBroom", {1.1f, 0.24f},
              Style::Push),
    };
    return tools;
}
