#pragma once

#include <string_view>

class Model;

// The tools that an astronaut holds. The origin is where the bristles touch the ground, y points up from it
// and x runs along the cleaning width. A part "Broom_Handle" leans on its joint; a part "Dust" shows what has
// been collected.

void MakeToothbrush(Model& model);
void MakeNailbrush(Model& model);
void MakeHandBrush(Model& model);
void MakeHouseholdBroom(Model& model);
void MakeWideBroom(Model& model);
void MakeExtraWideBroom(Model& model);
void MakeBuildingTool(Model& model);
void MakeToolBelt(Model& model);

/// Makes the tool that is registered under a path.
void MakeTool(Model& model, std::string_view path);

/// Registers them under "Vael/Tools/".
void RegisterToolModels();
