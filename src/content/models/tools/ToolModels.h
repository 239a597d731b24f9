#pragma once

#include <string_view>

class Model;

// The astronaut's tools, and a belt for them. The origin of brushes and brooms is where their bristles touch
// the ground; y points up and x runs along the cleaning width. A broom's part "Broom_Handle" can tilt about
// its joint with the head. A part "Dust" shows what has been collected.

void MakeToothbrush(Model& model);
void MakeNailbrush(Model& model);
void MakeHandBrush(Model& model);
void MakeHouseholdBroom(Model& model);
void MakeWideBroom(Model& model);
void MakeExtraWideBroom(Model& model);
void MakeBuildingTool(Model& model);
void MakeToolBelt(Model& model);

/// Makes the tool that is registered under this path.
void MakeTool(Model& model, std::string_view path);

/// Registers all of these models under "Vael/Tools/".
void RegisterToolModels();
