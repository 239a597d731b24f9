#pragma once

/// The tools that an astronaut holds. The origin is where the bristles touch the ground; z points where they sweep.
void RegisterToolModels();
