#pragma once

/// Registers "Vael/RockKit", and its rocks side by side as the model "Vael/Rocks".
void RegisterRockKit();
